// The start of the game, and its possible failures.
#include <chrono>

#include "game/app/next_scene.h"
#include "game/app/panel_title.h"
#include "game/app/phase_title.h"
#include "game/battle/tutorial/panel_tutorial.h"
#include "game/content/asset_manager.h"
#include "game/content/local_version_checker.h"
#include "game/content/version_manager.h"
#include "game/foundation/for_a_while.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/table_package.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/screen_assets.h"
#include "practice/account.h"
#include "server/web_server.h"
#include "tests/game/app/start_world.h"
#include "tests/platform/full_disk.h"
#include "tests/platform/io/raw_server.h"

namespace {
using namespace std::chrono_literals;

// Starts the game under a condition set on the server, the device or the services, and checks
// which state, notice or scene follows. Conditions are set before the title scene loads, because
// the game asks for them while it starts. In the tests of failures, the fault is removed before
// the notice's button is tapped, since the tap begins the retry. Replacing the server also drops
// the overrides and delays set on the old one.
class Title : public StartWorld {
protected:
    bool UntilState(PhaseTitle::State state) {
        return Until([&] {
            // Looked up anew at each check, because the title may not exist yet or may be gone
            // already. Both cases count as not being in the state.
            const Ref<PhaseTitle> title = world->Find<PhaseTitle>();
            const PhaseTitle::StateData* stateData = title ? title->CurrentStateData() : nullptr;
            return stateData && stateData->state == state;
        });
    }
    // Logs in to the social network. The game notices it at its next start.
    void LogInAsRobin() {
        services->user = {"42", "Robin", "Player", ""};
        services->On("social.Login");
        (void)Services::Get().social->Login({});
        Step();
    }
};

TEST_F(Title, LeadsNewPlayersThroughTheTutorialToTheLobby) {
    // Undoes the CompleteTutorial call of the fixture's constructor, so this device looks new.
    JsonFile("tutorial_new").Delete();
    world->LoadScene("splash");
    // Counts single frames: the splash scene must last for two of them, and the title follows in
    // the third.
    Step();
    EXPECT_EQ(world->SceneName(), "splash");
    Step();  // the splash screen starts
    EXPECT_EQ(world->SceneName(), "splash");
    Step();
    EXPECT_EQ(world->SceneName(), "title");
    ASSERT_TRUE(UntilScene("tutorial"));
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelTutorial>()); }));
    ASSERT_TRUE(touch->Tap(PrefabManager::Get<PanelTutorial>()->m_objSkip));
    ASSERT_TRUE(UntilScene("main"));
    const int64_t player = AccountManager::Instance().PID();
    EXPECT_GE(player, Practice::FIRST_PLAYER_PID);

    // The tutorial's end and the account must both have been saved, so this start goes straight to
    // the lobby with the same player.
    Restart();
    world->LoadScene("splash");
    ASSERT_TRUE(UntilScene("main"));
    EXPECT_EQ(AccountManager::Instance().PID(), player);
}

TEST_F(Title, LoadsTheChestsBeforeTheLobbyOpens) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    // Asked without another step after the lobby appears, so the picture must have been loaded
    // during the title.
    EXPECT_TRUE(AssetManager::Instance().GetLoadedData<Texture>("IconChest^ChestToolBody", SaveFlag::None))
        << "a toolbox must not look like a wooden chest first";
}

TEST_F(Title, OffersARetryWithoutNetwork) {
    server.reset();
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
    // The server returns on the same port, so the address that failed before works for the retry.
    StartServer();
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, ShowsTheRemainingMaintenanceTimeAndQuits) {
    server->resourceCheckOverrides["ErrorCode"] = "101";
    // 3660 seconds are one hour and one minute, hence the two ones in the expected text.
    server->resourceCheckOverrides["RemainMaintenanceSec"] = "3660";
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonServerMaintenance", Texts::Translate("Hour_Text", 1, 1)));
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("quit"));
}

TEST_F(Title, ContinuesWhenMaintenanceIsOver) {
    // No remaining time is set here, and the error code alone must not keep the player out.
    server->resourceCheckOverrides["ErrorCode"] = "101";
    world->LoadScene("title");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, OpensTheStoreForAForcedUpdate) {
    server->resourceCheckOverrides["MarketURL"] = "https://127.0.0.1/store";
    server->resourceCheckOverrides["RemainMaintenanceSec"] =
        "600";  // ignored: a forced update has priority over maintenance
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(NoticeText(), Texts::Translate("ForceUpdateApp_Label"));
    // Closing the notice must not let the player pass: it has to come back, without the store
    // having been opened.
    TapNotice("m_btnClose");
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(std::ranges::count(services->calls, "handset.OpenAddress https://127.0.0.1/store"), 0);
    TapNotice("m_CenterOkBtn");
    EXPECT_EQ(std::ranges::count(services->calls, "handset.OpenAddress https://127.0.0.1/store"), 1);

    server->resourceCheckOverrides["MarketURL"] = "mailto:somebody";  // not a web page
    // This notice may still belong to the earlier answer, so it is closed first. The next one is
    // tapped to try the new address.
    ASSERT_TRUE(UntilNotice());
    TapNotice("m_btnClose");
    ASSERT_TRUE(UntilNotice());
    TapNotice("m_CenterOkBtn");
    EXPECT_EQ(std::ranges::count(services->calls, "handset.OpenAddress mailto:somebody"), 0);
}

TEST_F(Title, ExplainsARefusedLoginAndRetries) {
    server->RefuseLogins(EErrorCode::DATABASE_ERROR);
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    // The text's key ends with the number of the error, here -100.
    EXPECT_EQ(NoticeText(), Texts::Translate("Error_-100"));
    server->RefuseLogins(EErrorCode::SUCCESS);
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, ReportsASilentLobbyServer) {
    // With an hour's delay, just the game's own time limit can end the wait.
    server->DelayAnswers(3600);
    world->LoadScene("title");
    ASSERT_TRUE(UntilState(PhaseTitle::State::LOBBY_SERVER_CONNECT));
    // The limit lies between 29 and 31 seconds, counted from the moment the state is reached: no
    // notice after 29, one after two more.
    PassTime(29);
    EXPECT_FALSE(Notice());
    PassTime(2);
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
    StartServer();
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, ReportsAFailedLobbyConnectionAtOnce) {
    // Nothing is expected to listen on port 1, so the connection fails instead of waiting. The 15
    // seconds below are about half the limit for a silent server.
    server->resourceCheckOverrides["ServerURL"] = "wss://127.0.0.1:1/lobby";
    world->LoadScene("title");
    ASSERT_TRUE(Until([&] { return bool(Notice()); }, 15)) << "the notice must come sooner than for a silent server";
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
    server->resourceCheckOverrides.clear();
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, ReportsAndRepeatsFailedDownloads) {
    const std::string downloadAddress = Format("https://127.0.0.1:{0}/download/", port.number);
    server->resourceCheckOverrides["LocalFileName"] = downloadAddress + "5.zip";  // a missing text package is no error
    server->resourceCheckOverrides["RefsFileName"] = downloadAddress + "5.refs";
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
    // The new server has no overrides, so the retry gets addresses of files that exist.
    StartServer();
    TapNotice("m_CenterOkBtn");
    ASSERT_TRUE(UntilScene("main"));

    // A damaged package on the device is downloaded again without a notice.
    const std::string name = ClientVersion::ResFileName() + ".refs";
    // The first run has already loaded its tables, so the damage matters at the next start, which
    // must notice it and replace the file.
    ASSERT_TRUE(Files::Replace(DataFolders::Get().cache / name, AsBytes("damaged")));
    Restart();
    world->LoadScene("title");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, KeepsRunningDuringASlowResourceCheck) {
    server->resourceCheckDelaySeconds = 60;
    server->resourceCheckOverrides["RemainMaintenanceSec"] = "600";  // the delayed answer announces maintenance
    world->LoadScene("title");
    ASSERT_TRUE(UntilState(PhaseTitle::State::RESOURCE_SERVER_CHECK));
    // Twenty frames of 0.1 milliseconds are 2 milliseconds of game time, too little for a time
    // limit. The loop shows that frames still run while the request is pending.
    for (int frames = 0; frames < 20; ++frames) Step(0.0001f);
    EXPECT_FALSE(Notice());
    server->resourceCheckDelaySeconds = 0;
    ASSERT_TRUE(UntilNotice());
    // The late answer must be used: a notice about a lost connection would mean the request was
    // given up.
    EXPECT_NE(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
}

TEST_F(Title, ReportsAStalledDownload) {
    const SilentServer silentServer;
    // The resource check itself is answered, but the address it names stays silent. The download
    // belongs to the same state as the check, and the same limit of about 30 seconds applies.
    server->resourceCheckOverrides["RefsFileName"] =
        Format("https://127.0.0.1:{0}/2000000001.refs", silentServer.number);
    world->LoadScene("title");
    ASSERT_TRUE(UntilState(PhaseTitle::State::RESOURCE_SERVER_CHECK));
    PassTime(29);
    EXPECT_FALSE(Notice());
    PassTime(2);
    ASSERT_TRUE(UntilNotice());
    StartServer();
    TapNotice("m_CenterOkBtn");
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, WaitsForASlowDownloadWhileItContinues) {
    std::atomic<bool> isOver = false;
    const RawServer slowServer([&](auto send, auto&) {
        // At one byte each 5 milliseconds or slower, 100000 bytes need at least 500 seconds, so
        // the download can't finish during the test.
        send("HTTP/1.1 200 OK\r\nContent-Length: 100000\r\n\r\n");
        for (; !isOver; std::this_thread::sleep_for(5ms)) send("x");
    });
    // Declared after the server and so destroyed before it, also when an assertion returns early.
    // Otherwise the sending loop would still be running while the server is destroyed.
    const ScopeExit endDownload([&] { isOver = true; });
    server->resourceCheckOverrides["RefsFileName"] = slowServer.Address() + "2000000001.refs";
    world->LoadScene("title");
    ASSERT_TRUE(UntilState(PhaseTitle::State::RESOURCE_SERVER_CHECK));
    // A hundred steps make 50 seconds of game time, well over the limit for a stalled download.
    // The real pause of 20 milliseconds lets up to about four bytes arrive between frames, so
    // there is progress to notice.
    for (int i = 0; i < 100; ++i) {
        Step(0.5f);
        std::this_thread::sleep_for(20ms);
    }
    EXPECT_FALSE(Notice());
}

TEST_F(Title, UsesDownloadedTablesEvenIfTheDiskIsFull) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));  // creates the account while the disk isn't full yet
    Restart();
    NORQ::ReferenceTable::TableTexts tables;
    for (const Path& file : Files::List(DataFolders::Get().content / "download"))
        if (file.extension() == ".refs") CFileCompressor::ExtractToDataStrings(file, tables);
    ASSERT_FALSE(tables.empty());
    // Changes one value so that the downloaded tables can be told from the built ones. If the
    // entry or its 300 were missing, replace would throw and the test would fail here.
    for (auto& [name, text] : tables)
        if (name == "RefCommonconfig") text.replace(text.find("300", text.find("ClientNetTimeout")), 3, "301");
    const Bytes package = PackTables(tables);
    // Borrows the practice server's certificate and key, which the game already connects with.
    const WebServer newerServer(
        {.certificate = device.folder / "server/certificate.pem", .key = device.folder / "server/key.pem"},
        [&](const HttpRequest&) {
            return HttpResponse{{}, 200, package};
        },
        {});
    server->resourceCheckOverrides["RefsFileName"] =
        Format("https://127.0.0.1:{0}/2000000001.refs", newerServer.Port());
    // A version the device doesn't have, so the game can't use its stored package.
    server->resourceCheckOverrides["ResourceVersion"] = "2000000001";
    // One byte short of the package, so it can't be stored whole and the tables have to come from
    // memory.
    const FullDisk fullDisk(package.size() - 1);
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    EXPECT_EQ(DataManager::GetRefCommonconfigValueToInt("ClientNetTimeout"), 301);
}

// The server has a new list of bundles, as after an update.
TEST_F(Title, ReplacesAnOutdatedBundleListWhileTheGameRuns) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    const std::string list = "5,models/hovercraft.bundle,5," + std::string(32, 'a') + "\n";
    const WebServer newerServer(
        {.certificate = device.folder / "server/certificate.pem", .key = device.folder / "server/key.pem"},
        [&](const HttpRequest&) {
            // Answers any path with the list, so the file name in the override matters just to the
            // game.
            return HttpResponse{{}, 200, Bytes(list.begin(), list.end())};
        },
        {});
    const std::string address = Format("https://127.0.0.1:{0}", newerServer.Port());
    server->resourceCheckOverrides["AvFileName"] = address + "/2000000001.av";
    server->resourceCheckOverrides["BaseAssetURL"] = address;
    AssetManager& assets = AssetManager::Instance();
    // The overrides must be in place by now, because this call makes the running game fetch the
    // list again, without a restart.
    assets.OnListOutdated();
    EXPECT_TRUE(Until([&] { return assets.GetAssetVersion("hovercraft") == 5; }));
    EXPECT_TRUE(assets.GetBundlePath("hovercraft").starts_with(address)) << assets.GetBundlePath("hovercraft");
}

TEST_F(Title, KeepsASeparateAccountForEachServer) {
    // The settings change before the restart, so the new world connects to the given server. A
    // failure is recorded with EXPECT because ASSERT can't return from a lambda that has a result.
    const auto startAndGetPID = [&](const PracticeServer& practiceServer) {
        Settings::Override(practiceServer.ClientSettings());
        Restart();
        world->LoadScene("title");
        EXPECT_TRUE(UntilScene("main"));
        return AccountManager::Instance().PID();
    };
    const PracticeServer otherServer(device.folder / "other", DataFolders::Get().content);
    // Visits the servers in the order own, other, own, other. The second visits show that the
    // account made on one server didn't overwrite the other's.
    const int64_t ownPID = startAndGetPID(*server), otherPID = startAndGetPID(otherServer);
    EXPECT_NE(ownPID, otherPID);
    for (const int64_t player : {ownPID, otherPID}) EXPECT_GE(player, Practice::FIRST_PLAYER_PID);
    EXPECT_EQ(startAndGetPID(*server), ownPID);
    EXPECT_EQ(startAndGetPID(otherServer), otherPID);
}

TEST_F(Title, DownloadsNothingAtTheSecondStart) {
    const auto start = [this] {
        // Imports texts that are older than the server's.
        EXPECT_EQ(Texts::ImportCsv("Term,English [en],German [de]\nVersionInfo,1,1\n"), "");
        world->LoadScene("title");
        if (!UntilScene("main")) return false;
        // Without this pause, IsCompleted could be true before the pictures were requested.
        PassTime(3);  // the home screen requests its pictures
        return Until([] { return AssetManager::Instance().IsCompleted(); });
    };
    ASSERT_TRUE(start());
    EXPECT_GT(ClientVersion::ResVersion(), 0);
    const int textVersion = LocalVersionChecker::GetLocalVersion();
    ASSERT_GT(textVersion, 1);
    // The file names carry the versions that the device already has, and just the host is
    // unreachable. A needless download would therefore fail instead of passing unnoticed.
    const std::string unreachableAddress = "https://127.0.0.1:1",
                      list = std::to_string(VersionManager::Instance().GetAssetFileVersion());
    server->resourceCheckOverrides["BaseAssetURL"] = unreachableAddress;
    server->resourceCheckOverrides["RefsFileName"] = unreachableAddress + "/" + ClientVersion::ResFileName() + ".refs";
    server->resourceCheckOverrides["AvFileName"] = unreachableAddress + "/" + list + ".av";
    server->resourceCheckOverrides["LocalFileName"] = unreachableAddress + "/" + std::to_string(textVersion) + ".zip";
    Restart();
    ASSERT_TRUE(start());
    // Checked separately because a failed text download doesn't stop the start. The import reset
    // the texts to version 1, so the newer ones must have come from the device.
    EXPECT_EQ(LocalVersionChecker::GetLocalVersion(), textVersion);
}

// -- consents

template <class Panel>
Ref<Panel> ShownPanel() {
    const Ref<Panel> panel = PrefabManager::Get<Panel>();
    return panel && panel->IsActive() ? panel : Ref<Panel>();
}

TEST_F(Title, WaitsForConsentToThePrivacyPolicy) {
    server->SetCountry("DE");
    world->LoadScene("title");
    ASSERT_TRUE(Until([] { return bool(ShownPanel<PanelGdprPrivacyPopup>()); }));
    const Ref<PanelGdprPrivacyPopup> popup = ShownPanel<PanelGdprPrivacyPopup>();
    touch->PressKey(Key::Escape);  // doesn't close the popup
    // Longer than the limit of about 30 seconds for servers: waiting for the player must not time
    // out.
    PassTime(40);
    EXPECT_TRUE(popup->IsActive());
    EXPECT_FALSE(popup->Proceed());
    touch->Tap(popup->btnReadNotice);
    EXPECT_TRUE(popup->Proceed());

    // Claiming to be under 16 withdraws the permission to proceed until a fitting date of birth is
    // chosen.
    touch->Tap(popup->btnCheckUnder16);
    EXPECT_FALSE(popup->Proceed());
    services->On("handset.PickDate").otherwise = Outcome::Success;
    const int year = DateTime::UtcNow().Year();
    // Born on 5 December, the first player is 16 or 17 today and the second 9 or 10, whatever the
    // current date. So the first contradicts the claim and the second fits it. The fitting age
    // comes last, so that the popup can be confirmed afterwards.
    for (const int age : {17, 10}) {
        services->date = DateTime::Of(year - age, 12, 5);
        touch->Tap(popup->btnDateOfBirth);
        Step();
        EXPECT_EQ(popup->Proceed(), age == 10);
    }
    EXPECT_EQ(popup->labelDateOfBirth->text, "December " + std::to_string(year - 10));
    touch->Tap(popup->btnOk);
    EXPECT_TRUE(UntilScene("main"));
    EXPECT_TRUE(AccountManager::Instance().IsCheckPrivacyPolicy());
}

TEST_F(Title, AsksKoreanPlayersToAcceptTheTermsOnce) {
    server->SetCountry("KR");
    world->LoadScene("title");
    ASSERT_TRUE(Until([] { return bool(ShownPanel<PanelTermsPopup>()); }));
    const Ref<PanelTermsPopup> popup = ShownPanel<PanelTermsPopup>();
    Step();
    // Nothing is accepted yet, so this tap must not store a consent.
    touch->Tap(popup->btnOk);
    EXPECT_EQ(Preferences::GetInt("Terms"), 0);
    touch->Tap(popup->btnSelectAll);
    // Takes back one consent after selecting all. The lobby must open anyway, as this one is
    // optional.
    touch->Tap(popup->termItems[PanelTermsPopup::NightPush]->btnCheck);
    touch->Tap(popup->btnOk);
    ASSERT_TRUE(UntilScene("main"));
    Restart();
    world->LoadScene("title");
    // Nobody taps here, so a second question would keep the lobby from opening and the wait would
    // fail.
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, PreloadsArenasForLaterMatches) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    std::vector<std::string> bundles;
    // An arena can name several bundles, separated by commas. The names are lowered before the
    // search for missing bundles.
    for (const int32_t arena : {101, 102, 103})  // the others are loaded before their first match
        for (const std::string& bundle : Split(Lower(DataManager::GetRefArena(arena)->ArenaAssetID), ","))
            bundles.push_back(bundle);
    EXPECT_TRUE(Until([&] { return MissingBundles(bundles).empty(); }));
}

// The character holds the weapon whose model arrives last.
TEST_F(Title, LoadsTheLobbysWeaponsBeforeItOpens) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    const auto findModel = [&](EEquipSlot slot) {
        const auto weapon = EquipmentManager::Instance().GetMyEquipment(slot);
        const Ref<Object> vehicle = world->Find<SelectEquipmentViewer>()->GetTrVehicle();
        // Empty while the weapon, the vehicle or the model is missing, so the test can poll it.
        return weapon && vehicle ? vehicle->Find(EquipmentManager::GetAssetID(weapon->ID) + "3rd") : Ref<Object>();
    };
    // Both models must have arrived, or a hidden throwing weapon would prove nothing.
    ASSERT_TRUE(Until([&] { return findModel(EEquipSlot::Weapon1) && findModel(EEquipSlot::ThrowWeapon); }));
    PassTime(1);
    EXPECT_TRUE(findModel(EEquipSlot::Weapon1)->IsActive());
    EXPECT_FALSE(findModel(EEquipSlot::ThrowWeapon)->IsActive());
}

TEST_F(Title, ForgetsAnExpiredArenaOfferAtTheNextStart) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    EXPECT_NE(ShopManager::Instance().UnlockOfferArenaID(), 0);
    Restart();
    server.reset();  // stopped while the clock changes, because it reads the clock, too
    using Clock = std::chrono::steady_clock;
    // Moves the clock three days ahead but keeps it running, so waits can still end. The start
    // time is captured before the new clock is set, because asking UtcNow inside the function
    // would call the function itself.
    DateTime::SetClock([later = DateTime::UtcNow() + TimeSpan::OfSeconds(3 * 86400), begin = Clock::now()] {
        return later + TimeSpan::OfSeconds(std::chrono::duration<double>(Clock::now() - begin).count());
    });
    StartServer();
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    EXPECT_EQ(ShopManager::Instance().UnlockOfferArenaID(), 0);
}

// -- the social network

TEST_F(Title, RestoresTheLinkedAccountOnAnotherDevice) {
    LogInAsRobin();
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));  // links the account without a question, since Robin hasn't played before
    ASSERT_TRUE(Until([] { return AccountManager::Instance().FacebookID == "42"; }));
    EXPECT_TRUE(GiftManager::Instance().GetGiftInfo(EGiftType::InterlockFacebok)) << "the lobby must show the reward";
    const int64_t firstPID = AccountManager::Instance().PID();

    // Erases the account on the device, while the server still links Robin to the first one. The
    // next start therefore makes a new account and finds the conflict.
    AccountManager::Instance().Save(0, "0");  // as on a new device
    Restart();
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    EXPECT_TRUE(NoticeText().starts_with("This account already has a garage")) << NoticeText();
    // Declining keeps the new account and logs out of the social network, which is why the next
    // start needs another login.
    TapNotice("m_LeftCancel");
    ASSERT_TRUE(UntilScene("main"));
    EXPECT_NE(AccountManager::Instance().PID(), firstPID);
    EXPECT_FALSE(FacebookManager::Instance().IsLoggedIn());

    Restart();
    LogInAsRobin();
    world->LoadScene("title");
    ASSERT_TRUE(UntilNotice());
    TapNotice("m_RightOkBtn");
    // The account can change before the lobby opens, so it is compared again once the scene is
    // reached.
    ASSERT_TRUE(Until([&] { return AccountManager::Instance().PID() == firstPID; }));
    Step();
    EXPECT_TRUE(UntilScene("main"));
    EXPECT_EQ(AccountManager::Instance().PID(), firstPID);
}

TEST_F(Title, OpensAgainAfterALogOutInItsLastFrame) {
    world->LoadScene("title");
    ASSERT_TRUE(UntilState(PhaseTitle::State::CONNECTED));
    AccountManager::Instance().LogOut();
    const Ref<PanelTitle> oldPanel = world->Find<PanelTitle>();
    // Two scene changes now compete: the log-out's and the one of the old title. The title must
    // win, and the reference to the old panel becomes empty because its scene was replaced.
    oldPanel->Start(OpenScene(oldPanel, "loading"));  // this scene has no assets to wait for
    Step();
    EXPECT_EQ(world->SceneName(), "title");
    EXPECT_FALSE(oldPanel);
}

TEST_F(Title, ContinuesWhenTheSocialNetworkIsSilent) {
    LogInAsRobin();
    services->On("social.Get").delaySeconds = 3600;
    world->LoadScene("title");
    // Each of the two states waits for its own answer, so each must give up by itself within 31
    // seconds.
    for (const auto state : {PhaseTitle::State::FACEBOOK_INIT, PhaseTitle::State::FACEBOOK_FRIEND}) {
        ASSERT_TRUE(UntilState(state));
        PassTime(31);
    }
    EXPECT_TRUE(UntilScene("main"));
}

TEST_F(Title, OffersToRenewAnExpiredSocialLogin) {
    LogInAsRobin();
    world->LoadScene("title");
    ASSERT_TRUE(UntilScene("main"));
    ASSERT_TRUE(Until([] { return AccountManager::Instance().FacebookID == "42"; }));
    // Logs out of the service without telling the game, whose account stays linked, as with an
    // expired login.
    Services::Get().social->Logout();
    // Drops the record of the login made at the beginning, so the counts below start at zero.
    services->calls.clear();
    services->On("social.Login").otherwise = Outcome::Cancelled;
    Restart();
    world->LoadScene("title");
    EXPECT_TRUE(UntilScene("main"));
    EXPECT_EQ(std::ranges::count(services->calls, "social.Login email user_friends public_profile"), 1);
    Restart();  // the game doesn't offer the login again for a week
    world->LoadScene("title");
    EXPECT_TRUE(UntilScene("main"));
    // The record of calls survives the restart, so a count of one means that this start added
    // none.
    EXPECT_EQ(std::ranges::count(services->calls, "social.Login email user_friends public_profile"), 1);
}

}  // namespace

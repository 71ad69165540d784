// The server's downloads, resource check, saved accounts and logins.
#include "practice/practice_server.h"

#include "core/log.h"
#include "game/net/engine/encryptor.h"
#include "game/refdata/data_manager.h"
#include "practice/lobby/requests.h"
#include "tests/game/products.h"
#include "tests/practice/practice_world.h"

namespace {
using Server = PracticeWorld;

// Where the resource check tells clients to download the tables.
std::string TablesPath(const PracticeServer& server) {
    HttpRequest request{.address = "https://127.0.0.1:" + std::to_string(server.Port()) + "/check"};
    const std::string form = "MSG=" + CEncryptor::Encrypt("{}");
    request.body = Bytes(form.begin(), form.end());
    const std::string settings = CEncryptor::Decrypt(ToText(Http::Call(request).body));
    const size_t begin = settings.find("/download/", settings.find("RefsFileName$"));
    return settings.substr(begin, settings.find(',', begin) - begin);
}

TEST_F(Server, ServesOnlyFilesFromTheDownloadFolder) {
    // The query is not part of the file name, so the file must be found despite it.
    EXPECT_EQ(ToText(Get("/download/8.av?t=1").body), "assets");
    // A path that leads out of the folder must get the same answer as a missing file, although
    // accounts.db exists.
    EXPECT_EQ(Get("/download/../../data/accounts.db").status, 404);
    EXPECT_EQ(Get("/download/").status, 404);
    EXPECT_EQ(Get("/nothing").status, 404);
    EXPECT_EQ(Get("/ping").error, "");
}

TEST_F(Server, RefusesLargeRequests) {  // many unfinished large requests would fill the server's memory
    HttpRequest request{.address = "https://127.0.0.1:" + std::to_string(server->Port()) + "/ping",
                        .body = Bytes(1000)};
    EXPECT_EQ(Http::Call(request).error, "");
    // This is 1,048,576 bytes. The server's limit must lie somewhere between the 1,000 bytes
    // accepted above and this size.
    request.body->resize(1 << 20);
    EXPECT_NE(Http::Call(request).error, "");
}

TEST_F(Server, SendsItsAddressesOnlyToCorrectlyEncryptedRequests) {
    // Returns the decrypted settings, or the HTTP status as text if the request failed, so that
    // one string covers both outcomes.
    const auto sendForm = [&](const std::string& form) {
        HttpRequest request{.address = "https://127.0.0.1:" + std::to_string(server->Port()) + "/check"};
        request.body = Bytes(form.begin(), form.end());
        const HttpResponse answer = Http::Call(request);
        return answer.error.empty() ? CEncryptor::Decrypt(ToText(answer.body)) : std::to_string(answer.status);
    };
    const std::string form = "MSG=" + CEncryptor::Encrypt("{}");
    const std::string host = "127.0.0.1:" + std::to_string(server->Port());
    EXPECT_NE(sendForm(form).find("RefsFileName$https://" + host + "/download/"), std::string::npos);
    EXPECT_NE(sendForm(form).find("ServerURL$wss://" + host + "/lobby"), std::string::npos);
    // The running server must use the changed entry in its next answer, without a restart.
    server->resourceCheckOverrides["RemainMaintenanceSec"] = "600";
    EXPECT_NE(sendForm(form).find("RemainMaintenanceSec$600"), std::string::npos);
    EXPECT_EQ(sendForm("MSG=nonsense"), "400");
    // Unlike the previous text, this one is encrypted correctly, so its length alone must lead to
    // the refusal.
    EXPECT_EQ(sendForm("MSG=" + CEncryptor::Encrypt(std::string(10'000, 'x'))), "400")
        << "a text that takes long to decrypt must be refused";
}

// With newer tables than the server's, clients would show other prices than players pay.
TEST_F(Server, ServesTheTablesItStartedWithAfterAContentBuild) {
    const std::string path = TablesPath(*server);
    // The build replaces the table file 7 with 9. The old path must keep working, so the server
    // cannot depend on the file that was there when it started.
    ASSERT_TRUE(Files::Delete(content / "download/7.refs"));
    ASSERT_TRUE(Files::Replace(content / "download/9.refs", AsBytes("new tables")));
    EXPECT_EQ(TablesPath(*server), path);
    EXPECT_EQ(Get(path).status, 200);
}

TEST_F(Server, RepeatsLimitedOffersAndNews) {
    const TimeSpan day = TimeSpan::OfSeconds(86400);
    DateTime now = DateTime::SteadyNow();
    std::string oldPath;
    std::map<int32_t, DateTime> newsTimes;  // by page: when it was first shown
    // Each round reads the tables as a client would, checks the days until the offer ends, and
    // moves the clock just past that end. The variables now and newsTimes carry over, so a page
    // that returns in a later week is noticed too.
    for (int week = 0; week < 3; ++week) {
        const std::string path = TablesPath(*server);
        EXPECT_NE(path, oldPath) << "clients must download the new end";
        oldPath = path;
        TableTexts tables;
        ASSERT_TRUE(CFileCompressor::ExtractToDataStrings(Get(path).body, tables));
        ASSERT_TRUE(CReferenceManager::Instance().Load(tables));
        const DateTime end = DataManager::GetRefShopProduct(STARTER_PACKAGE)->EndTime;
        EXPECT_GT(end, now);
        EXPECT_LE(end, now + TimeSpan::OfSeconds(7 * 86400));
        // For a known page, try_emplace keeps the time at which it was first seen. A page first
        // seen on Monday at noon passes on that day, but if it is still there on Tuesday at noon,
        // now equals the stored time plus a day and the check fails.
        for (; now < end; now = now + day)
            for (const CRefLoginPopUp* page : DataManager::GetRefLoginPopups(INT32_MAX, now))
                EXPECT_LT(now, newsTimes.try_emplace(page->OrderID, now).first->second + day)
                    << "players must not read the same news on several days";
        now = end + TimeSpan::OfSeconds(1);
        DateTime::SetClock([now] { return now; });
        // Gives the server a run with the new time, in which it can renew the offer before the
        // next download.
        MainThreadQueue::Run();
    }
    EXPECT_FALSE(newsTimes.empty());
    DateTime::SetClock({});
}

TEST_F(Server, SendsNewPlayersEverythingThatTheLobbyWaitsFor) {
    // This login without arguments creates an account, so the numbers below are those that a new
    // player starts with: 7 pieces of equipment, 3 daily missions and 2 ranking seasons.
    TestClient player(server->Port());
    EXPECT_GE(player.Login().PID, Practice::FIRST_PLAYER_PID);
    EXPECT_EQ(player.Take<CPData_NotifyEquipInfo>()->Equips.size(), 7u);
    EXPECT_TRUE(player.Take<CPData_NotifyRouletteInfo>());
    EXPECT_GT(player.Take<CPData_NotifyMoneyInfo>()->Gold, 0);
    EXPECT_TRUE(player.Take<CPData_NotifyWinChestInfo>());
    EXPECT_TRUE(player.Take<CPData_NotifyArenaRecordInfo>());
    EXPECT_TRUE(player.Take<CPData_NotifyUnlockOfferInfo>());
    EXPECT_TRUE(player.Take<CPData_NotifyTrophyCollectRewardInfo>());
    EXPECT_TRUE(player.Take<CPData_NotifyTrophyCollectInfo>());
    EXPECT_EQ(player.Take<CPData_NotifyDailyMissionInfo>()->DailyMission->Missions.size(), 3u);
    EXPECT_TRUE(player.Take<CPData_NotifyFreeChestInfo>());
    EXPECT_TRUE(player.Take<CPData_NotifyKillChestInfo>());
    EXPECT_EQ(player.Take<CPData_NotifyRankingSeasonInfo4C>()->RankingSeasonInfos.size(), 2u);
}

TEST_F(Server, OpensASavedAccountOnlyWithItsKey) {
    const CPData_LoginAck firstLogin = TestClient(server->Port()).Login();
    // After the restart, the server has to read the account from its file.
    Restart();
    EXPECT_EQ(TestClient(server->Port()).Login(firstLogin.PID, firstLogin.AccessKey).PID, firstLogin.PID);
    // A device whose PID belongs to another player here, for example after the accounts were deleted.
    const CPData_LoginAck otherLogin = TestClient(server->Port()).Login(firstLogin.PID, "other key");
    EXPECT_EQ(otherLogin.ErrorCode, EErrorCode::SUCCESS) << "the player must be able to play";
    // The wrong key leads to a new account instead of a refusal, and the key of that account must
    // open it again.
    EXPECT_NE(otherLogin.PID, firstLogin.PID);
    EXPECT_EQ(TestClient(server->Port()).Login(otherLogin.PID, otherLogin.AccessKey).PID, otherLogin.PID);
    EXPECT_EQ(ToText(*Files::Read(data / "accounts.db")).find(firstLogin.AccessKey), std::string::npos);
}

TEST_F(Server, ReplacesADamagedCertificate) {
    // The server is stopped before a file is cut to 150 characters. Each file is damaged by
    // itself, after the server has replaced the previous one, and a login over TLS shows that the
    // new pair works.
    for (const char* name : {"key.pem", "certificate.pem"}) {
        server.reset();
        const std::string truncatedText = ToText(*Files::Read(data / name)).substr(0, 150);
        ASSERT_TRUE(Files::Replace(data / name, AsBytes(truncatedText)));
        Restart();
        EXPECT_NE(TestClient(server->Port()).Login().PID, 0) << name;
    }
}

TEST_F(Server, ExecutesCheatCommandsOnlyIfTheyAreEnabled) {
    Enter();
    for (const bool areCheatsEnabled : {false, true}) {
        server->EnableCheats(areCheatsEnabled);
        const int64_t oldGold = Gold();
        client->Send(CPData_NotifyCheatCommand{.ItemType = EItemType::Gold, .ItemValue = 1000});
        // With cheats disabled there is no change to wait for, so the test waits for a fixed time
        // in both cases.
        client->Run([] { return false; }, 0.5f);
        EXPECT_EQ(Gold() >= oldGold + 1000, areCheatsEnabled);
    }
}

TEST_F(Server, EndsASessionWhenItsPlayerLogsInAgain) {
    TestClient& firstClient = Enter();
    TestClient secondClient(server->Port());
    EXPECT_EQ(secondClient.Login(login.PID, login.AccessKey).ErrorCode, EErrorCode::SUCCESS);
    EXPECT_EQ(firstClient.Take<CPData_NotifyRejectInfo>()->RejectReason, ERejectReason::DuplicateLogin);
    // The handlers of TestClient append each event with a space after it, so this also checks the
    // order: first the rejection, then the end of the session.
    EXPECT_TRUE(firstClient.Run([&] { return firstClient.netEvents.ends_with("reject leave "); }))
        << firstClient.netEvents;
}

TEST_F(Server, AnswersEvenRequestsThatItCannotHandle) {
    Enter();
    // The handler map is shared by the whole process. One entry is taken out here and put back at
    // the end, or later tests such as AllHaveAHandler would miss it.
    auto& handlers = const_cast<std::map<EProtocolID, Practice::RequestHandler>&>(Practice::LobbyRequestHandlers());
    auto removedHandler = handlers.extract(C2LSProtocol::PlayRouletteReq);
    std::string logText;
    OnLog.Set({nullptr, [&](const LogEntry& entry) { logText = entry.text; }});
    // Roulette 1 was requested, but the answer has the ID 0: the client must get an answer even
    // though no handler has filled it in.
    EXPECT_EQ(client->Ask<CPData_PlayRouletteAck>(CPData_PlayRouletteReq{.RouletteID = 1}).RouletteID, 0);
    EXPECT_NE(logText.find("PlayRouletteReq"), std::string::npos);
    // The log callback refers to the local logText, so it must be removed before the test returns.
    OnLog.Clear();
    handlers.insert(std::move(removedHandler));
}

TEST(PracticeRequests, AllHaveAHandler) {
    for (const ProtocolName& protocol : C2LSProtocol::Protocols)
        EXPECT_TRUE(protocol.id == C2LSProtocol::LoginReq || Practice::LobbyRequestHandlers().contains(protocol.id))
            << protocol.name;
}

}  // namespace

// The popup with a player's records and equipment.
#include "game/lobby/bars/panel_profile_popup.h"
#include "game/lobby/bars/profiles.h"
#include "game/managers/services/achievement.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "services/services.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/look.h"
#include "tests/platform/full_disk.h"

// Tests the profile popup through simulated touches and server messages. A fixture fills in a
// known account and equipment before the lobby opens, so the expected texts can be worked out from
// its numbers; a test then opens the popup, reads its labels or taps its buttons, and takes the
// requests that the client has sent. For another player's profile the test delivers the answer
// itself, while the one test without the fixture leaves the answering to a ServedHome. The
// language and the achievement screen are set globally, so the tests that change them put them
// back.
static const std::vector<CEquipInfo> ITEMS{
    {.ID = CROSSBOW, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 5, .Count = 3},
    {.ID = AXE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 10},
    {.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Level = 1, .Count = 20},
    {.ID = VIKING_HELMET, .Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .Level = 2},
    {.ID = VEST, .Type = EEquipType::Armor, .Slot = EEquipSlot::Armor, .Level = 3},
    {.ID = LID_SHIELD, .Type = EEquipType::Shield, .Slot = EEquipSlot::Shield, .Level = 4},
    {.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 6},
    {.ID = CAR_WASH, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Consumable, .Level = 1, .Count = 5}};

struct Profiles : testing::Test {
    HomeWorld home;
    Ref<PanelProfilePopup> popup;
    // The equipment, the option and the totals must be in place before Open(), so that the lobby
    // starts with them. DisableViewEquip starts as false, which means that other players can see
    // the equipment; hiding it must therefore send true.
    Profiles() {
        home.AddInstalledBundles();
        home.LogIn();
        home.Deliver(CPData_NotifyEquipInfo{.Equips = ITEMS});
        home.Deliver(CPData_NotifyConfigInfo{.Configs = {{EPlayerConfig::DisableViewEquip, false}}});
        AccountManager& account = AccountManager::Instance();
        account.TotalPlayCount = 1234;
        account.TotalWinCount = 617;
        account.TotalKillCount = 12;
        // More than a 32-bit integer can hold, so a narrowing on the way to the label would show
        // up in the test of the records.
        account.TotalWinningGold = 5'000'000'000;
        home.Open();
    }
    // Sets popup, so a test must call this before it uses popup or RecordText().
    void OpenOwnProfile() {
        EXPECT_TRUE(home.touch.Tap(home.top->btnProfile));
        home.Run(0.5f);
        popup = PrefabManager::Shown<PanelProfilePopup>();
        ASSERT_TRUE(popup);
    }
    std::string RecordText(int row) {  // returns "Battles: 1,234"
        // The rows of the grid are named by their number with three digits: row 8 is found as
        // "008".
        const Ref<Object> object = popup->gridBattle->Host()->Find(Format("{0:000}", row));
        const Ref<UIProfileBattleItem> item = object->Get<UIProfileBattleItem>();
        return item->labelCategory->text + ": " + item->labelValue->text;
    }
};

TEST_F(Profiles, HideThePlayersEquipmentOnlyIfThePlayerConfirms) {
    OpenOwnProfile();
    home.Run(2);
    Look(*home.world, "profile");
    EXPECT_EQ(RecordText(0), "Battles: 1,234");
    EXPECT_EQ(RecordText(1), "Coins won: 5,000,000,000");
    // 617 wins in 1,234 battles are exactly half.
    EXPECT_EQ(RecordText(3), "Win rate: 50%");
    EXPECT_EQ(RecordText(8), "Knock-out ratio: 12") << "without deaths, the ratio must be the number of knock-outs";
    EXPECT_EQ(popup->weaponData_2.Level->text, "10");
    EXPECT_FALSE(popup->labelName->Host()->IsActive()) << "only the player's ID must be shown";

    // The button turns objDefender on at once, but only in the popup. Closing the popup without
    // confirming must drop the choice, so no request may have been sent.
    EXPECT_TRUE(home.touch.Tap(popup->btnEquipView));
    EXPECT_TRUE(popup->objDefender->IsActive());
    EXPECT_TRUE(home.touch.Tap(popup->btnClose));
    home.Run(0.5f);
    EXPECT_TRUE(home.Take<CPData_UpdateConfigReq>().empty());

    OpenOwnProfile();
    EXPECT_FALSE(popup->objDefender->IsActive()) << "the option must not change until the server has confirmed it";
    EXPECT_TRUE(home.touch.Tap(popup->btnEquipView));
    EXPECT_TRUE(home.touch.Tap(popup->btnFacebookConfirm));
    home.Run(0.5f);
    const auto requests = home.Take<CPData_UpdateConfigReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_TRUE(requests[0].ConfigValue);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList)) << "touches must be free again";
}

TEST_F(Profiles, ShowHowManyAwardsThePlayerHasWon) {
    Services::SetAchievementScreen(Achievement::ShowCompletedCount);  // as the game does
    home.services->On("gameServices.SignIn");
    AccountManager::Instance().TotalTrophy = 45;  // the first award needs 30
    OpenOwnProfile();
    EXPECT_TRUE(home.touch.Tap(popup->objAchievementButton));
    home.Run(0.5f);
    EXPECT_EQ(PrefabManager::Get<PanelCommonPopup>()->m_NoticeLabel->text, "Awards won: 1");
    // The callback is kept outside the fixture, so without this line it would stay set for the
    // tests that follow.
    Services::SetAchievementScreen({});
}

// Other players still see the equipment then.
TEST(Profile, ShowsTheEquipmentIfTheServerCannotSaveThatItIsHidden) {
    ServedHome home;
    ASSERT_TRUE(home.GoHome());
    const auto openProfile = [&] {
        EXPECT_TRUE(home.touch.Tap(home.top->btnProfile));
        home.Run(0.5f);
        return PrefabManager::Get<PanelProfilePopup>();
    };
    const Ref<PanelProfilePopup> popup = openProfile();
    EXPECT_TRUE(home.touch.Tap(popup->btnEquipView));
    {
        // The disk is full only inside these braces, while the server tries to save the confirmed
        // option. The profile is opened again afterwards, so the check sees the state that
        // remains.
        const FullDisk fullDisk(1);
        EXPECT_TRUE(home.touch.Tap(popup->btnFacebookConfirm));
        home.Run(0.5f);
    }
    // An active objDefender would mean that the client took the option as set although it wasn't
    // saved.
    EXPECT_FALSE(openProfile()->objDefender->IsActive());
}

TEST_F(Profiles, ShowGermansADecimalComma) {
    ASSERT_TRUE(Texts::SetLanguage("German"));
    OpenOwnProfile();
    home.Run(2);
    // ONLY_SHOWN leaves out hidden entries, so index 1 is the second visible one. If there are
    // fewer, at() throws and the test fails instead of reading past the end.
    const Ref<UIProfileAchieveItem> weaponProgress =
        popup->gridAchieve->Host()->AllBelow<UIProfileAchieveItem>(ONLY_SHOWN).at(1);
    EXPECT_EQ(weaponProgress->labelCategory->text + " " + weaponProgress->labelPercent->text, "Waffen 6,06%");
    // The language is global and would otherwise stay German for later tests, which compare
    // English texts.
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

TEST_F(Profiles, OfOtherPlayersComeFromTheServer) {
    OpenProfile(*home.screen, 42);
    EXPECT_EQ(home.Take<CPData_AnotherPlayerProfileReq>().size(), 1u);
    home.Deliver(CPData_AnotherPlayerProfileAck{
        .PlayerProfileInfo = CAnotherPlayerProfileInfo{.PlayerPID = 42, .CountryCode = "IS", .TrophyCnt = 1234567}});
    home.Run(1);
    popup = PrefabManager::Shown<PanelProfilePopup>();
    ASSERT_TRUE(popup);
    Look(*home.world, "profile-hidden");
    EXPECT_EQ(popup->labelName->text, "ID : 42");
    // The answer above contains no equipment, so equipHide has to be shown. The achievements, the
    // equipment button and the login button must be off in another player's profile.
    EXPECT_TRUE(popup->equipHide->IsActive());
    EXPECT_FALSE(popup->objAchieve->IsActive() || popup->btnEquipView->IsActive() ||
                 popup->btnFacebookLogin->IsActive());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(popup->IsActive());

    OpenProfile(*home.screen, 42);  // the player leaves the screen before the answer arrives
    home.screen->OutNow();
    home.Deliver(CPData_AnotherPlayerProfileAck{.PlayerProfileInfo = CAnotherPlayerProfileInfo{.PlayerPID = 42}});
    EXPECT_FALSE(popup->IsActive());
}

TEST_F(Profiles, KeepAccessKeyWhenAccountLinkingIsRefused) {
    OpenOwnProfile();
    const std::string key = AccountManager::Instance().AccessKey();
    // The refusal still carries a PID and a key, so the client has to look at ErrorCode before it
    // uses either. Storing "another" would replace the key of the player's present account.
    home.Deliver(CPData_InterlockFacebookAck{
        .ErrorCode = EErrorCode::NOT_ENOUGH_GOLD, .InterlockedPlayerPID = 7, .AccessKey = "another"});
    EXPECT_EQ(AccountManager::Instance().AccessKey(), key);
}

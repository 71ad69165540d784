// Scenarios in the lobby: an account and the player's taps. The expected record is the text file of the same name.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_chest.h"
#include "game/lobby/economy/shop/ui_outgame_shop_equip.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/lobby/economy/shop/ui_outgame_shop_special.h"
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/ui_outgame_equip_category.h"
#include "game/lobby/match/panel_matching.h"
#include "game/lobby/progression/panel_date_popup.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "lobby_log.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/rankings.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/products.h"

namespace {

// A step is a tap or an action. A plain string turns into a tap, whose `action` stays empty, and a
// title with a function becomes an action; the test at the end tells the two apart by this. Both
// constructors are implicit, so lists can mix the two forms.
struct Step {
    std::string name;
    std::function<void(LobbyLog&)> action;
    Step(const char* tap) : name(tap) {}
    Step(const char* title, std::function<void(LobbyLog&)> act) : name(title), action(std::move(act)) {}
};
using RecordArrival = Flag<struct RecordArrivalTag>;
// The name is used twice: as the name of the test, where the test library allows only letters,
// digits and underscores, and as the name of the text file with the expected record. Renaming a
// scenario means renaming its file.
struct LobbyScenario {
    const char* name;
    std::function<void(Practice::Account&)> prepare;
    std::vector<Step> steps;
    RecordArrival isArrivalRecorded = false;  // records the opening of the lobby, too
};

// The common start of the scenarios: all but new_player use this account, directly or through
// another function, so a change here can alter almost all records. Callers make their own changes
// after it, because it overwrites the chests, missions and privacy settings.
void MakeExperienced(Practice::Account& account) {
    const DateTime now = DateTime::SteadyNow();
    ShopManager::PrevArenaID(account.offerArena);  // marks this arena's offer as shown
    account.privacy = {};
    account.gold = 12000;
    account.cash = 3400;
    account.maxArena = 102;
    account.Record(101) = {101, 150, 78, 30, 16, 14, 71, 23, 64, 2600};  // all numbers differ, to reveal mix-ups
    account.Record(102) = {102, 45, 35, 5, 2, 3, 9, 4, 8, 350};
    account.wonTrophies = 155;
    // Takes the season numbers from the clock, as a fixed number would sooner or later belong to a
    // season that has ended. AddSeasonRewards() uses exactly that.
    for (const CRankingSeasonInfo& season : Practice::SeasonsAt(now))
        account.seasons.push_back(
            {season.RankingType, season.SeasonNum, season.RankingType == ERankingType::GoldRush ? 900 : 60});
    account.bestStreak = 6;
    account.streak = 1;
    // The four slots show four states: a chest without an opening time, one whose time passed 5
    // seconds ago, one that has 28,000 s (7:46:40 h) to go, and no chest at all. Element i holds
    // slot i + 1, which AddMatchResult() relies on when it assigns slot 4 to `winChests[3]`.
    account.winChests = {{.Slot = 1, .ChestID = 1},
                         {.Slot = 2, .ChestID = 2, .OpenTime = now + TimeSpan::OfSeconds(-5)},
                         {.Slot = 3, .ChestID = 4, .OpenTime = now + TimeSpan::OfSeconds(28000)},
                         {.Slot = 4}};
    account.freeChests = {.count = 0, .nextCharge = now + TimeSpan::OfSeconds(5000)};
    account.killChest = {.chances = 1, .kills = 4, .nextRefresh = now + TimeSpan::OfSeconds(30000)};
    account.dailyOffer = {102,
                          now + TimeSpan::OfSeconds(43200),
                          {{EEquipType::Weapon, GOLDEN_CROSSBOW, 0},
                           {EEquipType::Weapon, REPEATING_CROSSBOW, 0},
                           {EEquipType::Helmet, SKULL_HELMET, 0},
                           {EEquipType::Armor, KNIGHT_ARMOUR, 0},
                           {EEquipType::Shield, DOOR_SHIELD, 0},
                           {EEquipType::Vehicle, CHOPPER, 0}}};
    const auto makeMission = [](int64_t id, int type, EMissionState state, int32_t count) {
        return CMissionInfo{.ID = id, .Type = EMissionType(type), .State = state, .ProgressCount = count};
    };
    // Two missions are completed and one is under way. AddExpiringTimers() removes the last
    // element, so the unfinished one has to stay at the end.
    account.missions = {
        .NextRefreshTime = now + TimeSpan::OfSeconds(3600),
        .Missions = {makeMission(11, 1, EMissionState::Completed, 3), makeMission(62, 6, EMissionState::Completed, 1),
                     makeMission(22, 2, EMissionState::Progress, 1)}};
}

template <class Panel>
Step Open(
    const char* title, std::function<void(Panel&)> fill = [](Panel&) {}) {
    // `fill` is copied into the step, as the step runs long after this call. By default it leaves
    // the panel as it is.
    return {title, [fill](LobbyLog&) { OpenPopup<Panel>(fill); }};
}
// Skips through all rewards of a chest.
const Step REVEAL_REWARDS{"reveal all rewards", [](LobbyLog& log) {
                              // Looks up the panel when the step runs, since this constant is
                              // created before there is a lobby.
                              const Ref<PanelOpenChest> chest = PrefabManager::Get<PanelOpenChest>();
                              // The key stands for a tap that skips to the next reward. The loop
                              // ends at the page with the total; the limit of 150 rounds, or 150 ×
                              // 0.3 = 45 s, ends it if that page never comes.
                              for (int taps = 0; taps < 150 && !chest->objRewardTotal->IsActive(); ++taps) {
                                  log.touch.PressKey(Key::Escape);
                                  log.Watch(0.3f);
                              }
                          }};
Step Swipe(const char* title, Vector2 from, Vector2 to) {
    return {title, [=](LobbyLog& log) { log.touch.Swipe(from, to, 0.2f); }};
}
// Both drag along one axis only: y from 200 to 500, and x from 900 to 300. SCENARIOS copies these
// steps, so they must be defined above it, as such globals of a file are initialized in order.
const Step SCROLL_ON = Swipe("scroll on", {900, 200}, {900, 500}),
           NEXT_PAGE = Swipe("next page", {900, 300}, {300, 300});
const char* const BACK = "back";
// The button belongs to the page with the total, so this tap has to follow REVEAL_REWARDS.
const char* const TAKE_REWARDS = "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalCenterOK";
Step OpenSection(const char* title, EShopType section) {
    // Calls the screen directly instead of tapping, so the step doesn't need a visible button for
    // the section.
    return {title, [section](LobbyLog&) { LobbyScreens::Get().OpenShop(section); }};
}

// Taps an item in the inventory's open category.
Step TapItem(const char* title, int32_t item) {
    return {title, [item](LobbyLog& log) {
                const Ref<PanelEquip> inventory = PrefabManager::Get<PanelEquip>();
                // The search covers the category that is open at this moment, so the steps before
                // must have opened the right one, as by a tap on the slot of an equipped item.
                const Ref<UIOutgameEquipSlot> cell =
                    inventory->m_uiEquipCategory->GetCategorySlot(inventory->CurrentSlottype(), item);
                ASSERT_TRUE(cell) << "the inventory must show item " << item;
                EXPECT_TRUE(log.touch.Tap(cell->BtnSlot));
                // The log does this itself for steps that are plain taps; here the action has to,
                // so that both kinds of tap measure delays from the same moment.
                log.CountTimeFromNow();
            }};
}
// Taps the buy button of a product or item, in the shop or in the small shop that covers it.
template <class Cell>
Step TapOffer(const char* title, int32_t id) {
    return {title, [id](LobbyLog& log) {
                const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
                const auto cells = log.world->All<Cell>();
                const auto cell = std::ranges::find_if(cells, [&](const Ref<Cell>& one) {
                    // The small shop can offer the same product as the shop behind it. While a
                    // popup is open, only a cell inside it counts, as the covered one isn't what
                    // the player would tap; without a popup, the first cell with the ID is taken.
                    return one->ID() == id && (!popup || one->Host()->template Above<UIPopupPanel>() == popup);
                });
                ASSERT_NE(cell, cells.end()) << "the shop must offer " << id;
                EXPECT_TRUE(log.touch.Tap((*cell)->btnBuy));
                log.CountTimeFromNow();
            }};
}

// Waits in real time for the text, because a thread downloads it.
void OpenPrivacyPolicy(LobbyLog& log) {
    OpenPopup<PanelGdprPrivacyPopup>();
    const Ref<Label> state = PrefabManager::Get<PanelGdprPrivacyPopup>()->labelState;
    // Must be read before the queue runs, or the downloaded text could already be there and the
    // wait would last until the limit.
    const std::string waiting = state->text;
    EXPECT_TRUE(MainThreadQueue::RunUntil(
        [&] {
            // Steps of 0 s let the world update without moving its clock, so the real duration of
            // the download doesn't show in the recorded delays.
            log.world->Step(0);
            return state->text != waiting;
        },
        60));
}

// Runs after the login, while the player's own account isn't linked. The new account then has the
// social user's id, so the next attempt to link meets a conflict. Its 4,321 coins differ from the
// player's 12,000, so the two can be told apart.
void LinkOtherAccount(LobbyLog& log) {
    Practice::Accounts::Transaction transaction(log.servers.accounts);
    Practice::Account& otherAccount = log.servers.accounts.Create("FR");
    otherAccount.facebookID = log.services->user.id;
    otherAccount.gold = 4321;
    EXPECT_TRUE(transaction.Commit());
}

// A friend of the social network has an account, too. All numbers differ, to reveal mix-ups.
void AddFriend(LobbyLog& log) {
    Practice::Accounts::Transaction transaction(log.servers.accounts);
    Practice::Account& friendAccount = log.servers.accounts.Create("FR");
    Practice::FillNewAccount(friendAccount);
    // The id of the first friend in the list that LobbyLog's constructor gives to the services;
    // this is what joins the two.
    friendAccount.facebookID = "300000000000001";
    friendAccount.firstName = "Mina";
    friendAccount.Record(101) = {101, 9120, 9110, 40, 26, 14, 81, 33, 74, 3600};
    friendAccount.bestStreak = 7;
    friendAccount.streak = 2;
    EXPECT_TRUE(transaction.Commit());
}

void AddMatchResult(Practice::Account& account) {
    MakeExperienced(account);
    MutableRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;
    // One grenade is left here; UseUpGrenades() takes it away to get the case of an empty stock
    // with everything else equal.
    for (CEquipInfo& item : account.equips)
        if (item.ID == GRENADE) item.Count = 1;
    // The match leaves traces in two places: the account holds the chest in slot 4, and the
    // client's AccountManager holds the result with its kills, coins and trophies. The chest's ID
    // and slot must agree in both.
    account.winChests[3] = {.Slot = 4, .ChestID = 1};
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{
        .KillCnt = 3, .RewardGold = 300, .RewardTrophy = 12, .RewardChestID = 1, .RewardChestSlot = 4};
}
void UseUpGrenades(Practice::Account& account) {
    AddMatchResult(account);
    for (CEquipInfo& item : account.equips)
        if (item.ID == GRENADE) item.Count = 0;
}
void AddThirdVictory(Practice::Account& account) {  // the popup that asks for a rating appears
    MakeExperienced(account);
    account.killChest.kills = 0;
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{.RewardTrophy = 12};  // 0 kills and no chest
    AccountManager::Instance().GameConnectCount(3);
    AccountManager::Instance().ConnectWinCnt = 3;
}
void AddGiftsAndResults(Practice::Account& account) {
    MakeExperienced(account);
    // Undoes the mark that MakeExperienced() has set, so that the offer of the arena counts as not
    // yet shown.
    ShopManager::PrevArenaID(0);
    // Makes four gifts: 500 coins, 50 gems, 70 coins and 7 gems. With the equipment and the chest
    // below, there are six.
    for (const int amount : {500, 70}) {
        Practice::AddGift(account, EGiftType::System, EItemType::Gold, 0, amount);
        Practice::AddGift(account, EGiftType::System, EItemType::Cash, 0, amount / 10);
    }
    Practice::AddGift(account, EGiftType::System, EItemType::Equip, CROSSBOW, 3);
    Practice::AddGift(account, EGiftType::System, EItemType::Chest, 2, 1);
    std::vector<CRankingRecordInfo> records;
    // Twelve ranks with scores from 950 down to 400. The player is third; the others get IDs from
    // 21 to 32, without 23, as rank 3 is the player's.
    for (int32_t rank = 1; rank <= 12; ++rank)
        records.push_back({rank, rank == 3 ? account.PID : rank + 20, 1000 - 50 * rank, "DE", "", "Nobody"});
    account.seasonResults = {{ERankingType::GoldRush, 1, 1, records}, {ERankingType::League, 3, 4, records}};
}
void AddSeasonRewards(Practice::Account& account) {  // rewards of seasons that ended while the player was away
    MakeExperienced(account);
    account.seasons = {{ERankingType::League, 1, 250}, {ERankingType::GoldRush, 1, 30}};
}
void UnlockArena(Practice::Account& account) {
    MakeExperienced(account);
    // MakeExperienced() sets maxArena to 102; the lower value here makes arena 102 look newly
    // reached.
    AccountManager::Instance().MaxUnlockArenaID = 101;  // the highest arena before this visit
}
void MakeNewPlayer(Practice::Account& account) {
    ShopManager::PrevArenaID(account.offerArena);
    account.privacy = {};
    // Takes the chest from the game's configuration, so the scenario follows a change of the
    // tables. A new account must already have its first slot, as the element is assigned to and
    // not added.
    account.winChests[0].ChestID = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
}
void AddFreeChests(Practice::Account& account) {
    MakeExperienced(account);
    account.freeChests = {.count = 2, .nextCharge = DateTime::SteadyNow() + TimeSpan::OfSeconds(5000)};
    // With 10 kills instead of 4, the chest for kills is ready: in the scenario, the first tap on
    // BtnMissionList leads to rewards, and the second to the missions.
    account.killChest.kills = 10;
}
void AddExpiringTimers(Practice::Account& account) {  // they expire during the scenario
    MakeExperienced(account);
    const auto timeIn = [](double seconds) { return DateTime::SteadyNow() + TimeSpan::OfSeconds(seconds); };
    // The timers end 2 s apart, at 8, 10, 12, 14 and 16 s, so that no two fall together. The three
    // waits of the scenario take 3 × (2.5 + 2) = 13.5 s, including the 2 s that each step watches
    // at its end.
    account.winChests[2].OpenTime = timeIn(8);
    account.freeChests = {.count = 0, .nextCharge = timeIn(10)};
    account.killChest = {.chances = 0, .kills = 10, .nextRefresh = timeIn(12)};
    account.nextFreeRoulette = timeIn(14);
    // Removes the unfinished mission and leaves the two completed ones, so the list is one short
    // when the refresh is due at 16 s.
    account.missions.Missions.pop_back();
    account.missions.NextRefreshTime = timeIn(16);
}
void AddCards(Practice::Account& account) {
    MakeExperienced(account);
    for (CEquipInfo& item : account.equips) {
        // Eight more of each item the account owns, and 9 more levels for armour. The shotgun and
        // the tomato grenades are added after the loop, so they keep exactly the values given
        // there.
        item.Count += 8;
        item.Level += item.Type == EEquipType::Armor ? 9 : 0;
    }
    account.equips.push_back({.ID = SHOTGUN, .Type = EEquipType::Weapon, .Level = 3, .Count = 2});
    account.equips.push_back({.ID = TOMATO_GRENADE, .Type = EEquipType::Weapon, .Level = 1, .Count = 3});
}

// The limits come from one lookup per type. The default case is meant for vehicles and would also
// take a type that is added later, so a new type needs a case of its own.
int32_t MaxLevel(const CEquipInfo& item) {
    switch (item.Type) {
        case EEquipType::Weapon: return DataManager::GetRefWeaponLVupMaxLevel(item.ID);
        case EEquipType::Helmet: return DataManager::GetRefHelmetLVupMaxLevel(item.ID);
        case EEquipType::Armor: return DataManager::GetRefArmorLVupMaxLevel(item.ID);
        case EEquipType::Shield: return DataManager::GetRefShieldLVupMaxLevel(item.ID);
        default: return DataManager::GetRefVehicleLVupMaxLevel(item.ID);
    }
}
void MakeChampion(Practice::Account& account) {  // has the maximum trophies of each arena, and all trophy rewards
    MakeExperienced(account);
    account.gold = 1234567;
    account.cash = 98765;
    account.maxArena = 103;
    // Takes the limits from the tables instead of fixed numbers, so the account stays at the
    // maximum when they change. Only Trophy is set; the other numbers in the records stay.
    for (const CRefArena& arena : DataManager::DicRefArena()) account.Record(arena.ArenaID).Trophy = arena.MaxTrophy;
    account.wonTrophies = 40000;
    for (const CRefTrophyCollect* step : DataManager::GetListTrophyCollect()) account.trophyRewards.push_back(step->ID);
    for (CEquipInfo& item : account.equips) item.Level = std::max(item.Level, MaxLevel(item));
    // Added after the loop above, which would raise them to the highest level; they stay at level
    // 2.
    for (const int32_t weapon : {GOLDEN_CROSSBOW, FLAME_THROWER, RIFLE})  // of grades 4, 3 and 2
        account.equips.push_back({.ID = weapon, .Type = EEquipType::Weapon, .Level = 2, .Count = 1});
    account.division = 5;
    account.winChests = {{.Slot = 1}, {.Slot = 2}, {.Slot = 3}, {.Slot = 4}};
    account.killChest.chances = account.killChest.kills = 0;
    account.missions.Missions.clear();
    account.socialRewards = {ESocialRewardType::InterlockedFacebook, ESocialRewardType::FacebookLike};
    // The same id and first name as the social user of LobbyLog's constructor, so this account is
    // linked from the start.
    account.facebookID = "300000000000000";
    account.firstName = "Robin";
    account.dailyOffer = {103, DateTime::SteadyNow() + TimeSpan::OfSeconds(9000), {}};
    account.videos = {103, 99, DateTime::SteadyNow() + TimeSpan::OfSeconds(9000)};
}

// Gives the last argument of a scenario a readable name. Without it, the arrival is played but
// left out of the log.
constexpr RecordArrival RECORD_ARRIVAL = true;
// Steps build on each other: each starts with the screen that the one before has left, so taking
// one out or adding one can make later taps miss. The number of BACK steps must match the popups
// that the account brings up. After a change, the record has to be written again.
const LobbyScenario SCENARIOS[] = {
    {"home",
     MakeExperienced,
     {"PanelBattle BtnArrowLeft",
      "PanelBattle BtnArrowRight",
      "PanelBattle BtnArrowRight",
      "PanelBattle BtnArrowLeft",
      "PanelBattle BtnTrophyInfoSelect",
      "PanelBattle side.btnSidePopup",
      BACK,
      {"watch a video", [](LobbyLog& log) { log.screen->ShowVideoAds(); }},
      "PanelVideoAdPopup btnVideo",
      BACK,
      "PanelBattle BtnThrowing"},
     RECORD_ARRIVAL},
    {"after_a_match", AddMatchResult, {{"wait", [](LobbyLog& log) { log.Run(5); }}}, RECORD_ARRIVAL},
    {"last_grenade", UseUpGrenades, {BACK}, RECORD_ARRIVAL},
    {"rating_request", AddThirdVictory, {"PanelRatePopup BtnCancle"}, RECORD_ARRIVAL},
    {"login_popups",
     AddGiftsAndResults,
     {BACK, BACK, BACK, BACK, BACK, REVEAL_REWARDS, TAKE_REWARDS, BACK, BACK, BACK, BACK, BACK, BACK},
     RECORD_ARRIVAL},
    {"demotion",
     [](Practice::Account& account) {
         MakeExperienced(account);
         account.division = 3;
         // An amount of 0 in the ended season, against the 250 in AddSeasonRewards(), and division
         // 3 leave the player room to fall.
         account.seasons = {{ERankingType::League, 1, 0}};
     },
     {BACK, {"wait", [](LobbyLog& log) { log.Run(3); }}, "PanelResultWeekDivisionPopup btnConfirm"},
     RECORD_ARRIVAL},
    {"new_arena", UnlockArena, {BACK, BACK}, RECORD_ARRIVAL},
    {"season_rewards",
     AddSeasonRewards,
     {BACK, BACK, BACK, BACK, "PanelResultWeekDivisionPopup btnConfirm", BACK, BACK},
     RECORD_ARRIVAL},
    {"new_player",
     MakeNewPlayer,
     {"PanelBattle uiWinChestInfos.0.BtnOpen", "PanelBoxPopup BtnStartUnlock", "PanelBattle uiWinChestInfos.0.BtnOpen",
      "PanelBoxPopup BtnCash", REVEAL_REWARDS, TAKE_REWARDS},
     RECORD_ARRIVAL},
    {"korea",
     [](Practice::Account& account) {
         MakeExperienced(account);
         // The country is the only difference from the account in "home", so differences in the
         // settings and the shop come from it.
         account.country = "KR";
     },
     {"PanelOutgameTop btnSettings", BACK, "PanelOutgameBottom m_buttons.0.Trans"},
     RECORD_ARRIVAL},
    {"chests",
     MakeExperienced,
     {"PanelBattle uiWinChestInfos.0.BtnOpen", BACK, "PanelBattle uiWinChestInfos.3.BtnOpen",
      "PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnCash", BACK, BACK, BACK, REVEAL_REWARDS,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnRetry", REVEAL_REWARDS,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK", "PanelBattle uiWinChestInfos.0.BtnOpen",
      "PanelBoxPopup BtnStartUnlock"}},
    {"full_reveal",  // watches the rewards instead of skipping through them
     [](Practice::Account& account) {
         MakeExperienced(account);
         // The second slot is used because its opening time has already passed, so the first tap
         // opens the chest without a wait or a payment.
         account.winChests[1].ChestID = DataManager::GetRefCommonconfigValueToInt("GiftChestRewardID");
     },
     {"PanelBattle uiWinChestInfos.1.BtnOpen",
      "PanelOpenChest BtnOK",
      {"watch", [](LobbyLog& log) { log.Watch(3); }},
      {"watch", [](LobbyLog& log) { log.Watch(3); }}}},
    {"last_video",
     [](Practice::Account& account) {
         MakeExperienced(account);
         account.videos = {102, 6, DateTime::SteadyNow() + TimeSpan::OfSeconds(9000)};
     },
     {{"watch a video", [](LobbyLog& log) { log.screen->ShowVideoAds(); }}, REVEAL_REWARDS, TAKE_REWARDS, BACK}},
    {"adverts",
     [](Practice::Account& account) {
         MakeExperienced(account);
         // IsEnterTargetedAdEntryPoint stays unset, as MakeExperienced() clears the privacy
         // settings. That is why the steps below meet PanelGdprTargetedAdPopup, which
         // adverts_again doesn't.
         account.privacy.IsEnablePrivacyPolicy = account.privacy.IsEnableTargetedAd = true;
         account.privacy.IsCheckPrivacyPolicy = true;
     },
     {"PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnAD", "PanelGdprTargetedAdPopup btnOk", BACK,
      "PanelOutgameTop btnSettings"}},
    {"adverts_again",  // the player has been asked for consent before
     [](Practice::Account& account) {
         MakeExperienced(account);
         account.privacy.IsEnablePrivacyPolicy = account.privacy.IsEnableTargetedAd = true;
         // One more flag than in "adverts": the tap on BtnAD then leads on without a question, so
         // BACK follows at once.
         account.privacy.IsCheckPrivacyPolicy = account.privacy.IsEnterTargetedAdEntryPoint = true;
     },
     {"PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnAD", BACK}},
    {"missions",
     MakeExperienced,
     {"PanelBattle BtnMissionList", "PanelMissionPopup list.grid.0.btnReward",
      "PanelMissionPopup list.grid.1.btnRefresh", "PanelMissionPopup list.grid.0.btnReward", REVEAL_REWARDS,
      TAKE_REWARDS, BACK}},
    {"free_chests",
     AddFreeChests,
     {"PanelBattle BtnFreeReward", REVEAL_REWARDS, TAKE_REWARDS, "PanelBattle BtnMissionList", REVEAL_REWARDS,
      TAKE_REWARDS, "PanelBattle BtnMissionList", "PanelMissionPopup freeGift.btnReward", REVEAL_REWARDS, TAKE_REWARDS,
      BACK}},
    {"timers_expire",
     AddExpiringTimers,
     {{"wait", [](LobbyLog& log) { log.Run(2.5f); }},
      {"wait", [](LobbyLog& log) { log.Run(2.5f); }},
      {"wait", [](LobbyLog& log) { log.Run(2.5f); }}}},
    {"trophies",
     MakeExperienced,
     {"PanelOutgameTop btnTrophy", "PanelMissionTrophyPopup m_listMissionTrophyContents.5.uiSmallBoxType.objReward",
      "PanelMissionTrophyPopup m_listMissionTrophyContents.4.uiSmallBoxType.objReward", BACK,
      "PanelMissionTrophyPopup m_listMissionTrophyContents.6.uiBigBoxType.objReward", REVEAL_REWARDS, TAKE_REWARDS,
      NEXT_PAGE, BACK}},
    {"equipment",
     AddCards,
     {"PanelOutgameBottom m_buttons.1.Trans",
      SCROLL_ON,
      "PanelEquip m_uiEquippedEquipmentSlot.1.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.6.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.4.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.4.BtnSlot",
      BACK,
      "PanelEquip m_uiEquippedEquipmentSlot.3.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.0.BtnSlot",
      TapItem("the equipped crossbow", CROSSBOW),
      "PanelEquipPopup m_uiPanelEquip.m_btnUpgrade",
      BACK,
      BACK,
      BACK,
      TapItem("the shotgun", SHOTGUN),
      "PanelEquipComparePopup uiEquipCompare.BtnEquip",
      "PanelEquip m_uiEquippedEquipmentSlot.1.BtnSlot",
      TapItem("the crossbow", CROSSBOW),
      "PanelEquipComparePopup uiEquipCompare.BtnLevelUp",
      BACK,
      BACK,
      BACK,
      "PanelEquip m_uiEquippedEquipmentSlot.2.BtnSlot",
      TapItem("the equipped grenade", GRENADE),
      "PanelEquipPopup m_uiPanelEquip.ConsumableBuy_1.Btn",
      BACK,
      BACK,
      TapItem("the tomato grenade", TOMATO_GRENADE),
      "PanelEquipComparePopup uiEquipCompare.ConsumableBuy_2.Btn",
      BACK}},
    {"shop",
     AddCards,
     {"PanelOutgameBottom m_buttons.0.Trans",
      TapOffer<UIOutgameShopSpecialItem>("a package", STARTER_PACKAGE),
      BACK,
      BACK,
      BACK,
      BACK,
      OpenSection("equipment", EShopType::Equip),
      TapOffer<UIOutgameShopEquipItem>("an armour", KNIGHT_ARMOUR),
      BACK,
      TapOffer<UIOutgameShopEquipItem>("a weapon", GOLDEN_CROSSBOW),
      "PanelEquipPopup m_uiPanelEquip.NoConsumableBuy.Btn",
      "PanelEquipPopup m_uiPanelEquip.NoConsumableBuy.Btn",  // now the item is owned
      BACK,
      OpenSection("chests", EShopType::Chest),
      TapOffer<UIOutgameShopChestItem>("a chest", SILVER_CHEST),
      "PanelBoxPopup BtnOnlyCash",
      REVEAL_REWARDS,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK",
      OpenSection("gems", EShopType::Cash),
      TapOffer<UIOutgameShopMoneyItem>("500 gems", CASH_500),
      BACK,
      BACK,
      OpenSection("coins", EShopType::Gold),
      TapOffer<UIOutgameShopMoneyItem>("1,100 coins", GOLD_1100),
      BACK}},
    {"package",  // with coins and a chest
     MakeExperienced,
     {"PanelOutgameBottom m_buttons.0.Trans", TapOffer<UIOutgameShopSpecialItem>("a package", PIT_CREW_PACKAGE), BACK,
      BACK, BACK, BACK, REVEAL_REWARDS, "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK", BACK}},
    {"restored_package",  // the game had ended during the purchase
     [](Practice::Account& account) {
         MakeExperienced(account);
         // The purchase comes back as a gift, so the scenario gets the package without a tap in
         // the shop. The ID appears as a number and as text, and both name the same package.
         Practice::AddGift(account, EGiftType::RestorePurchase, EItemType::Package, 5002, 1, "5002");
     },
     {BACK, BACK, BACK, REVEAL_REWARDS, "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK"}},
    {"failed_purchases",
     MakeExperienced,
     {"PanelOutgameBottom m_buttons.0.Trans",
      {"payments are cancelled", [](LobbyLog& log) { log.services->On("store.Buy").otherwise = Outcome::Cancelled; }},
      TapOffer<UIOutgameShopSpecialItem>("a package", STARTER_PACKAGE),
      {"payments fail", [](LobbyLog& log) { log.services->On("store.Buy").otherwise = Outcome::Failed; }},
      TapOffer<UIOutgameShopSpecialItem>("a package", STARTER_PACKAGE)}},
    {"small_shops",
     MakeExperienced,
     {"PanelOutgameTop btnGameMoney", Open<PanelShopCoinPopup>("coins are short"),
      TapOffer<UIOutgameShopMoneyItem>("200 coins", GOLD_200), BACK, BACK, Open<PanelShopCashPopup>("gems are short"),
      TapOffer<UIOutgameShopMoneyItem>("80 gems", CASH_80), BACK, BACK}},
    {"rankings",
     MakeExperienced,
     {"PanelOutgameBottom m_buttons.3.Trans", "PanelRank btnLeague.ButtonObject", "PanelRank league.btnDivisionInfo",
      "PanelRank btnGlobal.ButtonObject", SCROLL_ON, "PanelRank btnLeague.ButtonObject",
      "PanelRank btnGlobal.ButtonObject", "PanelRank btnInfo", BACK, "PanelRank btnGoldRush.ButtonObject",
      "PanelRank goldrush.grid.0.btnRewardInfo", BACK, "PanelRank goldrush.grid.1", BACK}},
    {"profile_of_a_friend",
     MakeExperienced,
     {{"a friend plays, too", AddFriend},
      "PanelOutgameTop btnSettings",
      "PanelOptionPopup BtnFacebookLogin",
      REVEAL_REWARDS,
      TAKE_REWARDS,
      BACK,
      "PanelOutgameBottom m_buttons.3.Trans",
      "PanelRank btnGlobal.ButtonObject",
      "PanelRank global.grid.0",
      BACK}},
    {"friends",
     MakeExperienced,
     {"PanelOutgameBottom m_buttons.4.Trans", "PanelGiftbox BtnConnectToFacebook", REVEAL_REWARDS, TAKE_REWARDS,
      "PanelGiftbox uiInBox.EnoughGiftInbox.uiGrid.0.BtnAcceptSend", "PanelGiftbox BtnSendRequest",
      "PanelGiftbox uiSendRequest.uiGrid.0.BtnOn", "PanelGiftbox uiSendRequest.BtnSendRequest",
      "PanelGiftbox BtnInviteFriends", "PanelGiftbox BtnInBox"}},
    {"options",
     MakeExperienced,
     {"PanelOutgameTop btnSettings", "PanelOptionPopup items.0.btnClick", "PanelOptionPopup items.9.btnPlus",
      "PanelOptionPopup BtnFacebookLogin", REVEAL_REWARDS, TAKE_REWARDS, "PanelOptionPopup BtnFacebookRefresh", BACK,
      "PanelOptionPopup BtnFacebookLike", BACK, REVEAL_REWARDS, TAKE_REWARDS, BACK, "PanelOutgameTop btnProfile",
      "PanelProfilePopup btnEquipView", BACK}},
    {"linked_in_profile",
     MakeExperienced,
     {"PanelOutgameTop btnProfile", "PanelProfilePopup btnFacebookLogin", REVEAL_REWARDS, TAKE_REWARDS}},
    {"linked_elsewhere",  // the social user is already linked to another account
     MakeExperienced,
     {"PanelOutgameTop btnSettings",
      {"another account was linked", LinkOtherAccount},
      "PanelOptionPopup BtnFacebookLogin",
      "PanelCommonPopup m_LeftCancel"}},
    {"account_changed",
     MakeExperienced,
     {"PanelOutgameTop btnSettings",
      {"another account was linked", LinkOtherAccount},
      "PanelOptionPopup BtnFacebookLogin",
      "PanelCommonPopup m_RightOkBtn",
      {"the title appears", [](LobbyLog& log) { log.Watch(2); }}}},
    {"champion",
     MakeChampion,
     {"PanelOutgameTop btnTrophy", BACK, "PanelOutgameTop btnProfile", BACK, "PanelOutgameTop btnSettings",
      "PanelOptionPopup BtnFacebookLogin", BACK, "PanelBattle BtnMissionList", BACK,
      "PanelOutgameBottom m_buttons.1.Trans", "PanelEquip m_uiEquippedEquipmentSlot.0.BtnSlot", BACK,
      "PanelOutgameBottom m_buttons.0.Trans", "PanelOutgameBottom m_buttons.3.Trans",
      "PanelOutgameBottom m_buttons.4.Trans"},
     RECORD_ARRIVAL},
    {"dialogs",
     MakeExperienced,
     {Open<PanelTermsPopup>("terms"),
      "PanelTermsPopup termItems.0.btnCheck",
      "PanelTermsPopup btnSelectAll",
      "PanelTermsPopup btnOk",
      {"privacy", OpenPrivacyPolicy},
      "PanelGdprPrivacyPopup btnCheckUnder16",
      "PanelGdprPrivacyPopup btnReadNotice",
      "PanelGdprPrivacyPopup btnCheckUnder16",
      "PanelGdprPrivacyPopup btnOk",
      Open<PanelDatePopup>("a date"),
      "PanelDatePopup btnMonthBack",
      "PanelDatePopup btnYearNext",
      BACK,
      Open<PanelLoginNewsPopup>("news"),
      BACK,
      Open<PanelRatePopup>("a rating"),
      "PanelRatePopup BtnOK",
      Open<PanelUnlockBonusPopup>("new weapons"),
      BACK,
      Open<PanelOfferSpecialPopup>(
          "an offer",
          [](PanelOfferSpecialPopup& popup) { popup.Init(*DataManager::GetRefShopProduct(STARTER_PACKAGE)); }),
      BACK,
      Open<PanelOptionLanguagePopup>("languages"),
      "PanelOptionLanguagePopup grid.1",
      BACK}},
    {"search_cancelled",
     MakeExperienced,
     {{"start the search", [](LobbyLog& log) { EXPECT_TRUE(log.touch.Tap(log.screen->BtnStartSelectKill)); }},
      "PanelMatchFinder btnLeave",
      {"wait", [](LobbyLog& log) { log.Run(2); }}}},
    {"search_refused",
     MakeExperienced,
     {{"the server is full",
       [](LobbyLog& log) {
           // Set in a step, after the login. The entry stays, so a further search would be
           // refused, too.
           log.servers.lobby.refusals[CPData_MatchReq::DeclaredID] = EErrorCode::MATCH_NOT_FOUND_BATTLE_SERVER;
       }},
      "PanelBattle BtnStartSelectKill",
      {"wait", [](LobbyLog& log) { log.Run(2); }}}},
    {"match_found",
     MakeExperienced,
     {"PanelBattle BtnStartSelectKill",
      {"wait", [](LobbyLog& log) { log.Until([] { return bool(PrefabManager::Shown<PanelMatching>()); }, 30); }},
      "PanelMatching changeEquipment",
      {"wait", [](LobbyLog& log) { log.Run(2); }}}},
    {"roulette",
     MakeExperienced,
     {"PanelBattle BtnFreeRoulette",
      "PanelRoulette BtnSlotInfo",
      BACK,
      "PanelRoulette uiFreeRoulette.BtnStart",
      {"wait for the wheel", [](LobbyLog& log) { log.Run(4); }},
      "PanelRoulette BtnAccept",
      "PanelRoulette uiPremiumRoulette.BtnStart",
      {"wait for the wheel", [](LobbyLog& log) { log.Run(4); }},
      "PanelRoulette BtnAccept",
      BACK}},
};

// The parameter is a position in SCENARIOS, which the test and the function for its name both look
// up.
class Lobby : public testing::TestWithParam<size_t> {};
TEST_P(Lobby, LooksAndSoundsAsRecorded) {
    const LobbyScenario& scenario = SCENARIOS[GetParam()];
    LobbyLog log;
    log.LogIn(scenario.prepare, scenario.isArrivalRecorded);
    // An empty action marks a tap, whose name is also the field to look for. For other steps, the
    // name is merely the title in the log.
    for (const Step& step : scenario.steps)
        if (step.action)
            log.Do(step.name, [&] { step.action(log); });
        else
            log.Do(step.name);
    log.Compare(scenario.name);
}
// Range() excludes its end, so the last index is the size minus 1. The names give tests such as
// Seen/Lobby.LooksAndSoundsAsRecorded/home, which a filter can pick, and they must be unique.
INSTANTIATE_TEST_SUITE_P(Seen, Lobby, testing::Range(size_t(0), std::size(SCENARIOS)),
                         [](const auto& scenario) { return std::string(SCENARIOS[scenario.param].name); });

}  // namespace

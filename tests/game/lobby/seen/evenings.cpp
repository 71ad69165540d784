// Who comes home, and what he taps there. What he sees of it stands in the text of the evening's name.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"
#include "game/lobby/match/panel_matching.h"
#include "game/lobby/progression/panel_date_popup.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "lobby_log.h"
#include "practice/lobby/gifts.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/products.h"

namespace {

// One thing he does. Without an act it is a plain tap, and its text must be something LobbyLog::Do
// can act on by itself: the path of a widget, such as "PanelBattle BtnArrowLeft", or BACK. With an
// act the text is only a name for what the function does.
struct Step {
    std::string what;
    std::function<void(LobbyLog&)> act;
    // Not explicit, so that a list of steps can hold bare strings. It leaves act empty, and by
    // that the test tells a tap from a call.
    Step(const char* tap) : what(tap) {}
    Step(const char* name, std::function<void(LobbyLog&)> call) : what(name), act(std::move(call)) {}
};
using ArrivalTold = Flag<struct ArrivalToldTag>;
// One row of the table and one test. The name labels the test as well as the text it is compared
// with, so it must be unique and made of letters, digits and underscores, as GoogleTest demands of
// parameter names.
struct Evening {
    const char* name;
    std::function<void(Practice::Account&)> prepare;
    std::vector<Step> steps;
    ArrivalTold isArrivalTold = false;  // what he sees on coming home
};

// The account behind every evening but the newcomer's. It replaces whole fields such as winChests
// and missions, so the other preparations call it first and change single values afterwards;
// called last, it would undo them.
void Experienced(Practice::Account& account) {
    // Read once, so that all times below count from the same moment: -5 seconds is a chest whose
    // time is up, 4000 seconds one with more than an hour to go.
    const DateTime now = DateTime::Steady();
    ShopManager::PrevArenaID(account.offerArena);  // its offer was shown
    account.privacy = {};
    account.gold = 12000;
    account.cash = 3400;
    account.maxArena = 102;
    account.Record(101) = {101, 150, 120, 30, 16, 14, 71, 23, 64, 2600};  // no two numbers alike
    account.Record(102) = {102, 45, 35, 5, 2, 3, 9, 4, 8, 350};
    account.bestStreak = 6;
    account.streak = 1;
    // The index is the slot less one, and other preparations rely on that: winChests[3] is slot 4.
    // The four differ on purpose of coverage: a chest without an opening time, one that is due,
    // one that must wait, and a slot without a chest.
    account.winChests = {{.Slot = 1, .ChestID = 1},
                         {.Slot = 2, .ChestID = 2, .OpenTime = now + Span::OfSeconds(-5)},
                         {.Slot = 3, .ChestID = 3, .OpenTime = now + Span::OfSeconds(4000)},
                         {.Slot = 4}};
    account.freeChests = {.count = 0, .nextCharge = now + Span::OfSeconds(5000)};
    // Four kills lie between the other cases: IsPleased sets them to 0, HasFreeChests and IsLate
    // to 10.
    account.killChest = {.chances = 1, .kills = 4, .nextRefresh = now + Span::OfSeconds(30000)};
    const auto mission = [](int64_t id, int type, EMissionState state, int32_t count) {
        return CMissionInfo{.ID = id, .Type = EMissionType(type), .State = state, .ProgressCount = count};
    };
    // Two missions are completed and one is in progress. The one in progress must stay last, since
    // IsLate removes it with pop_back and keeps the completed ones.
    account.missions = {
        .NextRefreshTime = now + Span::OfSeconds(3600),
        .Missions = {mission(11, 1, EMissionState::Completed, 3), mission(62, 6, EMissionState::Completed, 1),
                     mission(22, 2, EMissionState::Progress, 1)}};
}

// Makes a step that opens a popup directly, without the taps that would lead to it. By default
// fill does nothing; a popup that needs data gets it there, as the special offer does with its
// product.
template <class Panel>
Step Open(
    const char* what, std::function<void(Panel&)> fill = [](Panel&) {}) {
    // The step keeps its own copy of fill and runs it only when its turn comes. The table of
    // evenings is built before main, so whatever fill looks up is not touched until the test is
    // under way.
    return {what, [fill](LobbyLog&) { OpenPopup<Panel>(fill); }};
}
// All that a chest holds, piece by piece, as fast as he can tap.
const Step LOOK{"he looks at it all", [](LobbyLog& diary) {
                    // Fetched when the step runs, so one LOOK serves every evening that opens a
                    // chest. EVENINGS copies it while being built, as it does ON and ASIDE, so
                    // these constants must be defined above the table.
                    const Ref<PanelOpenChest> chest = PrefabManager::Get<PanelOpenChest>();
                    // The total is checked before each strike, so no further Escape is sent once
                    // it shows, and none at all if it shows from the start. The limit of 150
                    // rounds of 0.3 seconds, 45 seconds in all, keeps a chest that does not finish
                    // from hanging the test.
                    for (int taps = 0; taps < 150 && !chest->objRewardTotal->IsActive(); ++taps) {
                        diary.touch.Strike(Key::Escape);
                        diary.Watch(0.3f);
                    }
                }};
Step Swipe(const char* what, Vector2 from, Vector2 to) {
    return {what, [=](LobbyLog& diary) { diary.touch.Swipe(from, to, 0.2f); }};
}
// ON moves 300 along y with x unchanged, ASIDE moves 600 towards smaller x with y unchanged, so
// each stroke is purely vertical or purely horizontal.
const Step ON = Swipe("he scrolls on", {900, 200}, {900, 500}), ASIDE = Swipe("he pages on", {900, 300}, {300, 300});
const char* const BACK = "back";
// Closes the chest's total by its centre button. The evenings "chests", "shop", "a_pack" and
// "a_restored_pack" name BtnTotalOK instead, so check which button a new evening needs before
// using this one.
const char* const TAKE = "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalCenterOK";
// Goes straight to a part of the shop through LobbyScreens, so the steps that follow do not depend
// on how far the shop was scrolled before.
Step Section(const char* what, EShopType section) {
    return {what, [section](LobbyLog&) { LobbyScreens::Get().OpenShop(section); }};
}

// Its text comes from afar, by a thread that knows no stepped clock.
void ReadPrivacy(LobbyLog& diary) {
    // The popup must be opened before its label is read: the text it shows at first is the mark by
    // which the arrival of the real one is recognised.
    OpenPopup<PanelGdprPrivacyPopup>();
    const Ref<Label> state = PrefabManager::Get<PanelGdprPrivacyPopup>()->labelState;
    // A copy, not a reference, since the label's text is about to change and is compared with
    // this.
    const std::string waiting = state->text;
    // Waits until the label differs from its first text, whatever the new text is. If the limit of
    // 60 runs out, the expectation fails but the evening goes on, so later steps may fail as a
    // consequence.
    EXPECT_TRUE(MainThreadQueue::RunUntil(
        [&] {
            // A step of zero lets the world take a turn without moving its clock, so however long
            // the text takes, the game's time stays the same from run to run.
            diary.world->Step(0);
            return state->text != waiting;
        },
        60));
}

// He comes back from a match with three kills and a chest. The grenade is given a view and a count
// of one here, so that HasThrownTheLast differs from this in the count alone.
void HasFought(Practice::Account& account) {
    Experienced(account);
    // This changes the reference table and not the account, so it holds for whatever reads the
    // grenade's row afterwards.
    ChangeRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;
    for (CEquipInfo& item : account.equips)
        if (item.ID == GRENADE) item.Count = 1;
    // Must agree with the result below: the same chest, 1, in the same slot, 4. Experienced left
    // that slot without a chest.
    account.winChests[3] = {.Slot = 4, .ChestID = 1};
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{
        .KillCnt = 3, .RewardGold = 300, .RewardTrophy = 12, .RewardChestID = 1, .RewardChestSlot = 4};
}
// Builds on HasFought and then lowers the grenade's count from 1 to 0. The entry itself stays in
// the list, so he still owns the item but has none left.
void HasThrownTheLast(Practice::Account& account) {
    HasFought(account);
    for (CEquipInfo& item : account.equips)
        if (item.ID == GRENADE) item.Count = 0;
}
void IsPleased(Practice::Account& account) {  // as somebody who may be asked how he likes it
    Experienced(account);
    // Experienced left four kills here; they are cleared to match a result without any.
    account.killChest.kills = 0;
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{.RewardTrophy = 12};  // no kill, no chest
    // The number of connections and the wins are both set to three, which goes with the evening's
    // name, "a_third_victory".
    AccountManager::Instance().GameConnectCount(3);
    AccountManager::Instance().ConnectWinCnt = 3;
}
// Everything that can greet him at once: an offer not yet shown, six gifts and two season results.
// The steps of "greetings" close these one after another, so adding or removing one here shifts
// the steps there.
void HasNews(Practice::Account& account) {
    Experienced(account);
    // Takes back what Experienced set, so that the stored arena no longer equals the account's
    // offerArena. It has to come after that call.
    ShopManager::PrevArenaID(0);
    // Gives four gifts in turn: 500 gold, 50 cash, 70 gold and 7 cash. The cash is a tenth of the
    // gold, by whole-number division.
    for (const int amount : {500, 70}) {
        Practice::AddGift(account, EGiftType::System, EItemType::Gold, 0, amount);
        Practice::AddGift(account, EGiftType::System, EItemType::Cash, 0, amount / 10);
    }
    Practice::AddGift(account, EGiftType::System, EItemType::Equip, CROSSBOW, 3);
    Practice::AddGift(account, EGiftType::System, EItemType::Chest, 2, 1);
    std::vector<CRankingRecordInfo> places;
    // Twelve places with scores falling from 950 to 400. He is third with 850, under his own PID;
    // the others get ids from 21 to 32, with 23 left out because that place is his.
    for (int32_t rank = 1; rank <= 12; ++rank)
        places.push_back({rank, rank == 3 ? account.PID : rank + 20, 1000 - 50 * rank, "DE", "", "Nobody"});
    // Both results share the same list of places and differ in their other numbers, so that a
    // mix-up of the two kinds would be visible.
    account.seasonResults = {{ERankingType::GoldRush, 1, 1, places}, {ERankingType::League, 3, 4, places}};
}
void HasPlaces(Practice::Account& account) {  // of seasons that ended while he was away
    Experienced(account);
    // Unlike seasonResults in HasNews, these entries carry no list of places. "a_season_is_lost"
    // uses the same field with a single League entry that ends in 0 instead of 250.
    account.seasons = {{ERankingType::League, 1, 250}, {ERankingType::GoldRush, 1, 30}};
}
void HasANewArena(Practice::Account& account) {
    Experienced(account);
    // One below the maxArena of 102 that Experienced gives the account. The gap between the two is
    // what makes the arena new.
    AccountManager::Instance().MaxUnlockArenaID = 101;  // until now
}
// Does not call Experienced: he keeps the account as it is made, apart from the lines below. It
// therefore needs an account that already has a first chest slot.
void IsNew(Practice::Account& account) {
    ShopManager::PrevArenaID(account.offerArena);
    account.privacy = {};
    // The chest is looked up by its key in the game's data, so the evening follows that data if
    // the id changes.
    account.winChests[0].ChestID = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
}
void HasFreeChests(Practice::Account& account) {
    Experienced(account);
    // Two free chests are ready, where Experienced has none, and the next one is still 5000
    // seconds away, so the count does not grow during the evening.
    account.freeChests = {.count = 2, .nextCharge = DateTime::Steady() + Span::OfSeconds(5000)};
    // With ten kills the first tap on BtnMissionList is followed by LOOK and TAKE in
    // "free_chests"; only after the second do the steps go on inside the mission popup.
    account.killChest.kills = 10;
}
// The times lie two seconds apart, from 8 to 16, so that each change falls at a moment of its own
// and can be told from the others.
void IsLate(Practice::Account& account) {  // all that has a time begins anew while he watches
    Experienced(account);
    // Reads the clock at each call, unlike the single now in Experienced.
    const auto in = [](double seconds) { return DateTime::Steady() + Span::OfSeconds(seconds); };
    account.winChests[2].OpenTime = in(8);
    account.freeChests = {.count = 0, .nextCharge = in(10)};
    account.killChest = {.chances = 0, .kills = 10, .nextRefresh = in(12)};
    account.nextFreeRoulette = in(14);
    // Drops the mission in progress, which leaves the two completed ones and a gap to be filled at
    // the next refresh.
    account.missions.Missions.pop_back();
    account.missions.NextRefreshTime = in(16);
}
void HasCards(Practice::Account& account) {
    Experienced(account);
    // Eight more cards of each item he has; armor also rises nine levels, so level 1 becomes 10,
    // while other types keep theirs.
    for (CEquipInfo& item : account.equips) {
        item.Count += 8;
        item.Level += item.Type == EEquipType::Armor ? 9 : 0;
    }
    // Added after the loop, so the shotgun keeps its count of 2 and level of 3 and does not get
    // the eight extra cards.
    account.equips.push_back({.ID = SHOTGUN, .Type = EEquipType::Weapon, .Level = 3, .Count = 2});
}

// Gives the flag a readable name in the table. Rows that leave it out get false, and LogIn is told
// so.
constexpr ArrivalTold FROM_THE_DOOR = true;
const Evening EVENINGS[] = {
    {"home",
     Experienced,
     {"PanelBattle BtnArrowLeft",
      "PanelBattle BtnArrowRight",
      "PanelBattle BtnArrowRight",
      "PanelBattle BtnArrowLeft",
      "PanelBattle BtnTrophyInfoSelect",
      "PanelBattle side.btnSidePopup",
      BACK,
      {"he watches a video", [](LobbyLog& diary) { diary.screen->ShowVideoAds(); }},
      "PanelVideoAdPopup btnVideo",
      BACK,
      "PanelBattle BtnThrowing"},
     FROM_THE_DOOR},
    {"after_a_match", HasFought, {{"he waits", [](LobbyLog& diary) { diary.Run(5); }}}, FROM_THE_DOOR},
    {"the_last_grenade", HasThrownTheLast, {BACK}, FROM_THE_DOOR},
    {"a_third_victory", IsPleased, {"PanelRatePopup BtnCancle"}, FROM_THE_DOOR},
    {"greetings",
     HasNews,
     {BACK, BACK, BACK, BACK, BACK, LOOK, TAKE, BACK, BACK, BACK, BACK, BACK, BACK},
     FROM_THE_DOOR},
    {"a_season_is_lost",
     [](Practice::Account& account) {
         Experienced(account);
         account.division = 3;
         // A League season that ends in 0, together with division 3 above, is the case in which he
         // goes down.
         account.seasons = {{ERankingType::League, 1, 0}};
     },
     {BACK, {"he waits", [](LobbyLog& diary) { diary.Run(3); }}, "PanelResultWeekDivisionPopup btnConfirm"},
     FROM_THE_DOOR},
    {"a_new_arena", HasANewArena, {BACK, BACK}, FROM_THE_DOOR},
    {"seasons_end",
     HasPlaces,
     {BACK, BACK, BACK, BACK, "PanelResultWeekDivisionPopup btnConfirm", BACK, BACK},
     FROM_THE_DOOR},
    {"newcomer",
     IsNew,
     {"PanelBattle uiWinChestInfos.0.BtnOpen", "PanelBoxPopup BtnStartUnlock", "PanelBattle uiWinChestInfos.0.BtnOpen",
      "PanelBoxPopup BtnCash", LOOK, TAKE},
     FROM_THE_DOOR},
    {"korea",
     [](Practice::Account& account) {
         // Comes first because it resets many fields; the country is then the one difference from
         // the usual account.
         Experienced(account);
         account.country = "KR";
     },
     {"PanelOutgameTop btnSettings", BACK, "PanelOutgameBottom m_buttons.0.Trans"},
     FROM_THE_DOOR},
    {"chests",
     Experienced,
     {"PanelBattle uiWinChestInfos.0.BtnOpen", BACK, "PanelBattle uiWinChestInfos.3.BtnOpen",
      "PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnCash", BACK, BACK, BACK, LOOK,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnRetry", LOOK,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnGuideArrowRight",
      "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK", "PanelBattle uiWinChestInfos.0.BtnOpen",
      "PanelBoxPopup BtnStartUnlock"}},
    {"treasure",  // watched to its end
     [](Practice::Account& account) {
         Experienced(account);
         // Slot 2 is the one whose opening time passed five seconds ago, so it can be opened at
         // once. Only the kind of chest changes here; the time set by Experienced stays.
         account.winChests[1].ChestID = DataManager::GetRefCommonconfigValueToInt("GiftChestRewardID");
     },
     {"PanelBattle uiWinChestInfos.1.BtnOpen",
      "PanelOpenChest BtnOK",
      {"he watches", [](LobbyLog& diary) { diary.Watch(3); }},
      {"he watches", [](LobbyLog& diary) { diary.Watch(3); }}}},
    {"last_video",
     [](Practice::Account& account) {
         Experienced(account);
         // Set so that one more video brings the reward: where "home" goes on to tap btnVideo in
         // the popup, this evening goes straight to LOOK.
         account.videos = {102, 6, DateTime::Steady() + Span::OfSeconds(9000)};
     },
     {{"he watches a video", [](LobbyLog& diary) { diary.screen->ShowVideoAds(); }}, LOOK, TAKE, BACK}},
    {"adverts",
     [](Practice::Account& account) {
         Experienced(account);
         // Experienced empties privacy, so these flags must be set after it.
         // IsEnterTargetedAdEntryPoint stays unset, and the steps therefore answer
         // PanelGdprTargetedAdPopup after BtnAD.
         account.privacy.IsEnablePrivacyPolicy = account.privacy.IsEnableTargetedAd = true;
         account.privacy.IsCheckPrivacyPolicy = true;
     },
     {"PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnAD", "PanelGdprTargetedAdPopup btnOk", BACK,
      "PanelOutgameTop btnSettings"}},
    {"adverts_again",  // he was asked before
     [](Practice::Account& account) {
         Experienced(account);
         account.privacy.IsEnablePrivacyPolicy = account.privacy.IsEnableTargetedAd = true;
         // The one difference from "adverts" is IsEnterTargetedAdEntryPoint; with it set, the
         // steps have no question about targeted adverts to answer.
         account.privacy.IsCheckPrivacyPolicy = account.privacy.IsEnterTargetedAdEntryPoint = true;
     },
     {"PanelBattle uiWinChestInfos.2.BtnOpen", "PanelBoxPopup BtnAD", BACK}},
    {"missions",
     Experienced,
     {"PanelBattle BtnMissionList", "PanelMissionPopup list.grid.0.btnReward",
      "PanelMissionPopup list.grid.1.btnRefresh", "PanelMissionPopup list.grid.0.btnReward", LOOK, TAKE, BACK}},
    {"free_chests",
     HasFreeChests,
     {"PanelBattle BtnFreeReward", LOOK, TAKE, "PanelBattle BtnMissionList", LOOK, TAKE, "PanelBattle BtnMissionList",
      "PanelMissionPopup freeGift.btnReward", LOOK, TAKE, BACK}},
    {"midnight",
     IsLate,
     {{"he waits", [](LobbyLog& diary) { diary.Run(2.5f); }},
      {"he waits", [](LobbyLog& diary) { diary.Run(2.5f); }},
      {"he waits", [](LobbyLog& diary) { diary.Run(2.5f); }}}},
    {"trophies",
     Experienced,
     {"PanelOutgameTop btnTrophy", "PanelMissionTrophyPopup m_listMissionTrophyContents.5.uiSmallBoxType.objReward",
      "PanelMissionTrophyPopup m_listMissionTrophyContents.4.uiSmallBoxType.objReward", BACK,
      "PanelMissionTrophyPopup m_listMissionTrophyContents.6.uiBigBoxType.objReward", LOOK, TAKE, ASIDE, BACK}},
    {"equipment",
     HasCards,
     {"PanelOutgameBottom m_buttons.1.Trans",
      ON,
      "PanelEquip m_uiEquippedEquipmentSlot.1.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.6.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.4.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.4.BtnSlot",
      BACK,
      "PanelEquip m_uiEquippedEquipmentSlot.3.BtnSlot",
      "PanelEquip m_uiEquippedEquipmentSlot.0.BtnSlot",
      "PanelEquip m_uiEquipCategory.m_equipCategory.0.grid.0.BtnSlot",
      "PanelEquipPopup m_uiPanelEquip.m_btnUpgrade",
      BACK,
      BACK,
      BACK,
      "PanelEquip m_uiEquipCategory.m_equipCategory.0.grid.1.BtnSlot",
      "PanelEquipComparePopup uiEquipCompare.BtnEquip",
      "PanelEquip m_uiEquippedEquipmentSlot.1.BtnSlot",
      "PanelEquip m_uiEquipCategory.m_equipCategory.1.grid.0.BtnSlot",
      "PanelEquipComparePopup uiEquipCompare.BtnLevelUp",
      BACK,
      BACK,
      BACK,
      "PanelEquip m_uiEquippedEquipmentSlot.2.BtnSlot",
      "PanelEquip m_uiEquipCategory.m_equipCategory.2.grid.0.BtnSlot",
      "PanelEquipPopup m_uiPanelEquip.ConsumableBuy_1.Btn",
      BACK}},
    {"shop",
     HasCards,
     {"PanelOutgameBottom m_buttons.0.Trans",
      "PanelShop uiShopSpecial.grid.0.btnBuy",
      BACK,
      BACK,
      BACK,
      BACK,
      Section("equipment", EShopType::Equip),
      "PanelShop uiShopEquip.grid.3.btnBuy",
      BACK,
      "PanelShop uiShopEquip.grid.0.btnBuy",
      "PanelEquipPopup m_uiPanelEquip.NoConsumableBuy.Btn",
      BACK,
      Section("chests", EShopType::Chest),
      "PanelShop uiShopChest.grid.0.btnBuy",
      "PanelBoxPopup BtnOnlyCash",
      LOOK,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK",
      Section("gems", EShopType::Cash),
      "PanelShop uiShopCash.grid.1.btnBuy",
      BACK,
      BACK,
      Section("coins", EShopType::Gold),
      "PanelShop uiShopCoin.grid.1.btnBuy",
      BACK}},
    {"a_pack",  // with coins and a chest
     Experienced,
     {"PanelOutgameBottom m_buttons.0.Trans", "PanelShop uiShopSpecial.grid.1.btnBuy", BACK, BACK, BACK, BACK, LOOK,
      "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK", BACK}},
    {"a_restored_pack",  // paid for before the game had ended
     [](Practice::Account& account) {
         Experienced(account);
         // The package waits as a gift, so the steps begin with what is shown on arrival and do
         // not visit the shop. Its id is passed both as a number and as text, and the two must
         // agree.
         Practice::AddGift(account, EGiftType::RestorePurchase, EItemType::Package, 5002, 1, "5002");
     },
     {BACK, BACK, BACK, LOOK, "PanelOpenChest uiRewardPopupRewardTotal.BtnTotalOK"}},
    {"nothing_is_paid",
     Experienced,
     {"PanelOutgameBottom m_buttons.0.Trans",
      {"he changes his mind", [](LobbyLog& diary) { diary.services->On("store.Buy").otherwise = Outcome::Cancelled; }},
      "PanelShop uiShopSpecial.grid.0.btnBuy",
      {"his bank refuses", [](LobbyLog& diary) { diary.services->On("store.Buy").otherwise = Outcome::Failed; }},
      "PanelShop uiShopSpecial.grid.0.btnBuy"}},
    {"short_shops",
     Experienced,
     {"PanelOutgameTop btnGameMoney", Open<PanelShopCoinPopup>("coins are short"), "PanelShopCoinPopup grid.0.btnBuy",
      BACK, BACK, Open<PanelShopCashPopup>("gems are short"), "PanelShopCashPopup uiShopCash.grid.0.btnBuy", BACK,
      BACK}},
    {"rankings",
     Experienced,
     {"PanelOutgameBottom m_buttons.3.Trans", "PanelRank btnLeague.ButtonObject", "PanelRank league.btnDivisionInfo",
      "PanelRank btnGlobal.ButtonObject", ON, "PanelRank btnLeague.ButtonObject", "PanelRank btnGlobal.ButtonObject",
      "PanelRank btnInfo", BACK, "PanelRank btnGoldRush.ButtonObject", "PanelRank goldrush.grid.0.btnRewardInfo", BACK,
      "PanelRank goldrush.grid.1", BACK}},
    {"friends",
     Experienced,
     {"PanelOutgameBottom m_buttons.4.Trans", "PanelGiftbox BtnConnectToFacebook", LOOK, TAKE,
      "PanelGiftbox uiInBox.EnoughGiftInbox.uiGrid.0.BtnAcceptSend", "PanelGiftbox BtnSendRequest",
      "PanelGiftbox uiSendRequest.uiGrid.0.BtnOn", "PanelGiftbox uiSendRequest.BtnSendRequest",
      "PanelGiftbox BtnInviteFriends", "PanelGiftbox BtnInBox"}},
    {"options",
     Experienced,
     {"PanelOutgameTop btnSettings", "PanelOptionPopup items.0.btnClick", "PanelOptionPopup items.9.btnPlus",
      "PanelOptionPopup BtnFacebookLogin", LOOK, TAKE, "PanelOptionPopup BtnFacebookRefresh", BACK,
      "PanelOptionPopup BtnFacebookLike", BACK, BACK, "PanelOutgameTop btnProfile", "PanelProfilePopup btnEquipView",
      BACK}},
    {"questions",
     Experienced,
     {Open<PanelTermsPopup>("terms"),
      "PanelTermsPopup termItems.0.btnCheck",
      "PanelTermsPopup btnSelectAll",
      "PanelTermsPopup btnOk",
      {"privacy", ReadPrivacy},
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
    {"a_search_is_left",
     Experienced,
     {{"he starts", [](LobbyLog& diary) { EXPECT_TRUE(diary.touch.Tap(diary.screen->BtnStartSelectKill)); }},
      "PanelMatchFinder btnLeave",
      {"he waits", [](LobbyLog& diary) { diary.Run(2); }}}},
    {"a_match_is_found",
     Experienced,
     {"PanelBattle BtnStartSelectKill",
      {"he waits",
       [](LobbyLog& diary) { diary.Until([] { return bool(PrefabManager::Shown<PanelMatching>()); }, 30); }},
      "PanelMatching changeEquipment",
      {"he waits", [](LobbyLog& diary) { diary.Run(2); }}}},
    {"wheel",
     Experienced,
     {"PanelBattle BtnFreeRoulette",
      "PanelRoulette BtnSlotInfo",
      BACK,
      "PanelRoulette uiFreeRoulette.BtnStart",
      {"it turns", [](LobbyLog& diary) { diary.Run(4); }},
      "PanelRoulette BtnAccept",
      "PanelRoulette uiPremiumRoulette.BtnStart",
      {"it turns", [](LobbyLog& diary) { diary.Run(4); }},
      "PanelRoulette BtnAccept",
      BACK}},
};

// The parameter is an index into EVENINGS and not the row itself, which keeps it cheap to copy and
// lets the name be looked up from it.
class Lobby : public testing::TestWithParam<size_t> {};
// Plays one evening from log-in to comparison. The diary is made anew for each test, and it
// gathers what is seen during the log-in and the steps until Compare judges it all at the end.
TEST_P(Lobby, IsAsItWas) {
    const Evening& evening = EVENINGS[GetParam()];
    LobbyLog diary;
    // Must come before the steps, which need the lobby's screen and the prepared account.
    diary.LogIn(evening.prepare, evening.isArrivalTold);
    // Order matters, as each step acts on the screen that the one before it left behind.
    for (const Step& step : evening.steps)
        if (step.act)
            diary.Do(step.what, [&] { step.act(diary); });
        else
            diary.Do(step.what);
    // The name selects the text to compare with, so renaming an evening means renaming its text
    // too.
    diary.Compare(evening.name);
}
// The range runs from 0 up to but not including the size of the table, so a new row becomes a test
// without a change here. Index 0, for example, becomes Seen/Lobby.IsAsItWas/home.
INSTANTIATE_TEST_SUITE_P(Seen, Lobby, testing::Range(size_t(0), std::size(EVENINGS)),
                         [](const auto& evening) { return std::string(EVENINGS[evening.param].name); });

}  // namespace

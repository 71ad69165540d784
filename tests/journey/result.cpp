// On the result screen the client is still connected to the battle server. If a request fails there, the player still
// gets home within 40 seconds, with the money that the server has recorded.
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "tests/journey/served_match.h"

namespace {

// Wins a match through the server, then breaks something on the result screen and checks that the
// player still gets home or to the title. Win() has to come first, because it fills the screen
// member that the other helpers tap. The parameterised test takes a request from a table, lets a
// hook on the connection cause a fault when that request is sent, and taps its way home step by
// step. In the end the client's money is compared with the server's account. The remaining tests
// cover a chest bought with gems and logins that are refused, unanswered or late.
class Result : public ServedMatch {
public:
    using ServedMatch::home, ServedMatch::Run, ServedMatch::Until;
    Result() {
        for (const char* service : {"store.Initialise", "store.Buy"}) home.services->On(service);
        KeepStartButtonFree();
        account.winChests = {{1, 1}, {2, 1}, {3, 1}, {4, 1}};
        account.cash = 10000;
    }
    void Win() {
        OpenLobby();
        StartMatch(home.screen->BtnStartKill);
        // A failed assertion in StartMatch leaves only StartMatch. Without this check, the code
        // below would use a battle that may not have begun.
        if (HasFatalFailure()) return;
        Practice::Fighter& me = *Battle().Find(account.PID);
        const auto enemy =
            std::ranges::find_if(Battle().fighters, [&](const auto& fighter) { return fighter->team != me.team; });
        for (auto& fighter : Battle().fighters) fighter->patternID = 0;
        // The hits go straight into the server's battle, and no time runs between them. Repeating
        // them until the enemy is dead keeps the test independent of how much damage one hit does.
        while ((*enemy)->state != EBattlePlayerState::Dead)
            Battle().Hit(me, {.WeaponID = me.EquipIn(EEquipSlot::Weapon1)->ID,
                              .HitTarget = EHitTarget::Player,
                              .VictimPID = (*enemy)->PID,
                              .HitEquipID = (*enemy)->EquipIn(EEquipSlot::Vehicle)->ID,
                              .HitPos = {0, 10, 0},
                              .PartsID = 1});
        // The panel is fetched before it is visible, so the wait can watch this same object become
        // active.
        screen = PrefabManager::Get<PanelIngameResult>();
        ASSERT_TRUE(Until([&] { return screen->IsActive(); }, 60));
        Run(6);
    }
    void Tap(const Ref<Object>& object) { EXPECT_TRUE(home.touch.Tap(object)); }
    const UIRewardPopupRewardTotal& OpenChest() {
        // Opening, refilling and taking a chest are listed with the same message ID. If the hook
        // stayed in place, opening the chest would already cause the fault that is meant for the
        // refill or for taking the chest. It is therefore put aside here and put back just before
        // the return.
        const auto onSent = std::exchange(home.connection->OnSent, {});
        Tap(screen->BtnChestBoxOpen);
        EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));
        const Ref<PanelOpenChest> chest = PrefabManager::Get<PanelOpenChest>();
        Until([&] { return chest->BtnOK->IsActive(); }, 5);
        // Escape skips ahead to the totals, whose buttons the callers tap.
        home.touch.PressKey(Key::Escape);
        Until([&] { return chest->objRewardTotal->IsActive(); }, 20);
        Run(0.5f);
        home.connection->OnSent = onSent;
        return *chest->uiRewardPopupRewardTotal;
    }
    // The number is the position in the grid, counted from 0.
    void BuyGems(int product = 1) {  // 1 comes with coins, 3 with a chest
        OpenPopupSilently<PanelShopCashPopup>();
        Run(1);
        Tap(PrefabManager::Get<PanelShopCashPopup>()->uiShopCash->grid->Host()->Child(product));
    }
    // The assertion leaves only this helper, so the caller carries on after a failure. The extra
    // second lets the popup settle before Escape is pressed.
    template <class Popup>
    void CloseWhenShown() {
        ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<Popup>()); }, 5));
        Run(1);
        home.touch.PressKey(Key::Escape);
    }
    // Goes one step towards the home screen. Returns true once the player is there.
    bool TapTowardsHome() {
        // This serves as the condition of a wait, so it is called again and again. Each call looks
        // at the current state afresh and takes at most one step, which makes it work from
        // whatever state a fault has left behind.
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        // From the title, the login is started again. The player counts as home only if it
        // succeeds and no popup is left.
        if (home.world->SceneName() == "title") return home.GoHome() && !UIPopupPanelManager::CurrentMainPopupPanel();
        if (home.world->SceneName() == "main" && !popup && !UIPopupPanelManager::IsActiveInputDefence()) return true;
        // The order matters: a notice goes first, then a chest that shows its totals, and both are
        // closed with their own buttons. Escape handles other popups. The menu button is tapped
        // only when no popup is open.
        if (const auto notice = PrefabManager::Shown<PanelCommonPopup>())
            home.touch.Tap(notice->m_CenterOkBtn);
        else if (const auto chest = PrefabManager::Shown<PanelOpenChest>(); chest && chest->objRewardTotal->IsActive())
            home.touch.Tap(chest->uiRewardPopupRewardTotal->BtnTotalOK);
        else if (popup)
            home.touch.PressKey(Key::Escape);
        else if (screen && screen->IsActive())
            home.touch.Tap(screen->BtnMenu);
        // Time moves on after a tap, so the next call sees its effect.
        Run(0.5f);
        return false;
    }
    Ref<PanelIngameResult> screen;
};

// One way to send a request from the result screen. The trigger makes the taps, the ID tells the
// hook which message causes the fault, and the name becomes part of the test's name.
struct Request {
    const char* name;
    EProtocolID id;
    std::function<void(Result&)> trigger;
};
// Several rows share a trigger or an ID. Both gem rows make the same taps, but the fault strikes
// at a different message, so the purchase is interrupted at another stage. The bonus row must
// close the purchase popup before its request is awaited.
const Request REQUESTS[] = {
    {"chest_is_opened", CPData_OpenReserveWinChestReq::DeclaredID,
     [](Result& result) { result.Tap(result.screen->BtnChestBoxOpen); }},
    {"chest_is_refilled", CPData_OpenReserveWinChestReq::DeclaredID,
     [](Result& result) { result.Tap(result.OpenChest().BtnRetry); }},
    {"chest_is_taken", CPData_OpenReserveWinChestReq::DeclaredID,
     [](Result& result) { result.Tap(result.OpenChest().BtnTotalOK); }},
    {"gems_are_requested", CPData_CheckIAPReq4BS::DeclaredID, [](Result& result) { result.BuyGems(); }},
    {"gems_are_paid_for", CPData_BuyProductReq4BS::DeclaredID, [](Result& result) { result.BuyGems(); }},
    {"bonus_is_received", CPData_RecvGiftReq4BS::DeclaredID, [](Result& result) {
         result.BuyGems();
         result.CloseWhenShown<PanelBuyPopup>();
     }}};

// With the first two the connection breaks for five seconds, and they differ only in what
// EndOutage is told. With SilentServer no outage is started; the connection is only made silent.
// NameOfCase uses these values as indices, so their order must match its suffixes.
enum class Fault { Outage, ForgottenSession, SilentServer };

// The parameter is an index into REQUESTS together with the fault.
class FailureOnResultScreen : public Result, public testing::WithParamInterface<std::tuple<size_t, Fault>> {};

TEST_P(FailureOnResultScreen, LetsPlayerGetHomeWithinAMinute) {
    const Request& request = REQUESTS[std::get<0>(GetParam())];
    const Fault fault = std::get<1>(GetParam());
    Win();
    ASSERT_FALSE(HasFatalFailure());
    int requestCount = 0;
    DateTime latestRequestTime;  // changes if taps in TapTowardsHome send the request again
    // Only the first matching request causes the fault. Later ones just move the start of the time
    // limit: if a request is sent at second 0 and again at second 20, the player is late after
    // second 80, not 60.
    home.connection->OnSent = [&](EProtocolID id) {
        if (id != request.id) return;
        latestRequestTime = home.now;
        if (requestCount++ > 0) return;
        if (fault == Fault::SilentServer)
            home.connection->isSilent = true;
        else
            home.connection->StartOutage();
    };
    request.trigger(*this);
    // The fault must have happened before the test goes on, otherwise the way home would be tested
    // without one.
    ASSERT_TRUE(home.Until([&] { return requestCount > 0; }, 5));
    if (fault == Fault::SilentServer) {
        // The result isn't checked. The wait only gives the client up to 31 seconds to show its
        // notice, which TapTowardsHome then closes. Nothing in this test turns the silence off
        // again.
        home.Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }, 31);
    } else {
        home.Run(5);
        home.connection->EndOutage(fault == Fault::ForgottenSession);
    }
    // The limit is computed anew at each call because latestRequestTime can change on the way.
    const auto isLate = [&] { return home.now > latestRequestTime + TimeSpan::OfSeconds(60); };
    // The wait also ends when the player is late, so its success alone proves nothing. The next
    // assertion tells the two outcomes apart.
    ASSERT_TRUE(home.Until([&] { return TapTowardsHome() || isLate(); }, 60));
    ASSERT_FALSE(isLate());
    home.Run(3);
    // Whether the purchase or the chest went through depends on the request and the fault. The
    // server's account is therefore the measure, not a fixed amount.
    EXPECT_EQ(AccountManager::Instance().Gold(), home.Account().gold);
    EXPECT_EQ(AccountManager::Instance().Cash(), home.Account().cash);
    EXPECT_EQ(Read(FindByField(PrefabManager::Get<PanelOutgameTop>(), "labelCash")),
              Format("{0:n0}", home.Account().cash));
}
// The first row with Fault::SilentServer becomes "chest_is_opened_silent". GoogleTest needs unique
// names made of letters, digits and underscores.
std::string NameOfCase(const testing::TestParamInfo<FailureOnResultScreen::ParamType>& info) {
    return REQUESTS[std::get<0>(info.param)].name +
           std::string(std::array{"_outage", "_forgotten", "_silent"}[size_t(std::get<1>(info.param))]);
}
// Six requests with three faults each make 18 cases.
INSTANTIATE_TEST_SUITE_P(When, FailureOnResultScreen,
                         testing::Combine(testing::Range(size_t(0), std::size(REQUESTS)),
                                          testing::Values(Fault::Outage, Fault::ForgottenSession, Fault::SilentServer)),
                         NameOfCase);

TEST_F(Result, PlayerSeesTheContentOfAChestThatComesWithGems) {
    Win();
    ASSERT_FALSE(HasFatalFailure());
    BuyGems(3);
    // The purchase popup and then the bonus popup must be closed before the chest is expected.
    CloseWhenShown<PanelBuyPopup>();
    CloseWhenShown<PanelPurchaseBonusPopup>();
    EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));
}

// The client has left the battle server, but can't enter the lobby.
TEST_F(Result, PlayerWhoseLoginIsRefusedAfterTheMatchGetsToTheTitle) {
    Win();
    ASSERT_FALSE(HasFatalFailure());
    // The refusal is set only after the victory, because Win() needs a working login to reach the
    // lobby.
    home.servers.lobby.loginRefusal = EErrorCode::DATABASE_ERROR;
    Tap(screen->BtnMenu);
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }, 10));
    Run(1);
    Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn);
    EXPECT_TRUE(Until([&] { return home.world->SceneName() == "title"; }, 5));
}

TEST_F(Result, PlayerWhoseLoginIsNotAnsweredAfterTheMatchGetsToTheTitle) {
    Win();
    ASSERT_FALSE(HasFatalFailure());
    // An hour is far beyond all waits here, so for this test the answer never comes.
    home.servers.lobby.answerDelaySeconds = 3600;
    Tap(screen->BtnMenu);
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }, 35));
    // The notice must appear while the client is still in the match's scene. The title follows
    // only after it is confirmed.
    EXPECT_EQ(home.world->SceneName(), "game");
    Run(1);
    Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn);
    EXPECT_TRUE(Until([&] { return home.world->SceneName() == "title"; }, 5));
}

TEST_F(Result, LateAnswerToTheLoginStillLeadsHome) {
    Win();
    ASSERT_FALSE(HasFatalFailure());
    home.servers.lobby.answerDelaySeconds = 35;
    Tap(screen->BtnMenu);
    // The answer takes 35 seconds, which leaves about 15 for entering the lobby.
    EXPECT_TRUE(Until([&] { return home.world->SceneName() == "main"; }, 50));
    EXPECT_FALSE(QueltoNetwork::Instance().IsLeaverPopUp());
}

}  // namespace

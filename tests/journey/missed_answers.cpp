// The player pays for something, and the server's answer comes too late or never. After the notice about the lost
// connection, the player must see what the account has, and must have paid once.
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/ui_roulette.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/home/panel_battle.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/prefab_manager.h"
#include "practice/accounts.h"
#include "practice/lobby/account_rules.h"
#include "tests/game/app/start_world.h"
#include "tests/game/items.h"

namespace {

// Makes one purchase per test, withholds the server's answer and compares the lobby with the
// account in the server's database. EnterLobby writes a known account while no server runs, then
// starts one and goes through the title scene to the lobby. A test opens the price, pays, and lets
// the answer come late or get lost; ExpectAccountAfterNewLogin then confirms the notice and reads
// the database again, with the server stopped once more. The class is declared ahead so that
// Purchase can hold pointers to its methods.
class MissedAnswer;
// The two steps are separate so that a test can note the balance or delay the server between them.
// The name ends up in the test's name, so it must be unique and consist of letters, digits or
// underscores.
struct Purchase {
    const char* name;
    void (MissedAnswer::*open)();
    void (MissedAnswer::*pay)();
};

class MissedAnswer : public StartWorld, public testing::WithParamInterface<Purchase> {
public:
    // -- the purchases: up to the price, and the tap that pays it
    void OpenChestPrice() {
        // EnterLobby gives this chest another hour to wait, so the tap leads to a price instead of
        // opening it.
        Tap(home()->uiWinChestInfos[0]->BtnOpen);
        ASSERT_TRUE(UntilShown<PanelBoxPopup>());
    }
    void PayForChest() {
        const PanelBoxPopup& popup = *PrefabManager::Get<PanelBoxPopup>();
        // The price can be on either of two buttons; a tap needs the one that is shown.
        Tap(popup.BtnCash->IsActive() ? popup.BtnCash : popup.BtnOnlyCash);
    }
    // Opening this chest is just the way to the list of rewards, where the button for swapping
    // them costs something.
    void OpenReadyChest() {
        Tap(home()->uiWinChestInfos[1]->BtnOpen);
        ASSERT_TRUE(UntilShown<PanelOpenChest>());
        const PanelOpenChest& chest = *PrefabManager::Get<PanelOpenChest>();
        ASSERT_TRUE(Until([&] { return chest.BtnOK->IsActive(); }));
        touch->PressKey(Key::Escape);
        ASSERT_TRUE(Until([&] { return chest.objRewardTotal->IsActive(); }));
        touch->Wait(0.5f);
    }
    void SwapAll() { Tap(PrefabManager::Get<PanelOpenChest>()->uiRewardPopupRewardTotal->BtnRetry); }
    void OpenWheel() {
        Tap(home()->BtnPremiumRoulette);
        ASSERT_TRUE(UntilShown<PanelRoulette>());
    }
    void Spin() { Tap(PrefabManager::Get<PanelRoulette>()->uiPremiumRoulette->BtnStart); }
    void OpenOffer() {
        // The offer's ID comes from the loaded list, and at(0) would throw while that list is
        // empty.
        ShopManager::Instance().Load();
        ASSERT_TRUE(Until([] { return ShopManager::Instance().IsOnDailyInfo(); }));
        constexpr PanelEquipPopup::IsDailyOffer IS_OFFER = true;
        OpenPopupSilently<PanelEquipPopup>([](PanelEquipPopup& card) {
            card.Init(ShopManager::Instance().EquipInfo().at(0).EquipID, 1, EEquipSlot::None, IS_OFFER,
                      EEquipType::Weapon, 0);
        });
        touch->Wait(1);
    }
    void OpenGrenades() {
        OpenPopupSilently<PanelEquipPopup>(
            [](PanelEquipPopup& card) { card.Init(GRENADE, 1, EEquipSlot::ThrowWeapon); });
        touch->Wait(1);
    }
    void BuyGrenades() { Tap(PrefabManager::Get<PanelEquipPopup>()->m_uiPanelEquip->ConsumableBuy_2.Btn); }
    void BuyOffer() { Tap(PrefabManager::Get<PanelEquipPopup>()->m_uiPanelEquip->NoConsumableBuy.Btn); }

protected:
    void EnterLobby() {
        // The file is edited while no server runs, so the one started below begins with exactly
        // this account.
        server.reset();
        EditAccount([this](Practice::Account& account) {
            Practice::FillNewAccount(account);
            account.Record(101).PlayCnt = 1;  // otherwise the first match would start at once
            account.gold = account.cash = 1000;
            const DateTime now = DateTime::SteadyNow();
            // The screen counts from 0: slot 1 is uiWinChestInfos[0] and opens in an hour, slot 2
            // is uiWinChestInfos[1] and has been ready for five seconds.
            account.winChests = {{.Slot = 1, .ChestID = 1, .OpenTime = now + TimeSpan::OfSeconds(3600)},
                                 {.Slot = 2, .ChestID = 1, .OpenTime = now + TimeSpan::OfSeconds(-5)},
                                 {.Slot = 3},
                                 {.Slot = 4}};
            // The next free spin is an hour away, so the spin in the test has to be paid.
            account.nextFreeRoulette = now + TimeSpan::OfSeconds(3600);
            // Makes the client log in as this account, and lets later calls of EditAccount find it
            // by its PID.
            AccountManager::Instance().Save(account.PID, Practice::Accounts::AddKey(account));
        });
        StartServer();
        world->LoadScene("title");
        ASSERT_TRUE(UntilScene("main"));
        CloseGreetings();
        // The answer about reward videos allows touches again. On a busy machine, it could arrive after the payment.
        ASSERT_TRUE(Until([] { return AccountManager::Instance().VideoRewardResetTime != DateTime{}; }));
    }
    // Creates an account if the client's PID has none yet. The reference is valid during the
    // callback alone, because the accounts are closed when this method returns; the server must be
    // stopped meanwhile.
    void EditAccount(const std::function<void(Practice::Account&)>& use) {
        Practice::Accounts accounts(device.folder / "server/accounts.db");
        Practice::Account* const ownAccount = accounts.Find(AccountManager::Instance().PID());
        use(ownAccount ? *ownAccount : accounts.Create("US"));
    }
    void CloseGreetings() {
        touch->Wait(3);
        for (int closedCount = 0; closedCount < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++closedCount) {
            touch->PressKey(Key::Escape);
            touch->Wait(1.5f);
        }
    }
    // Confirms the notice, which leads to a new login, and compares what the lobby shows with the saved account.
    void ExpectAccountAfterNewLogin() {
        ASSERT_TRUE(UntilNotice());
        EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
        touch->Wait(0.5f);
        TapNotice("m_CenterOkBtn");
        // The title scene is awaited first: the old main scene is still there at the beginning,
        // and waiting for it alone would succeed at once.
        ASSERT_TRUE(UntilScene("title") && UntilScene("main"));
        CloseGreetings();
        server.reset();
        EditAccount([](const Practice::Account& account) {
            // Fetched here and not earlier, because the new login has loaded the scene again.
            const Ref<PanelOutgameTop> bar = PrefabManager::Get<PanelOutgameTop>();
            EXPECT_EQ(Read(FindByField(bar, "labelGameMoney")), Format("{0:n0}", account.gold));
            EXPECT_EQ(Read(FindByField(bar, "labelCash")), Format("{0:n0}", account.cash));
            // An item that the client doesn't know is compared as an empty CEquipInfo, so it fails
            // the check instead of stopping the test.
            for (const CEquipInfo& item : account.equips)
                EXPECT_EQ(EquipmentManager::Instance().GetMyEquipment(item.ID).value_or(CEquipInfo()).Count,
                          item.Count);
        });
        // Lets a test go on in the lobby after the comparison.
        StartServer();
    }

    Ref<PanelBattle> home() const { return PrefabManager::Get<PanelBattle>(); }
    void Tap(const Ref<Object>& button) { EXPECT_TRUE(touch->Tap(button)); }
    // Reports failure through its result, so the caller decides whether to stop.
    template <class Panel>
    bool UntilShown() {
        const bool isShown = Until([] { return bool(PrefabManager::Shown<Panel>()); });
        touch->Wait(1);
        return isShown;
    }
    // The sum changes whether a purchase costs gold or cash, so the tests needn't know the
    // currency.
    static int64_t Money() { return AccountManager::Instance().Gold() + AccountManager::Instance().Cash(); }
};

TEST_P(MissedAnswer, LeadsToNewLoginEvenIfItComesLater) {
    EnterLobby();
    (this->*GetParam().open)();
    const int64_t money = Money();
    (this->*GetParam().pay)();
    // These 62 steps of half a second must last longer than the client waits for an answer.
    for (float seconds = 0; seconds < 31; seconds += 0.5f) world->Step(0.5f);  // the server stands still meanwhile
    ASSERT_TRUE(Notice());
    ASSERT_TRUE(Until([&] { return Money() != money; })) << "the late answer";
    touch->Wait(2);
    // The late answer is processed, but its panels must not replace the notice.
    EXPECT_EQ(UIPopupPanelManager::CurrentMainPopupPanel(), Ref<UIPopupPanel>(Notice()));
    ExpectAccountAfterNewLogin();
}

TEST_P(MissedAnswer, LeadsToNewLoginAfterServerRestart) {
    EnterLobby();
    (this->*GetParam().open)();
    // Comes after opening, which needs prompt answers itself. The payment's answer is held back
    // for an hour and is lost when the server is replaced.
    server->DelayAnswers(3600);
    (this->*GetParam().pay)();
    StartServer();
    ExpectAccountAfterNewLogin();
}

// The parts form names such as To/MissedAnswer.LeadsToNewLoginAfterServerRestart/WheelSpin.
INSTANTIATE_TEST_SUITE_P(To, MissedAnswer,
                         testing::Values(Purchase{"OpenedChest", &MissedAnswer::OpenChestPrice,
                                                  &MissedAnswer::PayForChest},
                                         Purchase{"SwappedLoot", &MissedAnswer::OpenReadyChest, &MissedAnswer::SwapAll},
                                         Purchase{"WheelSpin", &MissedAnswer::OpenWheel, &MissedAnswer::Spin},
                                         Purchase{"Grenades", &MissedAnswer::OpenGrenades, &MissedAnswer::BuyGrenades},
                                         Purchase{"DailyOffer", &MissedAnswer::OpenOffer, &MissedAnswer::BuyOffer}),
                         [](const auto& purchase) { return std::string(purchase.param.name); });

// The price rises with each purchase, and the server refuses an outdated one.
TEST_F(MissedAnswer, DoesNotKeepOldPriceOfDailyOffer) {
    // TEST_F runs this once and without a parameter, so GetParam must not be used here.
    EnterLobby();
    OpenOffer();
    const int32_t item = ShopManager::Instance().EquipInfo().at(0).EquipID;
    const int64_t money = Money();
    BuyOffer();
    for (float seconds = 0; seconds < 31; seconds += 0.5f) world->Step(0.5f);
    ASSERT_TRUE(Until([&] { return Money() != money; }));
    ExpectAccountAfterNewLogin();
    // The comparison has restarted the server, so the client must be connected again before it can
    // load the offer.
    ASSERT_TRUE(Until([] { return QueltoNetwork::Instance().IsOnline(); }));
    OpenOffer();
    EXPECT_EQ(ShopManager::Instance().GetBuyCount(item), 1);
}

}  // namespace

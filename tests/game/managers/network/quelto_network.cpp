// Notices about the connection: outages, time-outs and refused requests.
#include "game/managers/network/quelto_network.h"

#include <thread>

#include "game/managers/network/quelto_network_extension.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_un_happy_network.h"
#include "tests/game/items.h"
#include "tests/game/popup_world.h"
#include "ui/texts.h"

namespace {

// Checks what the player gets to see when the connection drops, an answer is late or the server
// refuses a request. Tests raise connection events on world.line or deliver answers, then let
// simulated time pass with world.Run, because warnings and notices appear with a delay. The outage
// warning and the common notice are separate popups and are queried separately. The later tests
// cover the equipment helpers and the packing of battle packets, which need no popups.
class NetworkFacade : public testing::Test {
protected:
    NetworkFacade() { world.LogIn(); }
    bool IsNoticeShown() { return notice->IsActive(); }
    // A hidden notice reads as an empty text, so comparing with "" also checks that nothing is
    // shown.
    std::string NoticeText() { return IsNoticeShown() ? Read(FindByField(notice, "m_NoticeLabel")) : ""; }
    bool IsOutageWarningShown() {
        Ref<PanelUnHappyNetwork> popup = PrefabManager::Get<PanelUnHappyNetwork>();
        return popup && popup->IsActive();
    }

    void DismissNotices() {  // closes all notices, also those still waiting to be shown
        UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
        // The extra question is asked only to learn the newest number. If Ask returns 4, the loop
        // withdraws 4, 3, 2 and 1, which includes the question just asked.
        for (int number = screens.Ask({.msg = "-"}); number > 0; --number) screens.WithdrawQuestion(number);
    }

    PopupWorld world;
    Ref<PanelCommonPopup> notice = UIPopupPanelManager::Instance().panelCommonPopup();
    QueltoNetwork& network = QueltoNetwork::Instance();
};

TEST_F(NetworkFacade, ShortOutagesAreNotShown) {
    world.line->OfflineServerHandler();
    EXPECT_FALSE(network.IsOnline());
    world.Run(2.5f);
    world.line->OfflineServerHandler();  // restarts the delay before the warning
    // Five seconds have passed since the first outage but only 2.5 since the second, and no
    // warning may be visible yet. One more second makes it 3.5, which is enough.
    world.Run(2.5f);
    EXPECT_FALSE(IsOutageWarningShown());
    world.Run(1);
    EXPECT_TRUE(IsOutageWarningShown());
    world.line->OnlineServerHandler();
    world.Run(1);
    EXPECT_FALSE(IsOutageWarningShown());
    EXPECT_TRUE(network.IsOnline());

    world.line->OfflineServerHandler();
    world.Run(2.5f);
    // The connection returns 2.5 seconds into the delay. Two further seconds take the total to
    // 4.5, beyond the point where the warning appeared above, so the pending warning must have
    // been cancelled.
    world.line->OnlineServerHandler();
    world.Run(2);
    EXPECT_FALSE(IsOutageWarningShown());
    EXPECT_FALSE(IsNoticeShown());
}

TEST_F(NetworkFacade, ANewSessionHidesTheOutageWarning) {
    // Left unanswered on purpose, so that a request is still open when the new session begins.
    network.LevelUpEquipReq(1);
    world.line->OfflineServerHandler();
    world.Run(3.5f);
    ASSERT_TRUE(IsOutageWarningShown());
    world.line->JoinServerHandler();
    world.Run(1);
    EXPECT_FALSE(IsOutageWarningShown());
    EXPECT_TRUE(network.IsOnline());
    EXPECT_FALSE(UIPopupPanelManager::Instance().IsTouchDefence());  // a new session won't answer the old request
    EXPECT_EQ(world.Take<CPData_LoginReq>().size(), 1u);
}

TEST_F(NetworkFacade, NoAnswerIsOverdueWhileTheGameReconnects) {
    network.LevelUpEquipReq(1);
    world.Run(10);
    world.line->OfflineServerHandler();
    world.Run(40);
    EXPECT_FALSE(IsNoticeShown());
    world.line->OnlineServerHandler();
    // The waiting time has to start again at the reconnection. If the 10 seconds before the outage
    // still counted, 35 would have passed here, more than the 31 after which the notice is
    // expected below.
    world.Run(25);
    EXPECT_FALSE(IsNoticeShown()) << "the server may only now have received the request";
    world.Run(6);
    EXPECT_TRUE(IsNoticeShown());
}

TEST_F(NetworkFacade, TheTitleEndsTheLastPlayersConnection) {
    network.Init();
    EXPECT_EQ(world.line->state, INetClient::EState::Closed) << "otherwise the next one would get its time limit";
}

TEST_F(NetworkFacade, ALostConnectionIsShownOnce) {
    // Leaving alone is no loss worth a notice, but leaving after an outage or a rejection is.
    // However many events follow each other, the player must see one notice at most.
    const struct {
        const char* eventLetters;  // o: offline, r: rejected, l: left
        bool isLossShown;
    } cases[] = {{"l", false}, {"ol", true}, {"rl", true}, {"orl", true}, {"rr", true}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.eventLetters);
        // Each case needs a fresh start: "rl" expects a notice although "ol" has just produced
        // one.
        network.Init();
        int noticeCount = 0;
        for (const char* event = test.eventLetters; *event; ++event) {
            if (*event == 'o') world.line->OfflineServerHandler();
            if (*event == 'r') world.line->RejectServerHandler();
            if (*event == 'l') world.line->LeaveServerHandler();
            world.Run(0.5f);
            noticeCount += IsNoticeShown();
            // Closing the notice between two events makes a repeated one countable. In "rr", a
            // notice for the second rejection would raise the count to 2.
            if (IsNoticeShown()) DismissNotices();
            world.Run(0.5f);
        }
        EXPECT_EQ(noticeCount, int(test.isLossShown));
        EXPECT_EQ(network.IsLeaverPopUp(), test.isLossShown);
    }
}

TEST_F(NetworkFacade, ALongAbsenceEndsTheSession) {
    world.Configure("ClientNetTimeout", "1");
    world.world->OnPause(true);
    // Moving the game's clock by 9999 seconds must not end the session, although the limit is set
    // to 1. The length of a pause therefore may not be taken from this clock.
    world.now = world.now + TimeSpan::OfSeconds(9999);  // the player changes the device's clock
    world.world->OnPause(false);
    EXPECT_EQ(world.line->state, INetClient::EState::Connected);

    world.world->OnPause(true);
    // A real wait is needed because simulated time does not count for the pause. It exceeds the
    // limit of one second by 50 milliseconds.
    std::this_thread::sleep_for(std::chrono::milliseconds(1050));
    world.world->OnPause(false);
    EXPECT_EQ(world.line->state, INetClient::EState::Closed);
    world.Run(0.5f);
    EXPECT_EQ(NoticeText(), Texts::Translate("CommonMsgLeaverServer"));
    DismissNotices();
    world.line->OfflineServerHandler();
    world.line->LeaveServerHandler();
    world.line->RejectServerHandler();
    // Four seconds are longer than the delay of the outage warning, so a warning caused by these
    // late events would be visible by now.
    world.Run(4);
    EXPECT_FALSE(IsNoticeShown() || IsOutageWarningShown());
}

TEST_F(NetworkFacade, RefusalsShowNoticesAndRaiseEvents) {
    using enum EErrorCode;
    int eventCount = 0;
    // Expands to one Set call per event. All handlers share a single counter, so a case checks how
    // many events were raised but not which.
    const auto count = [&](auto&... events) { (events.Set({nullptr, [&](const auto&...) { ++eventCount; }}), ...); };
    count(network.OnAttachEquipAck, network.OnLevelUpEquipAckEvent, network.OnBuyWeaponAck, network.OnBuyEquipAck,
          network.OnUnlockWinChestAck, network.OnReduceOpenWinChestTimeAck, network.OnOpenChestAck,
          network.OnPlayRouletteAck, network.OnEndProduct, network.OnOpenReserveWinChestAck, network.OnRecvGiftAck,
          network.OnSendSocialGiftAck, network.OnFacebookLikeRewardAck, network.OnRecvAndSendSocialGiftAck,
          network.OnAnotherPlayerProfileAck, network.OnRewardTrophyCollectAck, network.OnNotifyEndBattleFieldInfo);
// Fills the first two members of a case: the message's source text as its name, and a function
// that delivers it. The macro is variadic because a comma inside an initialiser would otherwise
// split the argument. The lambda captures nothing, which lets it convert to a plain function
// pointer.
#define CASE(...) #__VA_ARGS__, [](PopupWorld & to) { to.Deliver(__VA_ARGS__); }
    // Some refusals only raise their event and leave the reaction to its listener, some only show
    // a notice, and others do both. The treatment depends on the message as well as on the code:
    // SHOP_ALREADY_COMPELTED_PURCHASE is silent in CPData_BuyProductAck but shows a notice in
    // CPData_BuyProductAck4BS.
    const struct {
        const char* name;
        void (*deliver)(PopupWorld&);
        const char* notice;  // the key of its text; empty if none is shown
        int expectedEventCount;
    } cases[] = {
        {CASE(CPData_AttachEquipAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "", 1},
        {CASE(CPData_LevelUpEquipAck{.ErrorCode = NOT_ENOUGH_GOLD}), "", 1},
        {CASE(CPData_BuyWeaponAck{.Result = NOT_ENOUGH_GOLD}), "", 1},
        {CASE(CPData_UnlockWinChestAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "", 1},
        {CASE(CPData_BuyEquipAck{.Result = NOT_ENOUGH_GOLD}), "CommonMsgNotEnoughGold", 1},
        {CASE(CPData_BuyEquipAck{.Result = NOT_ENOUGH_CASH}), "CommonMsgNotEnoughCash", 1},
        {CASE(CPData_BuyEquipAck{.Result = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 1},
        {CASE(CPData_BuyProductAck{.Result = NOT_ENOUGH_GOLD}), "CommonMsgNotEnoughGold", 1},
        {CASE(CPData_BuyProductAck{.Result = NOT_ENOUGH_CASH}), "CommonMsgNotEnoughCash", 1},
        {CASE(CPData_BuyProductAck{.Result = SHOP_ALREADY_COMPELTED_PURCHASE}), "", 1},
        {CASE(CPData_BuyProductAck4BS{.Result = SHOP_ALREADY_COMPELTED_PURCHASE}), "Error_4010", 1},
        {CASE(CPData_OpenChestAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 1},
        {CASE(CPData_ReduceOpenWinChestTimeAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 1},
        {CASE(CPData_OpenReserveWinChestAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 1},
        {CASE(CPData_PlayRouletteAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_NotifyEndBattleFieldInfo{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_SendSocialGiftAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_RecvAndSendSocialGiftAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_FacebookLikeRewardAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_RewardTrophyCollectAck{.Result = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_AnotherPlayerProfileAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_AnotherPlayerProfileAck{}), "", 0},
        {CASE(CPData_LoginAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
        {CASE(CPData_RecvGiftAck{.ErrorCode = CHEST_REMAIN_OPEN_TIME}), "Error_5003", 0},
    };
#undef CASE
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        // The counter has to start at zero for every case, as the expected numbers are not
        // cumulative.
        eventCount = 0;
        test.deliver(world);
        world.Run(0.5f);
        std::string expectedText = *test.notice ? Texts::Translate(test.notice) : "";
        // A key without a translation is expected to be shown itself, so "Error_5003" would appear
        // literally.
        if (*test.notice && expectedText.empty()) expectedText = test.notice;
        EXPECT_EQ(NoticeText(), expectedText);
        EXPECT_EQ(eventCount, test.expectedEventCount);
        // Compares addresses, which works because test is a reference into the array and not a
        // copy.
        const bool isLast = &test == std::end(cases) - 1;
        // The last notice stays open, since the step after the loop needs its button.
        if (IsNoticeShown() && !isLast) DismissNotices();
    }
    // The last case refuses a gift. Its event is raised when the player closes the notice.
    notice->OnClickFunction(FindByField(notice, "m_CenterOkBtn"));
    // The counter was still 0 when the loop ended, so this event can come only from closing the
    // notice.
    EXPECT_EQ(eventCount, 1);
}

TEST_F(NetworkFacade, EquipmentListsCanBeBuiltAndSearched) {
    using namespace QueltoNetworkExtension;
    const auto typesOf = [](const std::vector<CBattleEquipInfo>& equips) {
        std::string text;
        for (const CBattleEquipInfo& equip : equips) text += std::to_string(int(equip.Type));
        return text;
    };
    const auto standardItems = QueltoNetwork::CreateDummyEquipInfos({1, 2, 3, 4, 5, 6, 7, 8});
    // One digit for each item, in list order: its equipment type as a number.
    EXPECT_EQ(typesOf(standardItems), "11123451");
    // The length of the ID list matters. With eight IDs the first weapon is the CROSSBOW constant,
    // while with nine it is the ID passed in second place.
    EXPECT_EQ(Get(standardItems, EEquipSlot::Weapon1)->ID, CROSSBOW);
    const auto customItems = QueltoNetwork::CreateDummyEquipInfos({1, 2, 3, 4, 5, 6, 7, 8, 9});
    EXPECT_EQ(Get(customItems, EEquipSlot::Weapon1)->ID, 2);
    EXPECT_EQ(Get(customItems, EEquipSlot::Consumable)->ID, 9);
    EXPECT_EQ(GetDurability(customItems, EEquipSlot::Helmet), 1);
    // Lookups must cope with missing data: an empty list gives a durability of 0, and the stats
    // requested with 6 below are null.
    EXPECT_EQ(GetDurability({}, EEquipSlot::Helmet), 0);
    EXPECT_EQ(GetStats(customItems, EEquipSlot::Helmet, 6), nullptr);
    EXPECT_EQ(GetValue(GetStats(customItems, EEquipSlot::Helmet), EEquipStat::Magazine), 0);
    EXPECT_EQ(GetValue(GetStats(standardItems, EEquipSlot::Weapon1), EEquipStat::Attack),
              DataManager::GetRefWeaponLVup(CROSSBOW, 1)->Attack);

    world.Connect(EServerType::Battle);
    // No victim and no position are set, so the message must carry zeros for both.
    HitReport().WeaponID(1).HitTarget(EHitTarget::SupplyBox).HitEquipID(5).Send();
    bool isAnswered = false;
    SendMessage(QueltoNetwork::Packet(CommonDefine::ePacket::VAMPIRE_DOT),
                [&](const UnitControl&) { isAnswered = true; });
    world.Run(0.1f);
    // This packet must neither call back nor reach the server. Take removes the hit report below,
    // so any message left over at the end would be this one.
    EXPECT_FALSE(isAnswered);
    const auto hits = world.Take<CPData_NotifyHitInfo>();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].VictimPID, 0);
    EXPECT_EQ(hits[0].HitPos.X, 0);
    EXPECT_TRUE(world.line->sentMessages.empty());
}

TEST_F(NetworkFacade, AnErrorAtTheEndOfABattleLeadsToTheLobby) {
    int leaveCount = 0;
    network.OnBattleErrorConfirmed.Set({nullptr, [&] { ++leaveCount; }});
    world.Deliver(CPData_NotifyEndBattleFieldInfo{.ErrorCode = EErrorCode::DATABASE_ERROR});
    world.Run(0.5f);
    // Showing the notice is not enough. The event waits until the player confirms, so the text can
    // be read before the battle is left.
    EXPECT_EQ(leaveCount, 0);
    EXPECT_TRUE(IsNoticeShown());
    world.touch.PressKey(Key::Escape);  // does the same as the notice's button
    EXPECT_EQ(leaveCount, 1);
}

TEST(UnitControl, PacksAndUnpacksDamageAndLists) {
    // A negative value is raised to 0, and ReceiveAll is stored as receiver -1.
    UnitControl packet = UnitControl(CommonDefine::ePacket::DAMAGE).ReceiveAll().HP0(-5);
    EXPECT_EQ(packet.receiver, -1);
    EXPECT_EQ(packet.Hp0, 0);
    CommonDefine::Damage hit;
    hit.id = 7;
    hit.damage = 12;
    hit.isSoulDamage = true;
    hit.weaponType = CommonDefine::eWeaponType(3);
    hit.restrictionPos = {1, 2, 3};
    const CommonDefine::Damage unpackedDamage = packet.SetDamage(hit).GetDamage();
    // The ID 7 does not survive packing and comes back as 0, unlike the other values set above.
    // Code that unpacks damage cannot rely on it.
    EXPECT_EQ(unpackedDamage.id, 0);
    EXPECT_EQ(unpackedDamage.damage, 12);
    EXPECT_TRUE(unpackedDamage.isSoulDamage);
    EXPECT_EQ(unpackedDamage.weaponType, hit.weaponType);
    EXPECT_EQ(unpackedDamage.restrictionPos, hit.restrictionPos);

    packet.VectorList({{1, 2, 3}, {4, 5, 6}});
    EXPECT_EQ(packet.GetVectorList(), (std::vector<Vector3>{{1, 2, 3}, {4, 5, 6}}));
    // Now the coordinate lists differ in length. Unpacking must then give no vectors at all, not
    // even the first one, which is still complete.
    packet.yList.pop_back();
    EXPECT_TRUE(packet.GetVectorList().empty());
    const std::vector<CommonDefine::WeaponEffectValue> effects{{.EffectType = EEffectType(3), .Duration = 500}};
    // Setting an empty list keeps the effects that are already in the packet, so it cannot be used
    // to clear them.
    EXPECT_EQ(packet.SetWeaponEffect(effects).SetWeaponEffect({}).GetWeaponEffect(), effects);
}

}  // namespace

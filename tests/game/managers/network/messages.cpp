// Every message between the game and its servers: each request leaves for the server that knows it, and each answer or
// notice raises its own event.
#include <set>

#include "core/flag.h"
#include "game/connection/network_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/popup_world.h"
#include "tests/platform/hex.h"

namespace {

using Network = QueltoNetwork;

using HoldsTouches = Flag<struct HoldsTouchesTag>;
struct Request {
    std::function<void(Network&)> send;
    EProtocolID lobby{}, battle{};  // what leaves on a connection to each; none: it is dropped
    HoldsTouches isHoldingTouches = false;
};
constexpr EProtocolID NOTHING{};
constexpr HoldsTouches HOLDS_TOUCHES = true;

using Lobby = C2LSProtocol;
using Battle = C2BSProtocol;
const Request REQUESTS[] = {
    {[](Network& n) { n.AttachEquipReq(EEquipSlot::Helmet, 1); }, Lobby::AttachEquipReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.LevelUpEquipReq(1); }, Lobby::LevelUpEquipReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.BuyEquipReq(1, 2, 3); }, Lobby::BuyEquipReq},
    {[](Network& n) { n.BuyWeaponReq(1, 2); }, Lobby::BuyWeaponReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.PlayRouletteReq(1); }, Lobby::PlayRouletteReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.OpenChestReq({}, 1, {}); }, Lobby::OpenChestReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.OpenChestReq({}, 1, {}, QueltoNetwork::NO_ANSWER); }, Lobby::OpenChestReq},
    {[](Network& n) { n.UnlockWinChestReq(1); }, Lobby::UnlockWinChestReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.ReduceOpenWinChestTimeReq(1); }, Lobby::ReduceOpenWinChestTimeReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.CheckIAPReq(1); }, Lobby::CheckIAPReq, Battle::CheckIAPReq},
    {[](Network& n) { n.BuyProductReq(1, "", "", Network::RESTORED); }, Lobby::BuyProductReq, Battle::BuyProductReq},
    {[](Network& n) { n.DailyOfferReq(); }, Lobby::DailyOfferReq},
    {[](Network& n) { n.NonPurchase(); }, Lobby::NonPurchaseReq},
    {[](Network& n) { n.InterlockFacebookReq(); }, Lobby::InterlockFacebookReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.SearchInterlockedFacebookPlayerReq(); }, Lobby::SearchInterlockedFacebookPlayerReq, NOTHING,
     HOLDS_TOUCHES},
    {[](Network& n) { n.NotifySocialFriendFacebookInfo({}); }, Lobby::NotifySocialFriendFacebookInfo},
    {[](Network& n) { n.NotifyInviteFacebookFriendInfo({}, ""); }, Lobby::NotifyInviteFacebookFriendInfo},
    {[](Network& n) { n.UpdatePrivacyInfoReq("", ""); }, Lobby::UpdatePrivacyInfoReq},
    {[](Network& n) { n.SendSocialGiftReq({}); }, Lobby::SendSocialGiftReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.RecvAndSendSocialGiftReq(1); }, Lobby::RecvAndSendSocialGiftReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.FacebookLikeRewardReq(); }, Lobby::FacebookLikeRewardReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.RecvGiftReq(1); }, Lobby::RecvGiftReq, Battle::RecvGiftReq, HOLDS_TOUCHES},
    {[](Network& n) { n.SearchRankingRecord({}); }, Lobby::SearchRankingRecordReq},
    {[](Network& n) { n.AnotherPlayerProfile(1); }, Lobby::AnotherPlayerProfileReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.RefreshDailyMission(); }, Lobby::NotifyRefreshDailyMission},
    {[](Network& n) { n.CollectMissionReward(1); }, Lobby::CollectMissionRewardReq},
    {[](Network& n) { n.RenewMission(1); }, Lobby::RenewMissionReq},
    {[](Network& n) { n.RewardTrophyCollectReq(1); }, Lobby::RewardTrophyCollectReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.UpdatePrivacyPolicyReq(true, 2000, 1); }, Lobby::UpdatePrivacyPolicyReq, NOTHING,
     HOLDS_TOUCHES},
    {[](Network& n) { n.UpdateTargetedAdReq(true, true); }, Lobby::UpdateTargetedAdReq},
    {[](Network& n) { n.UpdateConfig({}, true); }, Lobby::UpdateConfigReq},
    {[](Network& n) { n.NotifyTutorialStep(1); }, Lobby::NotifyTutorialStep},
    {[](Network& n) { n.RewardAdReq(); }, Lobby::RewardAdReq},
    {[](Network& n) { n.RequestRewardVideoAds(); }, Lobby::RewardVideoAdsReq, NOTHING, HOLDS_TOUCHES},
    {[](Network& n) { n.RequestVideoAdsInfo(); }, Lobby::VideoAdsInfoReq},
    {[](Network& n) { n.NotifyClientPosInfo({}); }, Lobby::NotifyClientPosInfo, Battle::NotifyClientPosInfo},
    {[](Network& n) { n.MatchReq(101); }, Lobby::MatchReq},
    {[](Network& n) { n.MatchCancel(); }, Lobby::NotifyMatchCancel},
    {[](Network&) { CNetworkManager::Instance().CheatCommand({}, 1, 2); }, Lobby::NotifyCheatCommand},
    {[](Network&) { CNetworkManager::Instance().LoginServer("", 1, "", "", "", ""); }, Lobby::LoginReq,
     Battle::LoginReq},
    {[](Network& n) { n.CompleteReadyToStartReq(); }, NOTHING, Battle::NotifyCompleteReadyToStartBattleField},
    {[](Network& n) { n.MoveReq({}); }, NOTHING, Battle::NotifySyncPos},
    {[](Network& n) { n.AimingReq(1, 2, {}, true); }, NOTHING, Battle::NotifyAimingInfo},
    {[](Network& n) { n.FireReq(1, 2, {}); }, NOTHING, Battle::NotifyFireInfo},
    {[](Network& n) { n.HitReq(1, 2, {}, 3, 4, 5, {}); }, NOTHING, Battle::NotifyHitInfo},
    {[](Network& n) { n.ChangeWeaponInfo(1, 2); }, NOTHING, Battle::NotifyChangeWeaponInfo},
    {[](Network& n) { n.ShieldReq(1, true); }, NOTHING, Battle::NotifyActivateShield},
    {[](Network& n) { n.HelpReq(1, {}); }, NOTHING, Battle::NotifyChargingHelpGauage},
    {[](Network& n) { n.UseDodgeReq(1); }, NOTHING, Battle::NotifyUseDodge},
    {[](Network& n) { n.UseConsumableReq(1); }, NOTHING, Battle::UseConsumableReq},
    {[](Network& n) { n.SendNotifyTouchInStun(); }, NOTHING, Battle::NotifyTouchInStun},
    {[](Network& n) { n.OpenReserveWinChestReq({}); }, NOTHING, Battle::OpenReserveWinChestReq, HOLDS_TOUCHES},
};

void Send(PopupWorld& world, const Request& one, EProtocolID expected) {
    SCOPED_TRACE(ToName(one.lobby == NOTHING ? one.battle : one.lobby));
    UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
    world.line->sent.clear();
    one.send(QueltoNetwork::Instance());
    ASSERT_EQ(world.line->sent.size(), expected == NOTHING ? 0u : 1u);
    EXPECT_EQ(screens.IsTouchDefence(), one.isHoldingTouches && expected != NOTHING);
    screens.CloseTouchDefence();
    if (expected != NOTHING) {
        EXPECT_EQ(world.line->sent[0].ProtocolID(), expected);
    }
}

template <class Server>
void ExpectAllOf(const std::set<int>& tried) {
    for (const ProtocolName& one : Server::Protocols) EXPECT_TRUE(tried.contains(int(one.id))) << one.name;
}

TEST(Messages, EachRequestLeavesForTheServerThatKnowsIt) {
    PopupWorld world;
    std::set<int> left;
    for (const auto& [server, id] :
         {std::pair(EServerType::Lobby, &Request::lobby), {EServerType::Battle, &Request::battle}}) {
        SCOPED_TRACE(int(server));
        world.Connect(server);
        for (const Request& one : REQUESTS) {
            Send(world, one, one.*id);
            left.insert(int(one.*id));
        }
    }
    ExpectAllOf<Lobby>(left);
    ExpectAllOf<Battle>(left);
    world.Connect(EServerType::None);
    for (const Request& one : REQUESTS)
        if (one.lobby != Lobby::LoginReq) Send(world, one, NOTHING);  // to log in there is an error of the caller's
    // Those of the connection itself are not for others to send.
    CNetworkManager& manager = CNetworkManager::Instance();
    for (const int id : {100, 998, 1000000}) EXPECT_FALSE(manager.SendProtocol(EProtocolID{id}));
}

TEST(Messages, RequestsCarryWhatTheyWereGiven) {
    LobbyWorld world;
    QueltoNetwork& network = QueltoNetwork::Instance();
    const auto expect = [&](const auto& record) {
        const auto sent = world.Take<std::decay_t<decltype(record)>>();
        ASSERT_EQ(sent.size(), 1u) << ToName(record.DeclaredID);
        EXPECT_EQ(Show(CBinaryConverter::Serialize(sent[0])), Show(CBinaryConverter::Serialize(record)))
            << ToName(record.DeclaredID);
    };
    world.Connect(EServerType::Lobby);
    network.OpenChestReq(EChestType(3), 2, EOpenChestOptions(1));
    expect(CPData_OpenChestReq{.ChestType = EChestType(3), .Slot = 2, .Options = EOpenChestOptions(1)});
    network.BuyEquipReq(1, 2, 3);
    expect(CPData_BuyEquipReq{.EquipID = 1, .UnlockArenaID = 2, .TryCount = 3});
    network.BuyWeaponReq(1, 2);
    expect(CPData_BuyWeaponReq{.WeaponID = 1, .BuyCount = 2});
    network.BuyProductReq(1, "token", "receipt", QueltoNetwork::RESTORED);
    expect(CPData_BuyProductReq{.ProductID = 1, .IAPInfo = CIAPInfo{"token", EStoreType::AOS, "receipt", true}});
    network.NotifySocialFriendFacebookInfo({{"a", "Ann"}, {"b", "Ben"}});
    expect(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"a", "b"}});
    network.UpdatePrivacyPolicyReq(true, 2015, 7);
    expect(CPData_UpdatePrivacyPolicyReq{.IsUnderAge16 = true, .BirthOfYear = 2015, .BirthOfMonth = 7});
    network.UpdateTargetedAdReq(false, true);
    expect(CPData_UpdateTargetedAdReq{.IsEnterEntryPoint = false, .IsAllowTargetedAd = true});

    world.Connect(EServerType::Battle);
    network.BuyProductReq(1, "token", "receipt", QueltoNetwork::RESTORED);
    expect(
        CPData_BuyProductReq4BS{.ProductID = 1, .StoreType = EStoreType::AOS, .Token = "token", .Receipt = "receipt"});
    // The server knows who sends: the first argument stays here.
    network.AimingReq(9, 1, {2, 3, 4}, true);
    expect(CPData_NotifyAimingInfo{.WeaponID = 1, .Pos = {2, 3, 4}, .IsFirstAiming = true});
    network.FireReq(9, 1, {2, 3, 4});
    expect(CPData_NotifyFireInfo{.WeaponID = 1, .Pos = {2, 3, 4}});
    network.HitReq(9, 1, EHitTarget::Player, 2, 3, 4, {5, 6, 7});
    expect(CPData_NotifyHitInfo{.WeaponID = 1,
                                .HitTarget = EHitTarget::Player,
                                .VictimPID = 2,
                                .HitEquipID = 3,
                                .HitPos = {5, 6, 7},
                                .PartsID = 4});
    network.ChangeWeaponInfo(9, 1);
    expect(CPData_NotifyChangeWeaponInfo{.WeaponID = 1});
    network.HelpReq(8, EHelpGaugeState::Abort);
    expect(CPData_NotifyChargingHelpGauge{.RequesterPID = 8, .HelpGaugeState = EHelpGaugeState::Abort});
}

TEST(Messages, TheFirstMatchIsOfTheConfiguredMode) {
    LobbyWorld world;
    world.LogIn();
    AccountManager& account = AccountManager::Instance();
    const struct {
        const char* configured;
        int played;
        EMatchMode expected;
    } cases[] = {{"0", 0, EMatchMode::KillMode},
                 {"1", 0, EMatchMode::CrownMode},
                 {"2", 0, EMatchMode::KillMode},  // the player's own
                 {"1", 5, EMatchMode::KillMode}};
    for (const auto& one : cases) {
        world.Configure("TutorialMode", one.configured);
        account.MatchMode = EMatchMode::KillMode;
        account.TotalPlayCount = one.played;
        QueltoNetwork::Instance().MatchReq(101);
        EXPECT_EQ(world.Take<CPData_MatchReq>().at(0).MatchMode, one.expected) << one.configured << ' ' << one.played;
    }
}

class Ear {
public:
    template <class Record, class Event>
    void Listen(Event& event, const char* name) {
        if (!event) unheard.push_back(name);
        event = {nullptr, [this](const Record& data) { raised.push_back(int(data.DeclaredID)); }};
    }
    void Expect(EProtocolID id) {
        EXPECT_EQ(raised, std::vector{int(id)}) << ToName(id);
        raised.clear();
        handled.insert(int(id));
    }

    std::vector<std::string> unheard;  // by the game
    std::vector<int> raised;
    std::set<int> handled;
};

TEST(Messages, EachAnswerAndNoticeRaisesItsOwnEvent) {
    LobbyWorld world;
    CNetworkManager& manager = CNetworkManager::Instance();
    world.Connect(EServerType::Lobby);

    Ear ear;
#define LISTEN(record, handler, event, ...) ear.Listen<record>(manager.event, #event);
    BATTLE_MESSAGES(LISTEN)
    LOBBY_MESSAGES(LISTEN)
#undef LISTEN
    manager.NotifyReadyToStartBattleFieldEvent = {
        nullptr, [&] { ear.raised.push_back(int(BS2CProtocol::NotifyReadyToStartBattleField)); }};
    manager.NotifyStartSuddenDeathEvent = {nullptr,
                                           [&] { ear.raised.push_back(int(BS2CProtocol::NotifyStartSuddenDeath)); }};
    std::vector<std::string> reports;
    manager.ExceptionHandler = [&](const std::exception& failure) { reports.push_back(failure.what()); };

#define TELL(record, handler, event, ...) world.Deliver(record{}), ear.Expect(record::DeclaredID);
    BATTLE_MESSAGES(TELL)
    LOBBY_PLAIN_MESSAGES(TELL)
#undef TELL
    world.Deliver(CPData_LoginAck{});
    ear.Expect(LS2CProtocol::LoginAck);
    world.Deliver(CPData_MatchAck{.Result = EErrorCode::DATABASE_ERROR});
    ear.Expect(LS2CProtocol::MatchAck);
    for (const EProtocolID id : {BS2CProtocol::NotifyReadyToStartBattleField, BS2CProtocol::NotifyStartSuddenDeath}) {
        world.line->RecvMessageHandler(CMessage(id));
        ear.Expect(id);
    }
    EXPECT_EQ(reports, std::vector<std::string>());
    world.Deliver(CPData_NotifyArenaRecordInfo4BS{});  // defined, but the lobby tells it better
    constexpr int unheardOf = int(CPData_NotifyArenaRecordInfo4BS::DeclaredID);
    EXPECT_EQ(reports, std::vector{"Invalid Protocol : " + std::to_string(unheardOf)});
    EXPECT_TRUE(ear.raised.empty());
    ear.handled.insert(unheardOf);

    ExpectAllOf<LS2CProtocol>(ear.handled);
    ExpectAllOf<BS2CProtocol>(ear.handled);
    EXPECT_EQ(ear.unheard, (std::vector<std::string>{"NotifyRejectInfo4BSEvent", "NotifyRejectInfoEvent",
                                                     "NotifyMatchPlayerListEvent", "NotifyMatchPlayerJoinEvent",
                                                     "NotifyMatchPlayerLeaveEvent"}));
#define FORGET(record, handler, event, ...) manager.event = {};
    BATTLE_MESSAGES(FORGET)
    LOBBY_MESSAGES(FORGET)
#undef FORGET
    manager.NotifyReadyToStartBattleFieldEvent = manager.NotifyStartSuddenDeathEvent = {};
    manager.ExceptionHandler = {};
}

}  // namespace

// Messages between the game and its servers: requests go to the right server, and answers and notifications raise
// their own events.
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

using BlocksTouches = Flag<struct BlocksTouchesTag>;
// One call of the game's network interface and what each server should receive for it. The
// expected IDs are separate fields so that a test can pick the column for a server with a pointer
// to member.
struct Request {
    std::function<void(Network&)> send;
    // Both default to zero, which equals NO_ID. A row may therefore leave out the battle ID:
    // BuyEquipReq names only the lobby's message and must be dropped during a battle.
    EProtocolID lobbyMessageID{},
        battleMessageID{};  // the message sent to each server; NO_ID if the request is dropped
    // Whether sending the request also blocks touches. It applies only where the request is really
    // sent, since a dropped request gets no answer that could lift the block.
    BlocksTouches isBlockingTouches = false;
};
constexpr EProtocolID NO_ID{};
constexpr BlocksTouches BLOCKS_TOUCHES = true;

using Lobby = C2LSProtocol;
using Battle = C2BSProtocol;
// Each row gives the call, the lobby's message, the battle server's message and the blocking. The
// IDs also feed the check for completeness, so a new protocol in Lobby or Battle needs a row here.
// OpenChestReq has two rows because NO_ANSWER sends the same message without blocking touches.
// Calls that belong to CNetworkManager ignore the parameter.
const Request REQUESTS[] = {
    {[](Network& n) { n.AttachEquipReq(EEquipSlot::Helmet, 1); }, Lobby::AttachEquipReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.LevelUpEquipReq(1); }, Lobby::LevelUpEquipReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.BuyEquipReq(1, 2, 3); }, Lobby::BuyEquipReq},
    {[](Network& n) { n.BuyWeaponReq(1, 2); }, Lobby::BuyWeaponReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.PlayRouletteReq(1); }, Lobby::PlayRouletteReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.OpenChestReq({}, 1, {}); }, Lobby::OpenChestReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.OpenChestReq({}, 1, {}, QueltoNetwork::NO_ANSWER); }, Lobby::OpenChestReq},
    {[](Network& n) { n.UnlockWinChestReq(1); }, Lobby::UnlockWinChestReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.ReduceOpenWinChestTimeReq(1); }, Lobby::ReduceOpenWinChestTimeReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.CheckIAPReq(1); }, Lobby::CheckIAPReq, Battle::CheckIAPReq},
    {[](Network& n) { n.BuyProductReq(1, "", "", Network::RESTORED); }, Lobby::BuyProductReq, Battle::BuyProductReq},
    {[](Network& n) { n.DailyOfferReq(); }, Lobby::DailyOfferReq},
    {[](Network& n) { n.NonPurchase(); }, Lobby::NonPurchaseReq},
    {[](Network& n) { n.InterlockFacebookReq(); }, Lobby::InterlockFacebookReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.SearchInterlockedFacebookPlayerReq(); }, Lobby::SearchInterlockedFacebookPlayerReq, NO_ID,
     BLOCKS_TOUCHES},
    {[](Network& n) { n.NotifySocialFriendFacebookInfo({}); }, Lobby::NotifySocialFriendFacebookInfo},
    {[](Network& n) { n.NotifyInviteFacebookFriendInfo({}, ""); }, Lobby::NotifyInviteFacebookFriendInfo},
    {[](Network& n) { n.UpdatePrivacyInfoReq("", ""); }, Lobby::UpdatePrivacyInfoReq},
    {[](Network& n) { n.SendSocialGiftReq({}); }, Lobby::SendSocialGiftReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.RecvAndSendSocialGiftReq(1); }, Lobby::RecvAndSendSocialGiftReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.FacebookLikeRewardReq(); }, Lobby::FacebookLikeRewardReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.RecvGiftReq(1); }, Lobby::RecvGiftReq, Battle::RecvGiftReq, BLOCKS_TOUCHES},
    {[](Network& n) { n.SearchRankingRecord({}); }, Lobby::SearchRankingRecordReq},
    {[](Network& n) { n.AnotherPlayerProfile(1); }, Lobby::AnotherPlayerProfileReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.RefreshDailyMission(); }, Lobby::NotifyRefreshDailyMission},
    {[](Network& n) { n.CollectMissionReward(1); }, Lobby::CollectMissionRewardReq},
    {[](Network& n) { n.RenewMission(1); }, Lobby::RenewMissionReq},
    {[](Network& n) { n.RewardTrophyCollectReq(1); }, Lobby::RewardTrophyCollectReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.UpdatePrivacyPolicyReq(true, 2000, 1); }, Lobby::UpdatePrivacyPolicyReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.UpdateTargetedAdReq(true, true); }, Lobby::UpdateTargetedAdReq},
    {[](Network& n) { n.UpdateConfig({}, true); }, Lobby::UpdateConfigReq},
    {[](Network& n) { n.NotifyTutorialStep(1); }, Lobby::NotifyTutorialStep},
    {[](Network& n) { n.RewardAdReq(); }, Lobby::RewardAdReq},
    {[](Network& n) { n.RequestRewardVideoAds(); }, Lobby::RewardVideoAdsReq, NO_ID, BLOCKS_TOUCHES},
    {[](Network& n) { n.RequestVideoAdsInfo(); }, Lobby::VideoAdsInfoReq},
    {[](Network& n) { n.NotifyClientPosInfo({}); }, Lobby::NotifyClientPosInfo, Battle::NotifyClientPosInfo},
    {[](Network& n) { n.MatchReq(101); }, Lobby::MatchReq},
    {[](Network& n) { n.MatchCancel(); }, Lobby::NotifyMatchCancel},
    {[](Network&) { CNetworkManager::Instance().CheatCommand({}, 1, 2); }, Lobby::NotifyCheatCommand},
    {[](Network&) { CNetworkManager::Instance().LoginServer("", 1, "", "", "", ""); }, Lobby::LoginReq,
     Battle::LoginReq},
    {[](Network& n) { n.CompleteReadyToStartReq(); }, NO_ID, Battle::NotifyCompleteReadyToStartBattleField},
    {[](Network& n) { n.MoveReq({}); }, NO_ID, Battle::NotifySyncPos},
    {[](Network& n) { n.AimingReq(1, 2, {}, true); }, NO_ID, Battle::NotifyAimingInfo},
    {[](Network& n) { n.FireReq(1, 2, {}); }, NO_ID, Battle::NotifyFireInfo},
    {[](Network& n) { n.HitReq(1, 2, {}, 3, 4, 5, {}); }, NO_ID, Battle::NotifyHitInfo},
    {[](Network& n) { n.ChangeWeaponInfo(1, 2); }, NO_ID, Battle::NotifyChangeWeaponInfo},
    {[](Network& n) { n.ShieldReq(1, true); }, NO_ID, Battle::NotifyActivateShield},
    {[](Network& n) { n.HelpReq(1, {}); }, NO_ID, Battle::NotifyChargingHelpGauage},
    {[](Network& n) { n.UseDodgeReq(1); }, NO_ID, Battle::NotifyUseDodge},
    {[](Network& n) { n.UseConsumableReq(1); }, NO_ID, Battle::UseConsumableReq},
    {[](Network& n) { n.SendNotifyTouchInStun(); }, NO_ID, Battle::NotifyTouchInStun},
    {[](Network& n) { n.OpenReserveWinChestReq({}); }, NO_ID, Battle::OpenReserveWinChestReq, BLOCKS_TOUCHES},
};

// Makes one request and checks the message and the blocking of touches. `expectedID` is passed
// separately from the row because it depends on the connected server: NO_ID means that nothing may
// be sent.
void Send(PopupWorld& world, const Request& request, EProtocolID expectedID) {
    // Names the row in failures. Rows without a lobby message use the battle's, so MoveReq appears
    // as NotifySyncPos.
    SCOPED_TRACE(ToName(request.lobbyMessageID == NO_ID ? request.battleMessageID : request.lobbyMessageID));
    UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
    // Drops what earlier calls have sent, so that the count below covers this request alone.
    world.line->sentMessages.clear();
    request.send(QueltoNetwork::Instance());
    // Must be an ASSERT: it returns on a wrong count, so that the access to the first message
    // below can't run on an empty queue.
    ASSERT_EQ(world.line->sentMessages.size(), expectedID == NO_ID ? 0u : 1u);
    // AttachEquipReq, for example, must block touches in the lobby but not in a battle, where its
    // expected ID is NO_ID.
    EXPECT_EQ(screens.IsTouchDefence(), request.isBlockingTouches && expectedID != NO_ID);
    // No answer arrives here to lift the block. Left in place, it would show up in the check of
    // the next request.
    screens.CloseTouchDefence();
    if (expectedID != NO_ID) {
        EXPECT_EQ(world.line->sentMessages[0].ProtocolID(), expectedID);
    }
}

// Checks in one direction only: each protocol of the server must be in the set, but the set may
// hold more, such as the 0 that NO_ID adds or the other server's IDs.
template <class Server>
void ExpectAllTested(const std::set<int>& testedIDs) {
    for (const ProtocolName& protocol : Server::Protocols)
        EXPECT_TRUE(testedIDs.contains(int(protocol.id))) << protocol.name;
}

// Sends the whole table three times: connected to the lobby, to the battle server and to none. It
// needs a PopupWorld because the blocking of touches is read from the popup manager.
TEST(Messages, RequestsGoOnlyToTheServerThatKnowsThem) {
    PopupWorld world;
    std::set<int> sentIDs;
    // Pairs each server with the column of the table that holds its expected IDs.
    for (const auto& [server, id] :
         {std::pair(EServerType::Lobby, &Request::lobbyMessageID), {EServerType::Battle, &Request::battleMessageID}}) {
        SCOPED_TRACE(int(server));
        world.Connect(server);
        for (const Request& request : REQUESTS) {
            // `request.*id` reads the current server's column, for example Battle::CheckIAPReq for
            // CheckIAPReq in the second round.
            Send(world, request, request.*id);
            sentIDs.insert(int(request.*id));
        }
    }
    // Only after both rounds, since they fill the set together.
    ExpectAllTested<Lobby>(sentIDs);
    ExpectAllTested<Battle>(sentIDs);
    // Without a server the same rows must send nothing and leave touches free, whatever their
    // columns say.
    world.Connect(EServerType::None);
    for (const Request& request : REQUESTS)
        if (request.lobbyMessageID != Lobby::LoginReq) Send(world, request, NO_ID);  // a login without a server throws
    // The game can't send the connection's own messages.
    CNetworkManager& manager = CNetworkManager::Instance();
    for (const int id : {100, 998, 1000000}) EXPECT_FALSE(manager.SendProtocol(EProtocolID{id}));
}

// Calls requests with differing arguments, so that swapped ones show up, and compares each sent
// record with one written out by hand. Each call must be followed by its check, which also removes
// the message from the queue.
TEST(Messages, RequestsCarryTheirArguments) {
    LobbyWorld world;
    QueltoNetwork& network = QueltoNetwork::Instance();
    // Takes the type of the message to look for from the expected record. A failed ASSERT leaves
    // only this lambda, so the requests after it are still tested.
    const auto expectSent = [&](const auto& record) {
        const auto sentMessages = world.Take<std::decay_t<decltype(record)>>();
        ASSERT_EQ(sentMessages.size(), 1u) << ToName(record.DeclaredID);
        // Comparing serialized bytes covers all fields that are sent, including those that the
        // expected record leaves at their defaults. A message that can't be read becomes an empty
        // record in Take and so differs here, unless the expected one is empty too.
        EXPECT_EQ(Show(CBinaryConverter::Serialize(sentMessages[0])), Show(CBinaryConverter::Serialize(record)))
            << ToName(record.DeclaredID);
    };
    world.Connect(EServerType::Lobby);
    network.OpenChestReq(EChestType(3), 2, EOpenChestOptions(1));
    expectSent(CPData_OpenChestReq{.ChestType = EChestType(3), .Slot = 2, .Options = EOpenChestOptions(1)});
    network.BuyEquipReq(1, 2, 3);
    expectSent(CPData_BuyEquipReq{.EquipID = 1, .UnlockArenaID = 2, .TryCount = 3});
    network.BuyWeaponReq(1, 2);
    expectSent(CPData_BuyWeaponReq{.WeaponID = 1, .BuyCount = 2});
    network.BuyProductReq(1, "token", "receipt", QueltoNetwork::RESTORED);
    // RESTORED arrives as the final `true` of the purchase information.
    expectSent(CPData_BuyProductReq{.ProductID = 1, .IAPInfo = CIAPInfo{"token", EStoreType::AOS, "receipt", true}});
    network.NotifySocialFriendFacebookInfo({{"a", "Ann"}, {"b", "Ben"}});
    // Only the friends' IDs are sent; their names stay on the device.
    expectSent(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"a", "b"}});
    network.UpdatePrivacyPolicyReq(true, 2015, 7);
    expectSent(CPData_UpdatePrivacyPolicyReq{.IsUnderAge16 = true, .BirthOfYear = 2015, .BirthOfMonth = 7});
    network.UpdateTargetedAdReq(false, true);
    expectSent(CPData_UpdateTargetedAdReq{.IsEnterEntryPoint = false, .IsAllowTargetedAd = true});

    world.Connect(EServerType::Battle);
    // The same call as in the lobby, but the battle server gets another record: store, token and
    // receipt are direct fields, and there is none for RESTORED.
    network.BuyProductReq(1, "token", "receipt", QueltoNetwork::RESTORED);
    expectSent(
        CPData_BuyProductReq4BS{.ProductID = 1, .StoreType = EStoreType::AOS, .Token = "token", .Receipt = "receipt"});
    // The sender's ID isn't sent, since the server knows it.
    network.AimingReq(9, 1, {2, 3, 4}, true);
    expectSent(CPData_NotifyAimingInfo{.WeaponID = 1, .Pos = {2, 3, 4}, .IsFirstAiming = true});
    network.FireReq(9, 1, {2, 3, 4});
    expectSent(CPData_NotifyFireInfo{.WeaponID = 1, .Pos = {2, 3, 4}});
    // The 9 is the sender and is left out. The numbers 2, 3 and 4 become victim, equipment and
    // body part, although the record lists the part after the position.
    network.HitReq(9, 1, EHitTarget::Player, 2, 3, 4, {5, 6, 7});
    expectSent(CPData_NotifyHitInfo{.WeaponID = 1,
                                    .HitTarget = EHitTarget::Player,
                                    .VictimPID = 2,
                                    .HitEquipID = 3,
                                    .HitPos = {5, 6, 7},
                                    .PartsID = 4});
    network.ChangeWeaponInfo(9, 1);
    expectSent(CPData_NotifyChangeWeaponInfo{.WeaponID = 1});
    // Unlike the 9 in the calls above, the 8 is sent: it identifies the player who asked for help,
    // which the server can't tell from the connection.
    network.HelpReq(8, EHelpGaugeState::Abort);
    expectSent(CPData_NotifyChargingHelpGauge{.RequesterPID = 8, .HelpGaugeState = EHelpGaugeState::Abort});
}

// The setting decides the mode only while the player has no battles. Each case sets the table, the
// chosen mode and the play count afresh, so the cases don't depend on their order.
TEST(Messages, FirstMatchUsesTheConfiguredMode) {
    LobbyWorld world;
    world.LogIn();
    AccountManager& account = AccountManager::Instance();
    // With "1", a count of 0 gives CrownMode, but a count of 5 gives the chosen KillMode. With "2"
    // the choice applies even to the first match.
    const struct {
        const char* tutorialMode;
        int playCount;
        EMatchMode expectedMode;
    } cases[] = {{"0", 0, EMatchMode::KillMode},
                 {"1", 0, EMatchMode::CrownMode},
                 {"2", 0, EMatchMode::KillMode},  // 2: the mode that the player chose
                 {"1", 5, EMatchMode::KillMode}};
    for (const auto& test : cases) {
        world.Configure("TutorialMode", test.tutorialMode);
        // The player's choice is KillMode throughout, so CrownMode can come only from the setting.
        account.MatchMode = EMatchMode::KillMode;
        account.TotalPlayCount = test.playCount;
        QueltoNetwork::Instance().MatchReq(101);
        // Take also empties the queue for the next case. If no request was sent, `at` throws and
        // the test fails.
        EXPECT_EQ(world.Take<CPData_MatchReq>().at(0).MatchMode, test.expectedMode)
            << test.tutorialMode << ' ' << test.playCount;
    }
}

// Stands in for the game's event handlers and notes which events are raised. Call Listen for the
// events first, then Expect after each delivered message. The handlers point to this object, so
// they must be removed from the events before it is destroyed.
class EventRecorder {
public:
    // Callers name Record, which the event's type alone doesn't supply; Event is deduced.
    template <class Record, class Event>
    void Listen(Event& event, const char* name) {
        // Must come before the assignment, which would make each event look handled.
        if (!event) unhandledEvents.push_back(name);
        // Replaces the game's handler instead of adding to it, so the empty records delivered by
        // the test don't reach the game's own reaction.
        event = {nullptr, [this](const Record& data) { raisedIDs.push_back(int(data.DeclaredID)); }};
    }
    // Compares the whole list, so a missing event, a wrong one and a second one all fail. Clearing
    // it keeps one failure from spreading to the next message.
    void Expect(EProtocolID id) {
        EXPECT_EQ(raisedIDs, std::vector{int(id)}) << ToName(id);
        raisedIDs.clear();
        testedIDs.insert(int(id));
    }

    std::vector<std::string> unhandledEvents;  // events without a handler in the game
    std::vector<int> raisedIDs;
    std::set<int> testedIDs;
};

// Puts a recorder on the events, delivers a message for each and checks that just the matching
// event follows. The message lists are macros that take another macro, so registering, delivering
// and clearing all go through the same entries.
TEST(Messages, EachAnswerRaisesItsOwnEvent) {
    LobbyWorld world;
    CNetworkManager& manager = CNetworkManager::Instance();
    world.Connect(EServerType::Lobby);

    EventRecorder recorder;
// `#event` turns the member's name into text for the list of unhandled events.
#define LISTEN(record, handler, event, ...) recorder.Listen<record>(manager.event, #event);
    BATTLE_MESSAGES(LISTEN)
    LOBBY_MESSAGES(LISTEN)
#undef LISTEN
    manager.NotifyReadyToStartBattleFieldEvent = {
        nullptr, [&] { recorder.raisedIDs.push_back(int(BS2CProtocol::NotifyReadyToStartBattleField)); }};
    // This message and the one before it have no record, so their handlers take no argument and
    // must note the ID themselves.
    manager.NotifyStartSuddenDeathEvent = {
        nullptr, [&] { recorder.raisedIDs.push_back(int(BS2CProtocol::NotifyStartSuddenDeath)); }};
    std::vector<std::string> errors;
    // Collects failures in handling messages, so that the test can compare their texts.
    manager.ExceptionHandler = [&](const std::exception& failure) { errors.push_back(failure.what()); };

// The comma makes delivery and check one statement per entry; the delivery comes first.
#define DELIVER(record, handler, event, ...) world.Deliver(record{}), recorder.Expect(record::DeclaredID);
    BATTLE_MESSAGES(DELIVER)
    LOBBY_PLAIN_MESSAGES(DELIVER)
#undef DELIVER
    world.Deliver(CPData_LoginAck{});
    recorder.Expect(LS2CProtocol::LoginAck);
    // LoginAck and MatchAck are delivered by hand, outside the list of plain messages. An answer
    // with an error must raise its event too.
    world.Deliver(CPData_MatchAck{.Result = EErrorCode::DATABASE_ERROR});
    recorder.Expect(LS2CProtocol::MatchAck);
    for (const EProtocolID id : {BS2CProtocol::NotifyReadyToStartBattleField, BS2CProtocol::NotifyStartSuddenDeath}) {
        // Built from the ID alone, as these messages have no content.
        world.line->RecvMessageHandler(CMessage(id));
        recorder.Expect(id);
    }
    // Checked before the next delivery, which fails on purpose and adds an error.
    EXPECT_EQ(errors, std::vector<std::string>());
    world.Deliver(CPData_NotifyArenaRecordInfo4BS{});  // defined, but the game handles only the lobby's message
    constexpr int unhandledID = int(CPData_NotifyArenaRecordInfo4BS::DeclaredID);
    EXPECT_EQ(errors, std::vector{"Invalid Protocol : " + std::to_string(unhandledID)});
    EXPECT_TRUE(recorder.raisedIDs.empty());
    // Added by hand because no event is raised for it, so Expect can't record it. The checks below
    // would otherwise count it as untested.
    recorder.testedIDs.insert(unhandledID);

    ExpectAllTested<LS2CProtocol>(recorder.testedIDs);
    ExpectAllTested<BS2CProtocol>(recorder.testedIDs);
    // These are the events that had no handler when Listen ran, in the order of registration: the
    // battle's list, then the lobby's. If the game starts or stops handling one, this list must
    // change with it.
    EXPECT_EQ(
        recorder.unhandledEvents,
        (std::vector<std::string>{"NotifyRejectInfo4BSEvent", "NotifyRejectInfoEvent", "NotifyMatchPlayerListEvent",
                                  "NotifyMatchPlayerJoinEvent", "NotifyMatchPlayerLeaveEvent"}));
// The manager is shared and outlives this test, while the handlers refer to the local `recorder`.
// The events must be emptied before it goes out of scope.
#define CLEAR(record, handler, event, ...) manager.event = {};
    BATTLE_MESSAGES(CLEAR)
    LOBBY_MESSAGES(CLEAR)
#undef CLEAR
    manager.NotifyReadyToStartBattleFieldEvent = manager.NotifyStartSuddenDeathEvent = {};
    // Removed for the same reason: it refers to the local `errors`.
    manager.ExceptionHandler = {};
}

}  // namespace

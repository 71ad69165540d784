/*
 * Maps protocol IDs to lobby operations and runs them in a common frame. A handler built by Route
 * decodes the message and passes it to ServeRequest, which calls the operation inside a
 * transaction on the accounts, commits, and only then lets SendAnswer tell the client. Operations
 * therefore just change the account and leave rewards and flags on the Player, which SendAnswer
 * collects. AnswerWithCode works without an operation and finds the matching answer by its name.
 */
#include "practice/lobby/requests.h"

#include "core/log.h"
#include "game/net/engine/protocol_method_manager.h"
#include "practice/lobby/operations.h"

namespace Practice {

namespace {
using HandlerEntry = std::pair<const EProtocolID, RequestHandler>;

// Sends the account's changes, then the new rewards, then the answer.
template <class Answer>
void SendAnswer(Player& player, const Answer& answer) {
    player.SendChanges();
    // Taking the rewards out of the player empties them, so the next answer doesn't show the same
    // gifts or chest again.
    const auto rewards = std::exchange(player.rewards, {});
    if (!rewards.bonusGifts.empty()) player.Send(CPData_NotifyPurchaseEvent{.PurchaseEvents = rewards.bonusGifts});
    if (rewards.openedChest) player.Send(CPData_OpenChestAck{.ChestRewardInfo = rewards.openedChest});
    if (std::exchange(player.mustSendVideoInfo, false)) player.Send(VideoAdsInfo(player));
    player.Send(answer);
    // The flag is already cleared when this second SendChanges runs, so what had to wait reaches
    // the client after the answer.
    if (std::exchange(player.areMissionsDeferred, false)) player.SendChanges();
}
// Chosen for operations that may have nothing to answer. Without an answer only the changes go
// out; rewards and both flags stay on the player until a later answer.
template <class Answer>
void SendAnswer(Player& player, const std::optional<Answer>& answer) {
    if (answer)
        SendAnswer(player, *answer);
    else
        player.SendChanges();
}

template <class Answer, class... Record>
void ServeRequest(Player& player, Answer (*operation)(Player&, const Record&...), const Record&... request) {
    Accounts::Transaction changes(player.lobby.accounts);
    // The account joins the transaction before the operation touches it.
    changes.Include(player.account);
    if constexpr (std::is_void_v<Answer>) {
        operation(player, request...);
        // A notification has no answer that could carry an error code, so a failed commit is only
        // logged.
        if (!changes.Commit()) Log(ELog::Warning, "A player's notification could not be saved");
        player.SendChanges();
    } else {
        Answer answer = operation(player, request...);
        if (!changes.Commit()) {
            // Rewards that weren't saved must not be shown. The answer becomes DATABASE_ERROR
            // where its type accepts a Refusal; the constexpr test lets other types compile, and
            // those are sent as the operation returned them.
            player.rewards = {};
            if constexpr (std::is_assignable_v<Answer&, Refusal>) answer = Refusal{EErrorCode::DATABASE_ERROR};
        }
        SendAnswer(player, answer);
    }
}

// For operations without a request record: there is no type to take the ID from, so the caller
// names it, and the message's content is ignored.
template <class Answer>
HandlerEntry Route(EProtocolID id, Answer (*operation)(Player&)) {
    return {id, [operation](Player& player, const CMessage&) { ServeRequest(player, operation); }};
}
template <class Answer, class Record>
HandlerEntry Route(Answer (*operation)(Player&, const Record&)) {
    // The ID comes from the record type in the operation's signature. A message that can't be
    // decoded still runs the operation, with a default Record, so operations must cope with
    // default values.
    return {Record::DeclaredID, [operation](Player& player, const CMessage& message) {
                ServeRequest(player, operation,
                             message.ToProtocolData<Record>(player.peer.CryptoSharedKey()).value_or(Record{}));
            }};
}
}  // namespace

const std::map<EProtocolID, RequestHandler>& LobbyRequestHandlers() {
    // Built once, on the first call. IDs must be unique, because a map keeps only the first entry
    // of a key and would silently drop a second route.
    static const std::map<EProtocolID, RequestHandler> handlers = {
        Route(&AttachEquip),
        Route(&LevelUpEquip),
        Route(&BuyWeapon),
        Route(&OpenChest),
        Route(&UnlockWinChest),
        Route(&ReduceOpenWinChestTime),
        Route(&PlayRoulette),
        Route(&CheckIAP),
        Route(&BuyProduct),
        Route(C2LSProtocol::NonPurchaseReq, &NonPurchase),
        Route(C2LSProtocol::DailyOfferReq, &GetDailyOffer),
        Route(&BuyEquip),
        Route(&CollectMissionReward),
        Route(&RenewMission),
        Route(C2LSProtocol::NotifyRefreshDailyMission, &RefreshDailyMission),
        Route(&RewardTrophyCollect),
        Route(&SearchRankingRecord),
        Route(&AnotherPlayerProfile),
        Route(&RecvGift),
        Route(C2LSProtocol::FacebookLikeRewardReq, &FacebookLikeReward),
        Route(&SearchInterlockedFacebookPlayer),
        Route(&InterlockFacebook),
        Route(&NotifySocialFriends),
        Route(&NotifyInvitedFriends),
        Route(&SendSocialGift),
        Route(&RecvAndSendSocialGift),
        Route(C2LSProtocol::RewardAdReq, &RewardAd),
        Route(C2LSProtocol::RewardVideoAdsReq, &RewardVideoAds),
        Route(C2LSProtocol::VideoAdsInfoReq, &VideoAdsInfo),
        Route(&UpdatePrivacyPolicy),
        Route(&UpdateTargetedAd),
        Route(&UpdatePrivacyInfo),
        Route(&UpdateConfig),
        Route(&NotifyTutorialStep),
        Route(&NotifyClientPos),
        Route(&NotifyCheat),
        Route(&SearchMatch),
        Route(C2LSProtocol::NotifyMatchCancel, &CancelMatch),
    };
    return handlers;
}

namespace {
// Its ID is chosen at run time, so this one type can carry a code under the ID of any answer.
struct CPData_CodeOnly : CProtocolData {
    explicit CPData_CodeOnly(EProtocolID id) : CProtocolData(id, Plain) {}
    CPData_CodeOnly() : CPData_CodeOnly(EProtocolID::None) {}
    EErrorCode ErrorCode{};
    FIELDS(ErrorCode)
};
}  // namespace

void AnswerWithCode(Player& player, EProtocolID requestID, EErrorCode code) {
    const std::string name = CProtocolMethodManager::FindProtocolName(requestID);
    // The limit belongs to the lobby, so all its players share it. It only holds back log lines,
    // not answers. SUCCESS here means that no operation exists for the request.
    if (player.lobby.failureLogLimit.Allow(DateTime::SteadyNow()))
        Log(ELog::Error,
            "Practice server: " + (code == EErrorCode::SUCCESS ? "no operation for " + name : name + " failed"));
    // Without a dot, rfind returns npos, and adding 1 gives 0, so the whole name is kept.
    const std::string shortName = name.substr(name.rfind('.') + 1);  // "C2LSProtocol.LoginReq" becomes "LoginReq"
    // Notifications end here, as nobody waits for an answer to them. For a request, "LoginReq"
    // loses its last three letters and is looked up as "LoginAck".
    if (!shortName.ends_with("Req")) return;
    for (const ProtocolName& protocol : LS2CProtocol::Protocols)
        if (protocol.name == shortName.substr(0, shortName.size() - 3) + "Ack") {
            CPData_CodeOnly answer(protocol.id);
            answer.ErrorCode = code;
            player.Send(answer);
        }
}

}  // namespace Practice

#include "practice/lobby/requests.h"

#include "core/log.h"
#include "game/net/engine/protocol_method_manager.h"
#include "practice/lobby/operations.h"

namespace Practice {

namespace {
using Row = std::pair<const EProtocolID, Request>;

// Sends the account's changes, then the granted goods, then the answer.
template <class Answer>
void Finish(Player& player, const Answer& answer) {
    player.ShowChanges();
    const auto granted = std::exchange(player.granted, {});
    if (!granted.bonus.empty()) player.Send(CPData_NotifyPurchaseEvent{.PurchaseEvents = granted.bonus});
    if (granted.openedChest) player.Send(CPData_OpenChestAck{.ChestRewardInfo = granted.openedChest});
    if (std::exchange(player.areVideosDue, false)) player.Send(VideoAdsInfo(player));
    player.Send(answer);
    if (std::exchange(player.areMissionsLate, false)) player.ShowChanges();
}
template <class Answer>
void Finish(Player& player, const std::optional<Answer>& answer) {
    if (answer)
        Finish(player, *answer);
    else
        player.ShowChanges();
}

template <class Answer, class... Record>
void Serve(Player& player, Answer (*operation)(Player&, const Record&...), const Record&... request) {
    Accounts::Step step(player.lobby.accounts);
    step.Include(player.account);
    if constexpr (std::is_void_v<Answer>) {
        operation(player, request...);
        if (!step.Commit()) Log(ELog::Warning, "A player's notification could not be saved");
        player.ShowChanges();
    } else {
        Answer answer = operation(player, request...);
        if (!step.Commit()) {
            player.granted = {};
            if constexpr (std::is_assignable_v<Answer&, Refusal>) answer = Refusal{EErrorCode::DATABASE_ERROR};
        }
        Finish(player, answer);
    }
}

template <class Answer>
Row On(EProtocolID id, Answer (*operation)(Player&)) {
    return {id, [operation](Player& player, const CMessage&) { Serve(player, operation); }};
}
template <class Answer, class Record>
Row On(Answer (*operation)(Player&, const Record&)) {
    return {Record::DeclaredID, [operation](Player& player, const CMessage& message) {
                Serve(player, operation,
                      message.ToProtocolData<Record>(player.peer.CryptoSharedKey()).value_or(Record{}));
            }};
}
}  // namespace

const std::map<EProtocolID, Request>& LobbyRequests() {
    static const std::map<EProtocolID, Request> all = {
        On(&AttachEquip),
        On(&LevelUpEquip),
        On(&BuyWeapon),
        On(&OpenChest),
        On(&UnlockWinChest),
        On(&ReduceOpenWinChestTime),
        On(&PlayRoulette),
        On(&CheckIAP),
        On(&BuyProduct),
        On(C2LSProtocol::NonPurchaseReq, &NonPurchase),
        On(C2LSProtocol::DailyOfferReq, &GetDailyOffer),
        On(&BuyEquip),
        On(&CollectMissionReward),
        On(&RenewMission),
        On(C2LSProtocol::NotifyRefreshDailyMission, &RefreshDailyMission),
        On(&RewardTrophyCollect),
        On(&SearchRankingRecord),
        On(&AnotherPlayerProfile),
        On(&RecvGift),
        On(C2LSProtocol::FacebookLikeRewardReq, &FacebookLikeReward),
        On(&SearchInterlockedFacebookPlayer),
        On(&InterlockFacebook),
        On(&NotifySocialFriends),
        On(&NotifyInvitedFriends),
        On(&SendSocialGift),
        On(&RecvAndSendSocialGift),
        On(C2LSProtocol::RewardAdReq, &RewardAd),
        On(C2LSProtocol::RewardVideoAdsReq, &RewardVideoAds),
        On(C2LSProtocol::VideoAdsInfoReq, &VideoAdsInfo),
        On(&UpdatePrivacyPolicy),
        On(&UpdateTargetedAd),
        On(&UpdatePrivacyInfo),
        On(&UpdateConfig),
        On(&NotifyTutorialStep),
        On(&NotifyClientPos),
        On(&NotifyCheat),
        On(&SearchMatch),
        On(C2LSProtocol::NotifyMatchCancel, &CancelMatch),
    };
    return all;
}

namespace {
struct CPData_Default : CProtocolData {
    explicit CPData_Default(EProtocolID id) : CProtocolData(id, Plain) {}
    CPData_Default() : CPData_Default(EProtocolID::None) {}
    EErrorCode ErrorCode{};
    FIELDS(ErrorCode)
};
}  // namespace

void AnswerByDefault(Player& player, EProtocolID request, EErrorCode code) {
    const std::string name = CProtocolMethodManager::FindProtocolName(request);
    Log(ELog::Error,
        "Practice server: " + (code == EErrorCode::SUCCESS ? "no operation for " + name : name + " failed"));
    const std::string plain = name.substr(name.rfind('.') + 1);  // "C2LSProtocol.LoginReq" becomes "LoginReq"
    if (!plain.ends_with("Req")) return;
    for (const ProtocolName& protocol : LS2CProtocol::Protocols)
        if (protocol.name == plain.substr(0, plain.size() - 3) + "Ack") {
            CPData_Default answer(protocol.id);
            answer.ErrorCode = code;
            player.Send(answer);
        }
}

}  // namespace Practice

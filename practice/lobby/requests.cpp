#include "practice/lobby/requests.h"

#include "core/log.h"
#include "game/net/engine/protocol_method_manager.h"
#include "practice/lobby/operations.h"

namespace Practice {

namespace {
using Row = std::pair<const EProtocolID, Request>;

// What has changed, then a chest that was opened along the way, then the answer.
template <class Answer>
void Finish(Player& player, const Answer& answer) {
    player.lobby.accounts.Keep(player.account);
    player.ShowChanges();
    if (const auto chest = std::exchange(player.openedChest, {}))
        player.Send(CPData_OpenChestAck{.ChestRewardInfo = chest});
    player.Send(answer);
    if (std::exchange(player.areMissionsLate, false)) player.ShowChanges();
}
template <class Answer>
void Finish(Player& player, const std::optional<Answer>& answer) {
    answer ? Finish(player, *answer) : player.ShowChanges();
}

template <class Answer>
Row On(EProtocolID id, Answer (*operation)(Player&)) {
    return {id, [operation](Player& player, const CMessage&) {
                if constexpr (std::is_void_v<Answer>)
                    operation(player), player.ShowChanges();
                else
                    Finish(player, operation(player));
            }};
}
template <class Answer, class Record>
Row On(Answer (*operation)(Player&, const Record&)) {
    return {Record::DeclaredID, [operation](Player& player, const CMessage& message) {
                const auto request = message.ToProtocolData<Record>(player.peer.CryptoSharedKey()).value_or(Record{});
                if constexpr (std::is_void_v<Answer>)
                    operation(player, request), player.ShowChanges();
                else
                    Finish(player, operation(player, request));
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
        On(C2LSProtocol::DailyOfferReq, &AskDailyOffer),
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
        On(&AskMatch),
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
    Log(ELog::Error, "Practice server: " + (code == EErrorCode::SUCCESS ? "nobody answers " + name : name + " failed"));
    const std::string plain = name.substr(name.rfind('.') + 1);  // without the name of its list
    if (!plain.ends_with("Req")) return;
    for (const ProtocolName& one : LS2CProtocol::Protocols)
        if (one.name == plain.substr(0, plain.size() - 3) + "Ack") {
            CPData_Default answer(one.id);
            answer.ErrorCode = code;
            player.Send(answer);
        }
}

}  // namespace Practice

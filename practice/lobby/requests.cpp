#include "practice/lobby/requests.h"

#include "core/log.h"
#include "game/net/engine/protocol_method_manager.h"
#include "practice/lobby/operations.h"

namespace Practice {

namespace {
std::pair<const EProtocolID, Request> Answers(EProtocolID id, auto(*operation)(Player&)) {
    return {id, [operation](Player& player, const CMessage&) {
                const auto answer = operation(player);
                player.ShowChanges();
                player.Send(answer);
            }};
}
template <class Answer, class Record>
std::pair<const EProtocolID, Request> Answers(Answer (*operation)(Player&, const Record&)) {
    return {Record::DeclaredID, [operation](Player& player, const CMessage& message) {
                const auto request = message.ToProtocolData<Record>(player.peer.CryptoSharedKey());
                const Answer answer = operation(player, request.value_or(Record{}));
                player.ShowChanges();
                player.Send(answer);
            }};
}
}  // namespace

const std::map<EProtocolID, Request>& LobbyRequests() {
    static const std::map<EProtocolID, Request> all = {
        Answers(C2LSProtocol::NonPurchaseReq, &NonPurchase),
        Answers(&SearchRankingRecord),
    };
    return all;
}

namespace {
struct CPData_Default : CProtocolData {
    explicit CPData_Default(EProtocolID id) : CProtocolData(id, Plain) {}
    CPData_Default() : CPData_Default(EProtocolID::None) {}
    int32_t Nothing = 0;
    FIELDS(Nothing)
};
}  // namespace

void AnswerByDefault(Player& player, EProtocolID request) {
    const std::string name = CProtocolMethodManager::FindProtocolName(request);
    Log(ELog::Error, "Practice server: nobody answers " + name);
    if (!name.ends_with("Req")) return;
    for (const ProtocolName& one : LS2CProtocol::Protocols)
        if (one.name == name.substr(0, name.size() - 3) + "Ack") player.Send(CPData_Default(one.id));
}

}  // namespace Practice

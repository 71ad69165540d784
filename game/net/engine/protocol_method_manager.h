// The registry of message ids: their names and handlers, and whether lost messages are sent again.
#pragma once
#include <bit>
#include <optional>
#include <span>
#include <string>

#include "game/net/engine/message.h"

namespace NORQ::Engine::NetworkCommon {

DataError InvalidProtocol(EProtocolID id);  // "Invalid Protocol : 12345"

// A handler: a member function that takes the id's record, or no argument.
class CProtocolMethodInfo {
public:
    EProtocolID ProtocolID{};

    // Decodes the record and calls the receiver. `isHandled` becomes true before the call, so that a caller can
    // distinguish a damaged message from a failed handler. Throws DataError if C isn't the handler's class.
    template <class C>
    void Invoke(C* receiver, const CMessage& message, ByteView sharedKey, bool& isHandled) const {
        if (*m_receiverType != typeid(C)) throw InvalidProtocol(ProtocolID);
        m_invoke(*this, receiver, message, sharedKey, isHandled);
    }

private:
    class AnyReceiver;
    using Method = void (AnyReceiver::*)();
    Method m_method = nullptr;
    const std::type_info* m_receiverType = nullptr;
    void (*m_invoke)(const CProtocolMethodInfo&, void*, const CMessage&, ByteView, bool&) = nullptr;

    template <class R, class C>
    friend CProtocolMethodInfo HandlerOf(void (C::*method)(const R&));
    template <class C>
    friend CProtocolMethodInfo HandlerOf(EProtocolID id, void (C::*method)());
};

// Describes the handler of a message, as in HandlerOf<CPData_LoginAck>(&CNetworkManager::_OnLoginAck).
template <class R, class C>
CProtocolMethodInfo HandlerOf(void (C::*method)(const R&)) {
    CProtocolMethodInfo info;
    info.ProtocolID = R::DeclaredID;
    info.m_receiverType = &typeid(C);
    info.m_method = std::bit_cast<CProtocolMethodInfo::Method>(method);
    info.m_invoke = [](const CProtocolMethodInfo& self, void* receiver, const CMessage& message, ByteView key,
                       bool& isHandled) {
        R record;
        message.ToProtocolData(key, &record, PlanOf<R>());
        isHandled = true;
        (static_cast<C*>(receiver)->*std::bit_cast<void (C::*)(const R&)>(self.m_method))(record);
    };
    return info;
}
template <class C>
CProtocolMethodInfo HandlerOf(EProtocolID id, void (C::*method)()) {
    CProtocolMethodInfo info;
    info.ProtocolID = id;
    info.m_receiverType = &typeid(C);
    info.m_method = std::bit_cast<CProtocolMethodInfo::Method>(method);
    info.m_invoke = [](const CProtocolMethodInfo& self, void* receiver, const CMessage&, ByteView, bool& isHandled) {
        isHandled = true;
        (static_cast<C*>(receiver)->*std::bit_cast<void (C::*)()>(self.m_method))();
    };
    return info;
}

struct ProtocolGroup {
    const char* name;
    std::span<const ProtocolName> protocols;
};
template <class D>
constexpr ProtocolGroup ProtocolGroupOf() {
    return {D::GroupName, D::Protocols};
}

// Message ids declared by a part of the program, and the handlers of each class that receives messages.
struct ProtocolModule {
    using Methods = std::vector<CProtocolMethodInfo>;
    std::vector<ProtocolGroup> protocolGroups;
    std::vector<Methods> gameHandlers, systemHandlers;
};

class CProtocolMethodManager {
public:
    // Registers the messages and handlers of the game and of the connection itself. On failure, `errorString` contains
    // the reason, and the previous registration stays valid.
    static bool Initialize(const ProtocolModule* ExternalAssembly, std::string& errorString);
    // Registers message names without handlers, for a server. Existing handlers stay registered.
    static bool RegisterNames(const ProtocolModule& module, std::string& errorString);

    static std::optional<CProtocolMethodInfo> FindProtocolMethodInfo(EProtocolID id);
    static bool IsDefinedProtocol(EProtocolID id);
    static std::string FindProtocolName(EProtocolID id);  // empty if not registered
    static uint8_t FindProtocolDataOption(EProtocolID id);
    static bool IsUnReSendableProtocol(EProtocolID id);
};

inline namespace CExtensionMethod {
constexpr bool IsSystemProtocol(EProtocolID id) { return id < EProtocolID::MaxSystemProtocolID; }
bool IsUnReSendableProtocol(EProtocolID id);
std::string ToName(EProtocolID id);
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon

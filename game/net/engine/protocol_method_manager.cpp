/*
 * Holds the names, resend rules and handlers of the message ids, and looks them up for both ends
 * of a connection. Registration fills a new Registry separately and publishes it as the last step,
 * so a failure leaves the current one in use. Names must be added before handlers, because
 * AddMethods rejects an id without a name. Each lookup works on the registry that was current when
 * it began.
 */
#include "game/net/engine/protocol_method_manager.h"

#include <set>
#include <unordered_map>

#include "core/flag.h"
#include "core/text.h"
#include "game/net/engine/net_client.h"
#include "game/net/engine/system_messages.h"

namespace NORQ::Engine::NetworkCommon {

DataError InvalidProtocol(EProtocolID id) { return DataError(Format("Invalid Protocol : {0}", int32_t(id))); }

// Registers the bulk message. The handler is empty, because CNetClient delivers the messages inside the bulk itself.
class CBulkProtocolMethod {
public:
    static ProtocolModule::Methods Methods() { return {HandlerOf(&CBulkProtocolMethod::_OnNotifyMessages)}; }

private:
    void _OnNotifyMessages(const CPData_NotifyMessages&) {}
};

namespace {
struct Registry {
    std::unordered_map<EProtocolID, std::string> m_DicProtocolName;
    std::set<EProtocolID> m_UnReSendableProtocolIDs;
    std::unordered_map<EProtocolID, CProtocolMethodInfo> m_DicSystemProtocolMethodInfo, m_DicContentsProtocolMethodInfo;

    // An empty result means that the id isn't declared. AddMethods relies on this to reject its
    // handler.
    std::string NameOf(EProtocolID id) const {
        auto at = m_DicProtocolName.find(id);
        return at == m_DicProtocolName.end() ? "" : at->second;
    }
    void AddProtocolGroup(const ProtocolGroup& group);
    using IsSystem = Flag<struct IsSystemTag>;
    static constexpr IsSystem SYSTEM = true, GAME = false;
    void AddMethods(const std::vector<ProtocolModule::Methods>& handlerLists, IsSystem isSystem);
};
// s_registry is replaced as a whole, since the socket's threads may read it while the main thread registers again.
std::mutex s_registryLock;
std::shared_ptr<const Registry> s_registry = std::make_shared<const Registry>();
// Returns a shared pointer, so a reader's registry stays alive and unchanged even if it is
// replaced in the meantime.
std::shared_ptr<const Registry> GetRegistry() {
    std::lock_guard guard(s_registryLock);
    return s_registry;
}
void ReplaceRegistry(std::shared_ptr<const Registry> registry) {
    std::lock_guard guard(s_registryLock);
    // The swap leaves the old registry in the parameter, which is destroyed after the guard. Its
    // tables are therefore freed without holding the lock.
    s_registry.swap(registry);
}

const ProtocolModule& ConnectionModule() {
    // Created at the first call, which makes it independent of the order in which global objects
    // of other source files are initialized.
    static const ProtocolModule connectionModule{
        {ProtocolGroupOf<C2SSystemProtocol>(), ProtocolGroupOf<S2CSystemProtocol>(), ProtocolGroupOf<BulkProtocol>()},
        {CBulkProtocolMethod::Methods()},
        {NetClient::CNetClient::SystemMethods()}};
    return connectionModule;
}

void Registry::AddProtocolGroup(const ProtocolGroup& group) {
    for (const ProtocolName& protocol : group.protocols) {
        // AuthReq of the group C2SSystemProtocol becomes "C2SSystemProtocol.AuthReq".
        const std::string name = Format("{0}.{1}", group.name, protocol.name);
        // Ids must be unique across all groups of both modules, not just within one, since they
        // share this table.
        if (m_DicProtocolName.contains(protocol.id))
            throw DataError(Format("Duplicate ProtocolID - ID : {0} Name : {1}", int32_t(protocol.id), name));
        if (protocol.isUnReSendable) m_UnReSendableProtocolIDs.insert(protocol.id);
        m_DicProtocolName.emplace(protocol.id, name);
    }
}
void Registry::AddMethods(const std::vector<ProtocolModule::Methods>& handlerLists, IsSystem isSystem) {
    auto& table = isSystem ? m_DicSystemProtocolMethodInfo : m_DicContentsProtocolMethodInfo;
    const std::string_view kind = isSystem ? "System" : "Contents";
    for (const auto& methods : handlerLists)
        for (const CProtocolMethodInfo& method : methods) {
            const int32_t id = int32_t(method.ProtocolID);
            const std::string name = NameOf(method.ProtocolID);
            if (name.empty())
                throw DataError(Format(
                    isSystem ? "Not Defined System ProtocolID - ID : {0}" : "Not Defined ProtocolID - ID : {0}", id));
            // FindProtocolMethodInfo chooses the table by the id's range. A handler in the wrong
            // table would never be found, so it is refused here.
            if (IsSystemProtocol(method.ProtocolID) != isSystem)
                throw DataError(Format("Not {0} ProtocolID - ID : {1} Name : {2}", kind, id, name));
            // emplace doesn't overwrite, so a second handler for the same id is an error instead
            // of silently replacing or losing one.
            if (!table.emplace(method.ProtocolID, method).second)
                throw DataError(Format("Duplicate {0} ProtocolID - ID : {1} Name : {2}", kind, id, name));
        }
}
}  // namespace

bool CProtocolMethodManager::Initialize(const ProtocolModule* ExternalAssembly, std::string& errorString) try {
    errorString.clear();
    if (!ExternalAssembly) throw DataError("ExternalAssembly is null");
    auto registry = std::make_shared<Registry>();
    const std::initializer_list<const ProtocolModule*> modules = {ExternalAssembly, &ConnectionModule()};
    // The groups of both modules come before any handlers, so that a module can also handle an id
    // that the other one declares.
    for (const ProtocolModule* module : modules)
        for (const ProtocolGroup& group : module->protocolGroups) registry->AddProtocolGroup(group);
    for (const ProtocolModule* module : modules) registry->AddMethods(module->systemHandlers, Registry::SYSTEM);
    for (const ProtocolModule* module : modules) registry->AddMethods(module->gameHandlers, Registry::GAME);
    // Everything that can reject the modules has run by now. An exception above discards the
    // unfinished registry.
    ReplaceRegistry(std::move(registry));
    return true;
} catch (const std::exception& e) {
    errorString = e.what();
    return false;
}
bool CProtocolMethodManager::RegisterNames(const ProtocolModule& module, std::string& errorString) try {
    errorString.clear();
    // Starts from a copy to keep the handler tables. The names and resend rules are cleared,
    // because adding the connection's own groups again would otherwise fail as duplicates.
    auto registry = std::make_shared<Registry>(*GetRegistry());
    registry->m_DicProtocolName.clear();
    registry->m_UnReSendableProtocolIDs.clear();
    for (const ProtocolModule* source : {&module, &ConnectionModule()})
        for (const ProtocolGroup& group : source->protocolGroups) registry->AddProtocolGroup(group);
    ReplaceRegistry(std::move(registry));
    return true;
} catch (const std::exception& e) {
    errorString = e.what();
    return false;
}

std::optional<CProtocolMethodInfo> CProtocolMethodManager::FindProtocolMethodInfo(EProtocolID id) {
    // The local pointer keeps the table alive during the search. The result is a copy, so it stays
    // valid after a later registration.
    const auto registry = GetRegistry();
    const auto& methods =
        IsSystemProtocol(id) ? registry->m_DicSystemProtocolMethodInfo : registry->m_DicContentsProtocolMethodInfo;
    auto at = methods.find(id);
    return at == methods.end() ? std::nullopt : std::optional(at->second);
}
bool CProtocolMethodManager::IsDefinedProtocol(EProtocolID id) { return GetRegistry()->m_DicProtocolName.contains(id); }
std::string CProtocolMethodManager::FindProtocolName(EProtocolID id) { return GetRegistry()->NameOf(id); }
uint8_t CProtocolMethodManager::FindProtocolDataOption(EProtocolID) { return 0; }
bool CProtocolMethodManager::IsUnReSendableProtocol(EProtocolID id) {
    // System ids count as unresendable whether or not their declaration says so, and even before
    // anything is registered.
    return IsSystemProtocol(id) || GetRegistry()->m_UnReSendableProtocolIDs.contains(id);
}

// The namespace is inline, so callers in the enclosing namespace can use these functions without
// naming it.
inline namespace CExtensionMethod {
bool IsUnReSendableProtocol(EProtocolID id) { return CProtocolMethodManager::IsUnReSendableProtocol(id); }
std::string ToName(EProtocolID id) { return CProtocolMethodManager::FindProtocolName(id); }
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon

// Base classes of message records, which declare an id and whether the body is encrypted or compressed.
#pragma once
#include "core/each.h"
#include "core/flag.h"
#include "game/net/engine/enums.h"

namespace NORQ::Engine::NetworkCommon {

enum ProtocolOptions : uint8_t { Plain = 0, Encrypted = 1, Compressed = 2 };
constexpr ProtocolOptions operator|(ProtocolOptions a, ProtocolOptions b) { return ProtocolOptions(int(a) | int(b)); }

class CProtocolData {
public:
    constexpr EProtocolID ProtocolID() const { return m_protocolID; }
    constexpr bool IsEncrypt() const { return m_options & Encrypted; }
    constexpr bool IsCompress() const { return m_options & Compressed; }

protected:
    constexpr CProtocolData(EProtocolID id, ProtocolOptions options) : m_protocolID(id), m_options(options) {}

private:
    EProtocolID m_protocolID;
    ProtocolOptions m_options;
};

// The base of a record. System messages are never encrypted or compressed.
template <EProtocolID Id, ProtocolOptions Options = Plain>
struct ProtocolData : CProtocolData {
    static constexpr EProtocolID DeclaredID = Id;
    constexpr ProtocolData() : CProtocolData(Id, Id < EProtocolID::MaxSystemProtocolID ? Plain : Options) {}
};

using Unresendable = Flag<struct UnresendableTag>;
inline constexpr Unresendable UNRESENDABLE = true;

struct ProtocolName {
    EProtocolID id;
    const char* name;
    Unresendable isUnReSendable = false;  // neither numbered nor acknowledged nor sent again
};

// PROTOCOLS(C2SSystemProtocol, (AuthReq, 100), ...) declares the ids of one direction as C2SSystemProtocol::AuthReq,
// and the names that logs show.
#define PROTOCOLS(Group, ...)                                                            \
    struct Group {                                                                       \
        EACH(PROTOCOL_ID_, __VA_ARGS__)                                                  \
        static constexpr const char* GroupName = #Group;                                 \
        static constexpr ProtocolName Protocols[] = {EACH(PROTOCOL_NAME_, __VA_ARGS__)}; \
    };
#define PROTOCOL_ID_(protocol) PROTOCOL_ID_OF_ protocol
#define PROTOCOL_ID_OF_(name, number, ...) static constexpr EProtocolID name{number};
#define PROTOCOL_NAME_(protocol) PROTOCOL_NAME_OF_ protocol
#define PROTOCOL_NAME_OF_(name, number, ...) {EProtocolID{number}, #name __VA_OPT__(, ) __VA_ARGS__},

}  // namespace NORQ::Engine::NetworkCommon

// Enumerations for connections to the servers.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>

#include "core/type_fwd.h"
#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

// IDs below 999 are messages of the connection itself. The others are messages of the game, and bulks, which contain
// several of these.
enum class EProtocolID : int32_t { None = 0, MaxSystemProtocolID = 999, Max = 2147483647 };

enum class EPeerID : int32_t { None = 0, Max = 2147483647 };  // assigned by the server
NAMES(EPeerID, None, Max)

enum class ESystemErrorCode : int32_t { SUCCESS, INVALID, UNKNOWN, FAILED_RECONNECT };
NAMES(ESystemErrorCode, SUCCESS, INVALID, UNKNOWN, FAILED_RECONNECT)

enum class ECryptographicKeySize : int32_t { KS1024, KS512, KS256 };
NAMES(ECryptographicKeySize, KS1024, KS512, KS256)

enum class ERejectReason : int32_t {
    None,
    UnHandledException,
    Invalid,
    Unknown,
    ProtocolError,
    Abusing,
    PingTimeOut,
    DuplicateLogin,
    Ban,
    ReconnectTimeOut,
    ForcedReconnect
};
NAMES(ERejectReason, None, UnHandledException, Invalid, Unknown, ProtocolError, Abusing, PingTimeOut, DuplicateLogin,
      Ban, ReconnectTimeOut, ForcedReconnect)

enum class EOfflineReason : int32_t { None, ExceedResendCnt };
NAMES(EOfflineReason, None, ExceedResendCnt)

enum class EPeerState : int32_t { None, Authorized, Connected, Offline, Rejected, Closed, Max };
NAMES(EPeerState, None, Authorized, Connected, Offline, Rejected, Closed, Max)

enum class EPeerType : int32_t { None, User, Server, Max };
NAMES(EPeerType, None, User, Server, Max)

enum class EStoreType : int32_t { None, AOS, IOS, Max };
NAMES(EStoreType, None, AOS, IOS, Max)

enum class EServerGroupType : int32_t { None, Dev, QA, Review, Release, Max };
NAMES(EServerGroupType, None, Dev, QA, Review, Release, Max)

struct SystemException : std::runtime_error {  // an error in a connection
    SystemException(ESystemErrorCode code, const std::string& message) : runtime_error(message), ErrorCode(code) {}
    ESystemErrorCode ErrorCode;
};

}  // namespace NORQ::Engine::NetworkCommon

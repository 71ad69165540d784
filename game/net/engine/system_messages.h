// Messages of the connection itself: authentication, acknowledgements, pings, and several messages sent as one.
#pragma once
#include <string>
#include <vector>

#include "core/bytes.h"
#include "core/datetime.h"
#include "game/net/engine/protocol_data.h"

namespace NORQ::Engine::NetworkCommon {

PROTOCOLS(C2SSystemProtocol, (AuthReq, 100), (NotifyRecvedProtocolInfo, 101), (NotifyPing, 102))
PROTOCOLS(S2CSystemProtocol, (AuthAck, 200), (NotifyRecvedProtocolInfo, 201), (NotifyPong, 202), (NotifyReject, 203))
PROTOCOLS(BulkProtocol, (NotifyMessages, 1000000))

struct CPData_Auth : ProtocolData<C2SSystemProtocol::AuthReq> {
    EPeerID PrevPeerID{};       // client's ID in the session to resume
    std::string PrevSessionID;  // empty for a new session
    Bytes MyPublicKey;
    ECryptographicKeySize KeySize{};
    FIELDS(PrevPeerID, PrevSessionID, MyPublicKey, KeySize)
};

struct CPData_RecvedProtocolInfo4C : ProtocolData<C2SSystemProtocol::NotifyRecvedProtocolInfo> {
    int64_t RecvedSequenceNum = 0;
    FIELDS(RecvedSequenceNum)
};

struct CPData_Ping : ProtocolData<C2SSystemProtocol::NotifyPing> {
    int32_t LastLatencyMs = 0, AvgLatencyMs = 0, LatencyStddevMs = 0;
    FIELDS(LastLatencyMs, AvgLatencyMs, LatencyStddevMs)
};

struct CPData_ResultAuth : ProtocolData<S2CSystemProtocol::AuthAck> {
    ESystemErrorCode ErrorCode{};
    bool IsReConnect = false;  // the previous session was resumed
    std::string SessionID;
    EPeerID PeerID{};
    Bytes OpponentPublicKey;
    int32_t TimeOutReConnectSec = 0, PingIntervalSec = 0;
    bool IsUtcServerTime = false, EnableBulkSend = false;
    uint8_t MaxProtocolLength = 0;  // in units of 1024 bytes
    DateTime ServerTime;
    int32_t ReSendCnt = 0;
    FIELDS(ErrorCode, IsReConnect, SessionID, PeerID, OpponentPublicKey, TimeOutReConnectSec, PingIntervalSec,
           IsUtcServerTime, EnableBulkSend, MaxProtocolLength, ServerTime, ReSendCnt)
};

struct CPData_RecvedProtocolInfo4S : ProtocolData<S2CSystemProtocol::NotifyRecvedProtocolInfo> {
    int64_t RecvedSequenceNum = 0;
    FIELDS(RecvedSequenceNum)
};

struct CPData_Pong : ProtocolData<S2CSystemProtocol::NotifyPong> {
    DateTime ServerTime;
    FIELDS(ServerTime)
};

// Several messages in one. Each element is a complete message with its header.
struct CPData_NotifyMessages : ProtocolData<BulkProtocol::NotifyMessages, Compressed> {
    std::vector<Bytes> Datas;
    FIELDS(Datas)
};

}  // namespace NORQ::Engine::NetworkCommon

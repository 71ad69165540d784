// Owns the connection to the lobby or battle server. Sends only messages for the connected kind of server, and raises
// one event for each message that arrives. The rest of the game mostly uses QueltoNetwork.
#pragma once
#include <functional>
#include <memory>

#include "core/event.h"
#include "core/flag.h"
#include "core/singleton.h"
#include "game/connection/region_latency.h"
#include "game/connection/result_resource_server.h"
#include "game/net/engine/build_version.h"
#include "game/net/engine/net_client.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/net/protocol/messages.h"
#include "io/http.h"

namespace NORQ::Engine::NetClient {

class CNetworkManager : public Tracked, public CSingleton<CNetworkManager> {
public:
    CNetworkManager();
    ~CNetworkManager() override;

    // Returns false on failure; ExceptionHandler receives the reason.
    bool Initialize(const std::string& resourceServerURL, EStoreType storeType);
    void Connect(EServerType serverType, const std::string& uri);
    void Connect(const std::string& uri);
    void Update();  // call it each frame; raises the events of arrived messages
    void Close(AtOnce isImmediately);
    void Dispose();
    void UseClient(std::unique_ptr<INetClient> client);  // public for tests

    // Both return false and send nothing if the message isn't for the connected kind of server.
    bool SendProtocol(IProtocolData ProtocolData);
    bool SendProtocol(EProtocolID ProtocolID);

    void LoginServer(const std::string& pushID, int64_t playerPID, const std::string& accessKey,
                     const std::string& deviceId, const std::string& deviceName, const std::string& osVersion);
    void Match(int32_t arenaId, EMatchMode matchMode);
    void MatchCancel();
    void AttachEquip(EEquipSlot slot, int32_t equipId);
    void LevelUpEquip(int32_t equipId);
    void CheatCommand(EItemType itemType, int32_t itemId, int32_t itemValue);

    // Asks the resource server where to connect and what to download. Blocks for up to 10 s, then calls
    // CheckResourceServerHandler, also after a failure.
    void CheckResourceServer(int32_t curResourceVersion, EServerGroupType forcedServerGroupType);
    // The same without blocking: `onAnswer` is called in a later frame. A newer request cancels the previous one.
    void CheckResourceServerAsync(int32_t curResourceVersion, Callback<const CResultResourceServer&> onAnswer);

    Dictionary<std::string, int32_t> DicRegionLatencyMs() const { return m_regionLatency->Latencies(); }
    int32_t LastLatencyMs() const;
    int32_t AvgLatencyMs() const;
    DateTime ServerTime() const;
    int64_t BattleFieldID() const { return m_BattleFieldID; }
    EServerType ConnectedServerType() const { return m_ConnectedServerType; }

    EStoreType StoreType{};
    CBuildVersion BuildVersion;

    // These have one subscriber each.
    std::function<void(const std::exception&)> ExceptionHandler;
    std::function<void(const std::string&)> InformationHandler, DebugHandler;
    Callback<> JoinServerHandler, LeaveServerHandler, RejectServerHandler, OfflineServerHandler, OnlineServerHandler;
    Callback<const CResultResourceServer&> CheckResourceServerHandler;
    Callback<> NotifyReadyToStartBattleFieldEvent, NotifyStartSuddenDeathEvent;
#define MESSAGE_EVENT(record, handler, event, ...) Callback<const record&> event;
    BATTLE_MESSAGES(MESSAGE_EVENT)
    LOBBY_MESSAGES(MESSAGE_EVENT)
#undef MESSAGE_EVENT

private:
    static const ProtocolModule& ProtocolsAndHandlers();
    void CreateClient();
    HttpRequest MakeResourceRequest(int32_t curResourceVersion, EServerGroupType forcedServerGroupType) const;
    CResultResourceServer ReadResourceAnswer(const HttpResponse& answer) const;
    void ReportFailure(const std::exception& failure) const;
    bool IsForConnectedServer(EProtocolID id) const;
    void _OnRecvMessage(const CMessage& message);
    void OnServerLeft();
#define MESSAGE_HANDLER(record, handler, event, ...) void handler(const record& data);
    BATTLE_MESSAGES(MESSAGE_HANDLER)
    LOBBY_MESSAGES(MESSAGE_HANDLER)
#undef MESSAGE_HANDLER
    void _OnNotifyReadyToStartBattleField() { NotifyReadyToStartBattleFieldEvent(); }
    void _OnNotifyStartSuddenDeath() { NotifyStartSuddenDeathEvent(); }

    std::shared_ptr<INetClient> m_NetClient;  // shared, because a handler may release it during its Update
    std::string m_ResourceServerURL;
    Pending<HttpResponse> m_resourceCheck;
    EServerType m_ConnectedServerType{};
    std::shared_ptr<RegionLatency> m_regionLatency;
    int64_t m_BattleFieldID = 0;
};

}  // namespace NORQ::Engine::NetClient

// The client's managers and the practice server that they connect to, in one process and without a window.
#pragma once
#include <gtest/gtest.h>

#include "core/log.h"
#include "core/pending.h"
#include "game/connection/network_manager.h"
#include "game/content/client_version.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "io/settings.h"
#include "practice/accounts.h"
#include "practice/lobby/account_rules.h"
#include "practice/practice_server.h"
#include "services/local.h"
#include "services/services.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby_state.h"
#include "tests/platform/free_port.h"
#include "tests/platform/scratch.h"
#include "tests/platform/until.h"
#include "ui/texts.h"
#include "world/world.h"

// Sets up client and practice server in one process, so that a test can drive the managers and
// poll until the server's answers have arrived. The constructor writes the content, starts the
// server, and then gives the client the same tables and the server's resource version. A test may
// then prepare an account, which restarts the server, and connects to the lobby after that. The
// singletons outlive the test, so the destructor resets the lobby's state.
class Journey : public testing::Test {
protected:
    Journey() {
        Settings::Use("settings/practice.json");
        const Bytes tables = GameTables();
        // The content must be in its folder before StartServer hands that folder to the server.
        EXPECT_TRUE(Files::Replace(scratch.folder / "content/download/7.refs", tables));
        EXPECT_TRUE(Files::Replace(scratch.folder / "content/download/8.av", AsBytes("")));
        EXPECT_TRUE(Files::Replace(scratch.folder / "content/download/9.zip", AsBytes("")));
        StartServer();
        UseTables(tables);
        EXPECT_EQ(Texts::ImportCsv(ToText(Files::Read("assets/texts/terms.csv").value())), "");
        services = &Services::UseNewLocalServices();
        ClientVersion::Initialize();
        QueltoNetwork::Instance().Init();
        ClientVersion::ResVersion(CheckResourceServer().ResourceVersion);
    }
    ~Journey() override { ResetLobby(); }

    // Each start uses the same folders and port, so accounts survive a restart and the client
    // finds the server where it was.
    void StartServer() {
        server = std::make_unique<PracticeServer>(scratch.folder / "server", scratch.folder / "content", port.number);
        Settings::Override(server->ClientSettings());
    }
    // Creates the device's player in advance and changes the account before the login.
    void PreparePlayer(const std::function<void(Practice::Account&)>& change) {
        // The account database is opened directly here, so the server lets go of it first. The
        // inner block closes it again before the server restarts.
        server.reset();
        {
            Practice::Accounts accounts(scratch.folder / "server/accounts.db");
            Practice::Account& account = accounts.Create("US");
            Practice::FillNewAccount(account);
            account.Record(101).PlayCnt = 1;  // otherwise the lobby would at once start a new player's first match
            // The device keeps this account's ID and key, so the next login finds the prepared
            // account.
            AccountManager::Instance().Save(account.PID, Practice::Accounts::AddKey(account));
            // The change comes last and can override everything set above, even the play count.
            change(account);
        }
        StartServer();
    }
    // Asks the resource server where to connect, and waits for the answer.
    CResultResourceServer CheckResourceServer() {
        CResultResourceServer result;
        CNetworkManager& manager = CNetworkManager::Instance();
        manager.CheckResourceServerHandler = {nullptr, [&](const CResultResourceServer& answer) { result = answer; }};
        manager.CheckResourceServer(0, EServerGroupType::None);
        return result;
    }
    bool Until(const std::function<bool()>& isDone, float seconds = 60) { return ::Until(world, isDone, seconds); }
    // Asks for the lobby's address anew each time, and gives up with false after 60 seconds.
    bool ConnectToLobby() {
        CNetworkManager::Instance().Connect(EServerType::Lobby, CheckResourceServer().ServerURI);
        return Until([] { return AccountManager::Instance().IsLoggedIn(); });
    }

    TemporaryDataFolder scratch;
    const FreePort port;  // the same after a restart of the server
    // Members are destroyed in reverse order, so the server stops before its data folder goes.
    std::unique_ptr<PracticeServer> server;
    LocalServices* services = nullptr;
    World world;
};

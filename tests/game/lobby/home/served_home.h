// The lobby with its real layouts, connected to the practice server's real code, which decides the money and the order
// of messages.
//
//     ServedHome home;
//     home.Account().gold = 500;
//     ASSERT_TRUE(home.GoHome());
//     EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
#pragma once
#include "game/connection/network_manager.h"
#include "game/managers/state/shop_manager.h"
#include "practice/lobby/account_rules.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/local_connection.h"
#include "tests/game/models.h"

class ServedHome : public HomeWorld {
public:
    ServedHome() {  // the account has played a match, because a new player's first battle would start at once
        AddInstalledBundles();
        CreateConnection();
        Practice::Account& account = servers.accounts.Create("DE");
        m_pid = account.PID;
        Practice::FillNewAccount(account);
        account.Record(101).PlayCnt = 1;
        AccountManager::Instance().Save(account.PID, Practice::Accounts::AddKey(account));
    }
    ~ServedHome() { CNetworkManager::Instance().Dispose(); }

    // Runs the lobby until `isDone` returns true or the time is over. Game time stops while models load.
    bool Until(const std::function<bool()>& isDone, float seconds) { return UntilWithModels(*this, isDone, seconds); }
    void Run(float seconds) {
        Until([] { return false; }, seconds);
    }
    Practice::Account& Account() { return *servers.accounts.Find(m_pid); }

    bool LogInToServer() {
        AccountManager::Instance().ResourceServerURI = servers.lobby.addresses.lobby;
        CNetworkManager::Instance().Connect(EServerType::Lobby, servers.lobby.addresses.lobby);
        if (!Until([] { return AccountManager::Instance().IsLoggedIn(); }, 5)) return false;
        ShopManager::Instance().InAppInit();
        return true;
    }
    bool GoHome() {
        if (!LogInToServer()) return false;
        Open();
        CloseGreetings();
        return true;
    }
    // Replaces the servers with new ones, which load the saved data. References to accounts become invalid.
    void RestartServers() {
        connection->StartOutage();
        connection->ForgetPeer();
        std::destroy_at(&servers);
        std::construct_at(&servers, device.folder);
        connection->EndOutage(LocalConnection::SESSION_LOST);
    }
    // Ends the game and starts it again on the same device.
    void RestartGame() {
        connection->KeepSession();
        Restart();
        Interface::Attach(*world);
        CreateConnection();
    }
    void CloseGreetings() {
        for (int closedCount = 0; closedCount < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++closedCount) {
            touch.PressKey(Key::Escape);
            Run(1.5f);
        }
    }

    Servers servers{device.folder};
    LocalConnection* connection = nullptr;

private:
    void CreateConnection() {
        auto newConnection = std::make_unique<LocalConnection>(now, servers);
        connection = newConnection.get();
        CNetworkManager::Instance().UseClient(std::move(newConnection));
    }
    int64_t m_pid = 0;
};

// The lobby of a player on the social network. Tests add friends there and log in.
#pragma once
#include "core/text.h"
#include "game/managers/services/facebook_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "services/services.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

struct SocialWorld : testing::Test, HomeWorld {
    using HomeWorld::Run;
    static constexpr int64_t FIRST_FRIEND_PID =
        1001;  // player ID of the first friend; the next ones have 1002, 1003 and so on

    SocialWorld() {
        AddInstalledBundles();
        services->user = {"42", "Robin", "Player", ""};
    }
    // Call it before LogInToSocialNetwork.
    void MakeFriends(int count) {
        static constexpr const char* s_names[] = {"Mina", "Leo", "MaximilianEngelhardt", "Aya", "[ff0000]Tom", "Özge"};
        for (int i = 0; i < count; ++i) {
            const std::string name = std::string(s_names[i % 6]) + (i < 6 ? "" : std::to_string(i));
            services->friends.push_back(
                {std::to_string(700 + i), name, "", "", Folder() / "download/images/bot01.png"});
        }
    }
    void LogInToSocialNetwork() {
        services->On("social.Login");
        (void)Services::Get().social->Initialise("");
        (void)Services::Get().social->Login({});
        Run(0.1f);
        FacebookManager::Instance().GetFriendList({});
        Run(0.1f);
    }
    CSocialFriendInfo Friend(int number) const {
        return {.PID = FIRST_FRIEND_PID + number, .FacebookUserID = std::to_string(700 + number)};
    }
    void DeliverFriends(int count) {
        CPData_NotifySocialFriendInfo notice;
        for (int i = 0; i < count; ++i) notice.SocialFriendInfos.push_back(Friend(i));
        Deliver(notice);
    }
    void DeliverGifts(int count) {
        CPData_NotifySocialGiftInfo notice;
        for (int i = 0; i < count; ++i) notice.SocialGiftInfos.push_back({.FriendPID = FIRST_FRIEND_PID + i});
        Deliver(notice);
    }
    // Removes the recorded service calls that start with `beginning`, and returns their number.
    int TakeCalls(std::string_view beginning) {
        return int(
            std::erase_if(services->calls, [&](const std::string& call) { return call.starts_with(beginning); }));
    }
    static bool AreTouchesBlocked() { return UIPopupPanelManager::IsActiveInputDefence(); }
    void Look(const char* name) { ::Look(*world, name); }
};

// The social network: who the player is there, and which friends play.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "world/component.h"

struct FacebookFriend {
    std::string facebookId, name;
};
struct FacebookInvitableFriend {
    std::string inviteToken, name;
    bool isDefaultPicture = false;
    std::string pictureUrl;
};

class FacebookManager : public Component {
public:
    static FacebookManager& Instance();
    bool IsLoggedIn() const;
    std::string FacebookID() const;  // "" while nobody is logged in
    const std::string& FacebookName() const { return m_facebookName; }
    const std::string& FacebookLastName() const { return m_facebookLastName; }

    void GetFriendList(std::function<void(bool isSuccess)> completion);  // at once when the list is there already
    const std::vector<FacebookFriend>& AppFriendList() const { return m_appFriend; }
    const std::vector<FacebookInvitableFriend>& InvitableFriendList() const { return m_invitableFriend; }

private:
    std::string m_facebookName, m_facebookLastName;
    std::vector<FacebookFriend> m_appFriend;
    std::vector<FacebookInvitableFriend> m_invitableFriend;
};

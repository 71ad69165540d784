// Access to the social network: login, friends, names, pictures and dialogs.
//
// Completion callbacks run later, or already during the call. Some functions don't always call back, for example `Pay`,
// and `GetListUserName` without IDs. Requests for a single name or picture are queued. Any other new request may
// replace the callback of the previous one.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/pending.h"
#include "services/services.h"
#include "world/component.h"

class Label;
class Texture;
class WWWObject;
namespace Quelto::Protocol {
struct CPData_SearchInterlockedFacebookPlayerAck;
}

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
    enum class FBTextureType { None, IngameUser, IngameURL };  // IngameURL: the id is a web address
    enum class RESULT_STATE { CANCEL, SUCCESS, ERROR };
    using Ids = std::vector<std::string>;
    using InitCompleteDelegate = Callback<>;
    using LoginCompleteDelegate = Callback<bool>;                     // true on success; OnReloginFB always passes true
    using GetUserNameCompleteDelegate = Callback<bool, std::string>;  // first name
    using GetFriendListDelegate = Callback<bool>;
    using GetUserProfileTextureDelegate = Callback<bool, Ref<Texture>, std::string>;  // picture, social id
    using GetUsersName = Callback<bool, Ids>;
    using InviteFriendCompleteDelegate = Callback<bool, Ids>;  // the recipients' ids
    using SendRequestFriendCompleteDelegate = InviteFriendCompleteDelegate;
    using SendMsgToFriendCompleteDelegate = InviteFriendCompleteDelegate;
    using FeedCompleteDelegate = Callback<bool>;
    using PayCompleteDelegate = Callback<bool, std::string>;

    static FacebookManager& Instance();  // survives scene changes

    // -- the session
    bool IsInitialized() const;
    bool IsLoggedIn() const;
    std::string FacebookID() const;  // "" if not logged in
    const std::string& FacebookName() const { return m_facebookName; }
    const std::string& FacebookLastName() const { return m_facebookLastName; }
    const std::string& FacebookEmail() const { return m_facebookEmail; }
    bool IsFacebookCheck() const { return m_isFacebookCheck; }
    bool Init(InitCompleteDelegate completion);  // returns false if `completion` won't be called
    // With a `completion`, an existing login is used if there is one. Without it, the player is always asked to log in.
    void Login(LoginCompleteDelegate completion = {}, bool needsCheck = true);
    bool OnReloginFB(LoginCompleteDelegate completion);  // returns true if it asks the player to renew an expired login
    void LogOut();
    void CancelLogin();
    void Initialize();  // forgets names and friends, and calls the callback of the last login with false
    void OkLogin();
    void WebLogin(const std::string& data);
    void SwitchAccount();
    void SwitchAccountCallback(bool isSuccess, int errorCode, const std::string& answer);
    // Handles the server's answer about the account that the social user is linked to. Calls `onLink` at once if there
    // is none or if it is the current one. Otherwise shows a question, the ban or the error.
    using Call = std::function<void()>;
    static void AskToLink(const Quelto::Protocol::CPData_SearchInterlockedFacebookPlayerAck& ack, const Call& onLink,
                          const Call& onRefuse, const Call& onError);
    void FacebookDataRefresh();  // sends the player's names to the lobby server
    void Load();
    void LogCompletedTutorialEvent(const std::string&) {}
    void LogAchievedLevelEvent(const std::string&) {}
    void LogSpentCreditsEvent(const std::string&, double) {}
    void LogFb_inviteEvent(int, double) {}
    void LogFb_requestEvent(int, double) {}

    // -- names and pictures
    void GetUserName(const std::string& facebookID, GetUserNameCompleteDelegate completion);
    void GetListUserName(const Ids& facebookIDs, GetUsersName completion);
    // Calls back at once with the picture, or with false and the placeholder, and again if the picture can be loaded.
    void GetUserProfileTexture(const std::string& facebookID, GetUserProfileTextureDelegate completion,
                               FBTextureType type = FBTextureType::None);
    void AddUserProfileTextureDelegate(const std::string& facebookID, GetUserProfileTextureDelegate completion);
    GetUserProfileTextureDelegate FindUserProfileTextureDelegate(const std::string& facebookID,
                                                                 const GetUserProfileTextureDelegate& completion) const;
    void RemoveUserProfileTextureDelegate(const std::string& facebookID,
                                          const GetUserProfileTextureDelegate& completion);
    void ClearUserProfileTextureDelegate() { m_dictUserProfileTexDelegate.clear(); }
    void ClearInagleTexture() { m_dicIngameTexture.clear(); }
    void ClearAllUserProfileTexture() { m_dictProfileTexture.clear(); }
    void ClearUpdateProfileLoadInfo() { m_qProfileLoadInfos.clear(); }
    Routine DownloadPicture(std::string facebookID);
    Ref<Texture> DefaultTexture() const { return m_DefaultTexture; }
    Ref<Texture> DefaultTutorialTexture() const { return m_DefaultTutorialTexture; }

    // -- friends
    void GetFriendList(GetFriendListDelegate completion);  // friends who play; calls back at once if already loaded
    void GetInvitableFriends();
    bool IsFriendListLoaded() const { return m_isFriendListLoaded; }
    const std::vector<FacebookFriend>& AppFriendList() const { return m_appFriend; }
    const std::vector<FacebookFriend>& NoAppFriendList() const { return m_noAppFriend; }
    const std::vector<FacebookInvitableFriend>& InvitableFriendList() const { return m_invitableFriend; }
    void AddAppFriendInfo(const FacebookFriend& info) { m_appFriend.push_back(info); }
    const FacebookFriend* GetAppFriendInfo(const std::string& facebookID) const;  // null if not found

    // -- dialogs
    void InviteFriend(const std::string& message, InviteFriendCompleteDelegate completion);
    void InviteFriend(const std::string& message, const Ids& facebookIDs, InviteFriendCompleteDelegate completion);
    void SendRequestFriend(const std::string& message, const Ids& facebookIDs,
                           SendRequestFriendCompleteDelegate completion);
    void SendMsgToFriend(const std::string& message, const Ids& facebookIDs);
    void SendMsgToFriend(const std::string& title, const std::string& message, const Ids& facebookIDs,
                         SendMsgToFriendCompleteDelegate completion);
    void Feed(const std::string& link, const std::string& linkName, const std::string& description,
              const std::string& pictureLink, const std::string& facebookID, FeedCompleteDelegate completion);
    void Pay(const std::string& productID, int quantity, const std::string& requestID, PayCompleteDelegate completion);
    static RESULT_STATE IsSuccess(const std::string& answer);

    // -- files in the cache folder
    void Load_UserId();
    void LoadJson_UserId(const std::string& text);
    void Save_UserId() const;
    std::string MakeJson_UserId() const;
    void DeleteUserID() const;
    std::string GetFileName_UserId() const;  // "" if not logged in
    void Load_FeedDayToFriend();
    void Save_FeedDayToFriend(const std::string& facebookID);
    bool CanFeedToFriend(const std::string&) const { return false; }

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    struct ProfileLoadInfo {
        std::string facebookId;
        GetUserProfileTextureDelegate getUserProfileTextureDelegate;
        FBTextureType textureType;
    };
    struct UserNameLoadInfo {
        std::string facebookId;
        GetUserNameCompleteDelegate getUserNameCompleteDelegate;
    };
    using Textures = std::map<std::string, Ref<Texture>, std::less<>>;
    void LoadSession(GetUserNameCompleteDelegate onLoaded);  // reads the player's files and requests the name
    void AskToLogin(void (FacebookManager::*onAnswer)(const SocialAnswer&));
    void OnInitComplete(const bool& isSuccess);
    void OnHideGame(bool isHidden);
    void OnAuthCallback(const SocialAnswer& answer);
    void OnLoginCallback(const SocialAnswer& answer);
    void OnReloginFBComplete(const SocialAnswer& answer);
    void OnSearchInterlockedFacebookPlayerAck(const Quelto::Protocol::CPData_SearchInterlockedFacebookPlayerAck& ack);
    void OnSessionLost();
    void OnInitAndGetNameCallback(bool isSuccess, std::string name);
    void OnInitAndGetFriendListCallback(bool isSuccess);
    void OnLoginAndGetNameCallback(bool isSuccess, std::string name);
    void OnLoginAndGetFriendListCallback(bool isSuccess);

    void CancelOverdueRequests();
    void RequestNextPicture();
    void RequestNextName();
    void OnGetUserNameCallback(const SocialAnswer& answer);
    void OnGetUserProfileTextureCallback(const SocialAnswer& answer);
    void OnCallbackDownload(const WWWObject& answer);
    void DeliverPicture(bool isSuccess, const Ref<Texture>& picture);
    void OnFriendListCallback(const SocialAnswer& answer);
    void OnInvitableFriendsCallback(const SocialAnswer& answer);
    void OnGetUsersName(const SocialAnswer& answer);

    void OpenDialog(const std::string& title, const std::string& message, const Ids& recipientIDs, int maxRecipients,
                    const char* recipientFilter, void (FacebookManager::*onAnswer)(const SocialAnswer&));
    void OnInviteFriendCallback(const SocialAnswer& answer);
    void OnSendRequestFriendCallback(const SocialAnswer& answer);
    void OnSendMsgToFriendCallback(const SocialAnswer& answer);
    void OnFeedCallback(const SocialAnswer& answer);

    std::string m_facebookName, m_facebookLastName, m_facebookEmail;
    bool m_isFacebookCheck = false, m_isFriendListLoaded = false;
    Pending<SocialAnswer> m_loginAnswer;  // answer to the latest login that the player was asked for
    std::vector<FacebookFriend> m_appFriend, m_noAppFriend;
    std::vector<FacebookInvitableFriend> m_invitableFriend;
    Ids m_ListUserNameIDs;
    bool m_isProfileLoading = false, m_isUserNameLoading = false;
    Pending<SocialAnswer> m_nameAnswer, m_pictureAnswer;  // answers to the running requests
    double m_nameDeadline = 0, m_pictureDeadline = 0;     // deadlines for these answers, in real seconds
    std::deque<ProfileLoadInfo> m_qProfileLoadInfos;      // the first one is being loaded if m_isProfileLoading
    std::deque<UserNameLoadInfo> m_qUserNameLoadInfo;
    std::string wwwPrivateKey;  // the running download from a web address, or empty
    Textures m_dictProfileTexture, m_dicIngameTexture;
    Ref<Texture> m_DefaultTexture, m_DefaultTutorialTexture;
    std::map<std::string, int64_t, std::less<>> m_dictFeedDayToFriend;  // day of the last post to each friend
    std::map<std::string, std::vector<GetUserProfileTextureDelegate>, std::less<>> m_dictUserProfileTexDelegate;
    InitCompleteDelegate m_initCompleteDelegate;
    LoginCompleteDelegate m_loginCompleteDelegate, m_ReloginFBDelegate;
    SingleSubscription m_onGameHidden, m_onSessionLost;
    FeedCompleteDelegate m_feedCompleteDelegate;
    InviteFriendCompleteDelegate m_inviteFriendCompleteDelegate;
    SendRequestFriendCompleteDelegate m_sendrequesFriendCompleteDelegate;
    SendMsgToFriendCompleteDelegate m_SendMsgToFriendCompleteDelegate;
    GetFriendListDelegate m_getFriendListDelegate;
    GetUsersName m_getUsersNameDelegate;
};

namespace CommonDefine {
// Shows a player's first name in the social network as soon as it is known. Shows the PID if there is no social ID, or
// if the social network doesn't answer, for example because the player's login has expired.
void SetFacebookNameORPID(const Ref<Label>& label, const std::string& facebookID, int64_t pid);
}  // namespace CommonDefine

// Loads names, pictures and friends from the social network, and saves the player's names and the days of posts.
#include "game/managers/services/facebook_manager.h"

#include <algorithm>

#include "core/asset.h"
#include "core/log.h"
#include "core/random.h"
#include "game/content/www_manager.h"
#include "game/rules/positions.h"
#include "game/rules/social_id.h"
#include "io/files.h"
#include "io/http.h"
#include "io/json.h"
#include "render/render.h"
#include "ui/label.h"

// Fetches names, pictures and friends from the social network and keeps a few results in the cache
// folder. Single names and pictures wait in two queues. OnFrame starts at most one request per
// queue, and its answer clears the loading flag, removes the front entry and serves that entry's
// callback. Lists of names or friends skip the queues and are requested at once. Loaded pictures
// stay in two maps that later picture requests search first, while the player's names and the days
// of posts are written to files.
static constexpr int MIN_PICTURE_SIZE = 128;          // width and height in pixels
static constexpr size_t MAX_PICTURE_BYTES = 4 << 20;  // 4 MiB
static constexpr double ANSWER_TIMEOUT = 15;          // seconds
static constexpr const char* FEED_FILE = "FeedDayToFriend";

static SocialNetwork& Network() { return *Services::Get().social; }

// A failed answer reads as an empty value, so the lookups that follow find nothing and need no
// error check of their own.
static Value Read(const SocialAnswer& answer) { return answer.error.empty() ? TryReadJson(answer.text) : Value(); }
static std::string TextOf(const Value& value) { return value.As<std::string>().value_or(""); }

// Returns null for empty or unreadable data instead of throwing, so that the request can still be
// finished and the queue moves on.
static Ref<Texture> DecodePicture(const Bytes& picture) try {
    return picture.empty() ? Ref<Texture>() : Own(Texture::Decode(picture));
} catch (const DataError& error) {
    Log(ELog::Warning, std::string("A player's picture can't be read: ") + error.what());
    return {};
}

void FacebookManager::OnFrame() {
    // Comes first, so that a queue freed by a cancelled request can start its next one in the same
    // frame.
    CancelOverdueRequests();
    RequestNextPicture();
    RequestNextName();
}

// Requests that are never answered must not block the next ones.
void FacebookManager::CancelOverdueRequests() {
    const auto cancelIfOverdue = [](Pending<SocialAnswer>& answer, double deadline) {
        // False if nothing is running, the answer is already there or time is left. A request sent
        // at second 100 is cancelled from second 115 on.
        if (!answer || answer.Done() || WorldClock().realNow < deadline) return false;
        answer.Cancel();
        return true;
    };
    // Calls the handler by hand with an error, which clears the flag, drops the front entry and
    // reports the failure as for a real answer.
    if (cancelIfOverdue(m_nameAnswer, m_nameDeadline)) OnGetUserNameCallback({.error = "No answer"});
    if (cancelIfOverdue(m_pictureAnswer, m_pictureDeadline)) OnGetUserProfileTextureCallback({.error = "No answer"});
}

void FacebookManager::OnDisable() {
    const Ref<WWWManager> web = WWWManager::Instance_noneCreate();
    // Only a running download from a web address has a key. Requests by social ID aren't stopped
    // here.
    if (wwwPrivateKey.empty() || !web) return;
    web->StopWWW(std::exchange(wwwPrivateKey, ""));
    // The entry is still at the front of the queue, since only DeliverPicture removes it after a
    // download.
    m_isProfileLoading = false;  // so that the picture is requested again
}

// -- names, requested one after the other

void FacebookManager::GetUserName(const std::string& facebookID, GetUserNameCompleteDelegate completion) {
    // Sends nothing yet; RequestNextName does that in a later step. Equal IDs aren't merged, so
    // each call leads to its own request.
    m_qUserNameLoadInfo.push_back({facebookID, std::move(completion)});
}

void FacebookManager::RequestNextName() {
    if (m_isUserNameLoading || m_qUserNameLoadInfo.empty()) return;
    m_isUserNameLoading = true;
    // Refers into the queue. The handler removes this entry, so the reference must not be used
    // after calling it.
    const std::string& id = m_qUserNameLoadInfo.front().facebookId;
    // Takes the usual failure path, so that an unusable ID leaves the queue and its callback gets
    // false. Otherwise the loading flag would stay set and block all later names.
    if (!IsSocialID(id)) return OnGetUserNameCallback({.error = "No social id"});
    m_nameAnswer = Network().Get("/" + id + "?fields=id,first_name,email,last_name");
    m_nameAnswer.Finished().Add(this, &FacebookManager::OnGetUserNameCallback);
    m_nameDeadline = WorldClock().realNow + ANSWER_TIMEOUT;
}

// Handles real answers, timeouts and unusable IDs alike. Success needs both an ID and a first name
// in the answer.
void FacebookManager::OnGetUserNameCallback(const SocialAnswer& answer) {
    m_isUserNameLoading = false;
    m_nameAnswer = {};
    const Value user = Read(answer);
    const std::string id = TextOf(user["id"]), name = TextOf(user["first_name"]);
    const bool isSuccess = user["id"] && user["first_name"];
    // An answer about the logged-in player also updates and saves the player's own data. A missing
    // last name or email becomes empty.
    if (isSuccess && id == FacebookID()) {
        m_facebookName = name;
        m_facebookLastName = TextOf(user["last_name"]);
        m_facebookEmail = TextOf(user["email"]);
        Save_UserId();
    }
    if (m_qUserNameLoadInfo.empty()) return;
    // The entry leaves the queue before its callback runs, so the callback may ask for further
    // names.
    const UserNameLoadInfo request = std::move(m_qUserNameLoadInfo.front());
    m_qUserNameLoadInfo.pop_front();
    request.getUserNameCompleteDelegate(isSuccess, name);
}

void FacebookManager::GetListUserName(const Ids& facebookIDs, GetUsersName completion) {
    if (facebookIDs.empty()) return;
    // One unusable ID rejects the whole list. The failure is reported through a started routine
    // and not directly from this call.
    if (!std::ranges::all_of(facebookIDs, IsSocialID))
        return void(Start(After(0, [completion] { completion(false, {}); })));
    m_getUsersNameDelegate = std::move(completion);
    // Kept because the answer is looked up by ID; OnGetUsersName uses this list to return the
    // names in the requested order.
    m_ListUserNameIDs = facebookIDs;
    std::string path = "/?ids=";
    // Comparing addresses finds the first element even if its ID occurs twice. The IDs 1 and 2
    // give "/?ids=1,2".
    for (const std::string& id : facebookIDs) path.append(&id == &facebookIDs.front() ? "" : ",").append(id);
    Network().Get(path).Finished().Add(this, &FacebookManager::OnGetUsersName);
}

void FacebookManager::OnGetUsersName(const SocialAnswer& answer) {
    const Value users = Read(answer);
    Ids names;
    // IDs without a name are skipped, so the result can be shorter than the request and positions
    // don't have to match. If the second of three IDs has no name, two names are returned.
    for (const std::string& id : m_ListUserNameIDs)
        if (const Value& name = users[id]["name"]) names.push_back(TextOf(name));
    std::exchange(m_getUsersNameDelegate, {})(answer.error.empty(), names);
}

void CommonDefine::SetFacebookNameORPID(const Ref<Label>& label, const std::string& facebookID, int64_t pid) {
    if (!label) return;
    const std::string number = std::to_string(pid);
    // With a social ID the label stays blank until GetUserName answers; the number is then the
    // fallback.
    label->SetText(facebookID.empty() ? number : "");
    if (facebookID.empty()) return;
    FacebookManager::Instance().GetUserName(facebookID, {&*label, [label, number](bool isSuccess, std::string name) {
                                                             label->SetText(isSuccess ? EscapeText(name) : number);
                                                         }});
}

// -- pictures, requested one after the other

void FacebookManager::GetUserProfileTexture(const std::string& facebookID, GetUserProfileTextureDelegate completion,
                                            FBTextureType type) {
    // Searches both caches whatever `type` is. Null entries are passed over, because
    // DeliverPicture leaves one behind when a picture could not be loaded. The callback gets its
    // own reference, so it may clear the caches.
    for (const Textures* cache : {&m_dictProfileTexture, &m_dicIngameTexture})
        if (const auto found = cache->find(facebookID); found != cache->end() && found->second)
            return completion(true, Ref<Texture>(found->second), facebookID);
    // The callback is stored both here and in the queue entry. DeliverPicture calls it only if it
    // is still registered here, so removing it is enough to silence a queued request.
    AddUserProfileTextureDelegate(facebookID, completion);
    m_qProfileLoadInfos.push_back({facebookID, completion, type});
    // This false means "not yet" and doesn't rule out a second call with the picture.
    completion(false, m_DefaultTexture, facebookID);
}

void FacebookManager::AddUserProfileTextureDelegate(const std::string& facebookID,
                                                    GetUserProfileTextureDelegate completion) {
    m_dictUserProfileTexDelegate[facebookID].push_back(std::move(completion));
}

FacebookManager::GetUserProfileTextureDelegate FacebookManager::FindUserProfileTextureDelegate(
    const std::string& facebookID, const GetUserProfileTextureDelegate& completion) const {
    // Returns a copy, or an empty callback if `completion` isn't registered for this ID.
    // DeliverPicture relies on the empty one to notice a removal.
    if (const auto callbacks = m_dictUserProfileTexDelegate.find(facebookID);
        callbacks != m_dictUserProfileTexDelegate.end())
        for (const GetUserProfileTextureDelegate& delegate : callbacks->second)
            if (delegate == completion) return delegate;
    return {};
}

void FacebookManager::RemoveUserProfileTextureDelegate(const std::string& facebookID,
                                                       const GetUserProfileTextureDelegate& completion) {
    const auto callbacks = m_dictUserProfileTexDelegate.find(facebookID);
    if (callbacks == m_dictUserProfileTexDelegate.end()) return;
    // Removes all equal callbacks at once. If the same callback waits twice for one ID, the first
    // delivery uses up both registrations.
    std::erase(callbacks->second, completion);
    if (callbacks->second.empty()) m_dictUserProfileTexDelegate.erase(callbacks);
}

void FacebookManager::RequestNextPicture() {
    if (m_isProfileLoading || m_qProfileLoadInfos.empty()) return;
    m_isProfileLoading = true;
    const ProfileLoadInfo& request = m_qProfileLoadInfos.front();
    if (request.textureType == FBTextureType::IngameURL) {
        const std::optional<Address> address = Address::Parse(request.facebookId);
        // An unusable address is answered with an empty object, so that its entry leaves the queue
        // like that of a failed download.
        if (!address || (address->scheme != "https" && address->scheme != "http")) return OnCallbackDownload({});
        // Set before the download starts, because OnCallbackDownload clears it. Set afterwards, it
        // could outlast a download that answers during the call.
        wwwPrivateKey = WWWManager::MakePrivateKey(request.facebookId);
        WWWManager::Instance().LoadWWWAsync({.wwwPath = request.facebookId,
                                             .onCallback = {this, &FacebookManager::OnCallbackDownload},
                                             .maxBytes = MAX_PICTURE_BYTES});
    } else if (IsSocialID(request.facebookId)) {
        m_pictureAnswer = Network().Get("/" + request.facebookId + "/picture?g&width=128&height=128");
        m_pictureAnswer.Finished().Add(this, &FacebookManager::OnGetUserProfileTextureCallback);
        // Only requests by social ID get a deadline here; downloads from web addresses aren't
        // watched by CancelOverdueRequests.
        m_pictureDeadline = WorldClock().realNow + ANSWER_TIMEOUT;
    } else {
        OnGetUserProfileTextureCallback({.error = "No social id"});
    }
}

void FacebookManager::OnGetUserProfileTextureCallback(const SocialAnswer& answer) {
    m_isProfileLoading = false;
    m_pictureAnswer = {};
    Ref<Texture> picture = answer.error.empty() ? DecodePicture(answer.picture) : Ref<Texture>();
    // Both sides must reach the minimum, so a picture of 200 x 100 pixels is dropped and the
    // caller keeps the placeholder.
    if (picture && (picture->Width() < MIN_PICTURE_SIZE || picture->Height() < MIN_PICTURE_SIZE)) picture = {};
    DeliverPicture(answer.error.empty(), picture);
}

void FacebookManager::OnCallbackDownload(const WWWObject& answer) {
    m_isProfileLoading = false;
    // The download is over, so OnDisable must no longer find a key to stop.
    wwwPrivateKey.clear();
    const bool isSuccess = WWWManager::IsSuccessWWWObject(&answer);
    DeliverPicture(isSuccess, isSuccess ? answer.Texture() : Ref<Texture>());
}

// Answers the oldest request, unless its callback has been removed. Without a picture the placeholder stays.
void FacebookManager::DeliverPicture(bool isSuccess, const Ref<Texture>& picture) {
    // ClearUpdateProfileLoadInfo may have emptied the queue while the request was running.
    if (m_qProfileLoadInfos.empty()) return;
    const ProfileLoadInfo request = std::move(m_qProfileLoadInfos.front());
    m_qProfileLoadInfos.pop_front();
    // Pictures of type None go to one cache and those of both other types to the other. The lookup
    // creates a null entry if the ID is new, even when there is no picture to store.
    Ref<Texture>& cachedPicture =
        (request.textureType == FBTextureType::None ? m_dictProfileTexture : m_dicIngameTexture)[request.facebookId];
    // A picture that is already cached is kept, even though the callback below receives the newly
    // loaded one.
    if (!cachedPicture) cachedPicture = picture;
    const GetUserProfileTextureDelegate waitingCallback =
        FindUserProfileTextureDelegate(request.facebookId, request.getUserProfileTextureDelegate);
    if (!waitingCallback) return;
    // Removed before the call, so that the callback can register itself again. It is also removed
    // when no picture came, and then hears nothing more of this request.
    RemoveUserProfileTextureDelegate(request.facebookId, waitingCallback);
    if (picture) waitingCallback(isSuccess, picture, request.facebookId);
}

// Takes the ID by value, because the routine continues after the caller has returned and a
// reference could then be invalid.
Routine FacebookManager::DownloadPicture(std::string facebookID) {
    if (!IsSocialID(facebookID)) co_return;
    Pending<SocialAnswer> answer = Network().Get("/v2.6/" + facebookID + "/picture?g&width=128&height=128");
    co_await answer;
    OnGetUserProfileTextureCallback(answer.Result());
}

// -- friends

void FacebookManager::GetFriendList(GetFriendListDelegate completion) {
    if (m_isFriendListLoaded) return completion(true);
    m_getFriendListDelegate = std::move(completion);
    Network()
        .Get("/me/friends?fields=installed,first_name,id&limit=5000")
        .Finished()
        .Add(this, &FacebookManager::OnFriendListCallback);
}

void FacebookManager::OnFriendListCallback(const SocialAnswer& answer) {
    m_appFriend.clear();
    // An error leaves the list empty and doesn't set the flag, so a later GetFriendList can ask
    // again.
    if (answer.error.empty()) {
        m_isFriendListLoaded = true;
        const Value root = Read(answer);
        // Missing or malformed data gives an empty list that still counts as loaded. The copy is
        // needed because shuffling changes the order.
        Value::List friends = root["data"].GetIf<Value::List>() ? *root["data"].GetIf<Value::List>() : Value::List();
        Random::Shuffle(friends);
        for (const Value& person : friends)
            if (person["id"] && person["first_name"] && person["installed"].As<bool>().value_or(false))
                m_appFriend.push_back({TextOf(person["id"]), TextOf(person["first_name"])});
    }
    m_getFriendListDelegate(answer.error.empty());
}

// The pointer leads into the list itself and is valid only until the list changes, for example
// through AddAppFriendInfo or a new answer.
const FacebookFriend* FacebookManager::GetAppFriendInfo(const std::string& facebookID) const {
    const auto found = std::ranges::find(m_appFriend, facebookID, &FacebookFriend::facebookId);
    return found == m_appFriend.end() ? nullptr : &*found;
}

void FacebookManager::GetInvitableFriends() {
    Network()
        .Get("/me/invitable_friends?fields=first_name,picture&limit=5000")
        .Finished()
        .Add(this, &FacebookManager::OnInvitableFriendsCallback);
}

// Nobody is called back; the result is only available through InvitableFriendList. After an error
// that list is empty.
void FacebookManager::OnInvitableFriendsCallback(const SocialAnswer& answer) {
    m_invitableFriend.clear();
    const Value root = Read(answer);
    for (size_t i = 0; i < root["data"].Count(); ++i) {
        const Value& person = root["data"][i];
        if (!person["id"] || !person["first_name"] || !person["picture"]) continue;
        const Value& picture = person["picture"]["data"];
        // Both members are required. A picture with an address but without "is_silhouette" counts
        // as the default one, and its address is dropped.
        const bool hasPicture = picture["is_silhouette"] && picture["url"];
        m_invitableFriend.push_back({TextOf(person["id"]), TextOf(person["first_name"]),
                                     !hasPicture || picture["is_silhouette"].As<bool>().value_or(true),
                                     hasPicture ? TextOf(picture["url"]) : ""});
    }
}

// -- files

void FacebookManager::Load() {
    // Needs the player's ID for the file name, so it does nothing before the login. The days of
    // posts don't depend on it.
    Load_UserId();
    Load_FeedDayToFriend();
}

std::string FacebookManager::GetFileName_UserId() const {
    const std::string id = FacebookID();
    // The ID becomes a file name, so text that isn't a social ID is turned into "", which the
    // callers take as "no file".
    return IsSocialID(id) ? id : "";
}

void FacebookManager::Load_UserId() {
    const std::string name = GetFileName_UserId();
    if (name.empty()) return;
    if (const std::optional<Bytes> file = Files::Read(DataFolders::Get().cache / name)) LoadJson_UserId(ToText(*file));
}

void FacebookManager::LoadJson_UserId(const std::string& text) {
    const Value names = TryReadJson(text);
    // Members that are missing or unreadable leave the current names unchanged.
    if (const auto name = names["name"].As<std::string>()) m_facebookName = *name;
    if (const auto name = names["lastname"].As<std::string>()) m_facebookLastName = *name;
}

std::string FacebookManager::MakeJson_UserId() const {
    // The email isn't saved. It is only known after OnGetUserNameCallback has received it.
    return WriteJson(Value(Value::Record{{"name", m_facebookName}, {"lastname", m_facebookLastName}}));
}

void FacebookManager::Save_UserId() const {
    const std::string name = GetFileName_UserId();
    // A failed write is only logged, and the names in memory stay valid.
    if (!name.empty() && !Files::Replace(DataFolders::Get().cache / name, AsBytes(MakeJson_UserId())))
        Log(ELog::Warning, "The player's names could not be saved");
}

void FacebookManager::DeleteUserID() const {
    if (const std::string name = GetFileName_UserId(); !name.empty()) Files::Delete(DataFolders::Get().cache / name);
}

void FacebookManager::Load_FeedDayToFriend() {
    const std::optional<Bytes> content = Files::Read(DataFolders::Get().cache / FEED_FILE);
    const Value feedDays = content ? TryReadJson(ToText(*content)) : Value();
    const auto* friends = feedDays.GetIf<Value::Record>();
    // Without a readable file the days in memory are kept; otherwise they are replaced as a whole.
    if (!friends) return;
    m_dictFeedDayToFriend.clear();
    // A day that isn't a number becomes 0.
    for (const auto& [id, day] : *friends) m_dictFeedDayToFriend[id] = day.As<int64_t>().value_or(0);
}

// Rewrites the whole file from memory, so Load_FeedDayToFriend must have run before, or the days
// saved earlier are lost. A second post to the same friend overwrites the first day.
void FacebookManager::Save_FeedDayToFriend(const std::string& facebookID) {
    m_dictFeedDayToFriend[facebookID] = Utility::DayCount();
    Value::Record feedDays;
    for (const auto& [id, day] : m_dictFeedDayToFriend) feedDays.emplace_back(id, day);
    if (!Files::Replace(DataFolders::Get().cache / FEED_FILE, AsBytes(WriteJson(Value(std::move(feedDays))))))
        Log(ELog::Warning, "The days of posts to friends could not be saved");
}

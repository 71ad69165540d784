// The game's access to the social network: sessions, names, pictures, friends, dialogs.
#include <zlib.h>

#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "io/archive.h"
#include "io/preferences.h"
#include "render/render.h"
#include "services/services.h"
#include "tests/game/lobby_world.h"
#include "ui/label.h"

namespace {

// Checks how the game logs in to the social network and obtains names, pictures and friends from
// it. Requests go through FacebookManager to a simulated network whose outcomes and delays are set
// by call name, and the answers arrive during world.Run. Where the lobby is involved, the test
// takes the messages sent to it and delivers its answers. Time limits, such as the life of a
// token, are tested by moving world.now. Names and refusals are also saved on the device, so they
// can affect later steps.
struct Social : testing::Test {
    Social() {
        world.services->user = {"42", "Robin", "Öztürk", "robin@localhost"};
        world.services->friends = {{"7", "Mina", "Park", ""}, {"8", "Leo", "Brandt", ""}};
        world.services->On("social.Login");
        world.services->On("social.Get");
    }
    // Begins with a player who has logged in earlier.
    void StartLoggedIn() {
        (void)Services::Get().social->Initialise("");
        (void)Services::Get().social->Login({});
        world.Run(0.1f);
        // Forgets the calls made by this preparation, so that CountCalls sees only those of the
        // test itself.
        world.services->calls.clear();
    }
    int CountCalls(std::string_view beginning) {
        return int(std::ranges::count_if(world.services->calls,
                                         [&](const std::string& call) { return call.starts_with(beginning); }));
    }
    FacebookManager& Facebook() { return FacebookManager::Instance(); }
    // The parameter names the message type, so the tests can pass just a braced list of the fields
    // that matter.
    void DeliverSearchResult(const CPData_SearchInterlockedFacebookPlayerAck& ack) { world.Deliver(ack); }
    LobbyWorld world;
};

TEST_F(Social, InitCanBeRepeatedOnlyWhileLoggedIn) {
    int completed = 0;
    const FacebookManager::InitCompleteDelegate count(nullptr, [&] { ++completed; });
    EXPECT_TRUE(Facebook().Init(count));
    // Returning true means only that the work has begun. Completion is reported later, while time
    // passes.
    EXPECT_EQ(completed, 0);
    world.Run(0.1f);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(Facebook().Init(count));  // already initialised, and not logged in

    // Logs in at the network itself, behind the manager's back, as if a session from an earlier
    // start were still there.
    StartLoggedIn();
    EXPECT_TRUE(Facebook().Init(count));
    world.Run(0.2f);
    EXPECT_EQ(completed, 2);
    EXPECT_EQ(Facebook().FacebookName(), "Robin");
    EXPECT_EQ(Facebook().AppFriendList().size(), 2u);
}

TEST_F(Social, LoginDoesNotRefreshTokensThatExpireWithinTenDays) {
    StartLoggedIn();
    std::vector<bool> results;
    const FacebookManager::LoginCompleteDelegate keep(nullptr, [&](bool isSuccess) { results.push_back(isSuccess); });
    Facebook().Login(keep);
    EXPECT_EQ(results.size(), 0u);
    EXPECT_EQ(CountCalls("social.RefreshToken"), 1);
    world.now = world.now + TimeSpan::OfSeconds(51 * 86400);  // the token lasts 60 days, so it expires in 9
    Facebook().Login(keep);
    // No world.Run separates the two logins, so the first is still waiting for its refreshed
    // token. The single true belongs to the second, which succeeds at once without another
    // refresh.
    EXPECT_EQ(results, std::vector{true});
    EXPECT_EQ(CountCalls("social.RefreshToken"), 1);
}

TEST_F(Social, UnansweredRequestsDoNotBlockOthers) {
    StartLoggedIn();
    std::string receivedNames;
    const auto addName = [&](bool isSuccess, std::string name) { receivedNames += isSuccess ? name + ";" : "none;"; };
    // An hour's delay makes the first request hang, while the second one could be answered
    // immediately.
    world.services->On("social.Get").delaySeconds = 3600;
    Facebook().GetUserName("7", {nullptr, addName});
    world.Run(1);
    world.services->On("social.Get").delaySeconds = 0;
    Facebook().GetUserName("8", {nullptr, addName});
    world.Run(16);
    // Names are delivered in the order of the requests. The second has to wait until the first is
    // given up, which happens within these 17 seconds.
    EXPECT_EQ(receivedNames, "none;Leo;");

    // One invalid ID makes the whole list fail, although "7" alone could be answered.
    Facebook().GetListUserName({"7", "../8"}, {nullptr, [&](bool isSuccess, std::vector<std::string>) {
                                                   receivedNames = isSuccess ? "names" : "refused";
                                               }});
    world.Run(0.1f);
    EXPECT_EQ(receivedNames, "refused");
}

TEST_F(Social, ThePlayerIsAskedWhenTheLoginBelongsToAnotherAccount) {
    world.LogIn();
    Facebook().Login();
    EXPECT_EQ(world.services->calls.back(), "social.Login email user_friends public_profile");
    // Covers several answers in a row: the login and the profile have to arrive before the lobby
    // is asked about the ID.
    world.Run(0.3f);
    const auto searchRequests = world.Take<CPData_SearchInterlockedFacebookPlayerReq>();
    ASSERT_EQ(searchRequests.size(), 1u);
    EXPECT_EQ(searchRequests[0].FacebookUserID, "42");

    // No account uses this login yet, so it is linked without asking the player.
    DeliverSearchResult({.ErrorCode = EErrorCode::SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER});
    const auto linkRequests = world.Take<CPData_InterlockFacebookReq>();
    ASSERT_EQ(linkRequests.size(), 1u);
    EXPECT_EQ(linkRequests[0].FacebookFirstName, "Robin");

    // The login belongs to player 9. Linking it now would decide for the player which progress to
    // keep.
    DeliverSearchResult({.PlayerPID = 9, .Gold = 12345, .TotalTrophy = 1000});
    EXPECT_EQ(world.Take<CPData_InterlockFacebookReq>().size(), 0u);  // the player must choose an account first
    DeliverSearchResult({.PlayerPID = AccountManager::Instance().PID()});
    EXPECT_EQ(world.Take<CPData_InterlockFacebookReq>().size(), 1u);  // the login already belongs to this account
}

TEST_F(Social, ACancelledLoginForgetsTheSession) {
    StartLoggedIn();
    Facebook().Init({});
    world.Run(0.2f);
    Facebook().LogOut();
    EXPECT_EQ(Facebook().FacebookName(), "Robin");  // a mere log-out keeps the names
    // From here on the player refuses to log in, unlike in the log-out above, and this is what
    // must clear the names.
    world.services->On("social.Login").otherwise = Outcome::Cancelled;
    Facebook().Login();
    world.Run(0.1f);
    EXPECT_EQ(Facebook().FacebookName(), "");
    EXPECT_FALSE(Facebook().IsLoggedIn());
}

TEST_F(Social, PlayersKeepTheirNamesWhileTheNetworkFails) {
    StartLoggedIn();
    Facebook().Init({});
    world.Run(0.2f);
    // Profile requests are made to fail before the restart, so the name expected below has to be
    // the one saved in the earlier session.
    world.services->On("social.Get").otherwise = Outcome::Failed;
    world.Restart();
    world.services->user = {"42", "Robin", "Öztürk", ""};
    Facebook().Init({});
    world.Run(0.2f);
    EXPECT_EQ(Facebook().FacebookName(), "Robin");
}

TEST_F(Social, AnExpiredLoginIsOfferedAgainSomeDaysAfterARefusal) {
    world.LogIn();
    // The account is linked to a login, but the network has no session. This is the state in which
    // a new login is offered.
    AccountManager::Instance().FacebookID = "42";
    int successCount = 0;
    const FacebookManager::LoginCompleteDelegate count(nullptr, [&](bool isSuccess) { successCount += isSuccess; });
    world.services->On("social.Login").otherwise = Outcome::Cancelled;
    ASSERT_TRUE(Facebook().OnReloginFB(count));
    world.Run(0.1f);
    EXPECT_EQ(successCount, 1);  // also after a refusal, so that the game's start continues

    // The configured value is in days, so a value of 3 would give 259200 seconds.
    const double waitSeconds = DataManager::GetRefCommonconfigValueToInt("FB_CheckLoginTime") * 86400.0;
    // Stops ten minutes before the waiting time ends, when no offer may be made. The 1200 seconds
    // added below lead to ten minutes after it.
    world.now = world.now + TimeSpan::OfSeconds(waitSeconds - 600);
    EXPECT_FALSE(Facebook().OnReloginFB(count));
    world.now = world.now + TimeSpan::OfSeconds(1200);
    world.services->On("social.Login").otherwise = Outcome::Success;
    EXPECT_TRUE(Facebook().OnReloginFB(count));
    world.Run(0.2f);
    // The fallback "?" tells a missing entry from an empty one: a successful login must store an
    // empty text.
    EXPECT_EQ(Preferences::GetText("playerpref_IsReLoginTimeFB", "?"), "");
    EXPECT_EQ(Facebook().FacebookName(), "Robin");
    Facebook().LogOut();
    // A saved time that cannot be read must not suppress the offer for good, so it counts as if no
    // refusal had been saved.
    Preferences::Set("playerpref_IsReLoginTimeFB", "the day before yesterday");
    EXPECT_TRUE(Facebook().OnReloginFB(count));
}

TEST_F(Social, NamesLoadInOrderAndOnlyThePlayersOwnNameIsSaved) {
    StartLoggedIn();
    std::vector<std::string> names;
    const auto keep = [&](bool isSuccess, std::string name) { names.push_back(isSuccess ? name : "-"); };
    // A friend, the player, an unknown ID and an invalid one, all requested before any answer
    // arrives. Each must get its own reply in this order.
    for (const char* id : {"7", "42", "99", "../8"}) Facebook().GetUserName(id, {nullptr, keep});
    EXPECT_EQ(names.size(), 0u);
    world.Run(0.3f);
    EXPECT_EQ(names, (std::vector<std::string>{"Mina", "Robin", "-", "-"}));
    EXPECT_EQ(CountCalls("social.Get /../8"), 0);  // an invalid ID is never used in a path
    EXPECT_EQ(ToText(Files::Read(DataFolders::Get().cache / "42").value()),
              "{\"name\":\"Robin\",\"lastname\":\"\\u00d6zt\\u00fcrk\"}");
    // Starting the manager anew also removes the saved name.
    Facebook().Initialize();
    EXPECT_FALSE(Files::Exists(DataFolders::Get().cache / "42"));
}

// A social network with pictures.
class PictureNetwork : public SocialNetwork {
public:
    // Takes over the previous network and passes sessions and dialogs on to it. Only the answers
    // to Get are replaced.
    explicit PictureNetwork(std::unique_ptr<SocialNetwork> network) : m_network(std::move(network)) {}
    Pending<bool> Initialise(const std::string& appId) override { return m_network->Initialise(appId); }
    bool IsInitialised() const override { return true; }
    void ActivateApp() override {}
    std::optional<SocialToken> Token() const override { return m_network->Token(); }
    Pending<SocialAnswer> Login(const std::vector<std::string>& permissions) override {
        return m_network->Login(permissions);
    }
    Pending<SocialAnswer> RefreshToken() override { return m_network->RefreshToken(); }
    void Logout() override { m_network->Logout(); }
    Pending<SocialAnswer> Show(SocialDialog dialog, const Value& values) override {
        return m_network->Show(dialog, values);
    }
    // Ignores the path and gives every request the same picture. The counter is what tells the
    // tests whether a request was made at all.
    Pending<SocialAnswer> Get(const std::string&) override {
        ++pictureRequestCount;
        Promise<SocialAnswer> promise;
        promise.Finish({"", false, "", nextPicture});
        return promise.Get();
    }
    Bytes nextPicture;
    int pictureRequestCount = 0;

private:
    std::unique_ptr<SocialNetwork> m_network;
};

// Makes a black PNG.
Bytes BlackPicture(int width, int height) {
    // Every PNG file begins with these eight bytes.
    Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    const auto addNumber = [&](size_t value) {
        // PNG stores numbers with the highest byte first, so 130 becomes 0, 0, 0, 130.
        for (const int shift : {24, 16, 8, 0}) file.push_back(uint8_t(value >> shift));
    };
    const auto addChunk = [&](std::string_view name, const Bytes& content) {
        addNumber(content.size());
        file.insert(file.end(), name.begin(), name.end());
        file.insert(file.end(), content.begin(), content.end());
        const size_t checksumSize = name.size() + content.size();
        // The checksum covers the chunk's name and content but not its length. Both were appended
        // last, so they are the final checksumSize bytes of the file.
        addNumber(crc32(0, file.data() + file.size() - checksumSize, uInt(checksumSize)));
    };
    // Width and height are written into one byte each, which limits both to 255. The 8 and the 0
    // after the height select eight bits per pixel and greyscale.
    addChunk("IHDR", {0, 0, 0, uint8_t(width), 0, 0, 0, uint8_t(height), 8, 0, 0, 0, 0});
    // In PNG each row starts with a filter byte, hence width + 1. A picture of 128 by 130 needs
    // 129 * 130 = 16770 bytes, and their zeros mean no filter and black pixels.
    addChunk("IDAT", Deflate(Bytes(size_t((width + 1) * height))));
    addChunk("IEND", {});
    return file;
}

TEST_F(Social, PicturesReplaceThePlaceholderOnceTheyAreLargeEnough) {
    auto newNetwork = std::make_unique<PictureNetwork>(std::move(Services::Get().social));
    // Keeps access to the picture and the counter after ownership has moved to Services.
    PictureNetwork& network = *newNetwork;
    Services::Get().social = std::move(newNetwork);
    std::vector<std::string> receivedPictures;
    const FacebookManager::GetUserProfileTextureDelegate keep(
        nullptr, [&](bool isLoaded, Ref<Texture> picture, std::string id) {
            receivedPictures.push_back(id + (isLoaded ? Format(" {0}", picture->Width()) : " placeholder"));
        });
    // One pixel too narrow: a width of 127 is refused despite the height of 200, while 128 is
    // accepted below.
    network.nextPicture = BlackPicture(127, 200);
    Facebook().GetUserProfileTexture("7", keep);
    world.Run(0.1f);
    EXPECT_EQ(receivedPictures, std::vector<std::string>{"7 placeholder"});

    network.nextPicture = BlackPicture(128, 130);
    Facebook().GetUserProfileTexture("7", keep);  // requests the picture again
    Facebook().GetUserProfileTexture("8", keep);
    // Removed after the placeholder was delivered but before the picture arrives, so "8" appears
    // only once in the list below.
    Facebook().RemoveUserProfileTextureDelegate("8", keep);
    world.Run(0.1f);
    EXPECT_EQ(receivedPictures, (std::vector<std::string>{"7 placeholder", "7 placeholder", "8 placeholder", "7 128"}));
    // Two requests for "7", because the small picture was not kept, and one for "8".
    EXPECT_EQ(network.pictureRequestCount, 3);
    Facebook().GetUserProfileTexture("8", keep);  // it was loaded although its callback had been removed
    // No time has passed since the call, so the picture comes from memory and no placeholder is
    // needed.
    EXPECT_EQ(receivedPictures.back(), "8 128");
    EXPECT_EQ(network.pictureRequestCount, 3);
}

TEST_F(Social, OnlyFriendsWhoPlayAreListed) {
    StartLoggedIn();
    // Only "7" qualifies: "8" has not installed the game, and the last entry has no ID by which it
    // could be found.
    world.services->socialTexts = {{"/me/friends?fields=installed,first_name,id&limit=5000",
                                    R"({"data":[{"id":"7","first_name":"Mina","installed":true},
                                                {"id":"8","first_name":"Leo"},{"installed":true}]})"}};
    std::vector<bool> results;
    const FacebookManager::GetFriendListDelegate keep(nullptr, [&](bool isSuccess) { results.push_back(isSuccess); });
    // The first attempt fails and must not count as loaded, otherwise the second would have
    // nothing to fetch.
    world.services->On("social.Get").next = {Outcome::Failed};
    Facebook().GetFriendList(keep);
    world.Run(0.1f);
    Facebook().GetFriendList(keep);
    world.Run(0.1f);
    Facebook().GetFriendList(keep);  // already loaded
    // The third result is already there without another world.Run, since a loaded list is answered
    // at once.
    EXPECT_EQ(results, (std::vector{false, true, true}));
    ASSERT_EQ(Facebook().AppFriendList().size(), 1u);
    EXPECT_EQ(Facebook().GetAppFriendInfo("7")->name, "Mina");
    EXPECT_EQ(Facebook().GetAppFriendInfo("8"), nullptr);
}

TEST_F(Social, DialogAnswersAreReadAsSuccessCancellationOrError) {
    using enum FacebookManager::RESULT_STATE;
    // Code 4201 means a cancellation whether it is a number, a text or part of an error message.
    // The mere presence of "cancelled" is enough, even with the value false. Anything that is not
    // a JSON object is an error.
    const std::pair<const char*, FacebookManager::RESULT_STATE> cases[] = {
        {"{}", SUCCESS},
        {"no answer", ERROR},
        {"[1]", ERROR},
        {R"({"error":"x"})", ERROR},
        {R"({"error":"facebookErrorCode: 4201, closed"})", CANCEL},
        {R"({"error_code":4201})", CANCEL},
        {R"({"error_code":"4201"})", CANCEL},
        {R"({"error_code":190})", ERROR},
        {R"({"cancelled":false})", CANCEL},
    };
    for (const auto& [answer, expected] : cases) EXPECT_EQ(FacebookManager::IsSuccess(answer), expected) << answer;
}

TEST_F(Social, InvitationsAreReportedToTheLobby) {
    StartLoggedIn();
    world.LogIn();
    std::vector<size_t> invitedCounts;
    const FacebookManager::InviteFriendCompleteDelegate keep(nullptr, [&](bool isSuccess, FacebookManager::Ids ids) {
        // 99 marks a failure, which keeps it apart from a success with no invited friends.
        invitedCounts.push_back(isSuccess ? ids.size() : 99);
    });
    world.services->On("social.Show").next = {Outcome::Success, Outcome::Cancelled};
    Facebook().InviteFriend("Come and race!", keep);
    world.Run(0.1f);
    const auto invitations = world.Take<CPData_NotifyInviteFacebookFriendInfo>();
    ASSERT_EQ(invitations.size(), 1u);
    EXPECT_EQ(invitations[0].InviteFacebookUserIDs.size(), 2u);
    Facebook().InviteFriend("Come and race!", keep);
    world.Run(0.1f);
    EXPECT_EQ(invitedCounts, (std::vector<size_t>{2, 99}));
    // A cancelled dialog has invited nobody, so the lobby must not hear of it.
    EXPECT_EQ(world.Take<CPData_NotifyInviteFacebookFriendInfo>().size(), 0u);

    const int oldCount = CountCalls("social.Show");
    Facebook().SendMsgToFriend("", {"7"});
    // Without a text no dialog is opened at all.
    EXPECT_EQ(CountCalls("social.Show"), oldCount);
}

TEST_F(Social, NamesAreRequestedAgainBeforeTheLobbyGetsThem) {
    StartLoggedIn();
    world.LogIn();
    world.services->user.firstName = "Robina";  // changed while the game runs
    Facebook().FacebookDataRefresh();
    world.Run(0.1f);
    const auto requests = world.Take<CPData_UpdatePrivacyInfoReq>();
    ASSERT_EQ(requests.size(), 1u);
    // "Robina" can come only from a new request. Sending the name already in memory would give
    // "Robin".
    EXPECT_EQ(requests[0].FacebookFirstName, "Robina");
}

TEST_F(Social, PlayerIDIsShownWithoutASocialName) {
    const Ref<Label> label = Object::Create("label")->Add<Label>();
    CommonDefine::SetFacebookNameORPID(label, "", 1234567);
    EXPECT_EQ(label->text, "1234567");
    // Must tolerate a missing label.
    CommonDefine::SetFacebookNameORPID({}, "", 1);

    CommonDefine::SetFacebookNameORPID(label, "42", 1234567);  // the login has expired
    world.Run(0.1f);
    // The name of "42" cannot be obtained without a session, so the player ID has to remain
    // visible instead of an empty label.
    EXPECT_EQ(label->text, "1234567");
}

}  // namespace

#include "services/services.h"

#include <gtest/gtest.h>

#include <chrono>

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"
#include "services/local.h"
#include "tests/platform/full_disk.h"
#include "tests/platform/scratch.h"

// Notes every event, in order.
struct Listener : Tracked {
    std::vector<std::string> heard;
    Listener() {
        Store& store = *Services::Get().store;
        store.Supported.Add(this, [this] { heard.push_back("supported"); });
        store.NotSupported.Add(this, [this](std::string) { heard.push_back("not supported"); });
        store.Bought.Add(this,
                         [this](Purchase one) { heard.push_back("bought " + one.productId + " " + one.payload); });
        store.BuyFailed.Add(this, [this](std::string, int code) { heard.push_back("failed " + std::to_string(code)); });
        store.Consumed.Add(this, [this](Purchase one) { heard.push_back("consumed " + one.productId); });
        store.ConsumeFailed.Add(this, [this](std::string) { heard.push_back("not consumed"); });
        Adverts& adverts = *Services::Get().adverts;
        adverts.Rewarded.Add(this, [this](std::string placement) { heard.push_back("rewarded " + placement); });
        adverts.ShowFailed.Add(this, [this](std::string) { heard.push_back("no video"); });
        adverts.Closed.Add(this, [this] { heard.push_back("closed"); });
    }
    std::string Take() {
        std::string all;
        for (const auto& one : std::exchange(heard, {})) all += (all.empty() ? "" : ", ") + one;
        return all;
    }
};

class OutsideServices : public testing::Test {
protected:
    template <class T>
    static T Wait(const Pending<T>& answer) {
        EXPECT_FALSE(answer.Done());
        MainThreadQueue::Run();
        EXPECT_TRUE(answer.Done());
        return answer.Done() ? answer.Result() : T();
    }
    const Scratch scratch;
    LocalServices* local = &Services::UseLocal();
};

TEST_F(OutsideServices, BuyingFollowsTheScriptAndNeverAnswersInsideTheCall) {
    Listener player;
    Store& store = *Services::Get().store;
    local->On("store.Buy").next = {Outcome::Cancelled, Outcome::Failed};
    for (int i = 0; i < 4; ++i) store.Buy("gold", "p" + std::to_string(i));
    EXPECT_EQ(player.Take(), "");
    MainThreadQueue::Run();
    EXPECT_EQ(player.Take(), "failed -1005, failed 6, bought gold p2, failed 7");
    MainThreadQueue::Run();
    EXPECT_EQ(player.Take(), "");
}

TEST_F(OutsideServices, NothingIsSoldThatAFullDiskWouldForget) {
    Listener player;
    local->On("store.Buy");  // sells
    {
        const FullDisk full(1);
        Services::Get().store->Buy("gold", "p");
        MainThreadQueue::Run();
    }
    EXPECT_EQ(player.Take(), "failed 6");
    Services::Get().store->Buy("gold", "p");
    MainThreadQueue::Run();
    EXPECT_EQ(player.Take(), "bought gold p");
}

TEST_F(OutsideServices, AchievementsFriendsAndPagesFailWhenTheyAreTold) {
    Services& all = Services::Get();
    for (const char* one : {"gameServices.Report", "social.Initialise", "handset.OpenAddress"})
        local->On(one).next = {Outcome::Failed};
    local->On("gameServices.SignIn");
    EXPECT_TRUE(Wait(all.gameServices->SignIn()));
    for (const bool isTaken : {false, true}) {
        EXPECT_EQ(Wait(all.gameServices->Report("win", 50)), isTaken);
        EXPECT_EQ(Wait(all.gameServices->Achievements()).size(), size_t(isTaken));
        EXPECT_EQ(Wait(all.social->Initialise("app")), isTaken);
        EXPECT_EQ(all.social->IsInitialised(), isTaken);
        EXPECT_EQ(all.handset->OpenAddress("https://127.0.0.1/"), isTaken);
    }
}

TEST_F(OutsideServices, FriendsHavePortraits) {
    local->On("social.Login");
    const Path file = scratch.folder / "mina.png";
    ASSERT_TRUE(Files::Replace(file, AsBytes("png")));
    local->friends = {{"7", "Mina", "Park", "", file.string()}, {"8", "Leo", "Brandt", "", ""}};
    (void)Wait(Services::Get().social->Login({}));
    EXPECT_EQ(ToText(Wait(Services::Get().social->Get("/7/picture?g&width=128")).picture), "png");
    EXPECT_NE(Wait(Services::Get().social->Get("/8/picture")).error, "");
}

TEST_F(OutsideServices, AnUnconsumedPurchaseStaysOwnedAcrossRestarts) {
    local->On("store.Buy");
    std::vector<Purchase> owned;
    Purchase bought;
    Tracked player;
    Services::Get().store->Bought.Add(&player, [&](Purchase one) { bought = one; });
    Services::Get().store->Buy("gold", "payload \"1\"\n");
    MainThreadQueue::Run();

    Services::UseLocal();  // a restart
    Store& store = *Services::Get().store;
    std::vector<Product> products;
    store.InventoryRead.Add(&player, [&](std::vector<Purchase> one, std::vector<Product> other) {
        owned = one;
        products = other;
    });
    store.QueryInventory({"gold", "silver"});
    MainThreadQueue::Run();
    ASSERT_EQ(owned.size(), 1u);
    EXPECT_EQ(products.size(), 2u);
    EXPECT_EQ(owned[0].data, bought.data);
    EXPECT_EQ(owned[0].payload, "payload \"1\"\n");
    EXPECT_EQ(owned[0].signature, "practice");

    Listener other;
    store.Consume("gold");
    store.Consume("gold");
    MainThreadQueue::Run();
    EXPECT_EQ(other.Take(), "consumed gold, not consumed");
}

TEST_F(OutsideServices, EachInitialiseIsAnswered) {
    Listener player;
    Store& store = *Services::Get().store;
    store.Initialise("key");
    MainThreadQueue::Run();
    EXPECT_EQ(player.Take(), "not supported");
    local->On("store.Initialise");
    store.Initialise("key");
    store.Initialise("key");
    store.Initialise("");  // a build without a key has no store
    MainThreadQueue::Run();
    EXPECT_EQ(player.Take(), "supported, supported, not supported");
}

TEST_F(OutsideServices, VideosRewardCloseOrFailAfterTheirDelay) {
    Listener player;
    Adverts& adverts = *Services::Get().adverts;
    adverts.Initialise("key");
    EXPECT_FALSE(adverts.IsAvailable());
    Script& script = local->On("adverts.Show");
    script = {"adverts.Show", Outcome::Failed, {Outcome::Success, Outcome::Cancelled}, 0.05f};
    EXPECT_TRUE(adverts.IsAvailable());
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < 3; ++i) adverts.Show("coins");
    EXPECT_FALSE(adverts.IsAvailable());
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return !player.heard.empty(); }, 60));
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(50));
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return player.heard.size() == 4; }, 60));
    EXPECT_EQ(player.Take(), "rewarded coins, closed, closed, no video");
}

TEST_F(OutsideServices, TheSocialNetworkAnswersFromTheRecord) {
    SocialNetwork& social = *Services::Get().social;
    local->user = {"1", "Ann", "Lee", "a@b"};
    local->friends = {{"2", "Bo", "Kim", ""}, {"3", "Cy", "Day", ""}};
    EXPECT_TRUE(Wait(social.Initialise("app")));
    EXPECT_TRUE(Wait(social.Login({"email"})).cancelled);
    EXPECT_FALSE(social.Token());
    EXPECT_NE(Wait(social.Get("/me")).error, "");

    local->On("social.Login");
    (void)social.Login({"email"});  // the answer is dropped, its effect is not
    MainThreadQueue::Run();
    ASSERT_TRUE(social.Token());
    EXPECT_EQ(social.Token()->userId, "1");
    EXPECT_GT(social.Token()->expiresUtc, DateTime::UtcNow() + Span::OfSeconds(59 * 24 * 3600));
    EXPECT_EQ(Wait(social.Get("/2?fields=id,first_name,email,last_name")).text,
              R"({"id":"2","first_name":"Bo","email":"","last_name":"Kim"})");
    EXPECT_EQ(ReadJson(Wait(social.Get("/me/friends?limit=5000")).text)["data"].Count(), 2u);
    EXPECT_NE(Wait(social.Get("/2/picture?g&width=128&height=128")).error, "");
    local->socialTexts = {{"/2/picture", "odd"}};
    EXPECT_EQ(Wait(social.Get("/2/picture")).text, "odd");

    EXPECT_TRUE(Wait(social.Show(SocialDialog::Request, {})).cancelled);
    local->On("social.Show");
    EXPECT_EQ(Wait(social.Show(SocialDialog::Request, {})).text, R"({"to":"2,3"})");
    const Value one(Value::Record{{"to", Value::List{"3"}}});
    EXPECT_EQ(Wait(social.Show(SocialDialog::Request, one)).text, R"({"to":"3"})");

    Services::UseLocal();  // a restart
    EXPECT_TRUE(Services::Get().social->Token());
    Services::Get().social->Logout();
    EXPECT_FALSE(Services::Get().social->Token());
}

TEST_F(OutsideServices, AchievementsCountOnlyWhileSignedIn) {
    GameServices& games = *Services::Get().gameServices;
    EXPECT_FALSE(Wait(games.SignIn()));
    EXPECT_FALSE(Wait(games.Report("a", 50)));
    local->On("gameServices.SignIn");
    EXPECT_TRUE(Wait(games.SignIn()));
    EXPECT_TRUE(Wait(games.Report("a", 50)));
    EXPECT_TRUE(Wait(games.Report("b", 100)));
    const auto all = Wait(games.Achievements());
    ASSERT_EQ(all.size(), 2u);
    EXPECT_FALSE(all[0].completed);
    EXPECT_TRUE(all[1].completed);
}

TEST_F(OutsideServices, OneTokenComesToTheFirstListener) {
    Tracked player;
    int tokens = 0;
    local->On("notifications.Token");
    MainThreadQueue::Run();
    Services::Get().notifications->TokenReceived.Add(&player, [&](std::string) { ++tokens; });
    for (int i = 0; i < 3; ++i) MainThreadQueue::Run();
    EXPECT_EQ(tokens, 1);
}

TEST_F(OutsideServices, NotificationsAreShownWhenDueEvenAfterARestart) {
    DateTime now = DateTime::UtcNow();
    DateTime::SetClock([&] { return now; });
    Services::Get().notifications->Schedule(1000, "Title", "later", 1);
    Services::Get().notifications->Schedule(5, "Title", "soon", 2);
    const LocalServices& next = Services::UseLocal();
    MainThreadQueue::Run();
    EXPECT_TRUE(next.calls.empty());
    now = now + Span::OfSeconds(10);
    Services::RunHidden();  // the game is minimised
    Services::RunHidden();
    DateTime::SetClock({});
    EXPECT_EQ(next.calls, std::vector<std::string>{"notifications.Shown Title soon"});
}

TEST_F(OutsideServices, OnlyHarmlessAddressesOpen) {
    Handset& handset = *Services::Get().handset;
    for (const char* good : {"https://example.org/a?b=1", "http://h", "mailto:a@b?subject=%5Bx%5D"})
        EXPECT_TRUE(handset.OpenAddress(good)) << good;
    for (const char* bad : {"", "file:///etc/passwd", "javascript:1", "-help", "https://a b", "mailto:a\nb", "http://"})
        EXPECT_FALSE(handset.OpenAddress(bad)) << bad;
    handset.Vibrate({0, 300});
    EXPECT_EQ(local->calls.back(), "handset.Vibrate 0 300");
}

TEST_F(OutsideServices, TheDateComesFromTheScriptOrTheGamesOwnPopup) {
    Handset& handset = *Services::Get().handset;
    EXPECT_FALSE(Wait(handset.PickDate()));
    local->On("handset.PickDate");
    local->date = DateTime::Of(2001, 2, 3);
    EXPECT_EQ(Wait(handset.PickDate()), DateTime::Of(2001, 2, 3));
    Promise<std::optional<DateTime>> popup;
    Services::SetDatePicker([&] { return popup.Get(); });
    const auto answer = handset.PickDate();
    popup.Finish(DateTime::Of(1999, 1, 1));
    EXPECT_EQ(Wait(answer), DateTime::Of(1999, 1, 1));
    Services::SetDatePicker({});
}

TEST_F(OutsideServices, TheRecordOfThePracticeRunIsWellFormed) {
    const auto file = Files::Read("practice/services.json");
    ASSERT_TRUE(file);
    LocalServices read;
    ASSERT_TRUE(VariableOf(read).Set(ReadJson(ToText(*file))));
    EXPECT_EQ(read.On("adverts.Show").delaySeconds, 3);
    EXPECT_FALSE(read.friends.empty());
}

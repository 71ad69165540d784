/*
 * Checks the simulated store, adverts, game services, social network, notifications and handset. A
 * test scripts the outcomes of an operation with On(), calls the service, and then runs the main
 * thread queue, which delivers most answers and events. EventLog turns the events of the store and
 * the adverts into one text, so that a single comparison covers both their content and their
 * order. Calling UseNewLocalServices() within a test plays a restart: the data folder stays, and
 * the services must be fetched again.
 */
#include "services/services.h"

#include <gtest/gtest.h>

#include <chrono>

#include "core/log.h"
#include "io/files.h"
#include "io/json.h"
#include "services/local.h"
#include "tests/platform/full_disk.h"
#include "tests/platform/scratch.h"

// Records events of store and adverts in order.
struct EventLog : Tracked {
    std::vector<std::string> events;
    // Subscribes to the services that are current now, so after a simulated restart a new log is
    // needed.
    EventLog() {
        Store& store = *Services::Get().store;
        store.StoreSupported.Add(this, [this] { events.push_back("supported"); });
        store.StoreNotSupported.Add(this, [this](std::string) { events.push_back("not supported"); });
        store.Bought.Add(
            this, [this](Purchase bought) { events.push_back("bought " + bought.productId + " " + bought.payload); });
        store.BuyFailed.Add(this,
                            [this](std::string, int code) { events.push_back("failed " + std::to_string(code)); });
        store.Consumed.Add(this, [this](Purchase consumed) { events.push_back("consumed " + consumed.productId); });
        store.ConsumeFailed.Add(this, [this](std::string) { events.push_back("not consumed"); });
        Adverts& adverts = *Services::Get().adverts;
        adverts.Rewarded.Add(this, [this](std::string placement) { events.push_back("rewarded " + placement); });
        adverts.ShowFailed.Add(this, [this](std::string) { events.push_back("no video"); });
        adverts.Closed.Add(this, [this] { events.push_back("closed"); });
    }
    // Empties the list as well, so the next call returns only later events, or an empty text if
    // there were none.
    std::string TakeEvents() {
        std::string text;
        for (const auto& event : std::exchange(events, {})) text += (text.empty() ? "" : ", ") + event;
        return text;
    }
};

class SimulatedServices : public testing::Test {
protected:
    // Requires that the answer is still open before the queue runs and finished after a single
    // run. If it never arrives, the caller gets a default value instead of reading a missing
    // result.
    template <class T>
    static T Wait(const Pending<T>& answer) {
        EXPECT_FALSE(answer.Done());
        MainThreadQueue::Run();
        EXPECT_TRUE(answer.Done());
        return answer.Done() ? answer.Result() : T();
    }
    // Must stay before localServices: members are initialised in this order, and the services need
    // to start with the temporary data folder already in use.
    const TemporaryDataFolder scratch;
    LocalServices* localServices = &Services::UseNewLocalServices();
};

TEST_F(SimulatedServices, AnswerPurchasesLaterAsScripted) {
    EventLog log;
    Store& store = *Services::Get().store;
    // These outcomes are used up first, one for each purchase. So p0 is cancelled with -1005, p1
    // fails with 6, p2 succeeds, and p3 fails with 7 because gold has been bought and not
    // consumed.
    localServices->On("store.Buy").next = {Outcome::Cancelled, Outcome::Failed};
    for (int i = 0; i < 4; ++i) store.Buy("gold", "p" + std::to_string(i));
    // Buy() itself raises no event. The subscribers hear of the result when the queue runs.
    EXPECT_EQ(log.TakeEvents(), "");
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "failed -1005, failed 6, bought gold p2, failed 7");
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "");
}

TEST_F(SimulatedServices, SellNothingWhileTheDiskIsFull) {
    EventLog log;
    localServices->On("store.Buy");  // purchases succeed unless the disk is full
    {
        // The queue must run inside this block, while the disk is still full. The purchase after
        // it succeeds, so the failed one hasn't left gold as owned.
        const FullDisk fullDisk(1);
        Services::Get().store->Buy("gold", "p");
        MainThreadQueue::Run();
    }
    EXPECT_EQ(log.TakeEvents(), "failed 6");
    Services::Get().store->Buy("gold", "p");
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "bought gold p");
}

TEST_F(SimulatedServices, FailWhenScripted) {
    Services& services = Services::Get();
    for (const char* operation : {"gameServices.Report", "social.Initialise", "handset.OpenAddress"})
        localServices->On(operation).next = {Outcome::Failed};
    // Signing in comes first, since reports fail without it.
    localServices->On("gameServices.SignIn");
    EXPECT_TRUE(Wait(services.gameServices->SignIn()));
    // Each of the three operations fails once and then succeeds, so the same checks run with false
    // and then with true. The failed report must not leave an achievement behind: the list has 0
    // entries, then 1.
    for (const bool isSuccess : {false, true}) {
        EXPECT_EQ(Wait(services.gameServices->Report("win", 50)), isSuccess);
        EXPECT_EQ(Wait(services.gameServices->Achievements()).size(), size_t(isSuccess));
        EXPECT_EQ(Wait(services.social->Initialise("app")), isSuccess);
        EXPECT_EQ(services.social->IsInitialised(), isSuccess);
        EXPECT_EQ(services.handset->OpenAddress("https://127.0.0.1/"), isSuccess);
    }
}

TEST_F(SimulatedServices, ReturnThePicturesOfFriends) {
    localServices->On("social.Login");
    const Path file = scratch.folder / "mina.png";
    ASSERT_TRUE(Files::Replace(file, AsBytes("png")));
    // The last field is the path of the picture. Mina's file is read, while Leo has none and his
    // request ends with an error.
    localServices->friends = {{"7", "Mina", "Park", "", file.string()}, {"8", "Leo", "Brandt", "", ""}};
    (void)Wait(Services::Get().social->Login({}));
    EXPECT_EQ(ToText(Wait(Services::Get().social->Get("/7/picture?g&width=128")).picture), "png");
    EXPECT_NE(Wait(Services::Get().social->Get("/8/picture")).error, "");
}

TEST_F(SimulatedServices, KeepUnconsumedPurchasesAcrossRestarts) {
    localServices->On("store.Buy");
    std::vector<Purchase> ownedPurchases;
    Purchase boughtPurchase;
    Tracked subscriber;
    Services::Get().store->Bought.Add(&subscriber, [&](Purchase purchase) { boughtPurchase = purchase; });
    // The quotes and the line break check that the payload survives being saved and read again.
    Services::Get().store->Buy("gold", "payload \"1\"\n");
    MainThreadQueue::Run();

    Services::UseNewLocalServices();  // a restart of the game
    Store& store = *Services::Get().store;
    std::vector<Product> products;
    store.InventoryRead.Add(&subscriber, [&](std::vector<Purchase> purchases, std::vector<Product> foundProducts) {
        ownedPurchases = purchases;
        products = foundProducts;
    });
    store.QueryInventory({"gold", "silver"});
    MainThreadQueue::Run();
    ASSERT_EQ(ownedPurchases.size(), 1u);
    // Both requested products are listed, although only gold is owned.
    EXPECT_EQ(products.size(), 2u);
    EXPECT_EQ(ownedPurchases[0].data, boughtPurchase.data);
    EXPECT_EQ(ownedPurchases[0].payload, "payload \"1\"\n");
    EXPECT_EQ(ownedPurchases[0].signature, "practice");

    EventLog log;
    store.Consume("gold");
    // The first request uses up the only purchase of gold, so the second one must fail.
    store.Consume("gold");
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "consumed gold, not consumed");
}

TEST_F(SimulatedServices, AnswerEachInitialisationOfTheStore) {
    EventLog log;
    Store& store = *Services::Get().store;
    store.Initialise("key");
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "not supported");
    // Until this line the operation isn't scripted, and the store reports that it isn't supported.
    // From here on each call gets its own answer, even a repeated one.
    localServices->On("store.Initialise");
    store.Initialise("key");
    store.Initialise("key");
    store.Initialise("");  // a build without a key has no store
    MainThreadQueue::Run();
    EXPECT_EQ(log.TakeEvents(), "supported, supported, not supported");
}

TEST_F(SimulatedServices, ReportVideosAfterTheScriptedDelay) {
    EventLog log;
    Adverts& adverts = *Services::Get().adverts;
    adverts.Initialise("key");
    EXPECT_FALSE(adverts.IsAvailable());
    OutcomeScript& script = localServices->On("adverts.Show");
    // Replaces the whole script: videos fail, except that the first succeeds and the second is
    // cancelled, each after 0.05 seconds. The three calls below thus give four events: a reward
    // and a closing, only a closing, and a failure.
    script = {"adverts.Show", Outcome::Failed, {Outcome::Success, Outcome::Cancelled}, 0.05f};
    EXPECT_TRUE(adverts.IsAvailable());
    const auto startTime = std::chrono::steady_clock::now();
    for (int i = 0; i < 3; ++i) adverts.Show("coins");
    EXPECT_FALSE(adverts.IsAvailable());
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return !log.events.empty(); }, 60));
    // Only the lower limit is checked, because a busy computer may take longer than the delay.
    EXPECT_GE(std::chrono::steady_clock::now() - startTime, std::chrono::milliseconds(50));
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return log.events.size() == 4; }, 60));
    EXPECT_EQ(log.TakeEvents(), "rewarded coins, closed, closed, no video");
}

TEST_F(SimulatedServices, AnswerSocialRequestsFromTheScript) {
    SocialNetwork& social = *Services::Get().social;
    localServices->user = {"1", "Ann", "Lee", "a@b"};
    localServices->friends = {{"2", "Bo", "Kim", ""}, {"3", "Cy", "Day", ""}};
    EXPECT_TRUE(Wait(social.Initialise("app")));
    // Without a script the login counts as cancelled. There is no token then, and requests end
    // with an error.
    EXPECT_TRUE(Wait(social.Login({"email"})).cancelled);
    EXPECT_FALSE(social.Token());
    EXPECT_NE(Wait(social.Get("/me")).error, "");

    localServices->On("social.Login");
    (void)social.Login({"email"});  // dropping the answer doesn't cancel the login
    MainThreadQueue::Run();
    ASSERT_TRUE(social.Token());
    EXPECT_EQ(social.Token()->userId, "1");
    EXPECT_GT(social.Token()->expiresUtc, DateTime::UtcNow() + TimeSpan::OfSeconds(59 * 24 * 3600));
    // The fields come back in the order of the request, here with the email before the last name.
    EXPECT_EQ(Wait(social.Get("/2?fields=id,first_name,email,last_name")).text,
              R"({"id":"2","first_name":"Bo","email":"","last_name":"Kim"})");
    EXPECT_EQ(ReadJson(Wait(social.Get("/me/friends?limit=5000")).text)["data"].Count(), 2u);
    EXPECT_NE(Wait(social.Get("/2/picture?g&width=128&height=128")).error, "");
    // A text set for a path replaces the simulated answer, here the error for a friend without a
    // picture.
    localServices->socialTexts = {{"/2/picture", "odd"}};
    EXPECT_EQ(Wait(social.Get("/2/picture")).text, "odd");

    EXPECT_TRUE(Wait(social.Show(SocialDialog::Request, {})).cancelled);
    localServices->On("social.Show");
    // Without recipients, the request goes to all friends, here 2 and 3. With a "to" list it goes
    // only to those named.
    EXPECT_EQ(Wait(social.Show(SocialDialog::Request, {})).text, R"({"to":"2,3"})");
    const Value recipients(Value::Record{{"to", Value::List{"3"}}});
    EXPECT_EQ(Wait(social.Show(SocialDialog::Request, recipients)).text, R"({"to":"3"})");

    Services::UseNewLocalServices();  // a restart of the game
    // The login outlasts the restart because the token is kept, and only Logout() removes it.
    EXPECT_TRUE(Services::Get().social->Token());
    Services::Get().social->Logout();
    EXPECT_FALSE(Services::Get().social->Token());
}

TEST_F(SimulatedServices, SaveAchievementsOnlyWhileSignedIn) {
    GameServices& gameServices = *Services::Get().gameServices;
    EXPECT_FALSE(Wait(gameServices.SignIn()));
    EXPECT_FALSE(Wait(gameServices.Report("a", 50)));
    localServices->On("gameServices.SignIn");
    EXPECT_TRUE(Wait(gameServices.SignIn()));
    EXPECT_TRUE(Wait(gameServices.Report("a", 50)));
    EXPECT_TRUE(Wait(gameServices.Report("b", 100)));
    const auto achievements = Wait(gameServices.Achievements());
    // The report made before signing in is not counted. Of the two later ones, 50 leaves the
    // achievement incomplete and 100 completes it.
    ASSERT_EQ(achievements.size(), 2u);
    EXPECT_FALSE(achievements[0].completed);
    EXPECT_TRUE(achievements[1].completed);
}

TEST_F(SimulatedServices, SendThePushTokenOnceToTheFirstSubscriber) {
    Tracked subscriber;
    int tokenCount = 0;
    localServices->On("notifications.Token");
    // Runs the queue while nobody is subscribed. The token must wait for the first subscriber, and
    // the later runs must not send it again.
    MainThreadQueue::Run();
    Services::Get().notifications->TokenReceived.Add(&subscriber, [&](std::string) { ++tokenCount; });
    for (int i = 0; i < 3; ++i) MainThreadQueue::Run();
    EXPECT_EQ(tokenCount, 1);
}

TEST_F(SimulatedServices, ShowDueNotificationsAfterARestart) {
    DateTime now = DateTime::UtcNow();
    // The clock reads the local variable by reference, so assigning to it moves the time without
    // waiting.
    DateTime::SetClock([&] { return now; });
    Services::Get().notifications->Schedule(1000, "Title", "later", 1);
    Services::Get().notifications->Schedule(5, "Title", "soon", 2);
    const LocalServices& restartedServices = Services::UseNewLocalServices();
    MainThreadQueue::Run();
    EXPECT_TRUE(restartedServices.calls.empty());
    // After 10 seconds the notification set for 5 seconds is due, and the one for 1000 isn't. The
    // second call below checks that it is shown only once.
    now = now + TimeSpan::OfSeconds(10);
    Services::RunWhileMinimised();
    Services::RunWhileMinimised();
    // The clock is global and refers to a variable of this test, so it must be reset before the
    // test ends.
    DateTime::SetClock({});
    EXPECT_EQ(restartedServices.calls, std::vector<std::string>{"notifications.Shown Title soon"});
}

TEST_F(SimulatedServices, OpenOnlySafeAddresses) {
    Handset& handset = *Services::Get().handset;
    for (const char* url : {"https://example.org/a?b=1", "http://h", "mailto:a@b?subject=%5Bx%5D"})
        EXPECT_TRUE(handset.OpenAddress(url)) << url;
    // Refused are other schemes, a missing scheme or host, and spaces or line breaks within the
    // address.
    for (const char* url : {"", "file:///etc/passwd", "javascript:1", "-help", "https://a b", "mailto:a\nb", "http://"})
        EXPECT_FALSE(handset.OpenAddress(url)) << url;
    handset.Vibrate({0, 300});
    EXPECT_EQ(localServices->calls.back(), "handset.Vibrate 0 300");
}

TEST_F(SimulatedServices, DatePickerReturnsTheScriptedOrChosenDate) {
    Handset& handset = *Services::Get().handset;
    EXPECT_FALSE(Wait(handset.PickDate()));
    localServices->On("handset.PickDate");
    localServices->date = DateTime::Of(2001, 2, 3);
    EXPECT_EQ(Wait(handset.PickDate()), DateTime::Of(2001, 2, 3));
    Promise<std::optional<DateTime>> pickedDate;
    // A picker that has been set takes precedence over the script. Its date too reaches the caller
    // only when the queue runs, as Wait() checks.
    Services::SetDatePicker([&] { return pickedDate.Get(); });
    const auto answer = handset.PickDate();
    pickedDate.Finish(DateTime::Of(1999, 1, 1));
    EXPECT_EQ(Wait(answer), DateTime::Of(1999, 1, 1));
    // The picker refers to a local promise and would otherwise outlive it.
    Services::SetDatePicker({});
}

TEST_F(SimulatedServices, CanReadTheScriptFileInThePracticeFolder) {
    const auto file = Files::Read("practice/services.json");
    ASSERT_TRUE(file);
    // Created directly, so the services in use stay as they are. The checks depend on the file's
    // contents: a delay of 3 seconds for videos and at least one friend.
    LocalServices savedServices;
    ASSERT_TRUE(VariableOf(savedServices).Set(ReadJson(ToText(*file))));
    EXPECT_EQ(savedServices.On("adverts.Show").delaySeconds, 3);
    EXPECT_FALSE(savedServices.friends.empty());
}

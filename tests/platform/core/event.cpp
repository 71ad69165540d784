/*
 * Checks references that notice the end of their target, callbacks bound to an owner, and events
 * that call a list of callbacks. All three build on the same rule: once a tracked object is
 * destroyed, references to it test false and its callbacks are skipped. Many tests destroy,
 * replace or change something while a handler runs, and note the calls in a counter or string to
 * compare their number and order.
 */
#include "core/event.h"

#include <gtest/gtest.h>

#include <unordered_map>

#include "core/log.h"
#include "core/type.h"

namespace {
struct Shop : Tracked {
    virtual ~Shop() override = default;
    virtual void Refresh(int) { ++refreshCount; }
    void Count(int) { ++callCount; }
    void CountAgain(int) { ++callCount; }  // the same code as Count, but another operation
    int refreshCount = 0, callCount = 0;
};
struct Listener {
    // As the second base of BigShop, this class begins at another address than the BigShop itself,
    // so binding one of its methods needs an adjusted pointer.
    virtual ~Listener() = default;
    virtual void OnTouch(int) { ++touchCount; }
    int touchCount = 0;
};
struct BigShop : Shop, Listener {
    void Refresh(int) override { refreshCount += 100; }
};
// Derives from Shop but is no base of BigShop, so the cast to it has to fail.
struct Sibling : Shop {};
}  // namespace

TEST(Ref, TestsFalseOnceItsTargetIsDestroyed) {
    std::unordered_map<Ref<Shop>, int> shops;
    Ref<Shop> emptyRef;
    {
        BigShop shop;
        shops[&shop] = 1;
        EXPECT_TRUE(shops.begin()->first);
        const Ref<Shop> baseRef = &shop;
        EXPECT_TRUE(baseRef.As<BigShop>() == &shop);
        EXPECT_FALSE(baseRef.As<Sibling>());
    }
    // A dead reference keeps its identity: it differs from one that was never set, and its hash
    // still finds the entry in the map. Without that, entries of destroyed objects could not be
    // erased.
    const Ref<Shop> deadRef = shops.begin()->first;
    EXPECT_FALSE(deadRef);
    EXPECT_FALSE(deadRef == emptyRef);
    EXPECT_EQ(shops.erase(deadRef), 1u);
    try {
        // Access through a dead reference throws, and the message names the type of the reference,
        // not that of the destroyed BigShop.
        deadRef->Count(1);
        FAIL();
    } catch (const EmptyReference& error) {
        EXPECT_STREQ(error.what(), "empty reference to Shop");
    }
}

TEST(Ref, NeverRefersToALaterObjectAtTheSameAddress) {
    std::vector<Ref<Shop>> deadRefs;
    for (int i = 0; i < 5000; ++i) {
        // Each round probably puts its Shop at the same stack address, so comparing addresses
        // alone would make dead references match a later object.
        Shop shop;
        deadRefs.emplace_back(&shop);
    }
    Shop newShop;
    const Ref<Shop> newRef = &newShop;
    for (const auto& deadRef : deadRefs) EXPECT_FALSE(deadRef || deadRef == newRef);
}

TEST(Callback, EqualsAnotherWithTheSameOwnerAndOperation) {
    BigShop shop, other;
    const Callback<int> count(&shop, &BigShop::Count);
    // BigShop inherits Count, so both spellings name the same method, and the two pointers mean
    // the same object.
    EXPECT_TRUE(count == Callback<int>(static_cast<Shop*>(&shop), &Shop::Count));
    EXPECT_FALSE(count == Callback<int>(&shop, &BigShop::CountAgain));
    EXPECT_FALSE(count == Callback<int>(&other, &BigShop::Count));

    // Without an owner or a method to compare, a callback equals its copies but not another one
    // made from a lambda that looks the same.
    const Callback<int> freeCallback(nullptr, [](int) {}), copy = freeCallback, otherCallback(nullptr, [](int) {});
    EXPECT_TRUE(freeCallback == copy);
    EXPECT_FALSE(freeCallback == otherCallback);

    Callback<int>()(1);  // empty: does nothing
    EXPECT_FALSE(Callback<int>(&shop, std::function<void(int)>()));
    // The optional allows the owner to be destroyed in the middle of the test. Calling the
    // callback after that does nothing.
    std::optional<Shop> closingShop(std::in_place);
    const Callback<int> lateCallback(&*closingShop, [](int) { FAIL(); });
    closingShop.reset();
    EXPECT_FALSE(lateCallback);
    lateCallback(1);
}

TEST(Callback, MayReplaceItselfWhileItRuns) {
    // One count is held here and one by the lambda's capture. If the assignment inside the handler
    // destroyed the capture at once, the count would be 1 while the handler still runs.
    const auto heldValue = std::make_shared<int>(7);
    Callback<> onClose;
    onClose = Callback<>(nullptr, [&onClose, heldValue] {
        onClose = {};
        EXPECT_EQ(heldValue.use_count(), 2);  // the handler's captures live until it returns
    });
    onClose();
    EXPECT_EQ(heldValue.use_count(), 1);
    EXPECT_FALSE(onClose);
}

TEST(Event, CallsOverridesAndMethodsOfASecondBaseClass) {
    BigShop shop;
    Event<int> event;
    // Added through the base class, but the override in BigShop has to run: it adds 100, not 1.
    event.Add(static_cast<Shop*>(&shop), &Shop::Refresh);
    event.Add(&shop, &Listener::OnTouch);
    event(1);
    EXPECT_EQ(shop.refreshCount, 100);
    EXPECT_EQ(shop.touchCount, 1);
    // Removes under the names of the derived class what was added under those of the bases. Both
    // must count as the same operation, or the event would keep its handlers.
    event.Remove(&shop, &BigShop::Refresh);
    event.Remove(&shop, &BigShop::OnTouch);
    EXPECT_FALSE(event);
}

TEST(Event, AcceptsHandlersWithoutArguments) {
    struct Door : Shop {
        void Open() { ++openCount; }
        int openCount = 0;
    } door;
    Event<int, std::string> event;
    event.Add(&door, &Door::Open);
    // The first call gives 1 + 10 = 11. After Open is removed, the lambda alone adds 10 more,
    // which makes 21.
    event.Add(&door, [&] { door.openCount += 10; });
    event(1, "a");
    EXPECT_EQ(door.openCount, 11);
    event.Remove(&door, &Door::Open);
    event(2, "b");
    EXPECT_EQ(door.openCount, 21);
    // Set replaces the subscribers, and an empty function adds none, so the event ends up empty.
    event.Set(&door, std::function<void()>());
    EXPECT_FALSE(event);
}

TEST(Event, CopiesHaveTheirOwnSubscribers) {
    std::string calls;
    const Callback<> a(nullptr, [&] { calls += 'a'; });
    Event<> event;
    event.Add(a);
    Event<> copy = event;
    // Leaves the original untouched: it adds the one 'a', and the copy adds nothing.
    copy.Remove(a);
    event();
    copy();
    EXPECT_EQ(calls, "a");
}

TEST(Event, CallsHandlersInOrderAsOftenAsAdded) {
    std::string calls;
    Event<> event;
    const Callback<> a(nullptr, [&] { calls += 'a'; }), b(nullptr, [&] { calls += 'b'; });
    event.Add(a);
    event.Add(b);
    event.Add(a);
    // The order a, b, a becomes a, b. Removing the first one instead would give "ba".
    event.Remove(a);  // removes the one added last
    event();
    EXPECT_EQ(calls, "ab");
    // Replaces both handlers, so the next call adds a single 'b'.
    event.Set(b);
    event();
    EXPECT_EQ(calls, "abb");
}

// The first of three handlers changes the event while it runs. `calls` lists the handlers that are called, with a "|"
// between the first run and the second.
TEST(Event, CallsOnlyHandlersPresentAtTheStart) {
    struct State {
        Event<> event;
        std::string calls;
        // late and last capture this, so a State must stay where it was created and is neither
        // copied nor moved.
        Callback<> self, late{nullptr, [this] { calls += 'l'; }}, last{nullptr, [this] { calls += 'z'; }};
        std::optional<Shop> subscriber{std::in_place};
    };
    // x, y and z are the handlers in the order of adding, and x performs the action in both runs.
    // In the first case x removes itself and is added at the end: y and z still follow, the new
    // entry waits for the next run, and that run goes y, z, x. A handler removed before its turn
    // is skipped at once, while one added is first called in the next run, as the l in "xy|xyl"
    // shows.
    const struct {
        const char* action;
        std::function<void(State&)> act;
        const char* calls;
    } cases[] = {
        {"removes itself and comes back", [](State& s) { s.event.Remove(s.self), s.event.Add(s.self); }, "xyz|yzx"},
        {"removes the last", [](State& s) { s.event.Remove(s.last); }, "xy|xy"},
        {"adds another and removes the last", [](State& s) { s.event.Add(s.late), s.event.Remove(s.last); }, "xy|xyl"},
        {"clears", [](State& s) { s.event.Clear(); }, "x|"},
        {"adds another", [](State& s) { s.event.Add(s.late); }, "xyz|xyzl"},
        {"destroys a subscriber", [](State& s) { s.subscriber.reset(); }, "xz|xz"},
        {"sets another", [](State& s) { s.event.Set(s.late); }, "x|l"},
    };
    for (const auto& test : cases) {
        State stage;
        // Refers to the stage and the case instead of copying them, so both have to outlive the
        // two runs.
        stage.self = Callback<>(nullptr, [&] { stage.calls += 'x', test.act(stage); });
        stage.event.Add(stage.self);
        // Owned by the subscriber, so resetting that drops y without a call to Remove.
        stage.event.Add(&*stage.subscriber, [&] { stage.calls += 'y'; });
        stage.event.Add(stage.last);
        stage.event();
        stage.calls += '|';
        stage.event();
        EXPECT_EQ(stage.calls, test.calls) << test.action;
    }
}

TEST(Event, CanBeDestroyedByItsHandler) {
    auto event = std::make_unique<Event<>>();
    int calls = 0;
    // Destroys the event in the middle of its own call. Unlike Clear, which drops the handlers
    // still to come, this lets the second one run, so two calls are counted.
    event->Add(nullptr, [&] { ++calls, event.reset(); });
    event->Add(nullptr, [&] { ++calls; });
    (*event)();
    EXPECT_EQ(calls, 2);
}

TEST(Event, CallsRemainingHandlersAfterAnException) {
    std::vector<std::string> loggedTexts;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { loggedTexts.push_back(entry.text); });
    Event<> event;
    int calls = 0;
    // Throws EmptyReference inside the event. The event passes the message to the log and goes on
    // with the next handler, so the exception doesn't reach the caller.
    event.Add(nullptr, [] { Ref<Shop>()->Count(1); });
    event.Add(nullptr, [&] { ++calls; });
    event();
    // The log handler refers to a local variable and must be gone before the test ends.
    OnLog.Clear();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(loggedTexts, std::vector<std::string>{"empty reference to Shop"});
}

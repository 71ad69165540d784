// Tests when the hooks of components are called, also if hooks change the scene.
#include <gtest/gtest.h>

#include "core/log.h"
#include "world/world.h"

// Records the calls of hooks as text, so that one comparison checks both their number and their
// order. A Speaker appends a letter for the hook and then its word: "WaEa" means that speaker a
// woke and was then enabled. S, F, D and X stand for start, frame, disable and destroy. The tests
// act on objects, step the world where frames matter, and read the log through TakeLog, which also
// empties it, so each check sees just what happened since the last one.
static std::string s_log;
static std::string TakeLog() { return std::exchange(s_log, {}); }

struct Reward {
    int amount = 0;
    FIELDS(amount)
};
class Speaker : public Component {
public:
    std::string word = "s";
    Ref<Speaker> partner;
    std::vector<Reward> rows;
    std::function<void(char)> afterHook;  // not in FIELDS, so copies don't get it
    void Say(int number, std::string text) { s_log += word + text + std::to_string(number); }
    FIELDS(word, partner, rows)
    OPERATIONS(Say)

private:  // COMPONENT must find private hooks, too
    void LogHook(char hook) {
        s_log += hook + word;
        // Comes after the logging, so a hook is on record even if this function throws or destroys
        // something.
        if (afterHook) afterHook(hook);
    }
    void OnWake() override { LogHook('W'); }
    void OnEnable() override { LogHook('E'); }
    void OnStart() override { LogHook('S'); }
    void OnFrame() override { LogHook('F'); }
    void OnDisable() override { LogHook('D'); }
    void OnDestroy() override { LogHook('X'); }
};
COMPONENT(Speaker, Component)

class Quiet : public Speaker {
    int own = 3;
    FIELDS(own)
    void OnLateFrame() override {}
};
COMPONENT(Quiet, Speaker)
class Silent : public Component {};
COMPONENT(Silent, Component)

template <class T>
class Singleton : public Component {  // a base class without a COMPONENT line
public:
    // There is one instance for each T. The first component to wake takes the place, and a later
    // one destroys its own object from within OnWake.
    static inline Ref<T> instance;
    int frames = 0;

protected:
    void OnWake() override {
        if (!instance)
            instance = static_cast<T*>(this);
        else
            Host()->Destroy();
    }
    void OnFrame() override { ++frames; }
};
class Manager : public Singleton<Manager> {};
COMPONENT(Manager, Component)

class Watchman : public Component {  // subscribes while it is enabled
public:
    static inline Event<int> onNoise;
    int receivedCount = 0;
    void CountEvent() { ++receivedCount; }

protected:
    // The subscription lasts until the component is disabled or hidden, so it is made anew each
    // time OnEnable runs. The handler may leave out the event's argument.
    void OnEnable() override { Listen(onNoise, &Watchman::CountEvent); }
    // Raising the event here shows that the subscription has already ended when OnDisable runs:
    // otherwise receivedCount would grow.
    void OnDisable() override { onNoise(0); }  // does not receive this itself
};
COMPONENT(Watchman, Component)

struct Components : testing::Test {
    World world;
    Ref<Speaker> AddSpeaker(std::string word, Ref<Object> parent = {}) {
        // A template runs no hooks, so the word can be set before the component wakes. SetParent
        // then moves the object into the scene, which wakes it: the log shows "Wa" and not "Ws".
        Ref<Object> object = Object::CreateTemplate(word);
        object->Add<Speaker>()->word = word;
        object->SetParent(parent);
        return object->Get<Speaker>();
    }
    // The log outlives a test, so entries left by an earlier one are dropped first.
    void SetUp() override { TakeLog(); }
};

TEST_F(Components, AreRegisteredWithTheirHooksAndFields) {
    struct Case {
        const char* name;
        unsigned hooks;  // sum of 1 for the physics hook, 2 for the frame hook and 4 for the late hook
        size_t fieldCount;
    } cases[] = {{"Speaker", 2, 3}, {"Quiet", 6, 4}, {"Silent", 0, 0}, {"Manager", 2, 0}};
    // Inherited hooks and fields count, too. Quiet has the frame hook of Speaker and its own late
    // hook, 2 + 4 = 6, and three fields plus one. Manager gets its frame hook from Singleton,
    // although that class is not registered.
    for (const Case& test : cases) {
        const Type* type = Type::Find(test.name);
        ASSERT_TRUE(type) << test.name;
        EXPECT_EQ(type->hooks, test.hooks) << test.name;
        EXPECT_EQ(type->fields.size(), test.fieldCount) << test.name;
    }
    EXPECT_FALSE(Type::Find("speaker"));
}

TEST_F(Components, HaveTheirHooksCalledInAFixedOrder) {
    auto speaker = AddSpeaker("a");
    EXPECT_EQ(TakeLog(), "WaEa");
    world.Step(0.01f);
    EXPECT_EQ(TakeLog(), "SaFa");
    speaker->SetEnabled(false);
    world.Step(0.01f);
    EXPECT_EQ(TakeLog(), "Da");
    speaker->SetEnabled(true);
    // Enabling twice must log a single E. No S follows, because OnStart has already run in the
    // first step.
    speaker->SetEnabled(true);
    world.Step(0.01f);
    EXPECT_EQ(TakeLog(), "EaFa");
    // Hiding and showing call their hooks at once, without a step of the world.
    speaker->Host()->SetActive(false);
    speaker->Host()->SetActive(true);
    EXPECT_EQ(TakeLog(), "DaEa");
    speaker->Host()->Destroy();
    EXPECT_EQ(TakeLog(), "DaXa");
    EXPECT_FALSE(speaker);
}

TEST_F(Components, HaveNoHooksCalledIfNeverActive) {
    auto hiddenObject = Object::Create("hidden");
    hiddenObject->SetActive(false);
    auto speaker = AddSpeaker("a", hiddenObject);
    // The object now hides itself, so showing its parent later does not make it active. As it has
    // never woken, even Destroy calls no hooks, while a direct call such as Say still works.
    speaker->Host()->SetActive(false);
    world.Step(0.01f);
    hiddenObject->SetActive(true);
    speaker->Say(1, "-");
    EXPECT_EQ(TakeLog(), "a-1");
    speaker->Host()->Destroy();
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Components, WakeWhileDisabledAndStartWhenEnabled) {
    auto object = Object::CreateTemplate("o");
    auto speaker = object->Add<Speaker>();
    speaker->SetEnabled(false);
    // Entering the scene wakes the component although it is disabled. OnEnable, OnStart and
    // OnFrame wait until it is enabled.
    object->SetParent({});
    world.Step(0.01f);
    EXPECT_EQ(TakeLog(), "Ws");
    speaker->SetEnabled(true);
    world.Step(0.01f);
    EXPECT_EQ(TakeLog(), "EsSsFs");
    speaker->SetEnabled(false);
    // Destroys the component alone: the object stays, with an empty list of components.
    speaker->Destroy();
    EXPECT_EQ(TakeLog(), "DsXs");
    EXPECT_TRUE(object->Components().empty());
}

TEST_F(Components, ReceiveEventsWhileEnabled) {
    Event<int>& noise = Watchman::onNoise;
    const Ref<Watchman> guard = Object::Create("guard")->Add<Watchman>();
    // The cases build on each other, as the count is never reset. Each one changes the guard's
    // state, then the event is raised with 7: CountEvent adds 1, and the lambda adds the argument,
    // which leads from 3 to 10.
    const struct {
        const char* description;
        std::function<void()> act;
        int receivedCount;
    } cases[] = {
        {"shown", [] {}, 1},
        {"disabled", [&] { guard->SetEnabled(false); }, 1},
        {"enabled", [&] { guard->SetEnabled(true); }, 2},
        {"hidden", [&] { guard->Host()->SetActive(false); }, 2},
        {"shown again", [&] { guard->Host()->SetActive(true); }, 3},
        {"removed by hand", [&] { noise.Remove(&*guard, &Watchman::CountEvent); }, 3},
        {"with a lambda, too", [&] { guard->Listen(noise, [&](int by) { guard->receivedCount += by; }); }, 10},
        {"disabled by an earlier handler",
         [&] {
             // This handler is called first and disables the guard during the event. The guard's
             // own handler, added after it, must then be skipped, so the count stays at 10.
             noise.Set(nullptr, [&] { guard->SetEnabled(false); });
             guard->Listen(noise, &Watchman::CountEvent);
         },
         10},
    };
    for (const auto& test : cases) {
        test.act();
        noise(7);
        EXPECT_EQ(guard->receivedCount, test.receivedCount) << test.description;
    }

    std::string loggedText;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { loggedText += entry.text; });
    // The last case has left the guard disabled, so this call logs a message instead of
    // subscribing.
    guard->Listen(noise, &Watchman::CountEvent);
    OnLog.Clear();
    EXPECT_EQ(loggedText, "Watchman on guard will not receive the event: Listen was called while hidden or disabled");
    guard->Host()->Destroy();
    // The event is static and would keep handlers that refer to local variables of this test.
    noise.Clear();
}

TEST_F(Components, InACopiedObjectReferToEachOtherNotTheOriginals) {
    auto outerSpeaker = AddSpeaker("o");
    auto source = Object::CreateTemplate("t");
    auto a = source->Add<Speaker>(), b = Object::CreateTemplate("below", source)->Add<Speaker>();
    a->word = "a";
    b->word = "b";
    // The partner of a lies inside the copied tree and must become the copy's own child. The
    // partner of b lies outside, so the copy keeps the reference to the same object.
    a->partner = b;
    b->partner = outerSpeaker;
    a->rows.resize(2);
    TakeLog();
    EXPECT_FALSE(source->IsActive());

    auto copy = source->Copy();
    EXPECT_EQ(TakeLog(), "WaEaWbEb");
    auto firstSpeaker = copy->Get<Speaker>(), secondSpeaker = copy->Child(0)->Get<Speaker>();
    EXPECT_EQ(firstSpeaker->partner, secondSpeaker);
    EXPECT_EQ(secondSpeaker->partner, outerSpeaker);
    // The copy has rows of its own, so writing to them leaves the source at 0.
    firstSpeaker->rows[0].amount = 9;
    EXPECT_EQ(a->rows[0].amount, 0);

    // A copy takes over whether its source is active. It stays silent until it is shown, which
    // leaves time to set the word that its first hooks log.
    source->SetActive(false);
    auto hiddenCopy = source->Copy();
    hiddenCopy->Get<Speaker>()->word = "z";
    EXPECT_EQ(TakeLog(), "");
    hiddenCopy->SetActive(true);
    EXPECT_EQ(TakeLog(), "WzEzWbEb");
    hiddenCopy->Destroy();
    // The whole tree is disabled before the first part of it is destroyed, so an OnDestroy never
    // runs beside a component that is still enabled.
    EXPECT_EQ(TakeLog(), "DzDbXzXb");
    source->Destroy();
}

TEST_F(Components, RunOperationsThatAreSentByName) {
    auto upperSpeaker = AddSpeaker("a");
    auto lowerSpeaker = AddSpeaker("b", Object::Create("between", upperSpeaker->Host()));
    TakeLog();
    EXPECT_TRUE(upperSpeaker->Host()->Send("Say", 3, "!"));
    // A number with a fraction of zero fits an int parameter, and surplus arguments are dropped. A
    // fraction, a missing argument or a method that is not among the OPERATIONS makes Send return
    // false without a call.
    EXPECT_TRUE(upperSpeaker->Host()->Send("Say", 3.0, "!", "ignored"));
    EXPECT_EQ(TakeLog(), "a!3a!3");
    EXPECT_FALSE(upperSpeaker->Host()->Send("Say", 3.5, "!"));
    EXPECT_FALSE(upperSpeaker->Host()->Send("Say", 3));
    EXPECT_FALSE(upperSpeaker->Host()->Send("OnWake"));
    EXPECT_EQ(TakeLog(), "");
    // Goes from the object to the top and calls each speaker on the way, passing over "between",
    // which has none.
    EXPECT_TRUE(lowerSpeaker->Host()->SendUp("Say", 1, ""));
    EXPECT_EQ(TakeLog(), "b1a1");
}

TEST_F(Components, CanHideTheirObjectInOnEnable) {
    auto source = Object::CreateTemplate("t");
    source->Add<Speaker>();
    source->Add<Speaker>()->word = "later";
    source->SetActive(false);
    auto copy = source->Copy();
    copy->Get<Speaker>()->afterHook = [&](char hook) {
        // Hiding the object while its components are being enabled must end that pass: the second
        // speaker does not even wake, so "later" is missing from the log.
        if (hook == 'E') copy->SetActive(false);
    };
    copy->SetActive(true);
    EXPECT_EQ(TakeLog(), "WsEsDs");
    source->Destroy();
}

TEST_F(Components, CanDestroyTheirOwnObjectInOnWake) {
    auto firstManager = Object::Create("1")->Add<Manager>();
    auto secondObject = Object::Create("2");
    // The new component destroys its object while it is being added, so Add has nothing left to
    // return.
    EXPECT_FALSE(secondObject->Add<Manager>());
    EXPECT_FALSE(secondObject);
    EXPECT_EQ(world.All<Manager>().size(), 1u);
    world.Step(0.01f);
    EXPECT_EQ(Manager::instance->frames, 1);
}

TEST_F(Components, LogSearchesForUnregisteredClasses) {
    std::vector<std::string> callStacks;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { callStacks.push_back(entry.stack); });
    auto object = Object::Create("o");
    object->Add<Manager>();
    // Two searches are made, but one log entry is expected at most, and both return an empty
    // reference.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(object->Get<Singleton<Manager>>());
    EXPECT_TRUE(object->Get<Component>());
    OnLog.Clear();
    // It is static because gtest can repeat a test within one process, and a repeated run must
    // expect no entry.
    static bool s_isStackLogged;  // the stack is logged once per program
    EXPECT_EQ(callStacks.size(), std::exchange(s_isStackLogged, true) ? 0u : 1u);
}

TEST_F(Components, LogExceptionsOfHooksWithTheirStack) {
    std::vector<LogEntry> entries;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { entries.push_back(entry); });
    auto badSpeaker = AddSpeaker("bad"), goodSpeaker = AddSpeaker("good");
    badSpeaker->afterHook = [](char hook) {
        if (hook == 'F') throw std::runtime_error("broken");
    };
    // Two frames give two entries: a hook that throws is called again in the next frame, and the
    // speaker after it still gets its turn.
    world.Run(Seconds(0.02f), 0.01f);
    OnLog.Clear();
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].kind, ELog::Exception);
    EXPECT_EQ(entries[0].text, "broken");
    EXPECT_NE(entries[0].stack.find("test_platform_world+"), std::string::npos);
    EXPECT_EQ(entries[0].stack, entries[1].stack);
    EXPECT_NE(TakeLog().find("FbadFgoodFbadFgood"), std::string::npos);
}

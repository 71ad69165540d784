/*
 * Checks the type descriptions that FIELDS, NAMES and OPERATIONS provide, and the Value and
 * Variable classes that work with them. VariableOf ties an object to its description, Find follows
 * a dotted path of field names and indexes to a member, and Set and Get convert between that
 * member and a Value. The enums and structs at the top are samples for the tests. Everything
 * gathers members of many kinds, and its initial values matter, because the table of assignments
 * compares against them.
 */
#include "core/type.h"

#include <gtest/gtest.h>

#include <limits>
#include <thread>

enum class EItem { None, Cash, Gold };
NAMES(EItem, None, Cash, Gold)
struct Rules {
    // Run and Walk share a value and End is negative, so that names with equal values and values
    // below 0 are both tried.
    enum EState { Idle, Run = 5, Walk = 5, End = -3 };
};
NAMES(Rules::EState, Idle, Run, Walk, End)
namespace Far {
// One byte wide, so that 257 would become 1, which is B, if it were cut off instead of refused.
enum class EPlace : uint8_t { A, B };
NAMES(EPlace, A, B)
struct Stop {
    EPlace place = EPlace::B;
    FIELDS(place)
};
}  // namespace Far
struct Reward {
    EItem type = EItem::None;
    int64_t amount = 0;
    FIELDS(type, amount)
};
// Contains itself, so its description has to refer to itself without being built endlessly.
struct Node {
    std::string name;
    std::vector<Node> below;
    FIELDS(name, below)
};
// Records the last call it receives: the operation's name, with "!" added if there were arguments.
struct Thing : Tracked {
    bool Receive(std::string_view operation, std::span<const Value> arguments) override {
        receivedCall = std::string(operation) + (arguments.empty() ? "" : "!");
        return true;
    }
    std::string receivedCall;
};
struct OtherThing : Tracked {};

struct FirstBase {
    int a = 1;
};
struct SecondBase {
    int b = 2;
};
struct Both : FirstBase, SecondBase {
    int c = 3;
    FIELDS(a, b, c)
};

class Everything {
public:
    int8_t small = -4;
    uint8_t byte = 7;
    int32_t number = 0;
    float real = 0;
    double exact = 1.5;
    bool truth = false;
    std::string text;
    std::optional<Reward> maybe;
    // Three default rows, since 3 is taken as a size: rows.2 exists and rows.9 doesn't.
    std::vector<Reward> rows{3};
    std::array<int, 2> pair{};
    Rules::EState state = Rules::Run;
    Vector3 place{1, 2, 3};
    Color tint;
    Rect area;
    Bounds box;
    Matrix4 matrix;
    Curve fade;
    DateTime when;
    Value any;
    std::vector<std::vector<int>> grid{{1, 2}, {3}};
    Ref<Thing> thing;
    Event<int> OnDone;

private:
    // Private, yet reachable by path because FIELDS stands inside the class.
    int hidden = 42;
    FIELDS(small, byte, number, real, exact, truth, text, maybe, rows, pair, state, place, tint, area, box, matrix,
           fade, when, any, grid, thing, OnDone, hidden)
};

TEST(Variable, AcceptsOnlyValuesThatFit) {
    using ValueList = Value::List;
    using ValueRecord = Value::Record;
    // newValue is what Get must return after Set, whether or not the value was accepted. A refusal
    // doesn't always leave the member as it was, because a record is applied field by field: for
    // rows.0 the type "Nope" is refused and the amount 4 is stored all the same. Fields of a
    // struct that a record doesn't mention keep their values, as in place with only z = 6.
    const struct {
        const char* path;
        Value value;
        bool isAccepted;
        // An enum is read back as its name, or as digits when the value has none, as with 9.
        Value newValue;
    } cases[] = {
        {"byte", 300, false, 7},
        {"byte", -1, false, 7},
        {"byte", 255, true, 255},
        {"small", -129, false, -4},
        {"small", -128, true, -128},
        {"number", 1.5, false, 0},
        {"number", 2.0, true, 2},
        {"number", 3e9, false, 0},
        {"number", "5", false, 0},
        {"number", true, false, 0},
        {"number", std::numeric_limits<double>::quiet_NaN(), false, 0},
        {"real", 3, true, 3.f},
        {"real", 1e300, false, 0.f},
        {"exact", 0.5f, true, 0.5},
        {"truth", 1, false, false},
        {"truth", true, true, true},
        {"text", 5, false, ""},
        {"text", "a", true, "a"},
        {"state", "End", true, "End"},
        {"state", "0", true, "Idle"},
        {"state", 9, true, "9"},
        {"state", "end", false, "Run"},
        {"rows.2.amount", 5, true, 5},
        {"rows.2.type", "2", true, "Gold"},
        {"rows", ValueList{ValueRecord{{"amount", 4}}}, true, ValueList{ValueRecord{{"type", "None"}, {"amount", 4}}}},
        {"rows.0", ValueRecord{{"type", "Nope"}, {"amount", 4}}, false, ValueRecord{{"type", "None"}, {"amount", 4}}},
        {"pair", ValueList{1, 2}, true, ValueList{1, 2}},
        {"pair", ValueList{1, 2, 3}, false, ValueList{0, 0}},
        {"maybe", 5, false, {}},
        {"maybe", ValueRecord{{"amount", 5}}, true, ValueRecord{{"type", "None"}, {"amount", 5}}},
        {"place.y", 9, true, 9.f},
        {"place", ValueList{4, 5, 6}, true, ValueList{4.f, 5.f, 6.f}},
        {"place", ValueList{4, 5}, false, ValueList{1.f, 2.f, 3.f}},
        {"place", ValueList{4, "5", 6}, false, ValueList{1.f, 2.f, 3.f}},
        {"place", ValueRecord{{"z", 6}}, true, ValueList{1.f, 2.f, 6.f}},
        {"tint.a", 0.5, true, 0.5f},
        {"area.height", 2, true, 2.f},
        {"box.size", ValueList{1, 2, 3}, true, ValueList{1.f, 2.f, 3.f}},
        {"fade", ValueRecord{{"ease", "Smooth"}, {"keys", ValueList{ValueList{0, 1}, ValueList{1, 1}}}}, true,
         ValueRecord{{"ease", "Smooth"}, {"keys", ValueList{ValueList{0.f, 1.f}, ValueList{1.f, 1.f}}}}},
        {"when", "2024-03-09 18:05:00", true, DateTime::Of(2024, 3, 9, 18, 5)},
        {"any", ValueList{1, "x"}, true, ValueList{1, "x"}},
        {"grid", ValueList{ValueList{7}}, true, ValueList{ValueList{7}}},
        {"thing", 5, false, {}},
        {"hidden", 1, true, 1},
    };
    for (const auto& test : cases) {
        // A new object for each row, so that no row sees what an earlier one stored.
        Everything values;
        const Variable field = VariableOf(values).Find(test.path);
        ASSERT_TRUE(field) << test.path;
        EXPECT_EQ(field.Set(test.value), test.isAccepted) << test.path;
        EXPECT_TRUE(field.Get() == test.newValue) << test.path;
    }
}

TEST(Variable, FindReturnsNullForUnknownPaths) {
    Everything values;
    for (const char* path : {"rows.9.amount", "rows.x", "rows.-1", "nope", "Byte", "maybe.amount", "place.w", "byte.x"})
        EXPECT_FALSE(VariableOf(values).Find(path)) << path;
    // An empty optional has no members to find; with a value the same path works.
    values.maybe.emplace();
    EXPECT_TRUE(VariableOf(values).Find("maybe.amount"));
}

TEST(Variable, ReferenceAcceptsOnlyItsClass) {
    Everything values;
    Thing thing;
    OtherThing otherThing;
    const Variable field = VariableOf(values).Find("thing");
    // Both classes derive from Tracked, so the class of the object itself must be compared.
    EXPECT_FALSE(field.Set(&otherThing));
    EXPECT_TRUE(field.Set(&thing));
    EXPECT_TRUE(values.thing == &thing);
    // For a value that isn't an object, Set asks this function and passes the type of the
    // reference; its item is the class that is wanted.
    EXPECT_TRUE(field.Set("by name", [&](const Type& type, const Value&) -> Ref<Tracked> {
        EXPECT_EQ(type.item->name, "Thing");
        return &thing;
    }));
    EXPECT_TRUE(field.Set({}));
    EXPECT_FALSE(values.thing);
}

TEST(Variable, SettingAnEventKeepsHandlersThatCodeAdded) {
    Everything values;
    Thing thing;
    int handledEvents = 0;
    values.OnDone.Add(nullptr, [&](int) { ++handledEvents; });
    const Variable field = VariableOf(values).Find("OnDone");
    EXPECT_FALSE(field.Set(Value::Record{{"call", "Refresh"}}));
    EXPECT_TRUE(field.Set(Value::Record{{"target", &thing}, {"call", "Refresh"}}));
    EXPECT_TRUE(field.Set(Value::Record{{"target", &thing}, {"call", "Open"}, {"argument", 5}}));
    EXPECT_EQ(values.OnDone.ConfiguredCalls().size(), 1u);  // the second call replaces the first, but not the handler
    values.OnDone(1);
    // The "!" shows that the configured argument came along.
    EXPECT_EQ(thing.receivedCall, "Open!");
    EXPECT_EQ(handledEvents, 1);

    Everything copy;
    EXPECT_TRUE(VariableOf(copy).Find("OnDone").Set(field.Get()));
    thing.receivedCall.clear();
    // copy has only the configured call, since the lambda isn't part of what Get returned; so
    // thing is called and handledEvents stays 1.
    copy.OnDone(1);
    EXPECT_EQ(thing.receivedCall, "Open!");
    EXPECT_EQ(handledEvents, 1);
}

TEST(Type, HasTheNameAndFieldsOfItsClass) {
    // Names leave out the namespace or class around the type.
    EXPECT_EQ(TypeOf<Far::Stop>().name, "Stop");
    EXPECT_EQ(TypeOf<Far::EPlace>().name, "EPlace");
    EXPECT_EQ(TypeOf<Rules::EState>().name, "EState");
    EXPECT_EQ(TypeOf<Reward>().fields[1].name, "amount");

    Node tree{"a", {{"b", {}}, {"c", {{"d", {}}}}}};
    EXPECT_TRUE(VariableOf(tree).Find("below.1.below.0.name").Get() == Value("d"));

    Both both;  // members of a second base class have other offsets
    EXPECT_TRUE(VariableOf(both).Get() == (Value::Record{{"a", 1}, {"b", 2}, {"c", 3}}));
}

TEST(Type, CanBeFirstUsedByManyThreadsAtOnce) {
    // This vector type is used nowhere else in this file, so the threads compete to be the first
    // to need its description. The first item is the optional, the second is Node with its 2
    // fields. Each thread writes its own element of results, which therefore needs no lock.
    struct Work {
        static void CheckType(int& isCorrect) {
            isCorrect = TypeOf<std::vector<std::optional<Node>>>().item->item->fields.size() == 2;
        }
    };
    int results[4] = {};
    std::vector<std::thread> threads;
    for (int& result : results) threads.emplace_back(Work::CheckType, std::ref(result));
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(results[0] + results[1] + results[2] + results[3], 4);
}

TEST(ForEachField, VisitsFieldsInTheirOrder) {
    std::string visitedFields;
    const Reward reward{EItem::Gold, 5};
    ForEachField(reward, [&](std::string_view name, const auto& member) {
        // member has its real type here, so one cast serves both the enum and the number; Gold is
        // 2.
        visitedFields += std::string(name) + "=" + std::to_string(int64_t(member)) + " ";
    });
    EXPECT_EQ(visitedFields, "type=2 amount=5 ");
}

TEST(EnumerationNames, ConvertToValuesAndBack) {
    EXPECT_EQ(NameOf(EItem::Gold), "Gold");
    EXPECT_EQ(NameOf(EItem(9)), "9");
    EXPECT_EQ(NameOf(Rules::Walk), "Run");  // both have the same value, and Run is listed first
    EXPECT_EQ(FromName<Rules::EState>("Walk"), Rules::Walk);
    EXPECT_EQ(FromName<EItem>("2"), EItem::Gold);
    for (const char* name : {"gold", "", "2 ", "Gold,"}) EXPECT_FALSE(FromName<EItem>(name)) << name;
    EXPECT_FALSE(FromName<Far::EPlace>("257"));  // EPlace has one byte
}

TEST(Value, ConvertsToAndFromStructsAndEnums) {
    const Value json =
        Value::Record{{"a", Value::List{1, 2.5, "x"}}, {"r", Value::Record{{"amount", 7}, {"type", "Cash"}}}};
    EXPECT_EQ(json["a"].Count(), 3u);
    EXPECT_EQ(json["a"][1].As<float>(), 2.5f);
    EXPECT_FALSE(json["a"][1].As<int>());
    // A missing index gives an empty Value, which can be indexed again, so a chain needs no checks
    // between.
    EXPECT_FALSE(json["a"][9]["deeper"]);
    EXPECT_EQ(json["r"].As<Reward>()->type, EItem::Cash);
    // A record can also be indexed by position, and amount was written first.
    EXPECT_EQ(json["r"][0].As<int>(), 7);

    EXPECT_TRUE(Value(EItem::Gold) == Value("Gold"));
    EXPECT_TRUE(Value(Vector2(1, 2)) == (Value::List{1.f, 2.f}));
    EXPECT_TRUE(Value(Reward{EItem::Cash, 2})["type"] == Value("Cash"));
    EXPECT_EQ(Value(std::vector<int>{4, 5})[1].As<int>(), 5);
}

// Second base of Door, so its part of a Door lies at another address than the Door itself; calling
// Lock by name has to adjust the pointer.
struct Lockable {
    virtual ~Lockable() = default;
    virtual void Lock(int) { isLocked = true; }
    bool isLocked = false;
};
class Door : public Tracked, public Lockable {
public:
    void Open(int speed, const std::string& how) { lastCall = how + std::to_string(speed); }
    void Shut() { lastCall = "shut"; }
    void Mark(EItem item, Vector3 at) { lastCall = NameOf(item) + std::to_string(int(at.z)); }
    std::string lastCall;
    OPERATIONS(Open, Shut, Mark, Lock)
};

TEST(Operation, IsCalledByNameIfTheArgumentsFit) {
    Type type;
    AddOperations<Door>(type);
    // Makes a new Door, calls the operation with the given name and returns what happened:
    // "unknown" without such a name, "refused" if the arguments don't fit, otherwise what the Door
    // recorded.
    auto call = [&](const char* name, std::vector<Value> arguments) -> std::string {
        Door door;
        for (const Operation& operation : type.operations)
            if (operation.name == name)
                return !operation.call(&door, operation.operation, arguments) ? "refused"
                       : door.isLocked                                        ? "locked"
                                                                              : door.lastCall;
        return "unknown";
    };
    EXPECT_EQ(call("Open", {3, "slow"}), "slow3");
    EXPECT_EQ(call("Open", {3, "slow", 5}), "slow3");  // additional arguments are ignored
    EXPECT_EQ(call("Open", {3}), "refused");
    EXPECT_EQ(call("Open", {1.5, "slow"}), "refused");
    EXPECT_EQ(call("Shut", {}), "shut");
    EXPECT_EQ(call("Lock", {1}), "locked");  // from the second base class
    // "Gold" is converted to EItem, and z = 3 gives the digit.
    EXPECT_EQ(call("Mark", {"Gold", Vector3(1, 2, 3)}), "Gold3");
}

/*
 * Fills type descriptions once, under a shared lock, and uses them to read and write variables in
 * memory as Values. Find walks a dotted path down to a type and an address. Get and Set then
 * branch on the type's kind and call themselves for items and fields, through the description's
 * count, at and resize functions. All three call Ready() before they look into a description. Set
 * returns false if something did not fit, yet lists and records keep the parts that did.
 */
#include "core/type.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <limits>
#include <mutex>

#include "core/asset.h"
#include "core/configured_call.h"
#include "core/text.h"

// -- type descriptions
static std::recursive_mutex& TypeMutex() {  // recursive: filling a type also fills those of its fields
    static auto& mutex = *new std::recursive_mutex;
    return mutex;
}

// Without a fill function, as for a class known so far only as the target of a Ref, isReady stays
// false and a later Ready() tries again.
void Type::Fill() const {
    if (!fill) return;
    std::lock_guard lock(TypeMutex());
    auto& self = const_cast<Type&>(*this);
    // In the second case the caller gets a description whose address is final but whose fields are
    // still being added: it may keep the pointer, but can't count on the contents yet.
    if (self.isFillBegun) return;  // another thread has filled it, or the type contains itself
    self.isFillBegun = true;
    fill(self);
    // Comes last and pairs with the acquire in IsReady(): a thread that reads true without the
    // lock also sees the finished fields.
    std::atomic_ref(self.isReady).store(true, std::memory_order_release);
}

const Type& DefineType(Type& type, void (*fill)(Type&), const std::type_info& info) {
    std::lock_guard lock(TypeMutex());
    if (type.fill) return type.Ready();
    type.name = ClassName(info);
    type.fill = fill;
    type.Ready();
    if (type.kind == ETypeKind::Reference && type.item->name.empty()) {  // takes the name "Texture" from "Ref<Texture>"
        // In "Ref<Texture>", '<' is at 3 and '>' at 11, so 7 characters from 4 on are taken.
        // Without brackets, npos + 1 wraps to 0 and the whole name is used.
        const size_t first = type.name.find('<') + 1;
        const_cast<Type*>(type.item)->name = type.name.substr(first, type.name.rfind('>') - first);
    }
    return type;
}

bool Type::Is(const Type& other) const {
    for (const Type* type = this; type; type = type->baseClass)
        if (type == &other) return true;
    return false;
}

// Must run before the class adds its own members, since the assignments replace both lists.
// Offsets are taken over unchanged, which fits a base class that starts at the address of the
// derived object.
void CopyBaseMembers(Type& type) {
    if (!type.baseClass) return;
    type.baseClass->Ready();
    type.fields = type.baseClass->fields;
    type.operations = type.baseClass->operations;
}

void AddField(Type& type, const char* name, const Type& (*getType)(), size_t offset) {
    for (const Field& field : type.fields)
        if (field.name == name) return;
    type.fields.push_back({name, &getType(), offset});
}

void AddAxes(Type& type, std::string_view names) {
    type.kind = ETypeKind::Vector;
    type.item = &TypeOf<float>();
    // Needs type.size to be set already: with "xyzw", a type of 8 bytes gets 8 / 4 = 2 axes, x at
    // offset 0 and y at 4.
    for (size_t i = 0; i < std::min(names.size(), type.size / sizeof(float)); ++i)
        type.fields.push_back({std::string(1, names[i]), type.item, i * sizeof(float)});
}

void AddOperation(Type& type, const char* name, AnyOperation operation,
                  bool (*call)(Tracked*, AnyOperation, std::span<const Value>)) {
    // The operations copied from the base class may contain this name; removing it lets the
    // derived class's own entry win.
    std::erase_if(type.operations, [&](const Operation& existing) { return existing.name == name; });
    type.operations.push_back({name, operation, call});
}

// -- integers in memory
static int64_t ReadInt(const Type& type, const void* data) {
    int64_t value = 0;
    std::memcpy(&value, data, type.size);  // little-endian
    if (!type.isSigned || type.size == 8) return value;
    // Repeats the sign bit in the upper bytes. An int8_t of -1 is first read as 255; shifted left
    // by 56 bits and arithmetically back, it becomes -1 again.
    const int unusedBits = int(64 - 8 * type.size);
    return int64_t(uint64_t(value) << unusedBits) >> unusedBits;
}

static bool WriteInt(const Type& type, void* data, int64_t value) {
    if (type.size < 8) {
        // A signed byte allows -128 to 127, an unsigned one 0 to 255. Eight-byte types take the
        // other branch, as a shift by 64 bits is undefined.
        const int bits = int(8 * type.size);
        const int64_t minimum = type.isSigned ? -(int64_t(1) << (bits - 1)) : 0;
        const int64_t maximum = (int64_t(1) << (type.isSigned ? bits - 1 : bits)) - 1;
        if (value < minimum || value > maximum) return false;
    } else if (!type.isSigned && value < 0)
        return false;
    std::memcpy(data, &value, type.size);
    return true;
}

// -- names of enumerations
struct EnumNames {
    struct Name {
        std::string_view name;
        int64_t value;
    };
    std::vector<Name> byName, byValue;
};

// Pairs names and values by position. In "None, Cash, Gold" the first round takes "None" and
// leaves ", Cash, Gold"; the next skips 2 characters and takes "Cash". No separator follows the
// last name, so `end` is limited to the length.
void AddNames(Type& type, const EnumDescription& list) {
    auto* names = new EnumNames;  // never deleted, like the type
    std::string_view rest = list.names;
    for (int i = 0; i < list.count; ++i) {
        const size_t first = rest.find_first_not_of(", "), end = std::min(rest.find_first_of(", ", first), rest.size());
        names->byName.push_back({rest.substr(first, end - first), list.values[i]});
        rest.remove_prefix(end);
    }
    // Copied before byName is sorted, since the stable sort needs the order in which NAMES lists
    // them.
    names->byValue = names->byName;
    std::ranges::stable_sort(names->byValue, {}, &EnumNames::Name::value);  // if a value has two names, the first wins
    std::ranges::sort(names->byName, {}, &EnumNames::Name::name);
    type.names = names;
}

std::string NameOfEnum(const Type& type, int64_t value) {
    if (type.names) {
        const auto& names = type.names->byValue;
        const auto at = std::ranges::lower_bound(names, value, {}, &EnumNames::Name::value);
        if (at != names.end() && at->value == value) return std::string(at->name);
    }
    return std::to_string(value);
}

std::optional<int64_t> ValueOfEnumName(const Type& type, std::string_view name) {
    if (type.names) {
        const auto& names = type.names->byName;
        const auto at = std::ranges::lower_bound(names, name, {}, &EnumNames::Name::name);
        if (at != names.end() && at->name == name) return at->value;
    }
    int64_t value = 0, scratch;
    const auto result = std::from_chars(name.data(), name.data() + name.size(), value);
    const bool isNumber = result.ec == std::errc() && result.ptr == name.data() + name.size();
    // WriteInt only tests the range here: "300" is refused for an enumeration stored in an
    // unsigned byte. A number is accepted even if it has no name.
    return isNumber && WriteInt(type, &scratch, value) ? std::optional(value) : std::nullopt;
}

// -- converting values to numbers
static std::optional<double> Number(const Value& value) {
    if (auto* integer = value.GetIf<int64_t>()) return double(*integer);
    if (auto* number = value.GetIf<float>()) return *number;
    if (auto* number = value.GetIf<double>()) return *number;
    return std::nullopt;
}

static std::optional<int64_t> ToInteger(const Value& value) {
    if (auto* integer = value.GetIf<int64_t>()) return *integer;
    const auto number = Number(value);
    // Accepts 3.0 but not 2.5. NaN fails because it differs from itself, infinity because of the
    // limit of 2^63, from which on the cast would be undefined.
    if (!number || std::floor(*number) != *number || std::abs(*number) >= 9223372036854775808.0) return std::nullopt;
    return int64_t(*number);
}

static bool WriteFloat(const Type& type, void* data, const Value& value) {
    const auto number = Number(value);
    if (!number) return false;
    if (type.size == sizeof(double)) {
        *static_cast<double*>(data) = *number;
        return true;
    }
    // A finite number beyond the float range, such as 1e39, is refused; infinity and NaN are
    // stored as they are.
    if (std::isfinite(*number) && std::abs(*number) > std::numeric_limits<float>::max()) return false;
    *static_cast<float*>(data) = float(*number);
    return true;
}

// -- reading and writing variables
static Variable ItemVariable(const Type& list, void* data, size_t index) { return {list.item, list.at(data, index)}; }

static Value ListOf(const Type& type, void* data) {
    Value::List out;
    for (size_t i = 0, count = type.count(data); i < count; ++i) out.push_back(ItemVariable(type, data, i).Get());
    return out;
}

static Value RecordOf(const Type& type, void* data) {
    Value::Record out;
    for (const Field& field : type.fields)
        out.emplace_back(field.name, Variable{field.type, static_cast<char*>(data) + field.offset}.Get());
    return out;
}

static Value NumbersOf(const Type& type, const void* data) {
    const auto* numbers = static_cast<const float*>(data);
    return Value::List(numbers, numbers + type.size / sizeof(float));
}

static Value ConfiguredCallsOf(const AnyEvent& event) {
    Value::List out;
    for (const auto& call : event.ConfiguredCalls()) out.push_back(VariableOf(*call).Get());
    return out.empty() ? Value() : Value(std::move(out));
}

// For "rows.2.amount", head is "rows" and rest "2.amount". The list then takes "2", and its item
// "amount" with an empty rest, which returns the variable itself. The limits keep substr from
// starting beyond the end, where it throws. An unknown name, a bad index or a path through a
// reference gives a Variable without data.
Variable Variable::Find(std::string_view path) const {
    if (!data || path.empty()) return *this;
    const size_t dot = std::min(path.find('.'), path.size());
    const std::string_view head = path.substr(0, dot), rest = path.substr(std::min(dot + 1, path.size()));
    const Type& t = type->Ready();
    if (t.kind == ETypeKind::List) {
        const auto index = Parse<size_t>(head);
        return index && *index < t.count(data) ? ItemVariable(t, data, *index).Find(rest) : Variable{};
    }
    // Passes on the whole path, because an optional uses up no part of it.
    if (t.kind == ETypeKind::Optional) return t.count(data) ? ItemVariable(t, data, 0).Find(path) : Variable{};
    for (const Field& field : t.fields)
        if (field.name == head) return Variable{field.type, static_cast<char*>(data) + field.offset}.Find(rest);
    return {};
}

Value Variable::Get() const {
    if (!data) return {};
    const Type& t = type->Ready();
    switch (t.kind) {
        case ETypeKind::Bool: return *static_cast<const bool*>(data);
        case ETypeKind::Integer: return ReadInt(t, data);
        case ETypeKind::Float:
            if (t.size == sizeof(float)) return *static_cast<const float*>(data);
            return *static_cast<const double*>(data);
        case ETypeKind::Text: return *static_cast<const std::string*>(data);
        case ETypeKind::Enumeration: return NameOfEnum(t, ReadInt(t, data));
        case ETypeKind::DateTime: return *static_cast<const DateTime*>(data);
        case ETypeKind::Value: return *static_cast<const Value*>(data);
        // Returns the reference, not the target's fields, so objects that refer to each other
        // cause no endless recursion.
        case ETypeKind::Reference: {
            const auto& ref = *static_cast<const AnyRef*>(data);
            return ref ? Value(Ref<Tracked>(ref.Target())) : Value();
        }
        case ETypeKind::Optional: return t.count(data) ? ItemVariable(t, data, 0).Get() : Value();
        case ETypeKind::Vector: return NumbersOf(t, data);
        case ETypeKind::List: return ListOf(t, data);
        case ETypeKind::Record: return RecordOf(t, data);
        case ETypeKind::Event: return ConfiguredCallsOf(*static_cast<const AnyEvent*>(data));
        case ETypeKind::None: break;
    }
    return {};
}

// Takes a value of exactly type T, without conversion: the number 1 does not set a bool.
template <class T>
static bool Assign(void* data, const Value& value) {
    const T* source = value.GetIf<T>();
    if (source) *static_cast<T*>(data) = *source;
    return source;
}

static bool SetDateTime(void* data, const Value& value) {  // JSON has dates as text
    const auto* text = value.GetIf<std::string>();
    const auto date = text ? Parse<DateTime>(*text) : std::nullopt;
    return date ? (*static_cast<DateTime*>(data) = *date, true) : Assign<DateTime>(data, value);
}

// Loads the asset named by a text such as "<Sounds/Notice>", which the calls in clips and templates may contain.
static Ref<Tracked> LoadNamedAsset(const Type& type, const Value& value) {
    auto* text = value.GetIf<std::string>();
    if (!text || !text->starts_with('<') || !text->ends_with('>') || !type.item || type.refersToObject ||
        type.refersToComponent)
        return {};
    return LoadAsset(*type.item, std::string_view(*text).substr(1, text->size() - 2));
}

// An empty value or a null reference clears `ref`. Otherwise the target is the value's own
// reference, or comes from the resolver, or from LoadNamedAsset if there is no resolver. Without a
// target of the right class, `ref` stays unchanged.
static bool SetReference(const Type& type, AnyRef& ref, const Value& value, const Resolver& resolve) {
    Ref<Tracked> target;
    if (value) {
        auto* reference = value.GetIf<Ref<Tracked>>();
        if (reference && !*reference) return ref = AnyRef(), true;
        target = reference ? *reference : resolve ? resolve(type, value) : LoadNamedAsset(type, value);
        if (!target || !type.cast(target.Target())) return false;
    }
    ref = target;
    return true;
}

static bool SetRecord(const Variable& record, const Value& value, const Resolver& resolve) {
    auto* members = value.GetIf<Value::Record>();
    bool areAllSet = members;
    if (members)
        for (const auto& [name, member] : *members) {
            const Variable field = record.Find(name);
            // &= evaluates its right side even after a failure, so the remaining members are still
            // set.
            areAllSet &= field && field.Set(member, resolve);
        }
    return areAllSet;
}

static bool SetNumbers(const Variable& vector, const Value& value, const Resolver& resolve) {
    if (value.GetIf<Value::Record>()) return SetRecord(vector, value, resolve);
    auto* list = value.GetIf<Value::List>();
    // Collected here first, so that a wrong item in a list leaves the vector unchanged.
    float numbers[16];
    if (!list || list->size() != vector.type->size / sizeof(float)) return false;
    for (size_t i = 0; i < list->size(); ++i)
        if (!WriteFloat(*vector.type->item, &numbers[i], (*list)[i])) return false;
    std::memcpy(vector.data, numbers, vector.type->size);
    return true;
}

static bool SetList(const Type& type, void* data, const Value& value, const Resolver& resolve) {
    auto* list = value.GetIf<Value::List>();
    if (!list) return false;
    // Removes the old items, so that the new ones start from their defaults; else a record that
    // omits a field would keep the value of the old item at its index.
    if (!type.hasFixedLength) type.resize(data, 0);
    if (!type.resize(data, list->size())) return false;
    bool areAllSet = true;
    for (size_t i = 0; i < list->size(); ++i) areAllSet &= ItemVariable(type, data, i).Set((*list)[i], resolve);
    return areAllSet;
}

static bool SetOptional(const Type& type, void* data, const Value& value, const Resolver& resolve) {
    if (!value) return type.resize(data, 0);
    const bool wasEmpty = type.count(data) == 0;
    type.resize(data, 1);
    const bool isSet = ItemVariable(type, data, 0).Set(value, resolve);
    // A failed scalar leaves an empty optional empty. A value with items keeps the new object,
    // since some of its members may have been set.
    if (!isSet && wasEmpty && !value.Count()) type.resize(data, 0);
    return isSet;
}

// Builds the new calls aside and replaces the old ones at the end. A single incomplete call leaves
// the event unchanged; from a list, incomplete calls are dropped, the others are installed and the
// result is false.
static bool SetEvent(AnyEvent& event, const Value& value, const Resolver& resolve) {
    const bool isSingleCall = value.GetIf<Value::Record>();
    if (value && !isSingleCall && !value.GetIf<Value::List>()) return false;
    std::vector<std::shared_ptr<ConfiguredCall>> calls;
    for (size_t i = 0; i < (isSingleCall ? 1 : value.Count()); ++i) {
        calls.push_back(std::make_shared<ConfiguredCall>());
        VariableOf(*calls.back()).Set(isSingleCall ? value : value[i], resolve);
    }
    const size_t incompleteCount = std::erase_if(calls, [](const auto& call) { return !call->IsComplete(); });
    if (isSingleCall && incompleteCount) return false;
    event.ClearConfiguredCalls();
    for (auto& call : calls) event.AddConfiguredCall(std::move(call));
    return !incompleteCount;
}

bool Variable::Set(const Value& value, const Resolver& resolve) const {
    if (!data) return false;
    const Type& t = type->Ready();
    switch (t.kind) {
        case ETypeKind::Bool: return Assign<bool>(data, value);
        case ETypeKind::Integer: {
            const auto integer = ToInteger(value);
            return integer && WriteInt(t, data, *integer);
        }
        case ETypeKind::Float: return WriteFloat(t, data, value);
        case ETypeKind::Text: return Assign<std::string>(data, value);
        case ETypeKind::Enumeration: {
            const auto* name = value.GetIf<std::string>();
            const auto integer = name ? ValueOfEnumName(t, *name) : ToInteger(value);
            return integer && WriteInt(t, data, *integer);
        }
        case ETypeKind::DateTime: return SetDateTime(data, value);
        case ETypeKind::Value: return *static_cast<Value*>(data) = value, true;
        case ETypeKind::Reference: return SetReference(t, *static_cast<AnyRef*>(data), value, resolve);
        case ETypeKind::Optional: return SetOptional(t, data, value, resolve);
        case ETypeKind::Vector: return SetNumbers(*this, value, resolve);
        case ETypeKind::List: return SetList(t, data, value, resolve);
        case ETypeKind::Record: return SetRecord(*this, value, resolve);
        case ETypeKind::Event: return SetEvent(*static_cast<AnyEvent*>(data), value, resolve);
        case ETypeKind::None: break;
    }
    return false;
}

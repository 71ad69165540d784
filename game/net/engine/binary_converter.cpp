/*
 * Converts objects to and from the binary message format, guided by descriptions of their types.
 * WirePlan::Of turns a type into a flat list of steps once and keeps it; Encode and Decode then
 * walk these steps over the object's memory and call themselves for the items of lists,
 * dictionaries and optionals. Write and Read work on a given buffer, while Serialize and
 * Deserialize use one buffer per thread and add the type's name to errors. A change to a step has
 * to be made in both Encode and Decode, or messages can't be read back.
 */
#include "game/net/engine/binary_converter.h"

#include "core/flag.h"

#include <cxxabi.h>

#include <cstdlib>
#include <mutex>
#include <unordered_map>

namespace NORQ::Engine::NetworkCommon {

// Real messages have a few levels of nested records. More levels are an attempt to exhaust the stack.
constexpr int MAX_NESTING_DEPTH = 32;
constexpr int64_t MAX_TICKS = 3155378975999999999;  // the end of year 9999

inline namespace CExtensionMethod {
// Decimal is described as a record but counts as a value, so it is written in one piece instead of
// field by field. An optional record counts as a class, other optionals as values. A list of
// one-byte integers, signed or not, is an array.
EDataType GetDataType(const Type& type) {
    switch (type.kind) {
        case ETypeKind::Bool:
        case ETypeKind::Integer:
        case ETypeKind::Float:
        case ETypeKind::DateTime:
        case ETypeKind::Vector: return EDataType::Value;
        case ETypeKind::Enumeration: return EDataType::Enum;
        case ETypeKind::Text: return EDataType::String;
        case ETypeKind::Record: return &type == &TypeOf<Decimal>() ? EDataType::Value : EDataType::Class;
        case ETypeKind::Optional:
            return GetDataType(*type.item) == EDataType::Class ? EDataType::Class : EDataType::Value;
        case ETypeKind::List:
            if (type.name == "Dictionary") return EDataType::Dictionary;
            return type.item->kind == ETypeKind::Integer && type.item->size == 1 ? EDataType::Array : EDataType::List;
        default: return EDataType::None;
    }
}
// True for an optional number, for example, but not for an optional record, which counts as a
// class.
bool IsNullable(const Type& type) { return type.kind == ETypeKind::Optional && GetDataType(type) == EDataType::Value; }
}  // namespace CExtensionMethod

// -- wire plans

const WirePlan& WirePlan::Of(const Type& type, const std::type_info* name) {
    // Has to be recursive: Add calls Of again for item types while this thread holds the lock.
    static std::recursive_mutex mutex;
    // The plans are held by pointer, so their addresses stay the same when the map grows. Callers
    // and the `item` of other steps keep such addresses.
    static std::unordered_map<const Type*, std::unique_ptr<WirePlan>> plans;
    std::lock_guard guard(mutex);
    auto& plan = plans[&type];
    if (!plan) {
        WirePlan& newPlan = *(plan = std::make_unique<WirePlan>());  // stored first: a type may contain itself
        // An optional record is of class type too, hence the second test. A record's fields are
        // added without a Record step, since its null flag is written by whoever writes the whole
        // object.
        newPlan.isRecord = GetDataType(type) == EDataType::Class && type.kind == ETypeKind::Record;
        if (newPlan.isRecord)
            for (const Field& field : type.fields) newPlan.Add(*field.type, field.offset);
        else
            newPlan.Add(type, 0);
        // Lists of plain numbers are copied as they are in memory.
        if (!newPlan.isRecord && newPlan.steps.size() == 1 && newPlan.steps[0].kind == EStep::Raw)
            newPlan.rawSize = type.size;
        // An upper limit for the bytes written apart from the contents of texts and lists. The 8
        // covers a date-time, a 4-byte count or a flag. A 4-byte number, a text and a Decimal give
        // 4 + 8 + 16 = 28.
        for (const Step& step : newPlan.steps)
            newPlan.maxFixedSize += step.kind == EStep::Raw ? step.size : step.kind == EStep::Decimal ? 16 : 8;
        if (name) newPlan.name = name;
        return newPlan;
    }
    if (name) plan->name = name;
    return *plan;
}

// Joins numbers that lie next to each other into one copy. Widths 4, 4 and 8 at the offsets 0, 4
// and 8 become one step of 16 bytes. With a gap, as between 4 bytes at 0 and 8 bytes at 8, there
// are two steps, so padding is never sent.
void WirePlan::AddRawNumber(size_t offset, size_t size) {
    // A number after a nested record must not join that record's last step. Decode skips the steps
    // of a missing record and would skip the outer number with them.
    if (steps.size() > m_closedStepCount && steps.back().kind == EStep::Raw &&
        steps.back().offset + steps.back().size == offset) {
        steps.back().size += uint32_t(size);
        steps.back().widthCount++;
    } else
        steps.push_back({.kind = EStep::Raw,
                         .offset = uint32_t(offset),
                         .size = uint32_t(size),
                         .firstWidth = uint32_t(widths.size()),
                         .widthCount = 1});
    // Kept for joined numbers too, because Decode needs the single widths when a message ends in
    // the middle of a step.
    widths.push_back(uint8_t(size));
}

// Appends the steps for a value that lies `offset` bytes into the object. Nested records are
// flattened into the same list, with their offsets added up.
void WirePlan::Add(const Type& type, size_t offset) {
    auto addStep = [&](EStep kind) -> Step& {
        steps.push_back({.kind = kind, .offset = uint32_t(offset), .type = &type});
        return steps.back();
    };
    auto addFailure = [&](const char* text) {
        // An unsupported type doesn't throw while the plan is built, but when the step is carried
        // out. Until then `size` holds the index of the text.
        addStep(EStep::Failure).size = uint32_t(failureTexts.size());
        // Indexed by the number of the kind, so the names must stay in the order of ETypeKind.
        static constexpr const char* kindNames[] = {"None",   "Bool",      "Integer", "Float", "Text",
                                                    "Enum",   "Record",    "Ref",     "List",  "Optional",
                                                    "Vector", "Date-time", "Value",   "Event"};
        failureTexts.push_back(text + (type.name.empty() ? kindNames[int(type.kind)] : type.name));
    };
    switch (GetDataType(type)) {
        case EDataType::Value:
            if (type.kind == ETypeKind::Bool)
                addStep(EStep::Bool);
            else if (type.kind == ETypeKind::Integer || type.kind == ETypeKind::Float)
                AddRawNumber(offset, type.size);
            else if (type.kind == ETypeKind::DateTime)
                addStep(EStep::DateTime);
            else if (type.kind == ETypeKind::Record)
                addStep(EStep::Decimal);
            else if (type.kind == ETypeKind::Optional)
                addStep(EStep::Optional);
            else
                addFailure("Type : ");
            break;
        case EDataType::Enum:
            if (type.size == 4)
                AddRawNumber(offset, 4);
            else
                addFailure("Type : ");
            break;
        case EDataType::Class:
            if (type.kind == ETypeKind::Optional)
                addStep(EStep::Optional);
            else {
                // An index, not a reference: adding the fields may move the steps in memory.
                const size_t recordIndex = steps.size();
                addStep(EStep::Record);
                for (const Field& field : type.fields) Add(*field.type, offset + field.offset);
                // The number of steps that belong to the record, deeper ones included, so that
                // Decode can jump over them. A record with a number and a text has 2.
                steps[recordIndex].size = uint32_t(steps.size() - recordIndex - 1);
                m_closedStepCount = steps.size();
            }
            break;
        case EDataType::String: addStep(EStep::Text); break;
        case EDataType::Array: addStep(EStep::List).isByteList = true; break;
        case EDataType::List: addStep(EStep::List); break;
        case EDataType::Dictionary: addStep(EStep::Dictionary); break;
        default: addFailure("Type - ");
    }
    // The item's plan may still be unfinished if a type contains itself. That is enough here, as
    // just its address is stored.
    if (type.kind == ETypeKind::List || type.kind == ETypeKind::Optional) steps.back().item = &Of(*type.item);
}

// -- writing records

static const uint8_t* ItemAt(const Type& list, const uint8_t* data, size_t i) {
    return static_cast<const uint8_t*>(list.at(const_cast<uint8_t*>(data), i));
}
// Copies the first and the last `part` bytes, which may overlap. For short texts this is faster than one copy of
// variable size.
template <size_t part>
static void PutBothEnds(uint8_t* at, const uint8_t* from, size_t size) {
    std::memcpy(at, from, part);
    std::memcpy(at + size - part, from + size - part, part);
}
static uint8_t* PutBytes(uint8_t* at, const void* from, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(from);
    // Each branch covers sizes from one part up to two. For 20 bytes, PutBothEnds<16> copies the
    // bytes 0 to 15 and then 4 to 19. A size below its part would copy beyond the text.
    if (size > 32)
        std::memcpy(at, bytes, size);
    else if (size >= 16)
        PutBothEnds<16>(at, bytes, size);
    else if (size >= 8)
        PutBothEnds<8>(at, bytes, size);
    else if (size >= 4)
        PutBothEnds<4>(at, bytes, size);
    else
        for (size_t i = 0; i < size; ++i) at[i] = bytes[i];
    return at + size;
}

// Caches the free end of a buffer. Otherwise the compiler would have to assume that written bytes change the buffer's
// own members, and reload these each time.
struct Cursor {
    explicit Cursor(CBuffer& target) : buffer(target) { Load(); }
    void Load() {
        // Appending nothing yields the address of the free end. Until Save, the buffer doesn't
        // count what is written there.
        at = buffer.Append(0);
        end = at + buffer.Capacity();
    }
    void Save() { buffer.Append(size_t(at - buffer.Append(0))); }
    // Growing may move the memory, so callers must go on with the returned address and drop the
    // old one.
    uint8_t* EnsureRoom(uint8_t* from, size_t size) { return size_t(end - from) >= size ? from : Grow(from, size); }
    [[gnu::noinline]] uint8_t* Grow(uint8_t* from, size_t size) {
        at = from;
        // Comes before Resize, so that the bytes written so far count as the buffer's content when
        // it grows.
        Save();
        buffer.Resize(size);
        Load();
        return at;
    }
    CBuffer& buffer;
    uint8_t *at, *end;
};
template <class T>
static uint8_t* Put(uint8_t* at, const T& value) {
    // Copies the bytes in the machine's own order; memcpy is used because `at` needn't be aligned.
    std::memcpy(at, &value, sizeof value);
    return at + sizeof value;
}

using WithNullFlags = Flag<struct WithNullFlagsTag>;
static constexpr WithNullFlags WITHOUT_NULL_FLAGS = false;
static void Encode(Cursor& cursor, const WirePlan& plan, const uint8_t* data, size_t count, size_t size,
                   WithNullFlags hasNullFlags, int depth);
static uint8_t* EncodeItems(Cursor& cursor, uint8_t* to, const WirePlan::Step& step, const uint8_t* list, size_t count,
                            WithNullFlags hasNullFlags, int depth, size_t minRoom) {
    // The nested Encode starts at `cursor.at` and leaves its end there. Afterwards room is
    // reserved again, since the caller still has to write the rest of its own numbers.
    cursor.at = to;
    Encode(cursor, *step.item, ItemAt(*step.type, list, 0), count, step.type->item->size, hasNullFlags, depth + 1);
    return cursor.EnsureRoom(cursor.at, minRoom);
}

// Writes `count` adjacent objects, each after a flag if `hasNullFlags`.
static void Encode(Cursor& cursor, const WirePlan& plan, const uint8_t* data, size_t count, size_t size,
                   WithNullFlags hasNullFlags, int depth) {
    using enum WirePlan::EStep;
    // Lists, dictionaries and optionals add a level. Nested records don't, as they are part of the
    // same plan.
    if (depth > MAX_NESTING_DEPTH) throw DataError("Too many levels");
    // The additional byte is for the null flag in front of the object.
    const size_t minRoom = plan.maxFixedSize + 1;  // for an object's numbers; reserved again after each text and list
    for (uint8_t* to; count; --count, data += size, cursor.at = to) {
        to = cursor.EnsureRoom(cursor.at, minRoom);
        // The objects lie in memory by value, so none is missing and the flag is always 0.
        if (hasNullFlags) *to++ = 0;
        for (const WirePlan::Step& step : plan.steps) {
            const uint8_t* from = data + step.offset;
            switch (step.kind) {
                case Raw:
                    // The two common sizes are copied with a constant size, which the compiler can
                    // turn into a single move.
                    if (step.size == 4)
                        std::memcpy(to, from, 4);
                    else if (step.size == 8)
                        std::memcpy(to, from, 8);
                    else
                        std::memcpy(to, from, step.size);
                    to += step.size;
                    break;
                case Bool: to = Put(to, *reinterpret_cast<const bool*>(from)); break;
                case DateTime: to = Put(to, reinterpret_cast<const ::DateTime*>(from)->ticks); break;
                case Decimal: to = Put(to, *reinterpret_cast<const NetworkCommon::Decimal*>(from)); break;
                // Just the flag for "present"; the record's fields follow as steps of their own.
                case Record: *to++ = 0; break;
                case Text: {
                    const std::string& text = *reinterpret_cast<const std::string*>(from);
                    // `minRoom` already includes the 4 bytes of the length. "abc" takes 7 bytes:
                    // the length 3, then the three characters.
                    to = cursor.EnsureRoom(to, text.size() + minRoom);
                    to = Put(to, int32_t(text.size()));
                    to = PutBytes(to, text.data(), text.size());
                    break;
                }
                case Optional: {
                    const size_t length = step.type->count(from);
                    *to++ = !length;
                    // The flag before it already tells whether there is a value, so a record in an
                    // optional gets no second one.
                    if (length) to = EncodeItems(cursor, to, step, from, 1, WITHOUT_NULL_FLAGS, depth, minRoom);
                    break;
                }
                case List:
                case Dictionary: {
                    const size_t length = step.type->count(from);
                    to = Put(to, int32_t(length));
                    if (!length) break;
                    // Plain numbers are copied as one block. Of the other items, records in a list
                    // get a null flag each, while the pairs of a dictionary get none. DecodeList
                    // relies on the same rule.
                    if (const size_t itemSize = step.item->rawSize) {
                        to = cursor.EnsureRoom(to, length * itemSize + minRoom);
                        std::memcpy(to, ItemAt(*step.type, from, 0), length * itemSize);
                        to += length * itemSize;
                    } else
                        to = EncodeItems(cursor, to, step, from, length, step.kind == List && step.item->isRecord,
                                         depth, minRoom);
                    break;
                }
                case Failure: throw DataError(plan.failureTexts[step.size]);
            }
        }
    }
}

// -- reading records

static void Decode(CBuffer& from, const WirePlan& plan, uint8_t* data, int depth);

static size_t ReadCount(CBuffer& from, const WirePlan::Step& step, size_t itemSize) {
    int32_t count;
    from.Read(count);
    // A negative count stands for a missing list and is read as an empty one, except for byte
    // lists, where it is an error.
    if (count < 0 && !step.isByteList) return 0;
    // Checked before memory is reserved: a count of 1000 for 4-byte numbers needs 4000 remaining
    // bytes. Items of unknown size are taken as at least one byte.
    if (count < 0 || size_t(count) * itemSize > from.Size())
        throw DataError("Invalid count : " + std::to_string(count));
    return size_t(count);
}

static void DecodeList(CBuffer& from, const WirePlan::Step& step, uint8_t* list, int depth) {
    const Type& type = *step.type;
    const size_t rawItemSize = step.item->rawSize, count = ReadCount(from, step, rawItemSize ? rawItemSize : 1);
    if (rawItemSize) {
        if (!type.resize(list, count)) throw DataError("Invalid count : " + std::to_string(count));
        if (count) std::memcpy(type.at(list, 0), from.Take(count * rawItemSize), count * rawItemSize);
        return;
    }
    const bool isDictionary = step.kind == WirePlan::EStep::Dictionary;
    size_t decodedCount = 0, listSize = 0;  // the list grows in steps: `count` may be huge in a damaged message
    for (size_t i = 0; i < count; ++i) {
        if (from.IsEmpty()) throw DataError("Invalid count : " + std::to_string(count));
        bool isMissing = false;
        if (step.item->isRecord && !isDictionary) from.Read(isMissing);
        // Missing records are left out, not stored as empty ones: three items with the second
        // missing give a list of two.
        if (isMissing) continue;
        // For a count of 600 the list grows to 256, 512 and then 600 items, and only as far as
        // items really arrive.
        if (decodedCount == listSize &&
            !type.resize(list, listSize = std::min(count, std::max<size_t>(listSize * 2, 256))))
            throw DataError("Invalid count : " + std::to_string(count));
        Decode(from, *step.item, static_cast<uint8_t*>(type.at(list, decodedCount++)), depth + 1);
    }
    // Cuts off places that were reserved but not filled, and empties a list that had items before
    // if the count is 0.
    type.resize(list, decodedCount);
}

// Throws if two pairs have the same key. Compares the bytes of the keys.
static void RejectDuplicateKeys(const Type& dictionaryType, uint8_t* list) {
    const size_t count = dictionaryType.count(list);
    if (count < 2) return;
    const Type& key = *dictionaryType.item->fields[0].type;
    std::array<std::string_view, 16> fewKeys;  // avoids an allocation for most dictionaries
    std::vector<std::string_view> manyKeys(count > fewKeys.size() ? count : 0);
    const std::span keys = count > fewKeys.size() ? std::span(manyKeys) : std::span(fewKeys).first(count);
    for (size_t i = 0; i < count; ++i) {
        const void* at = dictionaryType.at(list, i);
        // Texts are compared by their content, other keys by their memory, so the key must lie at
        // the very start of the pair. The views point into the list, which must not change
        // meanwhile.
        keys[i] = key.kind == ETypeKind::Text ? std::string_view(*static_cast<const std::string*>(at))
                                              : std::string_view(static_cast<const char*>(at), key.size);
    }
    // Sorting brings equal keys together, so comparing neighbours is enough.
    std::sort(keys.begin(), keys.end());
    if (std::adjacent_find(keys.begin(), keys.end()) != keys.end()) throw DataError("Duplicate key");
}

static void Decode(CBuffer& from, const WirePlan& plan, uint8_t* data, int depth) {
    using enum WirePlan::EStep;
    // The same limit as in Encode, so nesting that could be written can also be read.
    if (depth > MAX_NESTING_DEPTH) throw DataError("Too many levels");
    for (size_t i = 0; i < plan.steps.size(); ++i) {
        const WirePlan::Step& step = plan.steps[i];
        uint8_t* at = data + step.offset;
        switch (step.kind) {
            case Raw:
                // Normally the joined numbers are copied at once. If the message is too short they
                // are read singly: with 8 bytes left for the widths 4, 4 and 8, the first two get
                // their values and the third becomes 0.
                if (const uint8_t* bytes = from.Take(step.size))
                    std::memcpy(at, bytes, step.size);
                else  // the body ends here: missing numbers become 0
                    for (size_t k = 0; k < step.widthCount; ++k) {
                        const size_t width = plan.widths[step.firstWidth + k];
                        if (const uint8_t* number = from.Take(width))
                            std::memcpy(at, number, width);
                        else
                            std::memset(at, 0, width);
                        at += width;
                    }
                break;
            case Bool: from.Read(*reinterpret_cast<bool*>(at)); break;
            case DateTime: {
                int64_t& ticks = reinterpret_cast<::DateTime*>(at)->ticks;
                from.Read(ticks);
                if (ticks < 0 || ticks > MAX_TICKS) throw DataError("Invalid date-time : " + std::to_string(ticks));
                break;
            }
            case Decimal: from.Read(*reinterpret_cast<NetworkCommon::Decimal*>(at)); break;
            case Text: from.Read(*reinterpret_cast<std::string*>(at)); break;
            case Record: {
                bool isMissing;
                from.Read(isMissing);
                // With `i` at 5 and 2 steps to skip, the loop goes on at step 8.
                if (isMissing) i += step.size;  // keeps its default values
                break;
            }
            case Optional: {
                bool isMissing;
                from.Read(isMissing);
                // Makes the optional empty or gives it a value, which must exist before Decode can
                // fill it.
                step.type->resize(at, !isMissing);
                if (!isMissing) Decode(from, *step.item, static_cast<uint8_t*>(step.type->at(at, 0)), depth + 1);
                break;
            }
            case List: DecodeList(from, step, at, depth); break;
            case Dictionary:
                DecodeList(from, step, at, depth);
                // Possible only now, when the whole list is in place and no longer moves.
                RejectDuplicateKeys(*step.type, at);
                break;
            case Failure: throw DataError(plan.failureTexts[step.size]);
        }
    }
}

// -- public functions

void CBinaryConverter::Write(CBuffer& buffer, const void* object, const WirePlan& plan) {
    Cursor cursor(buffer);
    // With one object the distance to the next doesn't matter, hence the size 0. If Encode throws,
    // Save isn't reached, and the buffer may hold part of the message.
    Encode(cursor, plan, static_cast<const uint8_t*>(object), 1, 0, plan.isRecord, 0);
    cursor.Save();
}
// Returns false if the message says that the object is missing, which then stays untouched. After
// an exception the object may be partly filled.
bool CBinaryConverter::Read(CBuffer& buffer, void* object, const WirePlan& plan) {
    bool isMissing = false;
    if (plan.isRecord) buffer.Read(isMissing);
    if (!isMissing) Decode(buffer, plan, static_cast<uint8_t*>(object), 0);
    return !isMissing;
}

static std::string ShortName(const WirePlan& plan) {
    if (!plan.name) return "";
    int status = 0;
    char* fullName = abi::__cxa_demangle(plan.name->name(), nullptr, nullptr, &status);
    std::string name = fullName ? fullName : plan.name->name();
    std::free(fullName);
    // The template arguments go first because they may contain colons themselves:
    // `a::List<b::Item>` becomes `a::List` and then `List`. Without any colon, rfind gives npos,
    // and npos + 1 is 0, so the whole name stays.
    name = name.substr(0, name.find('<'));
    return name.substr(name.rfind(':') + 1);
}
static DataError ConversionError(const char* action, const WirePlan& plan, const std::exception& cause) {
    return DataError(std::string("Failed to ") + action + ": " + ShortName(plan) + ". exception: " + cause.what() +
                     "\r\n");
}
// Reuses one buffer per thread, but not the memory of large messages.
static CBuffer& ScratchBuffer() {
    // The reference is valid until the next call on the same thread, which clears the buffer.
    thread_local CBuffer buffer;
    buffer.Clear();
    if (buffer.Capacity() > 1 << 16) buffer.RTrim();
    return buffer;
}

Bytes CBinaryConverter::Serialize(const void* object, const WirePlan& plan) {
    CBuffer& buffer = ScratchBuffer();
    try {
        Write(buffer, object, plan);
    } catch (const std::exception& e) {
        // Other exceptions from the standard library's hierarchy become a DataError as well, so
        // callers have one type to catch.
        throw ConversionError("serialize", plan, e);
    }
    return buffer.Data();
}
bool CBinaryConverter::Deserialize(ByteView bytes, void* object, const WirePlan& plan) {
    CBuffer& buffer = ScratchBuffer();
    buffer.Write(bytes);
    try {
        return Read(buffer, object, plan);
    } catch (const std::exception& e) {
        throw ConversionError("deserialize", plan, e);
    }
}

}  // namespace NORQ::Engine::NetworkCommon

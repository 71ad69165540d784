// Turns records into the bytes of a message body and back. The fields travel in the order of FIELDS, without names or
// tags.
#pragma once
#include <optional>
#include <typeinfo>

#include "core/type.h"
#include "game/net/engine/buffer.h"
#include "game/net/engine/dictionary.h"
#include "game/net/engine/protocol_data.h"

namespace NORQ::Engine::NetworkCommon {

enum class EDataType : int32_t { None, Value, Enum, Class, String, Array, List, Dictionary, Max };

// How a type travels: its description, flattened to the few steps that its bytes take. Made once for each type. The
// first use of a record's type belongs to the main thread, as with all descriptions; any thread may follow.
class WirePlan {
public:
    enum class EStep : uint8_t { Raw, Truth, DateTime, Decimal, Text, Record, Optional, List, Dictionary, Failure };
    struct Step {
        EStep kind{};
        bool isBytes = false;     // a list of single bytes: a negative count is damage
        uint32_t offset = 0;      // in the object
        uint32_t size = 0;        // of raw numbers; for a record the number of its steps
        uint32_t firstWidth = 0;  // a raw step joins numbers that lie side by side
        uint32_t widthCount = 0;
        const Type* type = nullptr;  // of a list or optional
        const WirePlan* item = nullptr;
    };

    static const WirePlan& Of(const Type& type, const std::type_info* name = nullptr);

    std::vector<Step> steps;
    std::vector<uint8_t> widths;
    std::vector<std::string> failures;
    size_t fixedSize = 0;   // no less than what the steps write without their texts and lists
    size_t rawSize = 0;     // of a plain number
    bool isRecord = false;  // a flag goes first that tells whether it is missing
    const std::type_info* name = nullptr;

private:
    void Add(const Type& type, size_t offset);
    void AddRaw(size_t offset, size_t size);
    size_t m_closed = 0;  // steps of a record that has ended: later numbers don't join them
};
template <class T>
const WirePlan& PlanOf() {
    static const WirePlan& plan = WirePlan::Of(TypeOf<T>(), &typeid(T));
    return plan;
}

// Any message record, as an argument: made by itself where a record is given, valid during the call.
class IProtocolData {
public:
    template <class R>
    requires std::is_base_of_v<CProtocolData, R> IProtocolData(const R& one)
        : data(one), record(&one), plan(PlanOf<R>()) {}
    EProtocolID ProtocolID() const { return data.ProtocolID(); }
    bool IsEncrypt() const { return data.IsEncrypt(); }
    bool IsCompress() const { return data.IsCompress(); }

    const CProtocolData& data;
    const void* record;
    const WirePlan& plan;
};

class CBinaryConverter {
public:
    template <class T>
    static Bytes Serialize(const T& object) {
        return Serialize(&object, PlanOf<T>());
    }
    // A missing record gives a new one; ask for an std::optional to tell them apart. Bytes left over are ignored.
    template <class T>
    static T Deserialize(ByteView bytes) {
        T object{};
        Deserialize(bytes, &object, PlanOf<T>());
        return object;
    }
    template <class T>
    static void Write(CBuffer& buffer, const T& object) {
        Write(buffer, &object, PlanOf<T>());
    }
    template <class T>
    static void Read(CBuffer& buffer, T& object) {  // into a new object
        Read(buffer, &object, PlanOf<T>());
    }

    static Bytes Serialize(const void* object, const WirePlan& plan);
    static bool Deserialize(ByteView bytes, void* object, const WirePlan& plan);  // false: the record is missing
    static void Write(CBuffer& buffer, const void* object, const WirePlan& plan);
    static bool Read(CBuffer& buffer, void* object, const WirePlan& plan);
};

inline namespace CExtensionMethod {
EDataType GetDataType(const Type& type);
bool IsNullable(const Type& type);  // a value, not a record, that may be missing
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon
using namespace NORQ::Engine::NetworkCommon;

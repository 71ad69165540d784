// Converts records to the bytes of a message body and back. The fields are written in the order of FIELDS, without
// names or tags.
#pragma once
#include <optional>
#include <typeinfo>

#include "core/type.h"
#include "game/net/engine/buffer.h"
#include "game/net/engine/dictionary.h"
#include "game/net/engine/protocol_data.h"

namespace NORQ::Engine::NetworkCommon {

enum class EDataType : int32_t { None, Value, Enum, Class, String, Array, List, Dictionary, Max };

// The steps in which objects of a type are written and read. Created once for each type, at its first use on any
// thread.
class WirePlan {
public:
    enum class EStep : uint8_t { Raw, Bool, DateTime, Decimal, Text, Record, Optional, List, Dictionary, Failure };
    struct Step {
        EStep kind{};
        bool isByteList = false;     // a list of single bytes: a negative count is an error, not an empty list
        uint32_t offset = 0;         // position in the object
        uint32_t size = 0;           // size of raw numbers, a record's number of steps, or an index in failureTexts
        uint32_t firstWidth = 0;     // index in `widths`, where the sizes of a raw step's numbers begin
        uint32_t widthCount = 0;     // how many numbers a raw step contains
        const Type* type = nullptr;  // type of the list or optional
        const WirePlan* item = nullptr;
    };

    static const WirePlan& Of(const Type& type, const std::type_info* name = nullptr);

    std::vector<Step> steps;
    std::vector<uint8_t> widths;
    std::vector<std::string> failureTexts;
    size_t maxFixedSize = 0;  // upper limit for an object's size in bytes, without texts, lists and optional values
    size_t rawSize = 0;       // size of a plain number, otherwise 0
    bool isRecord = false;    // preceded by a flag (1: missing), except the pairs of a dictionary
    const std::type_info* name = nullptr;

private:
    void Add(const Type& type, size_t offset);
    void AddRawNumber(size_t offset, size_t size);
    size_t m_closedStepCount = 0;  // steps up to the end of the last record: AddRawNumber must not extend these
};
template <class T>
const WirePlan& PlanOf() {
    static const WirePlan& plan = WirePlan::Of(TypeOf<T>(), &typeid(T));
    return plan;
}

// A function parameter that accepts any message record. Don't store it: it refers to the caller's record.
class IProtocolData {
public:
    template <class R>
    requires std::is_base_of_v<CProtocolData, R> IProtocolData(const R& source)
        : data(source), record(&source), plan(PlanOf<R>()) {}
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
    // If the record is flagged as missing, returns a default object or an empty optional. Ignores surplus bytes.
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
    static void Read(CBuffer& buffer, T& object) {  // `object` must have its default values
        Read(buffer, &object, PlanOf<T>());
    }

    static Bytes Serialize(const void* object, const WirePlan& plan);
    static bool Deserialize(ByteView bytes, void* object, const WirePlan& plan);  // false if the record is missing
    static void Write(CBuffer& buffer, const void* object, const WirePlan& plan);
    static bool Read(CBuffer& buffer, void* object, const WirePlan& plan);
};

inline namespace CExtensionMethod {
EDataType GetDataType(const Type& type);
bool IsNullable(const Type& type);  // an optional value, but not an optional record
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon

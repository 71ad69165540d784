// A buffer that is written at its end and read from its start. Numbers are little-endian.
#pragma once
#include <bit>
#include <cstring>
#include <string>
#include <type_traits>

#include "core/bytes.h"
#include "core/type_fwd.h"
#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

// A decimal number of 96 bits: the flags hold its scale (0 to 28, bits 16 to 23) and its sign (bit 31).
struct Decimal {
    int32_t Low = 0, Middle = 0, High = 0, Flags = 0;
    FIELDS(Low, Middle, High, Flags)
    bool operator==(const Decimal&) const = default;
};

class CBuffer {
public:
    static constexpr int32_t FIXED_SIZE = 128;
    static_assert(std::endian::native == std::endian::little, "numbers are copied without conversion");

    CBuffer() : m_Buf(FIXED_SIZE) {}

    template <class T>
    requires std::is_arithmetic_v<T>
    void Write(T value) { std::memcpy(Append(sizeof(T)), &value, sizeof(T)); }
    void Write(const Decimal& value);
    void Write(std::string_view text);  // writes the length first
    void Write(ByteView bytes);         // writes no length
    void Write(ByteView bytes, size_t size) { Write(bytes.first(size)); }

    // Reads 0 and consumes nothing if too few bytes are left.
    template <class T>
    requires std::is_arithmetic_v<T>
    void Read(T& value) {
        const uint8_t* from = Take(sizeof(T));
        if constexpr (std::is_same_v<T, bool>)
            value = from && *from;
        else if (from)
            std::memcpy(&value, from, sizeof(T));
        else
            value = 0;
    }
    void Read(Decimal& value);
    void Read(std::string& text);
    void Read(Bytes& bytes, size_t size);

    Bytes Data() const;  // a copy of the unread bytes
    size_t Size() const { return m_WriteCurIdx - m_ReadCurIdx; }
    size_t Capacity() const { return m_Buf.size() - m_WriteCurIdx; }
    bool IsEmpty() const { return Size() == 0; }
    void Clear() { m_ReadCurIdx = m_WriteCurIdx = 0; }
    void LTrim();  // removes the bytes already read
    void RTrim();  // releases unused memory
    void Trim() {
        LTrim();
        RTrim();
    }
    void Resize(size_t extraBytes);  // makes room for `extraBytes` bytes

    // For the serializer: Append returns the place for new bytes, Take the next bytes or null if too few are left.
    uint8_t* Append(size_t size) {
        if (Capacity() < size) Resize(size);
        uint8_t* at = m_Buf.data() + m_WriteCurIdx;
        m_WriteCurIdx += size;
        return at;
    }
    const uint8_t* Take(size_t size) {
        if (Size() < size) return nullptr;
        const uint8_t* at = m_Buf.data() + m_ReadCurIdx;
        m_ReadCurIdx += size;
        return at;
    }

private:
    Bytes m_Buf;
    size_t m_WriteCurIdx = 0, m_ReadCurIdx = 0;
};

inline namespace CExtensionMethod {
Bytes GetBytes(const Decimal& value);
Decimal ToDecimal(ByteView bytes);
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon

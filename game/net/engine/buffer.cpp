/*
 * Copies values into a growing byte array at one index and out of it at another. Writes get their
 * place from Append, which makes room through Resize. Reads go through Take, which moves on only
 * if enough bytes are left.
 */
#include "game/net/engine/buffer.h"

#include <algorithm>

#include "core/text.h"

namespace NORQ::Engine::NetworkCommon {

void CBuffer::Write(const Decimal& value) { std::memcpy(Append(sizeof value), &value, sizeof value); }
void CBuffer::Write(std::string_view text) {
    Write(int32_t(text.size()));
    Write(AsBytes(text));
}
void CBuffer::Write(ByteView bytes) {
    if (!bytes.empty()) std::memcpy(Append(bytes.size()), bytes.data(), bytes.size());
}

void CBuffer::Read(Decimal& value) {
    const uint8_t* from = Take(sizeof value);
    value = from ? ToDecimal({from, sizeof value}) : Decimal{};
}
// Too few bytes for the length read as 0 and give an empty text, whereas a length beyond the
// unread bytes throws.
void CBuffer::Read(std::string& text) {
    int32_t count;
    Read(count);
    text.clear();
    if (count <= 0) return;
    const uint8_t* from = Take(size_t(count));
    if (!from) throw DataError("Invalid text length : " + std::to_string(count));
    text.assign(reinterpret_cast<const char*>(from), size_t(count));
    // Malformed sequences become the replacement character.
    if (std::any_of(text.begin(), text.end(), [](char c) { return c & 0x80; })) text = FromUtf16(ToUtf16(text));
}
void CBuffer::Read(Bytes& bytes, size_t size) {
    const uint8_t* from = Take(size);
    bytes.assign(size, 0);
    if (from && size) std::memcpy(bytes.data(), from, size);
}

Bytes CBuffer::Data() const {
    return Bytes(m_Buf.begin() + ptrdiff_t(m_ReadCurIdx), m_Buf.begin() + ptrdiff_t(m_WriteCurIdx));
}
void CBuffer::LTrim() {
    if (!m_ReadCurIdx) return;
    std::memmove(m_Buf.data(), m_Buf.data() + m_ReadCurIdx, Size());
    // Size() must still see the old read index here, so that index is reset last.
    m_WriteCurIdx = Size();
    m_ReadCurIdx = 0;
}
void CBuffer::RTrim() {
    // Never below FIXED_SIZE: Resize grows by half the length, and from 0 its loop would not end.
    m_Buf.resize(std::max<size_t>(m_WriteCurIdx, FIXED_SIZE));
    m_Buf.shrink_to_fit();
}
void CBuffer::Resize(size_t extraBytes) {
    if (Capacity() >= extraBytes) return;
    LTrim();
    if (Capacity() >= extraBytes) return;
    size_t length = m_Buf.size();
    // With 128 bytes, write index 100 and 200 more needed, the length goes 192, 288, 432 until it
    // covers 300.
    do length += length / 2;
    while (length < extraBytes + m_WriteCurIdx);
    m_Buf.resize(length);
}

inline namespace CExtensionMethod {
Bytes GetBytes(const Decimal& value) {
    Bytes bytes(sizeof value);
    std::memcpy(bytes.data(), &value, sizeof value);
    return bytes;
}
Decimal ToDecimal(ByteView bytes) {
    Decimal value;
    if (bytes.size() != sizeof value) throw DataError("A decimal must be created from exactly 16 bytes");
    std::memcpy(&value, bytes.data(), sizeof value);
    const uint32_t flags = uint32_t(value.Flags);
    // Only sign and scale bits may be set: 0x80020000 passes (negative, scale 2), 0x001D0000 has
    // scale 29 and throws.
    if ((flags & ~0x80FF0000u) || (flags >> 16 & 0xFF) > 28) throw DataError("Invalid decimal flags");
    return value;
}
}  // namespace CExtensionMethod

}  // namespace NORQ::Engine::NetworkCommon

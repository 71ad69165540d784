/*
 * Turns raw bytes into UTF-8 text by their byte-order mark, and views text as bytes.
 */
#include "core/bytes.h"

#include <algorithm>

#include "core/text.h"

std::string ToText(ByteView content) {
    auto beginsWith = [&](std::initializer_list<uint8_t> mark) {
        return content.size() >= mark.size() && std::equal(mark.begin(), mark.end(), content.begin());
    };
    if (beginsWith({0xEF, 0xBB, 0xBF})) content = content.subspan(3);
    const bool isLittleEndian = beginsWith({0xFF, 0xFE}), isBigEndian = beginsWith({0xFE, 0xFF});
    if (!isLittleEndian && !isBigEndian) return {reinterpret_cast<const char*>(content.data()), content.size()};

    std::u16string codeUnits;
    // Starts after the two-byte mark and drops an odd last byte. The bytes FF FE 41 00 give 0x41 |
    // 0x00 << 8, the letter A.
    for (size_t i = 2; i + 1 < content.size(); i += 2)
        codeUnits += char16_t(isLittleEndian ? content[i] | content[i + 1] << 8 : content[i] << 8 | content[i + 1]);
    return FromUtf16(codeUnits);
}

ByteView AsBytes(std::string_view text) { return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}; }

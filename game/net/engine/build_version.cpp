/*
 * Parses a dotted version and turns it into text or a single integer. Of wraps Create, so that an
 * empty text gives no version and a bad one throws. Both integer forms put PreVersion in the top
 * byte, but only the 64-bit one holds BuildNum.
 */
#include "game/net/engine/build_version.h"

#include "core/bytes.h"
#include "core/text.h"

namespace NORQ::Engine::NetworkCommon {

std::optional<CBuildVersion> CBuildVersion::Of(std::string_view text) {
    if (text.empty()) return std::nullopt;
    CBuildVersion version;
    if (!version.Create(text)) throw DataError("Invalid BuildVersion : " + std::string(text));
    return version;
}

bool CBuildVersion::Create(std::string_view text) {
    const auto parts = Split(text, ".");
    if (parts.size() < 3) return false;
    const auto preVersion = Parse<int>(parts[0]), major = Parse<int>(parts[1]), minor = Parse<int>(parts[2]);
    if (!preVersion || !major || !minor) return false;
    // A value that changes in the cast does not fit its field: 256 becomes 0 and is refused.
    if (uint8_t(*preVersion) != *preVersion || uint8_t(*major) != *major || int16_t(*minor) != *minor) return false;
    PreVersion = uint8_t(*preVersion);
    MajorVersion = uint8_t(*major);
    MinorVersion = int16_t(*minor);
    BuildNum = 1;
    if (parts.size() == 3) return true;
    const auto build = Parse<int>(parts[3]);
    // If the fourth part is no number, the result is false although the other fields are already
    // set.
    if (build) BuildNum = *build;
    return build.has_value();
}

static std::string PadWithZeros(int value, size_t width) {  // a minus sign counts as a character
    std::string text = std::to_string(value);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}
std::string CBuildVersion::ToString() const {
    return std::to_string(PreVersion) + "." + PadWithZeros(MajorVersion, 2) + "." + PadWithZeros(MinorVersion, 2);
}
std::string CBuildVersion::ToDetailString() const { return ToString() + "." + PadWithZeros(BuildNum, 6); }

int32_t CBuildVersion::ToInt32() const {
    // 1.2.3 gives 0x01020003. The parts are added, so a negative MinorVersion borrows from
    // MajorVersion.
    return int32_t((uint32_t(PreVersion) << 24) + (uint32_t(MajorVersion) << 16) + uint32_t(int32_t(MinorVersion)));
}
int64_t CBuildVersion::ToInt64() const {
    return int64_t((uint64_t(PreVersion) << 56) + (uint64_t(MajorVersion) << 48) +
                   (uint64_t(int64_t(MinorVersion)) << 32) + uint64_t(int64_t(BuildNum)));
}

}  // namespace NORQ::Engine::NetworkCommon

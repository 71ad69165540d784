/*
 * Tests the form of settings, not whether they work: lengths, letters, the scheme of an address,
 * and whether a key pair can be made from each key group. Require turns a failed test into an
 * exception, so the order of the calls decides which setting is named if several are wrong.
 */
#include "game/app/build_settings.h"

#include <algorithm>

#include "game/foundation/xml_file.h"
#include "game/net/engine/net_settings.h"
#include "game/refdata/file_compressor.h"
#include "io/http.h"

static void Require(bool isWellFormed, const std::string& name) {
    if (!isWellFormed) throw DataError("The setting " + name + " is missing or ill-formed");
}

// Builds a KeyPair only to see whether that throws DataError, and discards it. Other exceptions
// pass through to the caller.
static bool IsValidKeyGroup(const KeyGroup& group) try {
    (void)KeyPair(group);
    return true;
} catch (const DataError&) {
    return false;
}

void CheckBuildSettings() {
    const auto net = Settings::Get<NetSettings>("net");
    const auto address = Address::Parse(net.checkAddress);
    Require(address && address->scheme == "https", "net.checkAddress");
    Require(net.checkKey.size() == 16, "net.checkKey");
    Require(IsValidKeyGroup(net.group256), "net.group256");
    Require(IsValidKeyGroup(net.group512), "net.group512");
    Require(IsValidKeyGroup(net.group1024), "net.group1024");

    Require(Settings::Get<RefdataSettings>("refdata").packagePassword.size() == 20, "refdata.packagePassword");
    const std::string key = Settings::Get<FoundationSettings>("foundation").scrambleKey;
    const bool isLowercase = std::ranges::all_of(key, [](char letter) { return letter >= 'a' && letter <= 'z'; });
    // The length has to be tested as well, because all_of is also true for an empty text.
    Require(key.size() == 9 && isLowercase, "foundation.scrambleKey");
}

#include "game/app/build_settings.h"

#include <algorithm>

#include "game/foundation/xml_file.h"
#include "game/net/engine/net_settings.h"
#include "game/refdata/file_compressor.h"
#include "io/http.h"

static void Need(bool isWellFormed, const std::string& name) {
    if (!isWellFormed) throw DataError("The setting " + name + " is missing or ill-formed");
}

static bool IsGroup(const KeyGroup& group) try {
    (void)KeyPair(group);
    return true;
} catch (const DataError&) {
    return false;
}

void CheckBuildSettings() {
    const auto net = Settings::Get<NetSettings>("net");
    const auto address = Address::Parse(net.checkAddress);
    Need(address && address->scheme == "https", "net.checkAddress");
    Need(net.checkKey.size() == 16, "net.checkKey");
    Need(IsGroup(net.group256), "net.group256");
    Need(IsGroup(net.group512), "net.group512");
    Need(IsGroup(net.group1024), "net.group1024");

    Need(Settings::Get<RefdataSettings>("refdata").packagePassword.size() == 20, "refdata.packagePassword");
    const std::string scramble = Settings::Get<FoundationSettings>("foundation").scrambleKey;
    const bool isWord = std::ranges::all_of(scramble, [](char letter) { return letter >= 'a' && letter <= 'z'; });
    Need(scramble.size() == 9 && isWord, "foundation.scrambleKey");
}

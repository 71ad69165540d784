/*
 * Gathers a lasting id, the application's version from its settings and the network state into one
 * DeviceFacts. The id is made from random bytes and kept in a file; the network state is shared by
 * all callers through static variables.
 */
#include "device/device_facts.h"

#include <ifaddrs.h>
#include <net/if.h>

#include "core/log.h"
#include "core/text.h"
#include "device/application.h"
#include "io/cipher.h"
#include "io/files.h"
#include "io/settings.h"

namespace {
struct AppSettings {
    std::string version;
    FIELDS(version)
};

// Returns the id saved in the data folder, or saves a new one.
std::string DeviceId() {
    const Path file = DataFolders::Get().saved / "device";
    const auto content = Files::Read(file);
    const std::string savedID = content ? ToText(*content) : "";
    // Eight bytes give 16 hex digits. A missing, shortened or edited file fails this check and is
    // replaced.
    if (savedID.size() == 16 && savedID.find_first_not_of("0123456789abcdef") == savedID.npos) return savedID;
    std::array<std::uint8_t, 8> random;
    FillRandom(random);
    const std::string id = ToHex(random);
    // After a failure the new id is still returned, but the next call can't find it and makes
    // another.
    if (!Files::Replace(file, AsBytes(id))) Log(ELog::Warning, "The device's id could not be saved");
    return id;
}
}  // namespace

static int ReadReachability() {
    ifaddrs* addresses = nullptr;
    if (getifaddrs(&addresses)) return 0;
    bool isOnline = false;
    for (ifaddrs* address = addresses; address; address = address->ifa_next) {
        bool hasAddress =
            address->ifa_addr && (address->ifa_addr->sa_family == AF_INET || address->ifa_addr->sa_family == AF_INET6);
        // One interface that is up, isn't loopback and has an IPv4 or IPv6 address is enough. No
        // connection is tried.
        isOnline |= hasAddress && (address->ifa_flags & IFF_UP) && !(address->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(addresses);
    return isOnline ? 2 : 0;
}

// Reading the network interfaces is slow, so the result is cached for half a second.
int DeviceFacts::Reachability() {
    static double s_nextReadTime = 0;
    static int s_lastReachability = 0;
    if (const double now = Application::SecondsSinceBoot(); now >= s_nextReadTime) {
        s_nextReadTime = now + 0.5;
        s_lastReachability = ReadReachability();
    }
    return s_lastReachability;
}

DeviceFacts DeviceFacts::Get() {
    DeviceFacts facts;
    facts.id = DeviceId();
    facts.applicationVersion = Settings::Find<AppSettings>("app").version;
    facts.reachability = Reachability();
    return facts;
}

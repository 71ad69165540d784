#include "device/device_facts.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>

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

// Made once for each data folder.
std::string Id() {
    const Path file = Places::Get().saved / "device";
    const auto known = Files::Read(file);
    const std::string kept = known ? ToText(*known) : "";
    if (kept.size() == 16 && kept.find_first_not_of("0123456789abcdef") == kept.npos) return kept;
    std::array<std::uint8_t, 8> random;
    FillRandom(random);
    const std::string id = ToHex(random);
    if (!Files::Replace(file, AsBytes(id))) Log(ELog::Warning, "The device's id could not be kept");
    return id;
}
}  // namespace

static int AskForReachability() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all)) return 0;
    bool isUp = false;
    for (ifaddrs* one = all; one; one = one->ifa_next) {
        bool hasAddress =
            one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        isUp |= hasAddress && (one->ifa_flags & IFF_UP) && !(one->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(all);
    return isUp ? 2 : 0;
}

// The system takes its time to answer, so that it is asked twice a second.
int DeviceFacts::Reachability() {
    static double s_next = 0;
    static int s_last = 0;
    if (const double now = Application::SecondsSinceBoot(); now >= s_next) {
        s_next = now + 0.5;
        s_last = AskForReachability();
    }
    return s_last;
}

DeviceFacts DeviceFacts::Get() {
    DeviceFacts facts;
    facts.id = Id();
    facts.applicationVersion = Settings::Find<AppSettings>("app").version;
    utsname system{};
    if (!uname(&system))
        facts.platformVersion = Format("{0} {1}", std::string(system.sysname), std::string(system.release));
    facts.reachability = Reachability();
    return facts;
}

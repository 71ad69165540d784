// Facts about the device, for servers and reports.
#pragma once
#include <string>

struct DeviceFacts {
    std::string id, kind = "Desktop", applicationVersion, platformVersion;
    int reachability = 0;  // 0 offline, 2 online; never 1, a mobile network
    static DeviceFacts Get();
    static int Reachability();  // fast enough for every frame
};

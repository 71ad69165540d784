// Facts about the device, for servers and reports.
#pragma once
#include <string>

struct DeviceFacts {
    std::string id, kind = "Desktop", applicationVersion, platformVersion;
    int reachability = 0;  // 0 offline, 1 mobile network, 2 other network
    static DeviceFacts Get();
    static int Reachability();  // fast enough for every frame
};

// Facts about the device, for servers and reports.
#pragma once
#include <string>

struct DeviceFacts {
    std::string id, kind = "Desktop", applicationVersion;
    int reachability = 0;  // 0: offline, 2: online; 1, a mobile network, is never reported
    static DeviceFacts Get();
    static int Reachability();  // cached, so it can be called every frame
};

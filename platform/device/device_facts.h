// What servers and reports ask about the device.
#pragma once
#include <string>

struct DeviceFacts {
    std::string id, kind = "Desktop", applicationVersion, platformVersion;
    int reachability = 0;  // 0 none, 1 carrier, 2 local network
    static DeviceFacts Get();
    static int Reachability();  // alone, for those who ask in every frame
};

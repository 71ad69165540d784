// One bundle that is to be downloaded, for all who want it.
#pragma once
#include <cstdint>
#include <string>

#include "assets/hash.h"
#include "game/content/asset_types.h"

struct DownloadData {
    std::string bundleName, bundlePath;
    int32_t version = 0;
    Hash128 hash;
    SaveFlag saveFlag = SaveFlag::None;
    Event<const std::string&, float> callbackProgress;
    int32_t referenceCount = 1;
    bool load_immediately = false;  // somebody waits for it: before all that only comes in advance
    bool parse_script = false;
    int32_t failures = 0;
    double failedFirst = 0, pausedUntil = 0;  // real time

    void UpdateData(SaveFlag save_flag, const delegateAssetProgress& progress);  // one more wants it
    void ClearData(const delegateAssetProgress& progress);                       // one less
    void Fail();                                                                 // the next try waits longer each time
    bool IsInVain() const;                                                       // for quite a while now
};

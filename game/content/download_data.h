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
    int32_t failures = 0, outdated = 0;                      // of these, how often the server had none, or another one
    double failedFirst = 0, pausedUntil = 0, movedLast = 0;  // real time

    void UpdateData(SaveFlag save_flag, const delegateAssetProgress& progress);  // one more wants it
    void ClearData(const delegateAssetProgress& progress);                       // one less
    // The next try waits longer each time. True: the list of bundles may be an old one.
    bool Fail(bool isOutdated);
    void Relist();          // the list says something new of it
    bool IsSilent() const;  // runs, and nothing comes
    bool IsInVain() const;  // for quite a while now
};

// A waiting or running download of a bundle. Requests for the same bundle share it.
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
    bool load_immediately = false;  // precedes background downloads
    bool parse_script = false;
    bool hasFailed = false;
    int32_t outdatedFailures = 0;                  // failures that suggest an outdated list of bundles
    double firstFailureTime = 0, pausedUntil = 0;  // times in real seconds

    void UpdateData(SaveFlag save_flag, const delegateAssetProgress& progress);  // adds a request
    void ClearData(const delegateAssetProgress& progress);                       // removes a request
    // Delays the next try. Returns true if the list of bundles is probably outdated.
    bool AddFailure(bool mayListBeOutdated);
    void ResetFailures();    // call it when the bundle's entry in the list has changed
    bool IsFailing() const;  // has been failing for 20 seconds
};

// Total progress of several bundle downloads.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/event.h"

class AssetDownloadChecker : public Tracked {
public:
    ~AssetDownloadChecker() override { Clear(); }
    // The callback receives 0 to 1, and 1 only once. Bundles that are on the device or aren't being downloaded don't
    // count.
    void CheckPreloadState(const std::vector<std::string>& listToLoad, Callback<float> progress = {});
    void Clear();

private:
    void OnAssetProgress(const std::string& bundle_name, float rate);

    std::map<std::string, float> m_dicBundleNamesToLoad;  // latest progress by bundle name
    Callback<float> m_callbackProgress;
};

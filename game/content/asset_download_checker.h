// One number for a loading screen: how far the downloads of several bundles are.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/event.h"

class AssetDownloadChecker : public Tracked {
public:
    ~AssetDownloadChecker() override { Clear(); }
    // The callback hears 0 to 1, and 1 once. Bundles that are here already, or that nobody fetches, don't count.
    void CheckPreloadState(const std::vector<std::string>& listToLoad, Callback<float> progress = {});
    void Clear();

private:
    void OnAssetProgress(const std::string& bundle_name, float rate);

    std::map<std::string, float> m_dicBundleNamesToLoad;  // the last progress of each
    Callback<float> m_callbackProgress;
};

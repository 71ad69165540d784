/*
 * Combines the progress of several bundle downloads into one callback. CheckPreloadState attaches
 * OnAssetProgress to each bundle that AssetManager accepts. Each report then updates that bundle's
 * rate and passes on the new average, until it reaches 1 and Clear detaches everything.
 */
#include "game/content/asset_download_checker.h"

#include "game/content/asset_manager.h"

void AssetDownloadChecker::CheckPreloadState(const std::vector<std::string>& listToLoad, Callback<float> progress) {
    m_callbackProgress = std::move(progress);
    const delegateAssetProgress onProgress(this, &AssetDownloadChecker::OnAssetProgress);
    constexpr bool onlyIfMissing = true;
    for (const std::string& name : listToLoad) {
        const std::string bundle = AssetManager::GetBundleFileName(name);
        // Several assets can share a bundle; it is attached once and so counts once in the
        // average.
        if (!m_dicBundleNamesToLoad.contains(bundle) &&
            AssetManager::Instance().AttachProgressState(onlyIfMissing, bundle, SaveFlag::Caching, onProgress,
                                                         AssetManager::IN_TURN))
            m_dicBundleNamesToLoad[bundle] = 0;
    }
    if (listToLoad.empty() || m_dicBundleNamesToLoad.empty()) m_callbackProgress(1);
}

void AssetDownloadChecker::OnAssetProgress(const std::string& bundle_name, float rate) {
    float progressSum = 0;
    if (const auto found = m_dicBundleNamesToLoad.find(bundle_name); found != m_dicBundleNamesToLoad.end())
        found->second = rate;
    for (const auto& [name, progress] : m_dicBundleNamesToLoad) progressSum += progress;
    // Bundles count equally whatever their size: rates of 1, 0.5 and 0 give 0.5.
    const float average = m_dicBundleNamesToLoad.empty() ? 1 : progressSum / float(m_dicBundleNamesToLoad.size());
    // Copied because Clear empties the member. Clearing comes before the call, so the callback can
    // start a new check without losing it.
    const Callback<float> callback = m_callbackProgress;
    if (average >= 1) Clear();
    callback(average);
}

void AssetDownloadChecker::Clear() {
    m_callbackProgress = {};
    const delegateAssetProgress onProgress(this, &AssetDownloadChecker::OnAssetProgress);
    const Ref<AssetManager> assets = AssetManager::Instance_noneCreate();
    for (const auto& [name, rate] : std::exchange(m_dicBundleNamesToLoad, {}))
        if (assets) assets->DetachProgressState(name, onProgress);
}

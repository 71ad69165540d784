#include "game/content/download_data.h"

#include "game/foundation/time_helper.h"

void DownloadData::UpdateData(SaveFlag save_flag, const delegateAssetProgress& progress) {
    saveFlag = saveFlag | save_flag;
    ++referenceCount;
    if (progress) callbackProgress.Add(progress);
}

void DownloadData::ClearData(const delegateAssetProgress& progress) {
    --referenceCount;
    callbackProgress.Remove(progress);
}

void DownloadData::Fail() {
    static constexpr int32_t LONGEST_PAUSE = 30;
    const double now = TimeHelper::realtimeSinceStartup();
    if (failures == 0) failedFirst = now;
    pausedUntil = now + std::min(LONGEST_PAUSE, 1 << std::min(failures, 10));
    ++failures;
}

bool DownloadData::IsInVain() const {
    static constexpr double PATIENCE = 20;
    return failures > 0 && TimeHelper::realtimeSinceStartup() - failedFirst >= PATIENCE;
}

#include "game/content/download_data.h"

#include <algorithm>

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

bool DownloadData::AddFailure(bool mayListBeOutdated) {
    static constexpr int32_t MAX_PAUSE_SECONDS = 30, TRIES_BEFORE_REPORT = 2;
    static constexpr double OUTDATED_PAUSE_SECONDS = 60;
    const double now = TimeHelper::realtimeSinceStartup();
    if (failures == 0) firstFailureTime = now;
    pausedUntil = now + std::min(MAX_PAUSE_SECONDS, 1 << std::min(failures, 10));
    ++failures;
    if (!mayListBeOutdated || ++outdatedFailures % TRIES_BEFORE_REPORT) return false;
    pausedUntil = now + OUTDATED_PAUSE_SECONDS * outdatedFailures;  // no maximum: each try may download the full bundle
    return true;
}

void DownloadData::ResetFailures() {
    failures = outdatedFailures = 0;
    pausedUntil = 0;
}

bool DownloadData::IsFailing() const {
    static constexpr double MIN_FAILING_SECONDS = 20;
    return failures > 0 && TimeHelper::realtimeSinceStartup() - firstFailureTime >= MIN_FAILING_SECONDS;
}

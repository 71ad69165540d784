/*
 * Tracks how many requests share a download and when it may be tried again after failures.
 */
#include "game/content/download_data.h"

#include "game/foundation/time_helper.h"

void DownloadData::UpdateData(SaveFlag save_flag, const delegateAssetProgress& progress) {
    saveFlag = saveFlag | save_flag;
    ++referenceCount;
    if (progress) callbackProgress.Add(progress);
}

void DownloadData::ClearData(const delegateAssetProgress& progress) {
    // Nothing else happens when the count reaches zero; that is left to the caller.
    --referenceCount;
    callbackProgress.Remove(progress);
}

bool DownloadData::AddFailure(bool mayListBeOutdated) {
    static constexpr int32_t TRIES_BEFORE_REPORT = 2;
    static constexpr double PAUSE_SECONDS = 1, OUTDATED_PAUSE_SECONDS = 60;
    const double now = TimeHelper::realtimeSinceStartup();
    // Later failures keep this time, from which IsFailing measures.
    if (!hasFailed) firstFailureTime = now;
    hasFailed = true;
    pausedUntil = now + PAUSE_SECONDS;
    // Every second suspicious failure is reported: the second pauses for 2 * 60 = 120 seconds, the
    // fourth for 240. Other failures don't count here.
    if (!mayListBeOutdated || ++outdatedFailures % TRIES_BEFORE_REPORT) return false;
    pausedUntil = now + OUTDATED_PAUSE_SECONDS * outdatedFailures;  // no maximum: each try may download the full bundle
    return true;
}

void DownloadData::ResetFailures() {
    hasFailed = false;
    outdatedFailures = 0;
    pausedUntil = 0;
}

bool DownloadData::IsFailing() const {
    static constexpr double MIN_FAILING_SECONDS = 20;
    return hasFailed && TimeHelper::realtimeSinceStartup() - firstFailureTime >= MIN_FAILING_SECONDS;
}

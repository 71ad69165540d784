// Reports exceptions to the analytics service, each stack trace only once per run.
#pragma once
#include <set>

#include "core/log.h"
#include "game/foundation/mono_singleton.h"

class ExceptionHandler : public MonoSingleton<ExceptionHandler> {
public:
    void HandleException(const std::string& condition, const std::string& stackTrace, ELog type);
    void SendAnalyticsMsg(const std::string& condition, const std::string& msg, bool isTimeCheck);
    void CrashReport_IOS() {}

protected:
    void OnAwake() override;

private:
    void SendException(const std::string& condition, std::string stackTrace);
    bool RememberReport(const std::string& key);

    int32_t m_ExceptionCount = 0;                              // never read
    std::set<std::string, std::less<>> m_dicSendExceptionMsg;  // reported stack traces and messages
};

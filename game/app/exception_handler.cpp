/*
 * Passes exceptions from the log on to the analytics service as events. OnAwake subscribes to the
 * log, HandleException drops entries of other kinds, and SendException cleans the stack trace and
 * sends it with a header. SendAnalyticsMsg is a second way in for other messages. Both ways share
 * one set of reported texts, which grows for as long as the handler lives.
 */
#include "game/app/exception_handler.h"

#include "core/text.h"
#include "device/device_facts.h"
#include "game/app/google_analytics.h"
#include "game/content/client_version.h"
#include "game/managers/state/account_manager.h"

COMPONENT(ExceptionHandler, Component)

void ExceptionHandler::OnAwake() {
    Host()->SurviveSceneChange();
    OnLog.Add(this, [this](const LogEntry& entry) { HandleException(entry.text, entry.stack, entry.kind); });
}

void ExceptionHandler::HandleException(const std::string& condition, const std::string& stackTrace, ELog type) {
    if (type != ELog::Exception) return;
    ++m_ExceptionCount;
    SendException(condition, stackTrace);
}

// Returns false if a report with this stack trace or text was already sent.
bool ExceptionHandler::RememberReport(const std::string& key) { return m_dicSendExceptionMsg.insert(key).second; }

static std::string ReportHeader(const std::string& condition) {
    return Format("{0}__{1}__{2}", condition, DeviceFacts::Get().applicationVersion, AccountManager::Instance().PID());
}
static void Send(const std::string& text) {
    GoogleAnalytics::SendEvent({"Exception", ClientVersion::BuildVersionDetailString(), text});
}

void ExceptionHandler::SendException(const std::string& condition, std::string stackTrace) {
    // Must come before RememberReport, so that the set holds the text as it is sent. The condition
    // isn't part of the key: a second exception with the same stack trace is dropped even if its
    // message differs.
    for (char& letter : stackTrace)
        if (letter == '(' || letter == ')') letter = ' ';
    if (!RememberReport(stackTrace)) return;
    const auto mentions = [&](std::string_view words) { return condition.find(words) != std::string::npos; };
    // Errors of the player's device. Their reports contain no time.
    const bool isDeviceError = mentions("Disk full") || mentions("UnauthorizedAccessException");
    // The result is "condition__version__PID : stack" for device errors and
    // "condition__version__PID__time__ : stack" for others.
    Send(ReportHeader(condition) + (isDeviceError ? " : " : "__" + DateTime::UtcNow().ToText() + "__ : ") + stackTrace);
}

void ExceptionHandler::SendAnalyticsMsg(const std::string& condition, const std::string& msg, bool isTimeCheck) {
    if (!RememberReport(msg)) return;
    // Without the time its separators remain, so the header is followed by four underscores.
    Send(ReportHeader(condition) + "__" + (isTimeCheck ? DateTime::UtcNow().ToText() : "") + "__ : " + msg);
}

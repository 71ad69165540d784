// The log, and the function that logs exceptions instead of passing them on.
#pragma once
#include <string>

#include "core/event.h"

enum class ELog { Debug, Warning, Error, Exception };
struct LogEntry {
    ELog kind = ELog::Debug;
    std::string text, stack;  // `stack`: where an exception was thrown, as "module+offset" lines
};

// Can be called on any thread. The handlers of OnLog run on the main thread; entries that they log themselves aren't
// passed to them. Without a handler, entries go to the standard error stream.
void Log(ELog kind, std::string text);
extern Event<const LogEntry&> OnLog;

void LogCaughtException() noexcept;  // for catch blocks: logs the exception with the stack of its throw
template <class F>
inline void LogExceptions(F&& call) {
    try {
        call();
    } catch (...) {
        LogCaughtException();
    }
}

// The log, and the function that logs exceptions instead of passing them on.
#pragma once
#include <string>

#include "core/event.h"

enum class ELog { Debug, Warning, Error, Exception };
struct LogEntry {
    ELog kind = ELog::Debug;
    std::string text, stack;  // `stack`: where an exception was thrown, as "module+offset" lines
};

// May be called on any thread: OnLog receives entries of other threads on the main thread, before its next frame.
// Entries that a handler of OnLog logs aren't passed on. Without a handler, entries go to the standard error stream.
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

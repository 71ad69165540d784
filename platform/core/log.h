// The log, and the function that logs exceptions instead of passing them on.
#pragma once
#include <string>

#include "core/event.h"

enum class ELog { Debug, Warning, Error, Exception };
struct LogEntry {
    ELog kind = ELog::Debug;
    std::string text, stack;  // `stack`: where an exception was thrown, as "module+offset" lines
};

// Call it on any thread: entries of other threads reach OnLog on the main thread, before its next frame. Entries that a
// handler of OnLog makes itself are not passed on. Without a handler, entries go to the standard error stream.
void Log(ELog kind, std::string text);
extern Event<const LogEntry&> OnLog;

void LogCaught() noexcept;  // for catch blocks: logs the exception with the stack of its throw
template <class F>
inline void LogExceptions(F&& call) {
    try {
        call();
    } catch (...) {
        LogCaught();
    }
}

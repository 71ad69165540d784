// Reports of what went wrong, and the guard around every call into other code.
#pragma once
#include <string>

#include "core/event.h"

enum class ELog { Debug, Warning, Error, Exception };
struct LogEntry {
    ELog kind = ELog::Debug;
    std::string text, stack;  // the stack of an exception: "module+offset" lines, the same for the same place
};

// From any thread; what others report is raised on the main thread before its next frame. An entry made inside a
// handler raises nothing. While nobody listens, entries go to the standard error stream.
void Log(ELog kind, std::string text);
extern Event<const LogEntry&> OnLog;

void LogCaught() noexcept;  // inside a catch: reports the exception once, with the stack of its throw
template <class F>
inline void LogExceptions(F&& call) {
    try {
        call();
    } catch (...) {
        LogCaught();
    }
}

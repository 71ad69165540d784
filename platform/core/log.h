// Reports of what went wrong, and the guard around every call into other code.
#pragma once
#include <string>

#include "core/event.h"

enum class ELog { Debug, Warning, Error, Exception };
struct LogEntry {
    ELog kind = ELog::Debug;
    std::string text, stack;  // the stack of an exception: "module+offset" lines, the same for the same place
};

void Log(ELog kind, std::string text);  // any thread; others' entries are raised on the main thread in its next frame
extern Event<const LogEntry&> OnLog;

void LogCaught() noexcept;  // inside a catch: reports the exception once, with the stack of its throw
template <class F>
inline void Guard(F&& call) {
    try {
        call();
    } catch (...) {
        LogCaught();
    }
}

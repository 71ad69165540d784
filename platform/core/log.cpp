/*
 * Brings log entries to the main thread and hands them to the handlers of OnLog, or to stderr if
 * there are none. Log() and LogCaughtException() build an entry, and Report() dispatches it at
 * once on the main thread or queues it from another one. The entry for an exception also carries
 * the stack recorded for its throw.
 */
#include "core/log.h"

#include <dlfcn.h>

#include <cstdio>
#include <cstring>
#include <exception>

#include "core/pending.h"
#include "core/throw.h"

Event<const LogEntry&> OnLog;

namespace {
void Print(const LogEntry& entry) {
    static constexpr const char* kinds[] = {"Debug", "Warning", "Error", "Exception"};
    std::fprintf(stderr, "%s: %s\n%s", kinds[int(entry.kind)], entry.text.c_str(), entry.stack.c_str());
}

void Dispatch(const LogEntry& entry) noexcept {
    // Needs no lock, because Report() lets Dispatch() run only on the main thread. An exception
    // thrown by a handler comes back here through LogCaughtException() and is printed, while other
    // nested entries are dropped.
    static bool isDispatching = false;
    if (isDispatching) {  // logged by a handler: calling the handlers again might never end
        if (entry.kind == ELog::Exception) Print(entry);
        return;
    }
    isDispatching = true;
    if (OnLog)
        OnLog(entry);
    else
        Print(entry);
    isDispatching = false;
}

void Report(LogEntry entry) {
    if (IsMainThread())
        Dispatch(entry);
    else
        MainThreadQueue::Post([entry = std::move(entry)] { Dispatch(entry); });
}

std::string StackOf(const void* exception) {
    std::string out;
    for (const ThrownException& thrownException : t_thrownExceptions) {
        if (thrownException.exception != exception) continue;
        for (int i = 1; i < thrownException.count; ++i) {
            Dl_info module{};
            if (!dladdr(thrownException.frames[i], &module) || !module.dli_fname) continue;
            const char* name = std::strrchr(module.dli_fname, '/');
            char line[512];
            // A frame at 0x5234 in a module loaded at 0x5000 gives "+234".
            std::snprintf(line, sizeof line, "%s+%zx\n", name ? name + 1 : module.dli_fname,
                          size_t(thrownException.frames[i]) - size_t(module.dli_fbase));
            out += line;
        }
        break;
    }
    return out;
}

std::string TextOf(const std::exception_ptr& exception) {
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown exception";
    }
}
}  // namespace

void Log(ELog kind, std::string text) { Report({kind, std::move(text), {}}); }

void LogCaughtException() noexcept {
    try {
        const std::exception_ptr currentException = std::current_exception();
        void* exception;
        // Relies on an exception_ptr holding just the address of the exception object, by which
        // StackOf() finds the recorded throw.
        std::memcpy(&exception, &currentException, sizeof exception);
        std::string stack = StackOf(exception);
        Report({ELog::Exception, TextOf(currentException), std::move(stack)});
    } catch (...) {
        std::fputs("An exception could not be reported\n", stderr);
    }
}

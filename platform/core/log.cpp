#include "core/log.h"
#include <dlfcn.h>
#include <cstdio>
#include <cstring>
#include <exception>
#include "core/event.h"
#include "core/throw.h"

Event<const LogEntry&> OnLog;
void Log(ELog kind, std::string text) { OnLog(LogEntry{kind, std::move(text), {}}); }

namespace {
std::string StackOf(void* exception) {
    std::string out;
    for (Thrown& t : t_thrown)
        if (t.exception == exception)
            for (int i = 1; i < t.count; ++i) {
                Dl_info info{};
                char line[512];
                if (!dladdr(t.frames[i], &info) || !info.dli_fname) continue;
                const char* name = std::strrchr(info.dli_fname, '/');
                std::snprintf(line, sizeof line, "%s+%zx\n", name ? name + 1 : info.dli_fname,
                              size_t(t.frames[i]) - size_t(info.dli_fbase));
                out += line;
            }
    return out;
}
}  // namespace
void LogCaught() noexcept {
    std::string text = "unknown exception";
    std::exception_ptr now = std::current_exception();
    void* exception;
    std::memcpy(&exception, &now, sizeof exception);
    try {
        std::rethrow_exception(now);
    } catch (const std::exception& e) {
        text = e.what();
    } catch (...) {
    }
    OnLog(LogEntry{ELog::Exception, text, StackOf(exception)});
}

// Alone in its file: once a header has thrown, this compiler has declared __cxa_throw with other arguments.
#include "core/throw.h"
#include <dlfcn.h>
#include <execinfo.h>
thread_local Thrown t_thrown[4];
thread_local unsigned t_next = 0;  // a few: destructors may throw and catch in between
extern "C" void __cxa_throw(void* exception, void* type, void (*destroy)(void*)) {
    using Real = void (*)(void*, void*, void (*)(void*));
    static const Real real = reinterpret_cast<Real>(dlsym(RTLD_NEXT, "__cxa_throw"));
    for (Thrown& old : t_thrown)
        if (old.exception == exception) old.exception = nullptr;  // the same memory, thrown before
    Thrown& t = t_thrown[t_next++ % 4];
    t.exception = exception;
    t.count = backtrace(t.frames, 48);
    real(exception, type, destroy);
    __builtin_unreachable();
}

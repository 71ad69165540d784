// Replaces the C++ runtime's function for `throw` by one that first records the stack.
#include "core/throw.h"

#include <dlfcn.h>
#include <execinfo.h>

thread_local ThrownException t_thrownExceptions[4];
static thread_local unsigned t_nextIndex = 0;

extern "C" void __cxa_throw(void* exception, void* type, void (*destroy)(void*)) {
    using ThrowFunction = void (*)(void*, void*, void (*)(void*));
    static const ThrowFunction originalThrow = reinterpret_cast<ThrowFunction>(dlsym(RTLD_NEXT, "__cxa_throw"));
    for (ThrownException& oldException : t_thrownExceptions)  // a new exception often reuses the memory of an old one
        if (oldException.exception == exception) oldException.exception = nullptr;
    ThrownException& newException = t_thrownExceptions[t_nextIndex++ % 4];
    newException.exception = exception;
    newException.count = backtrace(newException.frames, 48);
    originalThrow(exception, type, destroy);
    __builtin_unreachable();
}

/*
 * Replaces the global operators new and delete, so that a test can count the allocations made by
 * the throwing form while a function runs. The counter is per thread: work on other threads isn't
 * included.
 */
#include <cstdlib>
#include <functional>
#include <new>

#include "screen.h"

static thread_local int s_allocationCount = 0;

int CountAllocations(const std::function<void()>& call) {
    int oldCount = s_allocationCount;
    call();
    return s_allocationCount - oldCount;
}

void* operator new(std::size_t size) {
    ++s_allocationCount;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size ? size : 1); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

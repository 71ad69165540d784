#include <cstdlib>
#include <functional>
#include <new>

#include "screen.h"

static thread_local int s_count = 0;

int Allocations(const std::function<void()>& call) {
    int before = s_count;
    call();
    return s_count - before;
}

void* operator new(std::size_t size) {
    ++s_count;
    if (void* room = std::malloc(size ? size : 1)) return room;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size ? size : 1); }
void operator delete(void* room) noexcept { std::free(room); }
void operator delete(void* room, std::size_t) noexcept { std::free(room); }

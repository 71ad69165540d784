// Counts a program's allocations with `new`. Include it in only one of the program's sources.
#pragma once
#include <cstdlib>
#include <new>

namespace Bench {
inline long s_allocations = 0;
}

void* operator new(std::size_t size) {
    ++Bench::s_allocations;
    return std::malloc(size ? size : 1);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

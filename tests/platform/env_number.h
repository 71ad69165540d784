// Numbers that a developer gives to a test program, for example SEED=7.
#pragma once
#include <cstdlib>

inline int EnvNumber(const char* name, int defaultValue) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : defaultValue;
}

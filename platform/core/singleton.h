// Base class for managers with one instance in the program, created at first use and never destroyed.
#pragma once
#include <utility>

template <class T>
class Singleton {  // main thread
public:
    static T& Instance() {
        if (!s_instance) s_instance = new T;
        return *s_instance;
    }
    static T* Instance_noneCreate() { return s_instance; }
    static void Reset() { delete std::exchange(s_instance, nullptr); }  // simulates a restart in tests

private:
    static inline T* s_instance = nullptr;
};

// Like Singleton, but for several threads: while one thread creates the instance, the others wait. If the constructor
// throws, the next caller tries again.
template <class T>
class CSingleton {
public:
    static T& Instance() {
        static T* const instance = new T;
        return *instance;
    }
};

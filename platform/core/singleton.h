// Managers of which there is one in the whole program, made when first asked for and never destroyed.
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
    static void Reset() { delete std::exchange(s_instance, nullptr); }  // tests: as in a program that starts anew

private:
    static inline T* s_instance = nullptr;
};

// The same for what other threads may reach: while one makes the instance, the others wait. If its constructor throws,
// the next caller tries again.
template <class T>
class CSingleton {
public:
    static T& Instance() {
        static T* const instance = new T;
        return *instance;
    }
};

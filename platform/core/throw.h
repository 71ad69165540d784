// Records where this thread threw its latest exceptions.
#pragma once
struct Thrown {
    void* exception;
    int count;
    void* frames[48];
};
extern thread_local Thrown t_thrown[4];  // several: destructors may throw and catch others before the first is caught

// Records where this thread threw its latest exceptions.
#pragma once
struct ThrownException {
    void* exception;
    int count;
    void* frames[48];
};
extern thread_local ThrownException t_thrownExceptions[4];  // 4, since handling one exception may cause others

// Where the latest exceptions of this thread were thrown.
#pragma once
struct Thrown {
    void* exception;
    int count;
    void* frames[48];
};
extern thread_local Thrown t_thrown[4];  // a few: destructors may throw and catch in between

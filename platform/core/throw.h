#pragma once
struct Thrown {
    void* exception;
    int count;
    void* frames[48];
};
extern thread_local Thrown t_thrown[4];

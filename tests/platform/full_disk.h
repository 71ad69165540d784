#pragma once
#include <sys/resource.h>

#include <csignal>

// Simulates a full disk while it exists: no file can grow beyond `bytes`.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_oldLimit);
        const rlimit newLimit{bytes, m_oldLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &newLimit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_oldLimit); }

private:
    rlimit m_oldLimit{};
};

#pragma once

#include <csignal>
#include <sys/resource.h>

// As long as it lives, no file can grow beyond so many bytes, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 0) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit full = {bytes, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        signal(SIGXFSZ, handler);
    }
    FullDisk(const FullDisk&) = delete;

private:
    rlimit before;
    void (*const handler)(int) = signal(SIGXFSZ, SIG_IGN); // else it ends the program
};

#include "engine/profiling/MemoryFigures.h"

#include <algorithm>
#include <cstdio>
#include <unistd.h>

namespace Engine {

// In pages, as the system counts them. Asking the allocator instead takes thousands of times longer on a used heap.
struct Pages {
    long size = 0, resident = 0, shared = 0, code = 0, libraries = 0, data = 0;

    Pages() {
        std::FILE* file = std::fopen("/proc/self/statm", "r");
        if (!file) return;
        if (std::fscanf(file, "%ld %ld %ld %ld %ld %ld", &size, &resident, &shared, &code, &libraries, &data) != 6) data = 0;
        std::fclose(file);
    }
};

int64_t MemoryFigures::TotalReserved() { return Pages().data * sysconf(_SC_PAGESIZE); }
int64_t MemoryFigures::TotalAllocated() {
    const Pages pages;
    return (pages.resident - pages.shared) * sysconf(_SC_PAGESIZE);
}

int64_t MemoryFigures::CollectedUsed() { return collected ? collected() : 0; }
int64_t MemoryFigures::CollectedSize() {
    static int64_t largest = 0;
    return largest = std::max(largest, CollectedUsed());
}

} // namespace Engine

#pragma once

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace Builder {

// Calls the body for 0 to count - 1, on all cores. An error ends it and is raised here.
template <class F> void ParallelFor(size_t count, F body) {
    std::atomic<size_t> next = 0;
    std::exception_ptr error;
    std::mutex lock;
    const auto work = [&] {
        try {
            for (size_t i; (i = next++) < count;) body(i);
        } catch (...) {
            std::lock_guard guard(lock);
            error = std::current_exception();
            next = count;
        }
    };
    {
        std::vector<std::jthread> others;
        while (others.size() + 1 < std::min<size_t>(count, std::thread::hardware_concurrency())) others.emplace_back(work);
        work();
    }
    if (error) std::rethrow_exception(error);
}

} // namespace Builder

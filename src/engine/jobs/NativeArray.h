#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <new>
#include <type_traits>

namespace Engine {

struct Uninitialized {};

// Plain records for jobs, which get them as spans. The owner must complete the jobs before it frees the array.
template <class T> class NativeArray {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= alignof(std::max_align_t));

public:
    NativeArray() = default;
    explicit NativeArray(size_t count) : NativeArray(std::calloc(count, sizeof(T)), count) {} // zeroed
    NativeArray(size_t count, Uninitialized) : NativeArray(std::malloc(count * sizeof(T)), count) {}

    T* data() const { return memory.get(); }
    size_t size() const { return memory ? count : 0; }
    T* begin() const { return data(); }
    T* end() const { return data() + size(); }
    T& operator[](size_t index) const { return memory[index]; }

private:
    struct Free {
        void operator()(T* records) const { std::free(records); }
    };
    std::unique_ptr<T[], Free> memory;
    size_t count = 0;

    NativeArray(void* records, size_t count) : memory(static_cast<T*>(records)), count(count) {
        if (!records && count) throw std::bad_alloc();
    }
};

} // namespace Engine

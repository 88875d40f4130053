#pragma once

#include "engine/jobs/NativeArray.h"

#include <algorithm>
#include <utility>

namespace Engine {

// Plain records that grow in number. `Clear` keeps the storage, so a list that is filled every frame soon allocates nothing.
template <class T> class NativeList {
public:
    void Add(const T& record) {
        if (count == storage.size())
            Grow(T(record)); // which may lie in the old storage
        else
            storage[count++] = record;
    }
    // Adds records with undefined content and returns the first of them.
    T* Extend(size_t more) {
        if (count + more > storage.size()) Reserve(std::max(count * 2, count + more));
        return storage.data() + std::exchange(count, count + more);
    }
    void Clear() { count = 0; }

    T* data() const { return storage.data(); }
    size_t size() const { return count; }
    T* begin() const { return data(); }
    T* end() const { return data() + count; }
    T& operator[](size_t index) const { return storage[index]; }

private:
    NativeArray<T> storage;
    size_t count = 0;

    void Reserve(size_t size) {
        NativeArray<T> larger(size, Uninitialized());
        std::copy(begin(), end(), larger.begin());
        storage = std::move(larger);
    }
    void Grow(T record) {
        Reserve(std::max<size_t>(count * 2, 16));
        storage[count++] = record;
    }
};

} // namespace Engine

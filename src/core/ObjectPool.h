#pragma once

#include "engine/platform/Debug.h"

#include <functional>
#include <memory>
#include <vector>

namespace Client {

// A pool of reusable objects. The caller of `Get` owns the object until it releases it, so nobody else can still use it.
template <class T> class ObjectPool {
public:
    explicit ObjectPool(std::function<void(T&)> onRelease = {}) : onRelease(std::move(onRelease)) {}

    std::unique_ptr<T> Get() {
        if (unused.empty()) return std::make_unique<T>();
        auto object = std::move(unused.back());
        unused.pop_back();
        return object;
    }
    void Release(std::unique_ptr<T> object) {
        if (!object) return Engine::Debug::LogError("Internal error. Trying to destroy object that is already released to pool.");
        if (onRelease) onRelease(*object);
        unused.push_back(std::move(object));
    }

private:
    std::vector<std::unique_ptr<T>> unused;
    std::function<void(T&)> onRelease;
};

// Lists for short use, always empty when handed out.
template <class T> struct ListPool {
    using List = std::unique_ptr<std::vector<T>>;

    static List Get() { return pool.Get(); }
    static void Release(List list) { pool.Release(std::move(list)); }

private:
    static inline ObjectPool<std::vector<T>> pool{[](std::vector<T>& list) { list.clear(); }};
};

} // namespace Client

namespace SrpEngine {
using Client::ListPool;
using Client::ObjectPool;
} // namespace SrpEngine

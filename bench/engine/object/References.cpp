/*
 * Times 100,000 lookups through WeakRef::Get against std::weak_ptr::lock. Both owners live through
 * the whole measurement, so each lookup finds its object. Adding a value from it to a volatile sum
 * keeps the compiler from leaving the loops out.
 */
#include "Benchmark.h"
#include "engine/object/Type.h"

#include <memory>

using namespace Engine;

// Asking a weak reference for its object, against the standard library's.
BENCHMARK("object/weak", "ns") {
    struct Plain {
        int value = 1;
    };
    const auto owner = std::make_shared<Plain>();
    const std::weak_ptr<Plain> weakPlain = owner;
    const Ref<Object> object = New<Object>();
    const WeakRef<Object> weak = object;
    constexpr int count = 100000;
    volatile int sum = 0;
    benchmark.Compare(
        [&] {
            for (int i = 0; i < count; ++i)
                if (const Object* found = weak.Get()) sum = sum + found->hideFlags;
        },
        [&] {
            for (int i = 0; i < count; ++i)
                if (const auto found = weakPlain.lock()) sum = sum + found->value;
        },
        count);
}

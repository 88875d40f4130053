#pragma once

#include <cstddef>

namespace Tweening {

class Tween;

// The id or the target of a tween, by which it is found without a look at all others. Those of the same hash stand in one chain.
class TweenName {
public:
    explicit TweenName(Tween& tween) : tween(tween) {}
    TweenName(const TweenName&) = delete;
    TweenName& operator=(const TweenName&) = delete;
    ~TweenName() { Clear(); }

    void Set(size_t newHash);
    void Clear();

    // Calls the function with each tween of this hash. Different ids may have the same one.
    template <class F> static void ForEach(size_t hash, F function) {
        for (const TweenName* name = ChainOf(hash); name; name = name->next)
            if (name->hash == hash) function(name->tween);
    }

private:
    Tween& tween;
    size_t hash = 0;
    TweenName* next = nullptr;
    TweenName** link = nullptr; // that leads here; null outside of a chain

    static TweenName*& ChainOf(size_t hash);
    static void Spread();
    void Join();
};

} // namespace Tweening

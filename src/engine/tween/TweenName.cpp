/*
 * Keeps a hash table whose chains run through the `TweenName` objects themselves, so an entry
 * needs no memory of its own. `Set` leaves the old chain before it joins the new one, and the
 * table doubles once there are more names than chains.
 */
#include "engine/tween/TweenName.h"

#include "engine/object/ForGood.h"

#include <vector>

namespace Tweening {

namespace {

struct Chains {
    int bits = 8;
    std::vector<TweenName*> first = std::vector<TweenName*>(size_t{1} << bits);
    size_t names = 0;
};
Chains& All() {
    static auto& chains = Engine::ForGood<Chains>();
    return chains;
}

} // namespace

TweenName*& TweenName::ChainOf(size_t hash) {
    Chains& chains = All();
    // The highest bits choose the chain: with 8 bits the shift is 56, which gives 0 to 255.
    return chains.first[hash * 0x9E3779B97F4A7C15 >> (64 - chains.bits)]; // as the last bits of addresses are alike
}

void TweenName::Join() {
    // Points to whatever pointer leads here, so that `Clear` can unlink without walking the chain.
    link = &ChainOf(hash);
    next = *link;
    *link = this;
    if (next) next->link = &next;
}

// Spreads the names over twice as many chains.
void TweenName::Spread() {
    Chains& chains = All();
    std::vector<TweenName*> former(size_t{1} << ++chains.bits);
    former.swap(chains.first);
    for (TweenName* name : former)
        while (name) {
            // Read first, as `Join` overwrites `next`.
            TweenName* following = name->next;
            name->Join();
            name = following;
        }
}

void TweenName::Set(size_t newHash) {
    Clear();
    // The 257th name turns 256 chains into 512. It is not in a chain yet, so `Spread` does not
    // meet it.
    if (++All().names > All().first.size()) Spread();
    hash = newHash;
    Join();
}

void TweenName::Clear() {
    if (!link) return;
    *link = next;
    if (next) next->link = link;
    link = nullptr;
    --All().names;
}

} // namespace Tweening

#pragma once

#include <algorithm>
#include <vector>

namespace Client {

// Scenes that overlap borrow the same things. Each of them notes how it found a thing, and must put it back so. But as long as a later one
// has it, the thing stays there, and that one takes over the note.
template <class T> class Borrowers {
public:
    void Add(T& one) { all.push_back(&one); }

    // Returns the one that found the thing as it was before all of them, or null if nobody has it.
    template <class F> const T* First(F&& isSame) const {
        const auto first = std::ranges::find_if(all, [&](const T* one) { return isSame(*one); });
        return first == all.end() ? nullptr : *first;
    }

    // Returns the one that takes over, or null if the thing must be put back. `isSame` tells whether another one has borrowed the same
    // thing.
    template <class F> T* Remove(T& one, F&& isSame) {
        const auto later = all.erase(std::ranges::find(all, &one));
        const auto heir = std::find_if(later, all.end(), [&](const T* other) { return isSame(*other); });
        return heir == all.end() ? nullptr : *heir;
    }

private:
    std::vector<T*> all; // the latest last
};

} // namespace Client

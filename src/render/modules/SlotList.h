#pragma once

#include <optional>
#include <vector>

namespace SrpEngine::Modules {

// Things that keep their index, by which their owners know them. A walk over all of them does a part in each frame.
template <class T> class SlotList {
public:
    int Add(T item) {
        if (unused.empty()) {
            slots.emplace_back(std::move(item));
            return GetCount() - 1;
        }
        const int index = unused.back();
        unused.pop_back();
        At(index) = std::move(item);
        return index;
    }
    void Remove(int index) { // nothing if there is none
        if (!Has(index)) return;
        At(index).reset();
        unused.push_back(index);
    }
    bool Has(int index) const { return index >= 0 && index < GetCount() && slots[static_cast<size_t>(index)]; }
    T& operator[](int index) { return *At(index); }
    int GetCount() const { return static_cast<int>(slots.size()); } // with gaps

    // Calls `visit(index)`, which gives its cost and may add and remove things, until the budget is spent. It goes on where the last walk
    // ended. True: it has come to the end, and the next one begins anew.
    template <class F> bool Walk(int budget, F visit) {
        while (next < GetCount()) {
            const int index = next++;
            if (!At(index)) continue;
            budget -= visit(index);
            if (budget <= 0) break;
        }
        if (next < GetCount()) return false;
        next = 0;
        return true;
    }
    void BeginAnew() { next = 0; }
    template <class F> void ForAll(F visit) {
        for (int index = 0; index < GetCount(); ++index)
            if (At(index)) visit(index);
    }

private:
    std::vector<std::optional<T>> slots;
    std::vector<int> unused; // the last one is taken first
    int next = 0;

    std::optional<T>& At(int index) { return slots[static_cast<size_t>(index)]; }
};

} // namespace SrpEngine::Modules

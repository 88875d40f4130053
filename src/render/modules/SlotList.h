#pragma once

#include <utility>
#include <vector>

namespace SrpEngine::Modules {

// A list whose things keep their index, by which their owners know them. A walk over all of them does a part in each frame.
template <class T> class SlotList {
public:
    int Add(T item) {
        int index = GetCount();
        if (unused.empty()) {
            items.emplace_back();
            isUsed.push_back(false);
        } else {
            index = unused.back();
            unused.pop_back();
        }
        isUsed[static_cast<size_t>(index)] = true;
        (*this)[index] = std::move(item);
        return index;
    }
    void Remove(int index) { // does nothing if there is none
        if (!Has(index)) return;
        isUsed[static_cast<size_t>(index)] = false;
        (*this)[index] = {};
        unused.push_back(index);
    }
    bool Has(int index) const { return index >= 0 && index < GetCount() && isUsed[static_cast<size_t>(index)]; }
    T& operator[](int index) { return items[static_cast<size_t>(index)]; }
    int GetCount() const { return static_cast<int>(items.size()); } // with gaps

    // Calls `visit(index)` until the budget is spent, from where the last walk ended. `visit` returns its cost and may add and remove
    // things. Returns true at the end of the list; the next walk then starts at the beginning.
    template <class F> bool Walk(int budget, F visit) {
        while (next < GetCount()) {
            const int index = next++;
            if (!isUsed[static_cast<size_t>(index)]) continue;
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
            if (Has(index)) visit(index);
    }

private:
    std::vector<T> items;
    std::vector<char> isUsed;
    std::vector<int> unused; // the last one is taken first
    int next = 0;
};

} // namespace SrpEngine::Modules

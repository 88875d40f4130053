#pragma once

#include <stdexcept>
#include <utility>
#include <vector>

namespace Kestrom {

// Gives the greatest element first. Of equal ones the order is fixed, but not that of pushing: pushed as a, b, c, d they come as a, d, c,
// b. Instances are made in that order, so scenes depend on it.
template <class T> class PriorityQueue {
public:
    size_t GetCount() const { return heap.size(); }

    void Push(T element) {
        size_t place = heap.size();
        heap.push_back(std::move(element));
        for (; place > 0 && heap[place / 2] < heap[place]; place /= 2) std::swap(heap[place], heap[place / 2]);
    }

    T Pop() {
        if (heap.empty()) throw std::logic_error("The PriorityQueue is empty.");
        std::swap(heap.front(), heap.back());
        T top = std::move(heap.back());
        heap.pop_back();
        for (size_t place = 0; const size_t child = GreaterChild(place); place = child) {
            if (!(heap[place] < heap[child])) break;
            std::swap(heap[place], heap[child]);
        }
        return top;
    }

private:
    // The top has one child, at 1; each other place k has two, at 2 k and 2 k + 1. 0: none.
    size_t GreaterChild(size_t place) const {
        const size_t first = place == 0 ? 1 : 2 * place;
        if (first >= heap.size()) return 0;
        return place > 0 && first + 1 < heap.size() && heap[first] < heap[first + 1] ? first + 1 : first;
    }

    std::vector<T> heap;
};

} // namespace Kestrom

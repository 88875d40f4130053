#pragma once

#include <stdexcept>
#include <utility>
#include <vector>

namespace Kestrom {

// Returns the greatest element first. Equal ones come in a fixed order, but not in that of pushing: a, b, c, d come as a, d, c, b.
// Instances are made in that order, so scenes depend on it.
template <class T> class PriorityQueue {
public:
    size_t GetCount() const { return heap.size(); }

    void Push(T element) {
        size_t index = heap.size();
        heap.push_back(std::move(element));
        for (; index > 0 && heap[index / 2] < heap[index]; index /= 2) std::swap(heap[index], heap[index / 2]);
    }

    const T& Top() const {
        if (heap.empty()) throw std::logic_error("The PriorityQueue is empty.");
        return heap.front();
    }

    T Pop() {
        Top(); // raises if there is none
        std::swap(heap.front(), heap.back());
        T top = std::move(heap.back());
        heap.pop_back();
        for (size_t index = 0; const size_t child = GreaterChild(index); index = child) {
            if (!(heap[index] < heap[child])) break;
            std::swap(heap[index], heap[child]);
        }
        return top;
    }

    void Clear() { heap.clear(); }

private:
    // The top has one child, at 1. Any other k has two, at 2 k and 2 k + 1. The result is 0 if there is no child.
    size_t GreaterChild(size_t index) const {
        const size_t first = index == 0 ? 1 : 2 * index;
        if (first >= heap.size()) return 0;
        return index > 0 && first + 1 < heap.size() && heap[first] < heap[first + 1] ? first + 1 : first;
    }

    std::vector<T> heap;
};

} // namespace Kestrom

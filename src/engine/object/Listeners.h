#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

// Functions of type F in the order of adding, each with a handle that removes it. They may add and remove others and themselves while they
// are called.
template <class F> class Listeners {
    struct Listener {
        F function;
        Listeners* list; // null once removed
    };

public:
    // False once the listener is removed or the list is cleared or gone.
    class Handle {
    public:
        explicit operator bool() const {
            const auto named = listener.lock();
            return named && named->list;
        }
        // The function is never called again, not even by a `ForEach` that is under way. A false handle does nothing.
        void Remove() const {
            const auto named = listener.lock();
            if (named && named->list) named->list->Remove(*named);
        }

    private:
        friend class Listeners;
        std::weak_ptr<Listener> listener;
    };

    Listeners() = default;
    Listeners(const Listeners&) = delete;
    Listeners& operator=(const Listeners&) = delete;
    ~Listeners() { Clear(); }

    Handle Add(F function) {
        listeners.push_back(std::make_shared<Listener>(Listener{std::move(function), this}));
        Handle handle;
        handle.listener = listeners.back();
        return handle;
    }

    void Clear() {
        const auto removed = std::exchange(listeners, {}); // destroyed last, as a destructor may come here again
        for (const auto& listener : removed) listener->list = nullptr;
        for (Walk* walk = walks; walk; walk = walk->outer) walk->next = 0;
    }

    // Calls `visit` with each function. Those that are added meanwhile are included, except what the last function adds.
    template <class V> void ForEach(V&& visit) {
        Walk walk(*this);
        for (bool isLast = listeners.empty(); !isLast && walk.next < listeners.size();) {
            const auto listener = listeners[walk.next++];
            isLast = walk.next == listeners.size();
            visit(std::as_const(listener->function));
        }
    }

private:
    // One for each `ForEach` that is under way.
    struct Walk {
        Listeners& list;
        size_t next = 0;
        Walk* outer;

        explicit Walk(Listeners& list) : list(list), outer(std::exchange(list.walks, this)) {}
        ~Walk() { list.walks = outer; }
    };

    void Remove(const Listener& listener) {
        const auto found = std::ranges::find(listeners, &listener, &std::shared_ptr<Listener>::get);
        const auto removed = std::move(*found);
        const size_t index = found - listeners.begin();
        listeners.erase(found);
        removed->list = nullptr;
        for (Walk* walk = walks; walk; walk = walk->outer)
            if (index < walk->next) --walk->next;
    }

    std::vector<std::shared_ptr<Listener>> listeners;
    Walk* walks = nullptr;
};

} // namespace Engine

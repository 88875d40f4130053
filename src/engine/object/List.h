#pragma once

#include "engine/object/Actions.h"
#include "engine/object/Items.h"
#include "engine/object/Type.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace Sys {

// A list that native code and scripts hold as one object, from index 0. Objects are owned, as `List<Ref<Sprite>>`.
template <class T> class List final : public Object {
    template <class V> struct ArgumentOf { using Type = V; };
    template <class V> struct ArgumentOf<Ref<V>> { using Type = V*; };

public:
    using Self = List;
    using Super = Object;
    using Argument = typename ArgumentOf<T>::Type; // what predicates and comparisons take

    std::vector<T> items;

    List() = default;
    explicit List(std::vector<T> items) : items(std::move(items)) {}
    static const Type& StaticType() { return staticType; }
    const Type& GetType() const override { return staticType; }

    int GetCount() const { return static_cast<int>(items.size()); }
    const T& Get(int index) const { return Engine::ItemAt(items, index, "Count"); }
    void Set(int index, const T& item) { Engine::ItemAt(items, index, "Count") = item; }

    void Add(const T& item) { items.push_back(item); }
    void Insert(int index, const T& item) { items.insert(items.begin() + Check(index, GetCount() + 1), item); }
    bool Remove(const T& item) { // the first equal one
        const auto found = std::find(items.begin(), items.end(), item);
        if (found == items.end()) return false;
        items.erase(found);
        return true;
    }
    void RemoveAt(int index) { items.erase(items.begin() + Check(index, GetCount())); }
    void Clear() { items.clear(); }

    // Returns how many were removed. If the predicate fails, the list stays as it is.
    int RemoveAll(const Predicate<Argument>& test) {
        std::vector<T> kept;
        for (const T& item : std::vector<T>(items))
            if (!test(ToArgument(item))) kept.push_back(item);
        const int removed = GetCount() - static_cast<int>(kept.size());
        items = std::move(kept);
        return removed;
    }
    bool Contains(const T& item) const { return std::find(items.begin(), items.end(), item) != items.end(); }
    bool Exists(const Predicate<Argument>& test) const { return Find(test).has_value(); }
    std::optional<T> Find(const Predicate<Argument>& test) const { // the first
        for (const T& item : std::vector<T>(items))                // the predicate may change the list
            if (test(ToArgument(item))) return item;
        return {};
    }
    int LastIndexOf(const T& item) const { return LastIndexOf(item, GetCount() - 1); }
    int LastIndexOf(const T& item, int index) const { return LastIndexOf(item, index, index + 1); }
    int LastIndexOf(const T& item, int index, int count) const { // searches `count` items, from `index` backwards
        if (items.empty()) return -1;
        const int end = Check(index, GetCount()) - Check(count, index + 2);
        while (index > end && !(items[index] == item)) --index;
        return index > end ? index : -1;
    }

    // Without a comparison, sorts in the natural order, if there is one. Equal items keep their order.
    void Sort(const Comparison<Argument>& compare) { Sort(0, GetCount(), compare); }
    void Sort(int index, int count, const Comparison<Argument>& compare) {
        const int end = Check(index, GetCount() + 1) + Check(count, GetCount() - index + 1);
        if (compare)
            SortBy(index, end, [&](const T& a, const T& b) { return compare(ToArgument(a), ToArgument(b)) > 0; });
        else if constexpr (std::totally_ordered<T>)
            std::stable_sort(items.begin() + index, items.begin() + end);
        else if (count > 1)
            throw std::invalid_argument("these have no order of their own: Sort needs a comparison");
    }

private:
    static Type staticType;

    static Argument ToArgument(const T& item) {
        if constexpr (std::is_same_v<T, Argument>)
            return item;
        else
            return item.Get();
    }
    static int Check(int index, int end) {
        if (index < 0 || index >= end) throw std::out_of_range("index " + std::to_string(index) + " is outside of the list");
        return index;
    }
    // A merge sort on a copy: comparisons of scripts may contradict themselves, change the list, or fail half-way.
    template <class F> void SortBy(int first, int last, F isAfter) {
        std::vector<T> all = items;
        std::vector<T> sorted(all.begin() + first, all.begin() + last), from(sorted.size());
        for (size_t run = 1; run < sorted.size(); run *= 2) {
            std::swap(from, sorted);
            for (size_t start = 0; start < from.size(); start += 2 * run) {
                size_t left = start, right = std::min(start + run, from.size());
                const size_t middle = right, end = std::min(start + 2 * run, from.size());
                for (size_t index = start; index < end; ++index) {
                    const bool takesRight = left == middle || (right < end && isAfter(from[left], from[right]));
                    sorted[index] = from[takesRight ? right++ : left++];
                }
            }
        }
        std::ranges::move(sorted, all.begin() + first);
        items = std::move(all);
    }
};

} // namespace Sys

// Defines a type of list that scripts know, once, in a source file: ENGINE_LIST(std::string, "Sys::Collections::Generic::List<string>")
#define ENGINE_LIST(T, name)                                                                                                               \
    template <>                                                                                                                            \
    ::Engine::Type Sys::List<T>::staticType(                                                                                               \
        name, &Sys::Object::StaticType(), [] { return ::Engine::Ref<Sys::Object>(::Engine::New<Sys::List<T>>()); },                        \
        [](::Engine::Type&) {});

#pragma once

#include "engine/object/Type.h"
#include "engine/object/maths/Random.h"

#include <algorithm>
#include <map>

namespace Kestrom {

// Works for `std::vector` and anything else with `size` and `[]`.
namespace ListExtensions {

template <class List> void Shuffle(List&& list) {
    for (size_t i = 0; i < list.size(); ++i) std::swap(list[i], list[Random::Range(0, static_cast<int>(list.size()))]);
}

// Of equal elements the first one stays.
template <class T> void RemoveDuplicate(std::vector<T>& list) {
    auto end = list.begin();
    for (auto& element : list)
        if (std::find(list.begin(), end, element) == end) {
            if (&*end != &element) *end = std::move(element);
            ++end;
        }
    list.erase(end, list.end());
}

} // namespace ListExtensions

namespace ArrayExtensions {

using ListExtensions::Shuffle;

template <class T> std::vector<T> RemoveDuplicate(std::vector<T> array) {
    ListExtensions::RemoveDuplicate(array);
    return array;
}

// Returns each object as a `T`, or null if it is none.
template <class T, class From> std::vector<Ref<T>> Cast(const std::vector<Ref<From>>& array) {
    std::vector<Ref<T>> result;
    for (const Ref<From>& object : array) result.push_back(Engine::Cast<T>(object.Get()));
    return result;
}

} // namespace ArrayExtensions

namespace DictionaryExtensions {

template <class Dictionary, class Filter> void RemoveAll(Dictionary& dictionary, Filter filter) { // filter(key, value)
    std::erase_if(dictionary, [&](const auto& entry) { return filter(entry.first, entry.second); });
}

} // namespace DictionaryExtensions

// Lets a list be the key of an unordered map: its hash is the exclusive-or of those of the elements.
template <class T> struct ListComparer {
    size_t operator()(const std::vector<T>& list) const {
        size_t hash = 0;
        for (const T& element : list) hash ^= std::hash<T>()(element);
        return hash;
    }
};

// A map as an authored field, stored as `data`. The type that has it describes `BeforeStore` and `AfterRestore`, which call these two.
template <class K, class V> struct SerializableDictionary : std::map<K, V> {
    struct KeyValuePair {
        K Key;
        V Value;

        static void Describe(TypeBuilder<KeyValuePair>& type) {
            type.Field("Key", &KeyValuePair::Key).Field("Value", &KeyValuePair::Value);
        }
    };
    std::vector<KeyValuePair> data;

    static void Describe(TypeBuilder<SerializableDictionary>& type) { type.Field("data", &SerializableDictionary::data); }

    void BeforeStore() {
        data.clear();
        for (const auto& [key, value] : *this) data.push_back({key, value});
    }
    void AfterRestore() {
        this->clear();
        for (const auto& [key, value] : std::exchange(data, {}))
            if (!this->emplace(key, value).second) throw std::invalid_argument("a dictionary's key occurs twice");
    }
};

} // namespace Kestrom

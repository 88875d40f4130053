#pragma once

#include "engine/object/Object.h"

#include <unordered_map>

namespace Client {

// What was noted on objects that others own. Notes on those that are gone are thrown away now and then.
template <class T, class Note> class NotesOn {
public:
    Note* Find(const T& object) {
        const auto found = entries.find(&object);
        return found == entries.end() ? nullptr : &found->second.note;
    }
    // The known one, else a new one.
    Note& Get(T& object) {
        if (Note* known = Find(object)) return *known;
        if (entries.size() >= limit) {
            std::erase_if(entries, [](const auto& entry) { return !entry.second.object; });
            limit = 2 * entries.size() + 64;
        }
        return entries.try_emplace(&object, Entry{&object, {}}).first->second.note;
    }
    void Remove(const T& object) { entries.erase(&object); }

private:
    struct Entry {
        WeakRef<T> object; // keeps the address from being used again
        Note note;
    };
    std::unordered_map<const T*, Entry> entries;
    size_t limit = 64;
};

} // namespace Client

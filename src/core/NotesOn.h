#pragma once

#include "engine/scene/CopyPlan.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>
#include <vector>

namespace Client {

class Notes {
public:
    static void ForgetGone() { // for objects that were destroyed
        for (Notes* notes : All()) notes->Tidy();
    }

protected:
    Notes() { All().push_back(this); }
    ~Notes() = default;
    virtual void Tidy() = 0;

private:
    static std::vector<Notes*>& All() {
        static std::vector<Notes*> all;
        return all;
    }
};

// Notes about objects that others own. It exists as long as the process. If `Note` has a `Describe`, copies of the objects take them over,
// and its `AfterCopy`, if there is one, is called for each of these.
template <class T, class Note> class NotesOn final : public Notes {
public:
    NotesOn() {
        if constexpr (requires(TypeBuilder<Note> & type) { Note::Describe(type); })
            CopiedState::Add(T::StaticType(), [this](Sys::Object& copy, const Sys::Object& source, const Copies& copies) {
                static const CopyPlan plan(FieldsOf<Note>(), CopyPlan::Content::Notes);
                const Note* note = Find(static_cast<const T&>(source));
                if (!note) return;
                plan.Run(note, &Get(static_cast<T&>(copy)), copies);
                if constexpr (requires { note->AfterCopy(static_cast<T&>(copy), copies); }) note->AfterCopy(static_cast<T&>(copy), copies);
            });
    }

    Note* Find(const T& object) {
        const auto found = entries.find(&object);
        return found == entries.end() ? nullptr : &found->second.note;
    }
    // Returns the note, or a new one.
    Note& Get(T& object) {
        if (Note* known = Find(object)) return *known;
        if (entries.size() >= limit) {
            Tidy();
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

    void Tidy() override {
        std::erase_if(entries, [](const auto& entry) { return !entry.second.object; });
    }
};

} // namespace Client

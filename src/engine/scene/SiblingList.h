#pragma once

#include "engine/object/Type.h"

namespace Engine {

class SceneObject;

// The children of an object or the roots of a scene. Each knows its slot, so that removing one takes no longer in a long list than in a
// short one. Its slot stays empty until somebody reads what lies behind it.
class SiblingList {
public:
    size_t Count() const { return slots.size() - first - gaps; }
    std::span<const Ref<SceneObject>> All() const;
    SceneObject& At(size_t index) const;
    size_t IndexOf(const SceneObject& object) const;

    void Add(SceneObject& object); // as the last one
    void Remove(const SceneObject& object);
    bool Move(SceneObject& object, size_t index); // false if it stands there already

    void CloseUp() const; // also when content has filled the list

private:
    friend struct ValueDetails<SiblingList>;
    // Mutable, as closing the gaps changes nothing that callers can see.
    mutable std::vector<Ref<SceneObject>> slots;
    mutable size_t gaps = 0, firstGap = 0;
    size_t first = 0; // slot in use; so is the last one

    void BeginAt(size_t slot);
};

template <> struct ValueDetails<SiblingList> { static void Add(ValueType& value); };

} // namespace Engine

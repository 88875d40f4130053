#pragma once

#include "engine/animation/RigColumns.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Transform.h"

namespace Engine {

// The bones of one animated object. Copies of a rig are for the same object.
class Rig {
public:
    // Local poses of all bones, in ten lists with an element a column.
    class Pose {
    public:
        enum List { Rotation = 0, Position = 4, Scale = 7, Count = 10 }; // the first of its components

        void Resize(size_t columns) { values.resize(Count * columns); }
        size_t GetSize() const { return values.size() / Count; }
        float* At(size_t list) { return values.data() + list * GetSize(); }
        const float* At(size_t list) const { return values.data() + list * GetSize(); }

    private:
        std::vector<float> values;
    };

    // Finds the bones below the object ("" is the object itself) if the columns are new or the object was activated since the last call.
    // Returns whether it has searched. A bone's default is how it stood when any rig of the object first found it.
    bool Bind(Transform& object, const std::shared_ptr<const RigColumns>& columns);
    // A copy of a figure may be made in the middle of a movement. Its bones have the defaults of the first one.
    void TakeDefaults(const Rig& source, const Copies& copies);

    // Bones that the clip lacks take their default or the value of the given pose. For a time within the clip see `AnimationClip::Wrap`.
    void Sample(const AnimationClip& clip, double time, Pose& pose) const { Sample(clip, time, defaults, pose); }
    void Sample(const AnimationClip& clip, double time, const Pose& otherwise, Pose& pose) const;
    const Pose& Defaults() const { return defaults; }
    void Read(Pose& pose) const; // as the bones stand now; missing ones have their defaults
    // Moves each value towards that of the other pose by the weight, rotations the short way. With a mask only bones whose entry is 1.
    static void Mix(Pose& into, const Pose& other, float weight, std::span<const uint8_t> mask = {});
    // Skips bones that have been destroyed.
    void Write(const Pose& pose);
    // Between these only copies of this rig move bones. Then those that aren't in the columns stand as before again. If the next ones go on
    // from there, they begin with the whole pose of the last.
    void BeginOthers(bool goesOn);
    void EndOthers(Transform& object, const RigColumns& own);

private:
    using Values = std::array<float, Pose::Count>; // of one bone
    struct Known {
        WeakRef<Transform> bone;
        Values values;                       // its default
        std::optional<Values> before, after; // others moved it
    };
    const std::shared_ptr<std::vector<Known>> known = std::make_shared<std::vector<Known>>(); // all bones that were found so far
    std::shared_ptr<const RigColumns> columns;
    int activation = 0; // of the object, since which the bones count
    std::vector<WeakRef<Transform>> bones;
    std::vector<uint32_t> slots; // of the bones that are written together; -1 for others
    uint32_t removals = 0;       // the value of `Poses::removals` when the slots were found
    std::vector<size_t> placed;  // columns of layout rectangles, whose own setters take the values
    Pose defaults;

    void TakeDefault(size_t column, size_t knownBefore);
    static void Place(Transform& bone, const Values& values);
};

} // namespace Engine

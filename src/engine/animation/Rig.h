#pragma once

#include "engine/animation/RigColumns.h"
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

    // Looks for the bones below the object, which itself is "", unless they are these still: other columns, or the object was activated
    // since. Where a bone stands when any of the object's rigs finds it first is its default. True if it has looked.
    bool Bind(Transform& object, const std::shared_ptr<const RigColumns>& columns);

    // What the clip lacks takes its default, or that of the given pose. The time lies within the clip: see `AnimationClip::Wrap`.
    void Sample(const AnimationClip& clip, double time, Pose& pose) const { Sample(clip, time, defaults, pose); }
    void Sample(const AnimationClip& clip, double time, const Pose& otherwise, Pose& pose) const;
    const Pose& Defaults() const { return defaults; }
    void Read(Pose& pose) const; // as the bones stand now; missing ones have their defaults
    // Each value goes by the weight towards the other one, rotations the short way; with a mask only where that is 1.
    static void Mix(Pose& into, const Pose& other, float weight, std::span<const uint8_t> mask = {});
    // Onto the bones that there still are.
    void Write(const Pose& pose);

private:
    struct Known {
        WeakRef<Transform> bone;
        std::array<float, Pose::Count> values;
    };
    const std::shared_ptr<std::vector<Known>> known = std::make_shared<std::vector<Known>>(); // all bones that were found so far
    std::shared_ptr<const RigColumns> columns;
    int activation = 0; // of the object, since which the bones count
    std::vector<WeakRef<Transform>> bones;
    std::vector<uint32_t> slots; // of the bones that go all in one; -1 for others
    uint32_t removals = 0;       // of slots, up to which these are good
    std::vector<size_t> placed;  // columns of layout rectangles, whose own setters take the values
    Pose defaults;

    void TakeDefault(size_t column, size_t knownBefore);
    void Place(Transform& bone, const Pose& pose, size_t column) const;
};

} // namespace Engine

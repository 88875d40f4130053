#pragma once

#include "engine/skeleton/SkeletonDataAsset.h"

namespace Skeleton {

// How bones and slots are at one moment. Both lists have the order of the skeleton's own.
struct Pose {
    struct Bone {
        float x, y, rotation, scaleX, scaleY;
    };
    struct Slot {
        Color color;
        int attachment; // -1: none
    };
    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<int> order; // of the slots, from back to front

    void Rest(const SkeletonDataAsset& data);
    void Follow(const AnimationData& animation, float time);
    void Mix(const Pose& other, float share); // part of the other pose; what can't be mixed is copied from it
};

// A figure that animations move.
class Figure : public Sys::Object {
    ENGINE_TYPE(Figure, Sys::Object)

public:
    Pose pose;
};

} // namespace Skeleton

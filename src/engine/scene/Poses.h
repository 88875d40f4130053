#pragma once

#include "engine/object/maths/Matrix4x4.h"

#include <memory>
#include <span>
#include <vector>

namespace Engine {

class Transform;

// Place of one transform. The first half is what marking goes through.
struct alignas(64) Pose {
    enum Flags : uint32_t {
        Marked = 1,  // `world` has to be computed anew; so it has for all below
        Changed = 2, // see `Transform::GetHasChanged`
        Watched = 4,
        Listed = 8, // among the moved ones
    };

    Quaternion rotation; // these three as seen from the parent
    Vector3 position;
    Vector3 scale = Vector3::one;
    uint32_t parent, firstChild, next, previous; // children in no order
    uint32_t version = 0;
    uint32_t flags = Marked | Changed;
    Matrix4x4 world;
};
static_assert(sizeof(Pose) == 128);

// All poses, in blocks that never move. A write marks what stands below, down to what is marked already; a read computes what is marked on
// its way up. So a marked pose has only marked ones below it, and above one that is not marked all are up to date.
struct Poses {
    static constexpr uint32_t None = ~0u;

    static Pose& At(uint32_t slot) { return blocks[slot / BlockSize][slot % BlockSize]; }
    static const Pose& Current(uint32_t slot) {
        Pose& pose = At(slot);
        if (pose.flags & Pose::Marked) Compute(pose);
        return pose;
    }
    static Quaternion WorldRotation(uint32_t slot);
    static void Mark(uint32_t slot);

    static uint32_t Add(Transform& owner);
    static void Remove(uint32_t slot);
    static void Link(uint32_t slot, uint32_t parent); // away from where it stood; `None`: a root
    static Transform* OwnerOf(uint32_t slot) { return owners[slot]; }
    static void SwapOwners(uint32_t a, uint32_t b) { std::swap(owners[a], owners[b]); }

    static inline std::vector<uint32_t> moved; // watched ones that were marked

private:
    static constexpr uint32_t BlockSize = 1024;
    static inline std::vector<std::unique_ptr<Pose[]>> blocks;
    static inline std::vector<Transform*> owners;
    static inline std::vector<uint32_t> unused;

    static void Compute(Pose& pose);
};

} // namespace Engine

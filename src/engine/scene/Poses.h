#pragma once

#include "engine/object/maths/Matrix4x4.h"

#include <cstdlib>
#include <vector>

namespace Engine {

class Transform;

// Place of one transform, as seen from its parent and in the world.
struct alignas(64) Pose {
    Matrix4x4 world;
    Quaternion rotation;
    Vector3 position;
    Vector3 scale = Vector3::one;
};
static_assert(sizeof(Pose) == 128);

// The place of a pose in the tree, and its flags. Apart from the poses, so that marking a tree touches little memory.
struct PoseState {
    enum Flags : uint32_t {
        Marked = 1,  // `world` must be computed again, like that of all below
        Changed = 2, // see `Transform::GetHasChanged`
        Watched = 4,
        Listed = 8,    // among the moved ones
        Unplaced = 16, // the position follows from something else, and nobody has asked for it yet; such a pose is marked, too
        Refused = 32,  // a value that nothing can be computed from, which has been told
    };

    uint32_t parent, firstChild, next, previous; // children in no order
    uint32_t version = 0;
    uint32_t flags = Marked | Changed;
};

// All poses, in lists that never move. A write marks what stands below, down to what is marked already; a read computes what is marked on
// its way up. So a marked pose has only marked ones below it, and above one that is not marked all are up to date.
struct Poses {
    static constexpr uint32_t None = ~0u;

    static Pose& At(uint32_t slot) { return poses[slot]; }
    static PoseState& StateOf(uint32_t slot) { return states[slot]; }
    static const Matrix4x4& World(uint32_t slot) {
        if (states[slot].flags & PoseState::Marked) Compute(slot);
        return poses[slot].world;
    }
    static Quaternion WorldRotation(uint32_t slot);
    static const Vector3& Position(uint32_t slot) {
        if (states[slot].flags & PoseState::Unplaced) Place(slot);
        return poses[slot].position;
    }
    static void Mark(uint32_t slot) {
        PoseState& state = states[slot];
        if (state.flags & PoseState::Marked) return;
        if (state.firstChild != None || state.flags & PoseState::Watched) return MarkBelow(slot);
        state.flags |= PoseState::Marked | PoseState::Changed;
        ++state.version;
        ++changes;
    }

    static uint32_t Add(Transform& owner);
    static void Remove(uint32_t slot);
    static void Link(uint32_t slot, uint32_t parent); // away from where it stood; `None`: a root
    static Transform* OwnerOf(uint32_t slot) { return owners[slot]; }
    static void SwapOwners(uint32_t a, uint32_t b) { std::swap(owners[a], owners[b]); }

    static inline std::vector<uint32_t> moved; // watched ones that were marked
    static inline uint32_t removals = 0;
    static inline uint32_t changes = 0; // counts how often an up-to-date pose was marked

private:
    // Room for far more than any scene has. The system gives memory only for the part that is used.
    static constexpr uint32_t Most = 1 << 21;
    template <class T> static T* Reserve() { return static_cast<T*>(std::aligned_alloc(alignof(Pose), Most * sizeof(T))); }
    static inline Pose* const poses = Reserve<Pose>();
    static inline PoseState* const states = Reserve<PoseState>();
    static inline std::vector<Transform*> owners;
    static inline std::vector<uint32_t> unused;

    static void Compute(uint32_t slot);
    static void Place(uint32_t slot);
    static void MarkBelow(uint32_t slot);
};

} // namespace Engine

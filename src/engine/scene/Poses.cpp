/*
 * Keeps the tree of transforms as slot numbers into parallel lists, marks what a change makes
 * stale and computes world matrices when they are read. The children of a slot form a doubly
 * linked list that starts at `firstChild`. `Link` ends in `Mark`, so a new parent makes the slot
 * and all below it stale. Reading goes the other way: `Compute` asks for the parent's matrix,
 * which computes that one first if it is marked.
 */
#include "engine/scene/Poses.h"

#include "engine/scene/Transform.h"

#include <new>
#include <utility>

namespace Engine {

uint32_t Poses::Add(Transform& owner) {
    uint32_t slot, version = 0;
    if (unused.empty()) {
        slot = static_cast<uint32_t>(owners.size());
        if (slot == Most || !poses || !states) throw std::bad_alloc();
        owners.push_back(&owner);
    } else {
        slot = unused.back();
        unused.pop_back();
        owners[slot] = &owner;
        version = states[slot].version + 1; // whoever remembers the slot's former owner sees a change
    }
    new (&poses[slot]) Pose;
    // The flags keep their defaults, so a new pose starts out marked and its matrix is computed at
    // the first read.
    new (&states[slot]) PoseState{None, None, None, None, version};
    return slot;
}

void Poses::Remove(uint32_t slot) {
    Link(slot, None);
    states[slot].flags = 0;
    // The children become roots. `Link` has already seen to it that they are marked, which works
    // only while they still hang below this slot. Their `next` and `previous` stay stale, as these
    // are read only for slots with a parent.
    for (uint32_t child = states[slot].firstChild; child != None; child = states[child].next) states[child].parent = None;
    owners[slot] = nullptr;
    unused.push_back(slot);
    ++removals;
}

void Poses::Link(uint32_t slot, uint32_t parent) {
    PoseState& state = states[slot];
    if (state.parent != None) {
        (state.previous == None ? states[state.parent].firstChild : states[state.previous].next) = state.next;
        if (state.next != None) states[state.next].previous = state.previous;
    }
    state.parent = parent;
    state.previous = state.next = None;
    if (parent != None) {
        // Goes in front of the other children, so linking takes the same time however many there
        // are.
        state.next = std::exchange(states[parent].firstChild, slot);
        if (state.next != None) states[state.next].previous = slot;
    }
    Mark(slot);
}

void Poses::MarkBelow(uint32_t top) {
    ++changes;
    // Walks the tree without recursion: down to the first child, else on to the next sibling, else
    // up until a parent has one. If top has the children A and B, and A has C, the order is top,
    // A, C, B. A slot already marked is passed over with all below it.
    for (uint32_t slot = top;;) {
        PoseState& state = states[slot];
        if (!(state.flags & PoseState::Marked)) {
            state.flags |= PoseState::Marked | PoseState::Changed;
            ++state.version;
            // `Listed` keeps a slot from entering `moved` twice, however often it is marked.
            if ((state.flags & (PoseState::Watched | PoseState::Listed)) == PoseState::Watched) {
                state.flags |= PoseState::Listed;
                moved.push_back(slot);
            }
            if (state.firstChild != None) {
                slot = state.firstChild;
                continue;
            }
        }
        while (slot != top && states[slot].next == None) slot = states[slot].parent;
        if (slot == top) return;
        slot = states[slot].next;
    }
}

void Poses::Place(uint32_t slot) {
    // Cleared before the call: if `OnPlacing` reads the position, it would otherwise end up here
    // again without end.
    states[slot].flags &= ~PoseState::Unplaced;
    owners[slot]->OnPlacing();
}

// The parent's matrix times that of the pose. By columns, as going through a matrix in between takes half as long again.
void Poses::Compute(uint32_t slot) {
    using Column = float __attribute__((vector_size(16), may_alias));
    alignas(16) static constexpr Matrix4x4 root;
    Pose& pose = poses[slot];
    const uint32_t parent = states[slot].parent;
    // Called for its effect, as `pose.position` is read directly below.
    Position(slot);
    const auto* above = reinterpret_cast<const Column*>(parent == None ? &root : &World(parent));
    auto* world = reinterpret_cast<Column*>(&pose.world);

    const Quaternion& q = pose.rotation;
    // The usual matrix of a unit quaternion. A quarter turn about z has z = w = 0.7071, so zz and
    // wz are 1 and the first column becomes (0, 1, 0): x turns into y.
    const float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    const float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z, wx = q.w * x, wy = q.w * y,
                wz = q.w * z;
    const auto column = [&](float a, float b, float c) { return above[0] * a + above[1] * b + above[2] * c; };
    world[0] = column(1 - yy - zz, xy + wz, xz - wy) * pose.scale.x;
    world[1] = column(xy - wz, 1 - xx - zz, yz + wx) * pose.scale.y;
    world[2] = column(xz + wy, yz - wx, 1 - xx - yy) * pose.scale.z;
    // Only the position takes the parent's own offset; the three axes are directions.
    world[3] = column(pose.position.x, pose.position.y, pose.position.z) + above[3];
    states[slot].flags &= ~PoseState::Marked;
}

// Multiplies the rotations themselves, each parent from the left, as scales in the matrices would
// distort the result. It needs no up-to-date matrix and leaves the marks alone.
Quaternion Poses::WorldRotation(uint32_t slot) {
    Quaternion rotation = poses[slot].rotation;
    for (uint32_t above = states[slot].parent; above != None; above = states[above].parent) rotation = poses[above].rotation * rotation;
    return rotation;
}

} // namespace Engine

#include "engine/scene/Poses.h"

#include <utility>

namespace Engine {

uint32_t Poses::Add(Transform& owner) {
    if (unused.empty()) {
        const auto first = static_cast<uint32_t>(owners.size());
        blocks.emplace_back(new Pose[BlockSize]);
        owners.resize(first + BlockSize);
        for (uint32_t slot = first + BlockSize; slot-- > first;) unused.push_back(slot);
    }
    const uint32_t slot = unused.back();
    unused.pop_back();
    owners[slot] = &owner;
    Pose& pose = At(slot);
    const uint32_t version = pose.version + 1; // whoever remembers the slot's former owner sees a change
    pose = Pose{.parent = None, .firstChild = None, .next = None, .previous = None, .version = version};
    return slot;
}

void Poses::Remove(uint32_t slot) {
    Link(slot, None);
    Pose& pose = At(slot);
    pose.flags = 0;
    for (uint32_t child = pose.firstChild; child != None; child = At(child).next) At(child).parent = None;
    owners[slot] = nullptr;
    unused.push_back(slot);
}

void Poses::Link(uint32_t slot, uint32_t parent) {
    Pose& pose = At(slot);
    if (pose.parent != None) {
        (pose.previous == None ? At(pose.parent).firstChild : At(pose.previous).next) = pose.next;
        if (pose.next != None) At(pose.next).previous = pose.previous;
    }
    pose.parent = parent;
    pose.previous = pose.next = None;
    if (parent != None) {
        pose.next = std::exchange(At(parent).firstChild, slot);
        if (pose.next != None) At(pose.next).previous = slot;
    }
    Mark(slot);
}

void Poses::Mark(uint32_t top) {
    for (uint32_t slot = top;;) {
        Pose& pose = At(slot);
        if (!(pose.flags & Pose::Marked)) {
            pose.flags |= Pose::Marked | Pose::Changed;
            ++pose.version;
            if ((pose.flags & (Pose::Watched | Pose::Listed)) == Pose::Watched) {
                pose.flags |= Pose::Listed;
                moved.push_back(slot);
            }
            if (pose.firstChild != None) {
                slot = pose.firstChild;
                continue;
            }
        }
        while (slot != top && At(slot).next == None) slot = At(slot).parent;
        if (slot == top) return;
        slot = At(slot).next;
    }
}

void Poses::Compute(Pose& pose) {
    const Matrix4x4 local = Matrix4x4::TRS(pose.position, pose.rotation, pose.scale);
    pose.world = pose.parent == None ? local : Current(pose.parent).world * local;
    pose.flags &= ~Pose::Marked;
}

Quaternion Poses::WorldRotation(uint32_t slot) {
    Quaternion rotation = At(slot).rotation;
    for (uint32_t above = At(slot).parent; above != None; above = At(above).parent) rotation = At(above).rotation * rotation;
    return rotation;
}

} // namespace Engine

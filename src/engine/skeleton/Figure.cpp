/*
 * Makes poses from the data of a skeleton: `Rest` fills one with the values at rest, `Follow`
 * writes over those that an animation has keys for, and `Mix` draws one pose towards another.
 * `Follow` and `Mix` index the lists by place, so `Rest` has to come first, and both poses of a
 * mix must belong to the same skeleton.
 */
#include "engine/skeleton/Figure.h"

#include <algorithm>
#include <numeric>

namespace Skeleton {

ENGINE_DESCRIBE(Figure) {}

void Pose::Rest(const SkeletonDataAsset& data) {
    bones.clear();
    slots.clear();
    for (const BoneData& bone : data.bones) bones.push_back({bone.x, bone.y, bone.rotation, bone.scaleX, bone.scaleY});
    for (const SlotData& slot : data.slots) slots.push_back({slot.color, slot.attachmentPlace});
    order.resize(slots.size());
    std::iota(order.begin(), order.end(), 0);
}

// Returns the last key up to that time; null before the first.
template <class Key> static const Key* KeyAt(const std::vector<Key>& keys, float time) {
    // Needs the keys in order of time. Of several with the same time the last one counts: with
    // keys at 0, 0.5 and 0.5, the time 0.5 gives the third.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    return next == keys.begin() ? nullptr : &next[-1];
}

static void Follow(const AnimationCurve& curve, float time, float& value) {
    if (!curve.keys.empty()) value = curve.Evaluate(time);
}

void Pose::Follow(const AnimationData& animation, float time) {
    for (const BoneKeys& keys : animation.bones) {
        Bone& bone = bones[static_cast<size_t>(keys.place)];
        Skeleton::Follow(keys.x, time, bone.x);
        Skeleton::Follow(keys.y, time, bone.y);
        Skeleton::Follow(keys.rotation, time, bone.rotation);
        Skeleton::Follow(keys.scaleX, time, bone.scaleX);
        Skeleton::Follow(keys.scaleY, time, bone.scaleY);
    }
    for (const SlotKeys& keys : animation.slots) {
        Slot& slot = slots[static_cast<size_t>(keys.place)];
        const Color color = keys.color.Evaluate(time);
        // Colour and alpha have keys of their own, and the part without any keeps what the pose
        // had. So an animation can fade a slot without changing its tint.
        if (!keys.color.colorKeys.empty()) slot.color = {color.r, color.g, color.b, slot.color.a};
        if (!keys.color.alphaKeys.empty()) slot.color.a = color.a;
        if (const AttachmentKey* key = KeyAt(keys.attachments, time)) slot.attachment = key->place;
    }
    if (const OrderKey* key = KeyAt(animation.drawOrder, time)) order = key->places;
}

void Pose::Mix(const Pose& other, float share) {
    // Without this, a share of 0 would still take over attachments and order, which switch at once
    // with any share above it.
    if (share <= 0) return;
    const auto mix = [share](float& value, float to) { value += (to - value) * share; };
    for (size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        const Bone& to = other.bones[i];
        mix(bone.x, to.x), mix(bone.y, to.y), mix(bone.scaleX, to.scaleX), mix(bone.scaleY, to.scaleY);
        // From 10 to 350 degrees the difference of 340 becomes -20, so half a share gives 0 and
        // not 180. A full share ends at -10, the same direction as 350.
        bone.rotation += std::remainder(to.rotation - bone.rotation, 360.0f) * share; // the short way
    }
    for (size_t i = 0; i < slots.size(); ++i) {
        slots[i].color = Maths::Lerp(slots[i].color, other.slots[i].color, share);
        slots[i].attachment = other.slots[i].attachment;
    }
    order = other.order;
}

} // namespace Skeleton

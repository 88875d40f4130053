/*
 * Describes the parts of a skeleton for loading, then turns the names by which they refer to each
 * other into places in the lists. `LookUp` is hooked in after restoring and raises if a name is
 * unknown, a bone stands before its parent or a key has no finite time, so that poses and meshes
 * can index the lists directly. The places are not described as fields, since they follow from the
 * names.
 */
#include "engine/skeleton/SkeletonDataAsset.h"

#include <algorithm>
#include <numeric>

namespace Skeleton {

void BoneData::Describe(TypeBuilder<BoneData>& type) {
    type.Field("name", &BoneData::name)
        .Field("parent", &BoneData::parent)
        .Field("x", &BoneData::x)
        .Field("y", &BoneData::y)
        .Field("rotation", &BoneData::rotation)
        .Field("scaleX", &BoneData::scaleX)
        .Field("scaleY", &BoneData::scaleY);
}

void SlotData::Describe(TypeBuilder<SlotData>& type) {
    type.Field("name", &SlotData::name)
        .Field("bone", &SlotData::bone)
        .Field("color", &SlotData::color)
        .Field("attachment", &SlotData::attachment);
}

void AttachmentData::Describe(TypeBuilder<AttachmentData>& type) {
    type.Field("name", &AttachmentData::name)
        .Field("sprite", &AttachmentData::sprite)
        .Field("x", &AttachmentData::x)
        .Field("y", &AttachmentData::y)
        .Field("rotation", &AttachmentData::rotation)
        .Field("width", &AttachmentData::width)
        .Field("height", &AttachmentData::height);
}

void BoneKeys::Describe(TypeBuilder<BoneKeys>& type) {
    type.Field("bone", &BoneKeys::bone)
        .Field("x", &BoneKeys::x)
        .Field("y", &BoneKeys::y)
        .Field("rotation", &BoneKeys::rotation)
        .Field("scaleX", &BoneKeys::scaleX)
        .Field("scaleY", &BoneKeys::scaleY);
}

void AttachmentKey::Describe(TypeBuilder<AttachmentKey>& type) {
    type.Field("time", &AttachmentKey::time).Field("attachment", &AttachmentKey::attachment);
}

void SlotKeys::Describe(TypeBuilder<SlotKeys>& type) {
    type.Field("slot", &SlotKeys::slot).Field("color", &SlotKeys::color).Field("attachments", &SlotKeys::attachments);
}

void OrderKey::Describe(TypeBuilder<OrderKey>& type) { type.Field("time", &OrderKey::time).Field("slots", &OrderKey::slots); }

void EventKey::Describe(TypeBuilder<EventKey>& type) { type.Field("time", &EventKey::time).Field("name", &EventKey::name); }

void AnimationData::Describe(TypeBuilder<AnimationData>& type) {
    type.Field("name", &AnimationData::name)
        .Field("duration", &AnimationData::duration)
        .Field("bones", &AnimationData::bones)
        .Field("slots", &AnimationData::slots)
        .Field("drawOrder", &AnimationData::drawOrder)
        .Field("events", &AnimationData::events);
}

// Until `LookUp` has run, the places keep their -1: each bone would count as a root, and each slot
// would show no picture.
ENGINE_DESCRIBE(SkeletonDataAsset) {
    type.Field("bones", &SkeletonDataAsset::bones)
        .Field("slots", &SkeletonDataAsset::slots)
        .Field("attachments", &SkeletonDataAsset::attachments)
        .Field("animations", &SkeletonDataAsset::animations)
        .Field("defaultMix", &SkeletonDataAsset::defaultMix)
        .AfterRestore<&SkeletonDataAsset::LookUp>();
}

template <class Part> static int PlaceOf(const std::vector<Part>& parts, const std::string& name, const char* kind) {
    // If several parts share a name, the first one is taken and the others cannot be reached by
    // it.
    const auto found = std::ranges::find(parts, name, &Part::name);
    if (found == parts.end()) throw std::runtime_error("SkeletonDataAsset: there is no " + std::string(kind) + " \"" + name + "\"");
    return static_cast<int>(found - parts.begin());
}
// For links that may be absent, such as the parent of a root or the picture of an empty slot. A
// name that is given but unknown still raises.
template <class Part> static int PlaceOrNone(const std::vector<Part>& parts, const std::string& name, const char* kind) {
    return name.empty() ? -1 : PlaceOf(parts, name, kind);
}

template <class Key> static void PutInOrder(std::vector<Key>& keys) {
    // A time that is not a number compares with nothing, which would break both the sorting and
    // the search in `KeyAt`.
    if (!std::ranges::all_of(
            keys, [](float time) { return std::isfinite(time); }, &Key::time))
        throw std::runtime_error("SkeletonDataAsset: a key has no time");
    // Stable, so keys of the same time stay as they were listed. `KeyAt` then takes the last: of
    // two attachments at 1 second, the one listed second shows.
    std::ranges::stable_sort(keys, {}, &Key::time);
}

void SkeletonDataAsset::LookUp() {
    if (!std::isfinite(defaultMix)) throw std::runtime_error("SkeletonDataAsset: defaultMix is no number of seconds");
    for (size_t i = 0; i < bones.size(); ++i) {
        bones[i].parentPlace = PlaceOrNone(bones, bones[i].parent, "bone");
        // A parent needs a smaller place than its child, which also rules out circles and a bone
        // that is its own parent. `FillMesh` counts on this to place the bones in one pass. The
        // cast matters: compared as unsigned, the -1 of a root would exceed any `i`, and each root
        // would be refused.
        if (bones[i].parentPlace >= static_cast<int>(i))
            throw std::runtime_error("SkeletonDataAsset: the bone \"" + bones[i].name + "\" stands before its parent");
    }
    for (SlotData& slot : slots) {
        // A slot without a bone is allowed; its picture is placed directly on the figure, as a
        // root bone would be.
        slot.bonePlace = PlaceOrNone(bones, slot.bone, "bone");
        slot.attachmentPlace = PlaceOrNone(attachments, slot.attachment, "attachment");
    }
    for (AnimationData& animation : animations) LookUpKeys(animation);
}

void SkeletonDataAsset::LookUpKeys(AnimationData& animation) {
    // A duration of 0 passes; only negative, infinite or undefined ones are refused.
    if (!std::isfinite(animation.duration) || animation.duration < 0)
        throw std::runtime_error("SkeletonDataAsset: the animation \"" + animation.name + "\" has no duration");
    // Unlike a parent, this link is required: keys for a bone that does not exist raise.
    for (BoneKeys& keys : animation.bones) keys.place = PlaceOf(bones, keys.bone, "bone");
    for (SlotKeys& keys : animation.slots) {
        keys.place = PlaceOf(slots, keys.slot, "slot");
        // Here -1 is a command: from its time on, a key without an attachment takes the picture
        // away.
        for (AttachmentKey& key : keys.attachments) key.place = PlaceOrNone(attachments, key.attachment, "attachment");
        PutInOrder(keys.attachments);
    }
    for (OrderKey& key : animation.drawOrder) {
        // Else a second run would append to the places of the first, and the check below would
        // fail.
        key.places.clear();
        for (const std::string& slot : key.slots) key.places.push_back(PlaceOf(slots, slot, "slot"));
        // Sorted, the places must read 0, 1, 2 and so on. With three slots, 2, 0, 1 passes, while
        // 2, 0, 0 and 2, 0 do not. `Pose::Follow` takes the list as the whole order, so a slot
        // left out would not be drawn, and one named twice would be drawn twice.
        std::vector<int> sorted = key.places, all(slots.size());
        std::ranges::sort(sorted);
        std::iota(all.begin(), all.end(), 0);
        if (sorted != all)
            throw std::runtime_error("SkeletonDataAsset: a draw order of \"" + animation.name + "\" does not name each slot once");
    }
    PutInOrder(animation.drawOrder);
    PutInOrder(animation.events);
}

// Leaves it to the caller what a missing name means; `SetAnimation` turns the -1 into an
// exception.
int SkeletonDataAsset::FindAnimation(std::string_view name) const {
    const auto found = std::ranges::find(animations, name, &AnimationData::name);
    return found == animations.end() ? -1 : static_cast<int>(found - animations.begin());
}

Texture2D* SkeletonDataAsset::GetTexture() const {
    for (const AttachmentData& attachment : attachments)
        if (attachment.sprite && attachment.sprite->texture) return attachment.sprite->texture.Get();
    return nullptr;
}

bool SkeletonDataAsset::HasOneTexture() const {
    const Texture2D* texture = GetTexture();
    // Attachments without a sprite don't count. A sprite without a texture does: beside one that
    // has a texture it makes the answer false. If none has a texture the answer is true, and
    // `GetTexture` returns null.
    return std::ranges::all_of(attachments, [&](const AttachmentData& one) { return !one.sprite || one.sprite->texture == texture; });
}

} // namespace Skeleton

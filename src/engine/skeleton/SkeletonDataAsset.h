#pragma once

#include "engine/graphics/geometry/Sprite.h"
#include "engine/scene/ScriptableObject.h"

namespace Skeleton {

using namespace ::Engine; // not the same namespace as `Skeleton::Engine`

// The parts of a flat figure. They name each other; the places in their lists, -1 for none, are looked up once, after loading.

struct BoneData {
    std::string name, parent;
    float x = 0, y = 0, rotation = 0; // seen from the parent, which stands before it; degrees against the clock
    float scaleX = 1, scaleY = 1;
    int parentPlace = -1;

    static void Describe(TypeBuilder<BoneData>& type);
};

// Where a picture hangs. It changes with the animations.
struct SlotData {
    std::string name, bone;
    Color color = Color::white;
    std::string attachment;
    int bonePlace = -1, attachmentPlace = -1;

    static void Describe(TypeBuilder<SlotData>& type);
};

// A picture, seen from the bone of its slot.
struct AttachmentData {
    std::string name;
    Ref<Sprite> sprite;
    float x = 0, y = 0, rotation = 0;
    float width = 0, height = 0; // 0: as the sprite

    static void Describe(TypeBuilder<AttachmentData>& type);
};

// How an animation moves a bone. A value without keys stays as it is at rest. Times are in seconds.
struct BoneKeys {
    std::string bone;
    AnimationCurve x, y, rotation, scaleX, scaleY;
    int place = -1;

    static void Describe(TypeBuilder<BoneKeys>& type);
};

struct AttachmentKey {
    float time = 0;
    std::string attachment;
    int place = -1;

    static void Describe(TypeBuilder<AttachmentKey>& type);
};

struct SlotKeys {
    std::string slot;
    Gradient color;
    std::vector<AttachmentKey> attachments;
    int place = -1;

    static void Describe(TypeBuilder<SlotKeys>& type);
};

struct OrderKey {
    float time = 0;
    std::vector<std::string> slots; // all, from back to front
    std::vector<int> places;

    static void Describe(TypeBuilder<OrderKey>& type);
};

struct EventKey {
    float time = 0;
    std::string name;

    static void Describe(TypeBuilder<EventKey>& type);
};

struct AnimationData {
    std::string name;
    float duration = 1;
    std::vector<BoneKeys> bones;
    std::vector<SlotKeys> slots;
    std::vector<OrderKey> drawOrder;
    std::vector<EventKey> events;

    static void Describe(TypeBuilder<AnimationData>& type);
};

// A flat figure of pictures on bones, and how it moves.
class SkeletonDataAsset : public ScriptableObject {
    ENGINE_TYPE(SkeletonDataAsset, ScriptableObject)

public:
    std::vector<BoneData> bones; // parents first
    std::vector<SlotData> slots; // from back to front
    std::vector<AttachmentData> attachments;
    std::vector<AnimationData> animations;
    float defaultMix = 0.2f; // seconds in which one animation passes into the next

    int FindAnimation(std::string_view name) const; // -1 if there is none
    Texture2D* GetTexture() const;                  // of the pictures
    bool HasOneTexture() const;                     // only then can it be drawn

private:
    void LookUp(); // raises if a name leads nowhere
    void LookUpKeys(AnimationData& animation);
};

} // namespace Skeleton

/*
 * Works out which clips a controller really plays and what its figures share for them. Every clip
 * of a state passes through the virtual `ClipFor`, so an override controller gets columns for its
 * replacements without code of its own for that.
 */
#include "engine/animation/AnimatorController.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(RuntimeAnimatorController) {}

std::vector<Ref<AnimationClip>> RuntimeAnimatorController::GetAnimationClips() const {
    std::vector<Ref<AnimationClip>> clips;
    if (!GetStates()) return clips;
    for (const AnimatorLayer& layer : GetStates()->GetLayers())
        for (const AnimatorState& state : layer.states) {
            const Ref<AnimationClip> clip = ClipFor(state.clip.Get());
            // Two originals with the same replacement add it once.
            if (clip && !std::ranges::count(clips, clip)) clips.push_back(clip);
        }
    return clips;
}

// The columns serve as the mark that all is made, and later calls return the same result. Masks
// are added in the order of the layers, which is their index.
const RuntimeAnimatorController::Bones& RuntimeAnimatorController::GetBones() {
    if (bones.columns) return bones;
    bones.columns = std::make_shared<const RigColumns>(GetAnimationClips());
    for (const AnimatorLayer& layer : GetStates()->GetLayers()) bones.masks.push_back(bones.columns->MaskOf(layer.mask));
    return bones;
}

void AnimatorOverrideController::Pair::Describe(TypeBuilder<Pair>& type) {
    type.Field("original", &Pair::original).Field("clip", &Pair::clip);
}

ENGINE_DESCRIBE(AnimatorOverrideController) {
    type.Field("controller", &AnimatorOverrideController::controller).Field("clips", &AnimatorOverrideController::clips);
}

// The first pair with this original counts. A pair without a replacement leaves the original in
// place.
AnimationClip* AnimatorOverrideController::ClipFor(AnimationClip* original) const {
    const auto pair = std::ranges::find(clips, original, [](const Pair& pair) { return pair.original.Get(); });
    return pair != clips.end() && pair->clip ? pair->clip.Get() : original;
}

AnimationClip* AnimatorOverrideController::Find(std::string_view originalName) const {
    if (!controller) return nullptr;
    const std::vector<Ref<AnimationClip>> originals = controller->GetAnimationClips();
    // Compares the names of the originals, so the clip that is returned may have another name.
    const auto found = std::ranges::find_if(originals, [&](const auto& original) { return original->name == originalName; });
    return found == originals.end() ? nullptr : ClipFor(found->Get());
}

} // namespace Engine

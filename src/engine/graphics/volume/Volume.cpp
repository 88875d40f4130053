/*
 * Computes the settings that all enabled volumes give together. Volumes list themselves while they
 * are enabled; `Update` sets the stack back to its defaults and then blends in the components of
 * each fitting profile, lowest priority first, so that higher ones have the last word. The
 * components are walked through the described fields of their type, so a parameter has to be
 * described to take part.
 */
#include "engine/graphics/volume/Volume.h"

#include "engine/object/ForGood.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine::Rendering {

ENGINE_DESCRIBE(VolumeComponent) { type.Field("active", &VolumeComponent::active); }
ENGINE_DESCRIBE(VolumeProfile) { type.Field("components", &VolumeProfile::components); }
ENGINE_DESCRIBE(Volume) {
    type.Field("isGlobal", &Volume::isGlobal)
        .Field("priority", &Volume::priority)
        .Field("weight", &Volume::weight)
        .Field("blendDistance", &Volume::blendDistance)
        .Field("profile", &Volume::profile);
}

// Knows a parameter by its shape: a type with exactly two fields, the last named `overrideState`.
// Other fields, such as `active`, give null. Whoever changes the fields of parameters has to
// change this test.
VolumeParameterBase* VolumeParameterBase::In(Object& component, const Field& field) {
    const bool isParameter = field.type->fields && field.type->fields->size() == 2 && field.type->fields->back().name == "overrideState";
    return isParameter ? static_cast<VolumeParameterBase*>(field.In(&component)) : nullptr;
}

// Both must have the same type, since the fields of this one are used to reach into the other.
// That is also why the second `In` needs no test for null.
void VolumeComponent::Blend(VolumeComponent& towards, float share) {
    for (const Field& field : GetType().fields)
        if (const auto* end = VolumeParameterBase::In(towards, field); end && end->overrideState)
            VolumeParameterBase::In(*this, field)->Blend(*end, share);
}

void VolumeComponent::TakeAll(VolumeComponent& other) {
    for (const Field& field : GetType().fields) field.type->assign(field.In(this), field.In(&other));
}

static std::vector<Volume*> enabledVolumes; // in order of enabling

void Volume::OnEnable() { enabledVolumes.push_back(this); }
void Volume::OnDisable() { std::erase(enabledVolumes, this); }

VolumeComponent& VolumeStack::Get(const Type& type) {
    auto found = std::ranges::find(entries, &type, &std::pair<const Type*, Entry>::first);
    if (found == entries.end()) {
        // Called twice: `current` is blended into, `defaults` stays as created for `Update` to
        // copy from. Both are held by reference, so `current` stays where it is when `entries`
        // grows.
        const auto make = [&] { return Ref<VolumeComponent>(static_cast<VolumeComponent*>(type.Create().Get())); };
        found = entries.insert(found, {&type, Entry{make(), make()}});
    }
    return *found->second.current;
}

VolumeStack& VolumeManager::GetStack() {
    static auto& stack = ForGood<VolumeStack>();
    return stack;
}

// By priority, then in order of enabling.
static std::span<Volume* const> SortedVolumes() {
    // Keeps its memory between calls; the returned span holds until the next call.
    static std::vector<Volume*> sorted;
    sorted = enabledVolumes;
    for (size_t i = 1; i < sorted.size(); ++i) // by hand, as `stable_sort` allocates
        for (size_t k = i; k > 0 && sorted[k]->priority < sorted[k - 1]->priority; --k) std::swap(sorted[k], sorted[k - 1]);
    return sorted;
}

static float ShareOf(const Volume& volume, const Transform* trigger) {
    const float weight = Maths::Clamp01(volume.weight);
    if (volume.isGlobal || weight <= 0) return weight;
    if (!trigger) return 0;
    const float distance = volume.DistanceTo(trigger->GetPosition());
    // With weight 0.8 and `blendDistance` 4, a distance of 1 gives 0.8 * 0.75 = 0.6. Without any
    // collider the distance is infinite and the share 0, as it is outside the colliders if
    // `blendDistance` is 0.
    return distance > 0 ? weight * std::max(1 - distance / volume.blendDistance, 0.0f) : weight;
}

void VolumeManager::Update(const Transform* trigger, int layerMask) {
    VolumeStack& stack = GetStack();
    // Has to happen before any blending, or the values of the last update would remain. Entries
    // that `Get` adds further down are new and start with their defaults anyway.
    for (auto& [type, entry] : stack.entries) entry.current->TakeAll(*entry.defaults);
    for (const Volume* volume : SortedVolumes()) {
        if (!volume->profile || !(LayerMask::Bit(volume->sceneObject->layer) & layerMask)) continue;
        const float share = ShareOf(*volume, trigger);
        if (!(share > 0)) continue; // nor if a script has worked out 0 / 0
        for (const Ref<VolumeComponent>& component : volume->profile->components)
            if (component && component->active) stack.Get(component->GetType()).Blend(*component, share);
    }
}

} // namespace Engine::Rendering

#pragma once

#include "engine/graphics/volume/VolumeParameter.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/ScriptableObject.h"

namespace Engine::Rendering {

// Settings of one effect: a class derived from this has `VolumeParameter`s as its authored fields.
class VolumeComponent : public ScriptableObject {
    ENGINE_TYPE(VolumeComponent, ScriptableObject)

public:
    bool active = true;

    // Moves the parameters that the other one overrides towards its values.
    void Blend(VolumeComponent& towards, float share);
    void TakeAll(VolumeComponent& other); // every value
};

class VolumeProfile : public ScriptableObject {
    ENGINE_TYPE(VolumeProfile, ScriptableObject)

public:
    std::vector<Ref<VolumeComponent>> components;
};

// Lays the values of its profile over those of other volumes: everywhere or, if not global, for cameras that stand in its colliders. Nearer
// than `blendDistance` it counts in part.
class Volume : public ScriptBehaviour {
    ENGINE_TYPE(Volume, ScriptBehaviour)

public:
    bool isGlobal = true;
    float priority = 0; // higher ones lie on top
    float weight = 1;
    float blendDistance = 0;
    Ref<VolumeProfile> profile;

    float DistanceTo(const Vector3& point) const; // from its nearest collider, infinite without any. Defined by physics.

private:
    void OnEnable() override;
    void OnDisable() override;
};

// The values that all volumes give together.
class VolumeStack {
public:
    // Returns the same object for ever.
    template <class T> T& Get() { return static_cast<T&>(Get(T::StaticType())); }
    VolumeComponent& Get(const Type& type);

private:
    friend struct VolumeManager;
    struct Entry {
        Ref<VolumeComponent> current, defaults;
    };
    std::vector<std::pair<const Type*, Entry>> entries;
};

struct VolumeManager {
    static VolumeStack& GetStack();
    // Computes the stack again from the volumes on these layers. Those that are not global count by where the trigger stands.
    static void Update(const Transform* trigger, int layerMask);
    static inline int profileVersion = 0; // raised by whoever edits profiles
};

} // namespace Engine::Rendering

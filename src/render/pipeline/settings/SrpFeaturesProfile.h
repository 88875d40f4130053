#pragma once

#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine::Components::Control {

// Switches the render features of one class. Derived classes add the values that such features read.
class SrpFeaturesComponent : public ScriptableObject {
    ENGINE_TYPE(SrpFeaturesComponent, ScriptableObject)

public:
    bool active = true;
    std::string typeFeatureFullName; // "SrpEngine.Blur"
    std::string displayName;         // for authors
};

// Chooses the render features that run: one that was registered without a name needs an active entry for its class.
class SrpFeaturesProfile : public ScriptableObject {
    ENGINE_TYPE(SrpFeaturesProfile, ScriptableObject)

public:
    SRPQualityLevel qualityLevel = SRPQualityLevel::Perfect; // a note for authors
    std::vector<Ref<SrpFeaturesComponent>> components;

    bool IsQualityEnable(const Type& feature) const; // by the first entry for it
    // Returns the first entry of exactly this class, or null.
    template <class T> T* GetCom() const {
        for (const auto& component : components)
            if (component && &component->GetType() == &T::StaticType()) return static_cast<T*>(component.Get());
        return nullptr;
    }
};

} // namespace SrpEngine::Components::Control

namespace SrpEngine {
using Components::Control::SrpFeaturesProfile;
}

#pragma once

#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

#include <map>

namespace SrpEngine {

// Settings of one render feature. Derived structures add the values that this feature reads.
struct BaseFeatureSetting {
    bool enable = false;
    std::string featureName;
    bool isDirty = true;

    template <class T> static void Describe(TypeBuilder<T>& type) {
        type.Field("enable", &BaseFeatureSetting::enable).Field("featureName", &BaseFeatureSetting::featureName);
    }
};

// Settings of a feature that draws into a texture of its own.
struct TargetSetting : BaseFeatureSetting {
    RtDimensionSize rtSize = RtDimensionSize::Percent50;

    static void Describe(TypeBuilder<TargetSetting>& type) {
        BaseFeatureSetting::Describe(type);
        type.Field("rtSize", &TargetSetting::rtSize);
    }
};

// Switches render features by name: one that was registered with a name runs only while its setting here is on.
class FeaturesSettings : public ScriptableObject {
    ENGINE_TYPE(FeaturesSettings, ScriptableObject)

public:
    SRPQualityLevel qualityLevel = SRPQualityLevel::Perfect;

    // Replaces an earlier setting of this name. The setting must live as long as this asset: usually it is one of its fields.
    void AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* setting);
    BaseFeatureSetting* GetFeatureSetting(std::string_view featureName) const; // null if there is none
    bool IsQualityEnable(std::string_view featureName) const;
    void MarkDirty(); // all of them

private:
    std::map<std::string, BaseFeatureSetting*, std::less<>> settings;
};

} // namespace SrpEngine

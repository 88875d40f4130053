#pragma once

#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/object/Actions.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

namespace Kestrom {

// The engine settings that a quality level changes.
struct QualityLevel {
    std::string name;
    Ref<SrpEngine::VukRenderPipelineAsset> renderPipeline;
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::Enable;
    int antiAliasing = 0;
    bool billboardsFaceCameraPosition = true;
    SkinWeights blendWeights = SkinWeights::FourBones;
    int vSyncCount = 1;
    float lodBias = 2;
    int maximumLODLevel = 0;
    int particleRaycastBudget = 4096;
    int maxQueuedFrames = 2;
    int asyncUploadTimeSlice = 2, asyncUploadBufferSize = 4;

    void Active() const;
    static void Describe(TypeBuilder<QualityLevel>& type);
};

// The levels that players choose from, and whether they want shadows. The asset that was loaded last is in force.
class QualityConfig : public ScriptableObject {
    ENGINE_TYPE(QualityConfig, ScriptableObject)

public:
    class Listener : public Sys::Object {
        ENGINE_TYPE(Listener, Sys::Object)

    public:
        Sys::Action<> action;

        explicit Listener(Sys::Action<> action) : action(std::move(action)) {}
    };

    std::vector<QualityLevel> levels;

    static QualityConfig* Instance() { return instance.Get(); }

    // The level outlives the asset: the next asset begins with it.
    static int GetQualityLevel() { return qualityLevel; }
    static void SetQualityLevel(int level);
    static Ref<Listener> ListenQualityChanged(Sys::Action<> action);
    static void UnlistenQualtiy(Listener* listener);

    static void SetEnableShadow(bool isEnable); // of the asset in force
    static void ClearInstance();                // unloads it. Pipelines have the shadows again that their authors gave them
    static void OnGameStop();

    void EnableShadow(bool isEnable);
    // Called by the camera that follows the player, as often as it likes: near things need finer shadows.
    void ModifyShadowDistance(float shadowDistance, bool isUseCascadesShadow) const;
    void ResetShadowDistance() const; // when it no longer does

    int GetLevelCount() const { return static_cast<int>(levels.size()); }
    const QualityLevel& GetLevel(int index) const;
    const QualityLevel* GetLevel(std::string_view name) const; // null if there is none

private:
    static inline Ref<QualityConfig> instance;
    static inline int qualityLevel = 0;
    static inline std::vector<Ref<Listener>> listeners;

    bool useShadow = true;

    void OnEnable() override;
    void OnDisable() override;
    void Apply() const;
    void RefreshShadow() const;
};

} // namespace Kestrom

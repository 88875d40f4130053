#pragma once

#include "assets/AssetID.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/modules/SRPEffect.h"

namespace Game {

using namespace Engine;
using Kestrom::AssetID;

// A point for an effect. It loads nothing: it asks the scripts for an instance, and reports when it no longer needs one.
class SceneObjectAttach final : public ScriptBehaviour {
    ENGINE_TYPE(SceneObjectAttach, ScriptBehaviour)

public:
    AssetID asset;
    float delayTime = 0; // real seconds until it asks

    bool IsLoaded() const { return loaded; }
    void OnLoadComplete(SceneObject* instance); // by the scripts, with what they have put below the point

    void SetAttachLayer(int layer) { attachLayer = layer; } // of the next effect alone; -1: its own
    void SetIsDisableEffect(bool disable);                  // while the actor isn't seen
    bool IsSceneOptimize() const { return isDisableEffect; }
    void SetEffectQualityBias(int bias);
    void SetIsSceneOptimize(bool /*isDisableEffect*/, int bias) { SetEffectQualityBias(bias); }

private:
    int attachLayer = -1; // of the first effect; -1: its own
    bool autoSyncLayer = false;
    bool isDisableEffect = false, loaded = false;
    int effectQualityBias = 0;
    int requests = 0; // the newest one counts
    WeakRef<SceneObject> effect;
    Ref<SrpEngine::Modules::SRPEffect> srpEffect;

    void TakeOver(const SceneObjectAttach& source, const Copies& copies);
    void AskForEffect();
    void GiveUp();

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Game

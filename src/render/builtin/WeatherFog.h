#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/pipeline/EffectPasses.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/atmosphere/fog/FogProfile.h"

namespace Engine {
ENGINE_ENUM(CameraEvent, BeforeTransparent, BeforeImageEffects)
}

namespace Client {

// Draws over the whole picture of each camera that has a command buffer from it, until `Dispose`.
class QxFullScreenEffect {
public:
    std::string CommandBufferName;
    CameraEvent RenderQueue = CameraEvent::BeforeTransparent;
    int DownsampleScale = 16; // 1 to 16: how many times smaller than the picture it is drawn

    virtual ~QxFullScreenEffect() { Dispose(); }

    void CreateCommandBuffer(Camera& camera); // records it again if the camera has one
    void Dispose();

protected:
    virtual void AddPasses(EffectPasses& /*passes*/, CommandBuffer& /*buffer*/, const RenderTextureDescriptor& /*part*/) {}

private:
    struct Seen {
        WeakRef<Camera> camera;
        Ref<CommandBuffer> buffer;
        CameraEvent event;
    };
    std::vector<Seen> cameras;
};

class QxFullScreenEffectFog final : public QxFullScreenEffect {
public:
    Ref<Material> material, blurMaterial;

private:
    void AddPasses(EffectPasses& passes, CommandBuffer& buffer, const RenderTextureDescriptor& part) override;
};

// Draws nothing. It only sets the value by which shaders know how much smaller they draw.
class QxFullScreenEffectClouds final : public QxFullScreenEffect {};

// Fog into which light shines, drawn in a small picture and laid over the large one.
class QxFullScreenFog final : public ScriptBehaviour {
    ENGINE_TYPE(QxFullScreenFog, ScriptBehaviour)

public:
    Ref<QxFullScreenFogProfile> FogProfile; // a note for authors
    Ref<Material> FogMaterial, FogBlurMaterial;
    CameraEvent FogRenderQueue = CameraEvent::BeforeTransparent;
    QxFullScreenEffectFog effect;

    void Record(Camera& camera);

private:
    SrpEngine::Lack root{&Debug::Log};

    void OnDisable() override { effect.Dispose(); }
};

class QxCloudProfile final : public ScriptableObject {
    ENGINE_TYPE(QxCloudProfile, ScriptableObject)

public:
    float CloudCoverTotal = 0;
};

} // namespace Client

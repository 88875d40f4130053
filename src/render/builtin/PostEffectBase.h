#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/scene/AfterCopy.h"

// Effects on the finished picture of the camera beside them. They only work without a pipeline asset.

namespace Client {

Ref<Material> MakeMaterial(Shader* shader); // null if the device can't draw with the shader

class PostEffectBase : public CameraBehaviour {
    ENGINE_TYPE(PostEffectBase, CameraBehaviour)

public:
    Ref<Shader> shader;

    Material* GetMaterial(); // made of the shader when it is first needed

protected:
    Ref<Material> material;

    void OnImage(RenderTexture& source, RenderTexture& destination) override;
};

class GaussianBlur final : public CameraBehaviour {
    ENGINE_TYPE(GaussianBlur, CameraBehaviour)

public:
    int BlurRadius = 1, downSample = 1, iteration = 1;

    Material* GetMaterial();

private:
    Ref<Shader> shader; // a note for authors: the blur knows its own
    Ref<Material> material;

    void OnImage(RenderTexture& source, RenderTexture& destination) override;
};

class HightFogEffect final : public PostEffectBase {
    ENGINE_TYPE(HightFogEffect, PostEffectBase)

public:
    void SetHightFog(float fogDensity, const Color& fogColor, float fogStart, float fogEnd, float texScale, const Vector3& flowDir,
                     float noiseIntensity, float noiseRate);

private:
    void OnBeforeRender() override;
};

} // namespace Client

namespace QxPPGrey {

using namespace Engine;

// Turns the picture grey, except for some layers, which a second camera draws on top.
class QxPPGrey final : public Client::PostEffectBase {
    ENGINE_TYPE(QxPPGrey, Client::PostEffectBase)

public:
    LayerMask tempCameraLayers;

private:
    Ref<Camera> companion;
    int taken = 0; // layers that the first camera would show

    void TakeOver(const QxPPGrey& source, const Copies& copies);
    void Follow(const Camera& camera);
    void End();

    void OnLateFrame() override;
    void OnBeforeCull() override;
    void OnDisable() override { End(); }
};

} // namespace QxPPGrey

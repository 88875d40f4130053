#pragma once

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/maths/Gradient.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

enum class EnumTextureSize { _32x1 = 32, _64x1 = 64, _128x1 = 128, _256x1 = 256, _512x1 = 512, _1024x1 = 1024 };
ENGINE_ENUM(EnumTextureSize, _32x1, _64x1, _128x1, _256x1, _512x1, _1024x1)

// The scene's sky: colours from the horizon up, with sun, moon and stars. It can blend into other colours.
class Sky : public ScriptBehaviour {
    ENGINE_TYPE(Sky, ScriptBehaviour)

public:
    Ref<Shader> skyboxShader;
    Gradient skyGradient = {{{{0.94f, 0.97f, 0.83f, 1}, 0}, {{0.35f, 0.45f, 0.62f, 1}, 1}}, {{1, 0}, {1, 1}}};
    EnumTextureSize textureSize = EnumTextureSize::_32x1;
    Color sunColor = {0.51f, 0.32f, 0.03f, 1}; // black: no sun
    float sunOffset = 0;
    Ref<Texture2D> moonTex;
    float moonRotX = 45, moonRotY = 0; // all turns in degrees
    float moonSize = 0.8f, moonAlpha = 0;
    Ref<Cubemap> spaceTex;
    float spaceRotX = 0, spaceRotY = 0, spaceRotZ = 0;
    float spaceAlpha = 0;
    float stretch = 16, exposure = 1;

    void SetGradient(const Gradient& gradient) { skyGradient = gradient; }
    void StartBlending(const Gradient* gradient);
    void UpdateBlending(float factor); // 1: all of the other colours
    void StopBlending();               // these become the sky's own

private:
    struct Bake { // a column of colours
        Ref<Texture2D> texture;
        Gradient gradient;

        Texture2D* Update(const Gradient& wanted, int height);
    };
    Ref<Material> material;
    Bake own, other;
    bool isBlending = false;
    float blendFactor = 0;
    Gradient blendGradient;
    WeakRef<RenderSettings> changed; // where this is the sky
    Ref<Material> oldSkybox;

    void OnFrame() override;
    void OnDisable() override;
    void Install();
    void GiveBack();
    void SetValues();
    bool CheckBlending() const;
};

} // namespace Client

#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

// Draws clouds on the mesh of a sky dome, wherever the camera looks.
class Cloud final : public ScriptBehaviour {
    ENGINE_TYPE(Cloud, ScriptBehaviour)

    // Authored.
    Ref<SceneObject> SkyDome;
    Ref<Shader> CloudShader;
    Ref<Texture> CloudTexture;
    int CloudTextureTiling = 1;
    float AlphaSaturation = 1.5f;
    float RotateSpeed = 0.5f;
    Color SkyColor = Color::white;
    bool EnableLightColor = false; // switches the next four
    Color LightColor = {0.8f, 1, 1, 1};
    float LightStep = 0.002f, LightStrength = 0.4f;
    Ref<Transform> LightTransform;
    int DrawLayer = 0; // kept: it is always layer 0

    Ref<Mesh> mesh;
    Ref<Material> material;

    void SetValues();
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
};

} // namespace Client

/*
 * Draws the sky dome's mesh once a frame with a material of its own. OnEnable fetches the mesh and
 * makes the material, OnFrame hands over the current settings and draws, and OnDisable destroys
 * the material again. If the dome, shader or texture is missing, no material is made and OnFrame
 * has nothing to draw.
 */
#include "world/effects/Cloud.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/renderers/MeshRenderer.h"

namespace Client {

ENGINE_DESCRIBE(Cloud) {
    type.Field("SkyDome", &Cloud::SkyDome)
        .Field("CloudShader", &Cloud::CloudShader)
        .Field("CloudTexture", &Cloud::CloudTexture)
        .Field("CloudTextureTiling", &Cloud::CloudTextureTiling)
        .Field("AlphaSaturation", &Cloud::AlphaSaturation)
        .Field("RotateSpeed", &Cloud::RotateSpeed)
        .Field("SkyColor", &Cloud::SkyColor)
        .Field("EnableLightColor", &Cloud::EnableLightColor)
        .Field("LightColor", &Cloud::LightColor)
        .Field("LightStep", &Cloud::LightStep)
        .Field("LightStrength", &Cloud::LightStrength)
        .Field("LightTransform", &Cloud::LightTransform)
        .Field("DrawLayer", &Cloud::DrawLayer);
}

void Cloud::OnEnable() {
    const auto* dome = SkyDome ? SkyDome->GetComponent<MeshFilter>() : nullptr;
    mesh = dome ? dome->GetSharedMesh() : nullptr;
    if (!mesh || !CloudShader || !CloudTexture) return;
    mesh->SetBounds({{}, Vector3{2e9f, 2e9f, 2e9f}}); // always in view
    material = New<Material>(*CloudShader);
    material->SetMainTexture(CloudTexture.Get());
}

void Cloud::OnDisable() {
    if (material) DestroyNow(material.Get());
}

// Runs before each draw, so a changed field shows in the same frame. Needs the material, which
// OnFrame checks.
void Cloud::SetValues() {
    material->SetInt("_TexTiling", CloudTextureTiling);
    material->SetFloat("_AlphaSaturation", AlphaSaturation);
    material->SetFloat("_RotateSpeed", RotateSpeed);
    material->SetColor("_SkyColor", SkyColor);
    material->SetKeyword("LIGHT_COLOR", EnableLightColor);
    if (!EnableLightColor) return;
    material->SetColor("_LightColor", LightColor);
    material->SetFloat("_LightStep", LightStep);
    material->SetFloat("_LightStrength", LightStrength);
    if (!LightTransform) return;
    // Points from the scene towards the light: a light that looks straight down, (0, -1, 0), gives
    // (0, 1, 0, 0).
    const Vector3 from = -LightTransform->GetForward();
    material->SetVector("_LightDir", {from.x, from.y, from.z, 0});
}

void Cloud::OnFrame() {
    if (!mesh || !material) return;
    SetValues();
    // With the identity matrix the vertices count as world positions: moving or scaling the dome's
    // object doesn't move the clouds.
    Graphics::DrawMesh(*mesh, Matrix4x4::identity, *material, 0, nullptr, 0, nullptr, false);
}

} // namespace Client

/*
 * Drives a gradient sky. Each frame makes the material if there is none, puts it into the active
 * render settings and writes the current fields to it, so scripts and the blending methods just
 * change fields and the next frame shows them. Gradients reach the shader as textures one pixel
 * wide, which are baked again when their colours or height change. `changed` and `oldSkybox`
 * remember where the sky was put and what it replaced, so that disabling can undo it.
 */
#include "render/atmosphere/sky/Sky.h"

#include "engine/graphics/Material.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"

namespace Client {

ENGINE_DESCRIBE(Sky) {
    type.Field("SkyboxShader", &Sky::skyboxShader)
        .Field("SkyGradient", &Sky::skyGradient)
        .Field("TextureSize", &Sky::textureSize)
        .Field("SunColor", &Sky::sunColor)
        .Field("SunOffset", &Sky::sunOffset)
        .Field("MoonTex", &Sky::moonTex)
        .Field("MoonRotX", &Sky::moonRotX)
        .Field("MoonRotY", &Sky::moonRotY)
        .Field("MoonSize", &Sky::moonSize)
        .Field("MoonAlpha", &Sky::moonAlpha)
        .Field("SpaceTex", &Sky::spaceTex)
        .Field("SpaceRotX", &Sky::spaceRotX)
        .Field("SpaceRotY", &Sky::spaceRotY)
        .Field("SpaceRotZ", &Sky::spaceRotZ)
        .Field("SpaceAlpha", &Sky::spaceAlpha)
        .Field("Stretch", &Sky::stretch)
        .Field("Exposure", &Sky::exposure)
        .OnePerObject();
}

// The shader is needed just to make the material. Another one set later has no effect until the
// sky has been disabled and enabled again.
void Sky::OnFrame() {
    if (!material && !skyboxShader) {
        Debug::LogWarning("【渐变天空盒】无法创建天空盒材质，天空盒已关闭", this);
        Debug::LogWarning("[Sky] It is off, as it has no `SkyboxShader`, such as shaders/atmosphere/GradientSky.shader");
        return SetEnabled(false);
    }
    if (!material) material = New<Material>(*skyboxShader);
    Install();
    SetValues();
}

void Sky::OnDisable() {
    // Has to come before the material is dropped, as GiveBack finds its own sky by comparing with
    // it.
    GiveBack();
    material = nullptr;
}

void Sky::Install() {
    RenderSettings& settings = RenderSettings::Active();
    // The old sky is saved just when the settings are new to this object. Saved on each frame, it
    // would be this sky's own material from the second frame on. GiveBack goes first because it
    // clears both fields.
    if (!(changed == &settings)) {
        GiveBack();
        changed = &settings;
        oldSkybox = settings.skybox;
    }
    settings.skybox = material;
}

// If another sky has taken this one's place, it will restore what was there before both.
void Sky::GiveBack() {
    // A sky that something else has put there since stays.
    if (changed && changed->skybox == material) changed->skybox = oldSkybox;
    // Say the scene had S, then A saved S and B saved A's material. When A goes, B's saved sky
    // becomes S, so B won't bring back the material of A later. The check of `old` keeps two nulls
    // from counting as a match.
    for (Object* other : StaticType().objects)
        if (auto& old = static_cast<Sky*>(other)->oldSkybox; old && old == material) old = oldSkybox;
    changed = nullptr;
    oldSkybox = nullptr;
}

// Called each frame, so it returns early if neither height nor colours differ from the last bake.
Texture2D* Sky::Bake::Update(const Gradient& wanted, int height) {
    const bool fits = texture && texture->height == height;
    if (fits && gradient == wanted) return texture.Get();
    if (!fits) {
        texture = New<Texture2D>(1, height, TextureFormat::RGBA32, false);
        // Without clamping, filtering at the top and bottom edges would mix in the colour of the
        // opposite end.
        texture->wrapMode = TextureWrapMode::Clamp;
    }
    gradient = wanted;
    std::vector<Color> colors;
    // Dividing by `height - 1` makes the last row reach the gradient's end: of 32 rows, row 0
    // takes 0 and row 31 takes 1. The height must be above 1, which the sizes of the enum keep.
    for (int i = 0; i < height; ++i) colors.push_back(gradient.Evaluate(static_cast<float>(i) / static_cast<float>(height - 1)));
    texture->SetPixels(colors);
    texture->Apply();
    return texture.Get();
}

void Sky::SetValues() {
    static const PropertyName stretchName("_Stretch"), exposureName("_Exposure"), sunOn("SUN_ON"), sunOff("SUN_OFF"),
        sunColorName("_SunColor"), sunOffsetName("_SunOffset"), moonOn("MOON_ON"), moonOff("MOON_OFF"), moonTexName("_MoonTex"),
        moonDirSize("_MoonDirSize"), moonAlphaName("_MoonAlpha"), spaceOn("SPACE_ON"), spaceOff("SPACE_OFF"), spaceTexName("_SpaceTex"),
        spaceTrans("_SpaceTrans"), spaceAlphaName("_SpaceAlpha"), blendOn("BLEND_ON"), blendTex("_BlendTex"),
        blendFactorName("_BlendFactor");
    const int height = static_cast<int>(textureSize);
    // Sets exactly one keyword of the pair and hands the choice back, so the values of a part that
    // is off aren't sent.
    const auto turn = [&](bool isOn, PropertyName on, PropertyName off) {
        material->SetKeyword(on, isOn);
        material->SetKeyword(off, !isOn);
        return isOn;
    };
    material->SetMainTexture(own.Update(skyGradient, height));
    material->SetFloat(stretchName, stretch);
    material->SetFloat(exposureName, exposure);
    // The brightness of the colour decides and its alpha doesn't count. The default gives 0.152 +
    // 0.188 + 0.003 = 0.343, so the sun is on.
    if (turn(0.299f * sunColor.r + 0.587f * sunColor.g + 0.114f * sunColor.b > 0, sunOn, sunOff)) {
        material->SetColor(sunColorName, sunColor);
        material->SetFloat(sunOffsetName, sunOffset);
    }
    if (turn(moonAlpha > 0, moonOn, moonOff)) {
        const Vector3 way = Quaternion::Euler(moonRotX, moonRotY, 0) * Vector3::forward;
        material->SetTexture(moonTexName, moonTex.Get());
        // A bigger moon has a smaller last number: size 0 gives 8, the default 0.8 gives 2, and 1
        // or more gives 0.5.
        material->SetVector(moonDirSize, {way.x, way.y, way.z, 8 - 7.5f * Maths::Clamp01(moonSize)});
        material->SetFloat(moonAlphaName, moonAlpha);
    }
    if (turn(spaceAlpha > 0, spaceOn, spaceOff)) {
        material->SetTexture(spaceTexName, spaceTex.Get());
        material->SetMatrix(spaceTrans, Matrix4x4::TRS({}, Quaternion::Euler(spaceRotX, spaceRotY, spaceRotZ), Vector3::one));
        material->SetFloat(spaceAlphaName, spaceAlpha);
    }
    material->SetKeyword(blendOn, isBlending);
    if (!isBlending) return;
    material->SetTexture(blendTex, other.Update(blendGradient, height));
    material->SetFloat(blendFactorName, blendFactor);
}

// Copies the gradient, so the caller needn't keep it. Null leaves a running blend as it is, while
// a new start during a blend goes back to factor 0.
void Sky::StartBlending(const Gradient* gradient) {
    if (!gradient) return Debug::LogWarning("【渐变天空盒】Gradient为null", this);
    isBlending = true;
    blendGradient = *gradient;
    blendFactor = 0;
}

bool Sky::CheckBlending() const {
    if (!isBlending) Debug::LogWarning("【渐变天空盒】没有在blending状态", this);
    return isBlending;
}

void Sky::UpdateBlending(float factor) {
    if (CheckBlending()) blendFactor = factor;
}

// Takes over the other colours in full, whatever the last factor was.
void Sky::StopBlending() {
    if (!CheckBlending()) return;
    skyGradient = blendGradient;
    isBlending = false;
}

} // namespace Client

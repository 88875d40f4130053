/*
 * Applies effects to a camera's finished picture and, in QxPPGrey, splits some layers off to a
 * second camera. The basic effect draws source to destination through a material made on first
 * use; GaussianBlur replaces that single draw with passes between two smaller textures, and
 * HightFogEffect swaps in a new material for each change of its settings. QxPPGrey makes its
 * second camera in OnLateFrame, brings it up to date in OnBeforeCull and undoes everything in End.
 * Its `taken` mask records which layers the first camera has lent.
 */
#include "render/builtin/PostEffectBase.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/object/text/Format.h"
#include "render/builtin/ImagePasses.h"

namespace Client {

ENGINE_DESCRIBE(PostEffectBase) { type.Field("shader", &PostEffectBase::shader).Field("_material", &PostEffectBase::material); }
ENGINE_DESCRIBE(HightFogEffect) {}
ENGINE_DESCRIBE(GaussianBlur) {
    type.Field("shader", &GaussianBlur::shader)
        .Field("_material", &GaussianBlur::material)
        .Field("BlurRadius", &GaussianBlur::BlurRadius)
        .Field("downSample", &GaussianBlur::downSample)
        .Field("iteration", &GaussianBlur::iteration);
}

// Null for a shader that is absent or unsupported, which callers take as a sign to skip the
// effect.
Ref<Material> MakeMaterial(Shader* shader) { return shader && shader->IsSupported() ? New<Material>(*shader) : nullptr; }

Material* PostEffectBase::GetMaterial() {
    // An existing material wins over `shader`, so changing the shader later has no effect while
    // there is one. After a failure the next call tries again.
    if (!material) material = MakeMaterial(shader.Get());
    return material.Get();
}

void PostEffectBase::OnImage(RenderTexture& source, RenderTexture& destination) {
    if (Material* own = GetMaterial()) Graphics::Blit(&source, &destination, own);
}

Material* GaussianBlur::GetMaterial() {
    // Found by name; the `shader` field plays no part here.
    if (!material) material = MakeMaterial(Shader::Find("Game/PostEffect/GaussianBlur"));
    return material.Get();
}

void GaussianBlur::OnImage(RenderTexture& source, RenderTexture& destination) {
    if (!GetMaterial()) return;
    static const PropertyName offsets("_offsets");
    RunPasses("GaussianBlur", source, [&](EffectPasses& passes) {
        // The limits keep the shift valid for an int. A `downSample` of 2 turns 1920 by 1080 into
        // 480 by 270, and tiny pictures keep at least one pixel each way.
        const int shift = std::clamp(downSample, 0, 30);
        const RenderTextureDescriptor size{
            .width = std::max(source.width >> shift, 1), .height = std::max(source.height >> shift, 1), .colorFormat = source.GetFormat()};
        // Two textures are needed because a pass can't read the one it is writing.
        const Target first = passes.Texture("_Blur1", size), second = passes.Texture("_Blur2", size);
        const auto radius = static_cast<float>(BlurRadius);
        passes.Draw({.source = Target::Of(source), .target = first});
        // Each round goes from `first` to `second` with an offset along y, then back with one
        // along x. The result is thus in `first` after any number of rounds; with 0 rounds the
        // picture is merely scaled down and up again.
        for (int i = 0; i < iteration; ++i) {
            material->SetVector(offsets, {0, radius, 0, 0});
            passes.Draw({.material = material.Get(), .source = first, .target = second});
            material->SetVector(offsets, {radius, 0, 0, 0});
            passes.Draw({.material = material.Get(), .source = second, .target = first});
        }
        passes.Draw({.source = first, .target = Target::Of(destination)});
    });
}

void HightFogEffect::OnBeforeRender() {
    if (auto* camera = GetComponent<Camera>()) camera->depthTextureMode = DepthTextureMode::Depth; // others may have taken it away
}

void HightFogEffect::SetHightFog(float fogDensity, const Color& fogColor, float fogStart, float fogEnd, float texScale,
                                 const Vector3& flowDir, float noiseIntensity, float noiseRate) {
    const Material* before = GetMaterial();
    if (!before || !before->GetShader() || !before->GetShader()->IsSupported()) return;
    // Keeps the field in step with the material, so GetMaterial would build one from the same
    // shader if the material were gone.
    shader = before->GetShader();
    const Ref<Material> fog = New<Material>(*before); // whoever holds the old one keeps it as it was
    fog->SetFloat("_FogDensity", fogDensity);
    fog->SetColor("_FogColor", fogColor);
    fog->SetFloat("_FogStart", fogStart);
    fog->SetFloat("_FogEnd", fogEnd);
    fog->SetFloat("_3DTexScale", texScale);
    fog->SetVector("_3DTexFlowDir", {flowDir.x, flowDir.y, flowDir.z, 0});
    fog->SetFloat("_NoiseIntensity", noiseIntensity);
    fog->SetFloat("_NoiseRate", noiseRate);
    // Put in place last, when all values are set. What isn't set above carries over from the
    // earlier material.
    material = fog;
}

} // namespace Client

namespace QxPPGrey {

ENGINE_DESCRIBE(QxPPGrey) {
    type.Field("tempCameraLayers", &QxPPGrey::tempCameraLayers);
    AfterCopy<QxPPGrey, &QxPPGrey::TakeOver>();
}

// The copied camera lacks these layers, too. It gets a second camera of its own.
void QxPPGrey::TakeOver(const QxPPGrey& source, const Copies& copies) {
    // The copied mask already lacks these layers, so the copy must know them to give them back.
    taken = source.taken;
    // There is something to destroy only if the second camera was copied along with the first.
    // OnLateFrame makes a new one when `companion` is null.
    if (Camera* second = copies.Of(source.companion)) DestroyNow(second->sceneObject);
}

// Adds and removes the second camera here, before the frame's cameras are chosen.
void QxPPGrey::OnLateFrame() {
    const auto* camera = GetComponent<Camera>();
    // Runs each frame while the camera is off or a pipeline asset is wanted. Repeating it changes
    // nothing, as End leaves no companion and an empty `taken`.
    if (!camera || !camera->GetEnabled() || RenderPipelineManager::WantedAsset()) return End();
    if (companion) return;
    const std::string name = Format("Camera id{0} for {1}", GetInstanceID(), camera->GetInstanceID());
    companion = SceneObject::Make(name)->AddComponent<Camera>();
    companion->transform->SetParent(transform->GetParent());
    // Gives the new camera its settings at once, ahead of the first OnBeforeCull.
    Follow(*camera);
}

void QxPPGrey::OnBeforeCull() {
    if (!companion) return;
    auto& camera = *GetComponent<Camera>();
    // Lent layers return before the split is worked out again. With a mask of 0b0111 and
    // `tempCameraLayers` 0b1100, `taken` is 0b0100 and 0b0011 remains; without this step the next
    // frame would find nothing to take, and End couldn't restore the layer. Layer 0b1000, which
    // the camera never had, isn't recorded.
    camera.cullingMask |= taken;
    Follow(camera);
    taken = camera.cullingMask & tempCameraLayers.value;
    camera.cullingMask &= ~taken;
}

void QxPPGrey::Follow(const Camera& camera) {
    // Copies everything first, as the lines below replace parts of it. One more in depth makes
    // this camera draw after the other, and clearing only depth keeps the picture beneath while
    // its layers appear on top.
    companion->CopyFrom(camera);
    companion->depth = camera.depth + 1;
    companion->clearFlags = CameraClearFlags::Depth;
    companion->cullingMask = tempCameraLayers.value;
}

void QxPPGrey::End() {
    if (const auto ended = std::exchange(companion, nullptr)) DestroyNow(ended->sceneObject);
    if (auto* camera = GetComponent<Camera>()) camera->cullingMask |= taken;
    // Emptied once the layers are back, or a later call would add them again to a mask changed
    // meanwhile.
    taken = 0;
}

} // namespace QxPPGrey

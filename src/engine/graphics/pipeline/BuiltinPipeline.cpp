/*
 * Renders what one camera sees, either with the objects' own materials or, in DrawWith, with one
 * shader for them. Both ways start with Begin, which runs the callbacks and fills `results` by
 * culling; lights and draws then work from these. Draw goes straight to the camera's target if it
 * can, and through temporary textures if there are image effects or filled command buffers.
 * Camera::current is set for the duration and put back afterwards, so one camera may be rendered
 * within another's turn.
 */
#include "engine/graphics/pipeline/BuiltinPipeline.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/RenderSettings.h"

#include <algorithm>

namespace Engine {

namespace {

// Passes the four numbers as an array that starts at x.
void SetGlobal(const char* name, const Vector4& value) { Device::globals.SetNumbers(ShaderNames::Id(name), {&value.x, 4}); }

} // namespace

void BuiltinPipeline::Begin() {
    // Runs before the camera's properties are set and culling is done, so what a callback changes
    // on the camera still counts for both. Changes made in BeforeRender come too late for culling.
    CameraBehaviour::BeforeCull(camera);
    context.SetupCameraProperties(camera);
    results = context.Cull(camera.GetCullingParameters());
    CameraBehaviour::BeforeRender(camera);
    RenderSettings::Active().SetShaderValues(); // again, as the callbacks may have changed them
    // Comes after SetShaderValues, which could otherwise put the fog back for a camera that does
    // not see it.
    if (!SeesFog(camera)) SetGlobal("FogParams", {});
}

void BuiltinPipeline::Draw() {
    Camera* outer = std::exchange(Camera::current, &camera);
    Begin();
    // Effects are gathered in the order of the components, which is the order in which they are
    // applied.
    std::vector<CameraBehaviour*> effects; // allocates only where there are some
    for (const Ref<Component>& component : camera.sceneObject->Components())
        if (auto* effect = Cast<CameraBehaviour>(component.Get()); effect && effect->Wants(CameraBehaviour::Calls::Image))
            effects.push_back(effect);
    // Buffers without content do not count, so they do not force the detour through temporary
    // textures.
    const bool hasBuffers = std::ranges::any_of(camera.buffers, [](const auto& buffers) {
        return std::ranges::any_of(buffers, [](const auto& one) { return one->SizeInBytes() > 0; });
    });
    if (effects.empty() && !hasBuffers) {
        Targets::Bind(Target::Camera());
        DrawScene();
        CameraBehaviour::AfterRender(camera);
    } else
        DrawAside(effects);
    Targets::EndCamera();
    Camera::current = outer;
}

void BuiltinPipeline::DrawScene() {
    Clear();
    SetLights();
    // Depth is copied between the opaque and the transparent things, so the copy holds the opaque
    // ones alone. The skybox follows them and has to fill only what they left uncovered. The two
    // queue ranges meet without overlap, so nothing is drawn twice.
    DrawThings(SortingCriteria::Opaque, 0, RenderQueue::lastOpaque);
    if (camera.depthTextureMode == DepthTextureMode::Depth) CopyDepth();
    if (camera.clearFlags == CameraClearFlags::Skybox) context.DrawSkybox(camera);
    RunBuffers(CameraEvent::BeforeTransparent);
    DrawThings(SortingCriteria::Transparent, RenderQueue::lastOpaque + 1, RenderQueue::last);
    RunBuffers(CameraEvent::BeforeImageEffects);
}

void BuiltinPipeline::Clear() const {
    const bool clearsColor = camera.ClearsColor();
    // A clear ignores the viewport, so only the scissor keeps it within the camera's part of the
    // target. It is reset afterwards, as it would cut later draws too.
    Device::SetScissor(camera.PixelRect());
    // Clearing color includes depth, while the flag Depth clears depth alone.
    Device::Clear(clearsColor, clearsColor || camera.clearFlags == CameraClearFlags::Depth, camera.backgroundColor);
    Device::SetScissor({});
}

// Sets the sun as the main light, and a few lamps in lists.
void BuiltinPipeline::SetLights() {
    const int main = results.GetMainLightIndex();
    const VisibleLight* sun = main < 0 ? nullptr : &results.GetVisibleLights()[static_cast<size_t>(main)];
    const Color color = sun ? sun->finalColor : Color::clear;
    // Without a sun, shaders still get a valid direction, straight up, and a color of zero that
    // adds no light.
    SetGlobal("_MainLightDirection", sun ? sun->GetPlace() : Vector4{0, 1, 0, 0});
    SetGlobal("_MainLightColor", {color.r, color.g, color.b, color.a});
    results.SetLamps(main, QualitySettings::Current().pixelLightCount);
}

void BuiltinPipeline::DrawThings(int criteria, int queueMin, int queueMax) {
    using enum PerObjectData::Bits;
    const DrawingSettings drawing{.camera = &camera,
                                  .criteria = criteria,
                                  .tags = PassTags::ofCameras,
                                  .enableInstancing = true,
                                  .perObjectData = LightProbe | ReflectionProbes | Lightmaps | LightData | LightIndices};
    context.DrawRenderers(results, drawing, {.queueMin = queueMin, .queueMax = queueMax});
}

void BuiltinPipeline::RunBuffers(CameraEvent event) {
    const auto buffers = camera.GetCommandBuffers(event);
    for (size_t i = 0; i < buffers.size(); ++i) {
        context.Execute(*buffers[i]);
        // A buffer may have bound another target, so the camera's is bound again for the next
        // buffer and for the draws that follow.
        Targets::Bind(Target::Camera());
    }
}

void BuiltinPipeline::CopyDepth() const {
    static const int depthTexture = ShaderNames::Id("_CameraDepthTexture");
    RenderTexture* depth = Device::Target().depth;
    if (!depth) return;
    // Size and depth bits are those of the bound target, so the copy needs no scaling.
    const RenderTextureDescriptor descriptor{
        .width = depth->width, .height = depth->height, .colorFormat = RenderTextureFormat::Depth, .depthBufferBits = depth->GetDepth()};
    Device::Copy(*depth, Targets::GetTemporary(depthTexture, descriptor));
}

// The picture is drawn beside the target and goes from effect to effect until it gets there. So neither effects nor buffers see what other
// cameras have drawn round it, and light may be brighter than the target can hold.
void BuiltinPipeline::DrawAside(std::span<CameraBehaviour* const> effects) {
    // The area is measured before `rect` is widened to the whole target. A camera on the right
    // half of 1920 x 1080 thus gets textures of 960 x 1080 and fills them completely.
    const Rect pixels = camera.PixelRect(), rect = std::exchange(camera.rect, {0, 0, 1, 1});
    const RenderTextureDescriptor descriptor{.width = Maths::ToInt(pixels.width),
                                             .height = Maths::ToInt(pixels.height),
                                             .colorFormat =
                                                 camera.allowHDR ? RenderTextureFormat::DefaultHDR : RenderTextureFormat::Default,
                                             .depthBufferBits = 24};
    Ref<RenderTexture> source = RenderTexture::GetTemporary(descriptor), destination = RenderTexture::GetTemporary(descriptor);
    // These flags keep the colors already there, so they are fetched first, while the camera's
    // buffers still lead to its own target.
    if (camera.clearFlags == CameraClearFlags::Depth || camera.clearFlags == CameraClearFlags::Nothing)
        Targets::CopyPart(camera.GetTarget(), pixels, *source);
    const Ref<RenderTexture> color = std::exchange(camera.colorBuffer, source), depth = std::exchange(camera.depthBuffer, source);
    Targets::Bind(Target::Camera());
    // Clear leaves depth alone for this flag, but the depth of a temporary texture has no meaning
    // for this picture.
    if (camera.clearFlags == CameraClearFlags::Nothing) Device::Clear(false, true);
    DrawScene();
    CameraBehaviour::AfterRender(camera);
    camera.colorBuffer = color, camera.depthBuffer = depth;
    for (CameraBehaviour* effect : effects) {
        // `source` holds the latest picture. An effect that draws nothing causes no swap, so the
        // next one gets the same source. If the first and third of three effects draw, the third
        // reads the first one's picture, and its own ends up in `source`.
        destination->hasNewPicture = false;
        effect->Image(*source, *destination);
        if (destination->hasNewPicture) std::swap(source, destination);
    }
    // Restored before the last copy, so that the picture lands in the camera's own part of the
    // target.
    camera.rect = rect;
    Targets::Copy(Target::Of(*source), Target::Camera());
    RenderTexture::ReleaseTemporary(source.Get());
    RenderTexture::ReleaseTemporary(destination.Get());
}

// Draws in a single pass, without skybox, command buffers or image effects, though the callbacks
// of Begin and AfterRender still run. `tag` selects the passes, and the material made from
// `shader` replaces those of the objects.
void BuiltinPipeline::DrawWith(Shader& shader, std::string_view tag) {
    Camera* outer = std::exchange(Camera::current, &camera);
    Begin();
    Targets::Bind(Target::Camera());
    Clear();
    SetLights();
    const Ref<Material> material = New<Material>(shader);
    const int tags[] = {ShaderNames::Id(tag)};
    context.DrawRenderers(results,
                          {.camera = &camera, .criteria = SortingCriteria::Opaque, .tags = tags, .overrideMaterial = material.Get()}, {});
    CameraBehaviour::AfterRender(camera);
    Targets::EndCamera();
    Camera::current = outer;
}

} // namespace Engine

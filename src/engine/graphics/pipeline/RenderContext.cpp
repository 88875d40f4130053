/*
 * Carries out the drawing calls of a pipeline. SetupCameraProperties sets the view and the global
 * shader values that later draws rely on, so it comes first for a camera. Renderers and shadows
 * each go through a DrawList that is filled and submitted within the call, while the skybox is
 * submitted directly as a cube around the eye.
 */
#include "engine/graphics/pipeline/RenderContext.h"

#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/DrawList.h"
#include "engine/graphics/pipeline/RecordedSurface.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/graphics/scene/Skybox.h"
#include "engine/platform/Time.h"

namespace Engine {

void RenderContext::SetupCameraProperties(Camera& camera) {
    static const int position = ShaderNames::Id("_WorldSpaceCameraPos"), values = ShaderNames::Id("CameraParams"),
                     screen = ShaderNames::Id("_ScreenParams");
    camera.lastDrawn = Time::GetFrameCount();
    Targets::UseCamera(&camera);
    const Matrix4x4 view = camera.GetWorldToCameraMatrix();
    Device::SetViewProjection(view, camera.GetProjectionMatrix());
    const Vector3 eye = camera.transform->GetPosition();
    const Rect pixels = camera.PixelRect();
    Device::globals.SetNumbers(position, {{eye.x, eye.y, eye.z, 1}});
    const bool isMain = camera.sceneObject->tag == "MainCamera";
    Device::globals.SetNumbers(
        values, {{camera.nearClipPlane, camera.farClipPlane, static_cast<float>(camera.orthographic), static_cast<float>(isMain)}});
    // The last two numbers are one plus the size of a pixel: a picture 100 pixels wide and 200
    // high gives 1.01 and 1.005.
    Device::globals.SetNumbers(screen, {{pixels.width, pixels.height, 1 + 1 / pixels.width, 1 + 1 / pixels.height}});
    Device::SetScissor({});
    Device::SetInvertCulling(!view.Mirrors()); // the usual view does, as it looks along -z
}

void RenderContext::DrawRenderers(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering,
                                  const RenderStateBlock& state) {
    // Without tags no pass could match, so no list is built.
    if (drawing.tags.all.empty()) return;
    DrawList list(results, drawing, filtering, state);
    list.Add(results.GetRenderers());
    list.AddCanvases();
    list.Submit();
}

// Reads what passes for shadows get: how far along the light, and how far inwards where it grazes.
static Vector3 FindShadowBias() {
    static const int bias = ShaderNames::Id("_ShadowBias"), direction = ShaderNames::Id("_LightDirection");
    const std::span<const float> amounts = Device::globals.Numbers(bias), light = Device::globals.Numbers(direction);
    // Both amounts are added and applied along the light's direction. Amounts of 0.1 and 0.05 with
    // the direction (0, 1, 0) give (0, 0.15, 0). While either global is unset, nothing is shifted.
    return amounts.empty() || light.empty() ? Vector3::zero : Vector3{light[0], light[1], light[2]} * (amounts[0] + amounts[1]);
}

void RenderContext::DrawShadows(const ShadowDrawingSettings& settings) {
    // These are the preferred tags, the camera's passes the full list. A shader with a
    // ShadowCaster pass draws it in place of Forward; one without it casts its shadow with the
    // passes that cameras draw. SRPDefaultUnlit passes are drawn in both cases.
    static const std::array casters = {ShaderNames::Id("ShadowCaster")};
    // The index is used unchecked, so it must be that of a visible light in the same culling
    // results.
    const Light& light = *settings.results.GetVisibleLights()[static_cast<size_t>(settings.lightIndex)].light;
    const DrawingSettings drawing{.camera = settings.results.GetParameters().camera,
                                  .criteria = SortingCriteria::StateChanges,
                                  .tags = {PassTags::ofCameras, casters},
                                  .isForDepth = true,
                                  .enableInstancing = true};
    FilteringSettings filtering = settings.filtering;
    // The light's own layers replace whatever mask the caller gave.
    filtering.renderingLayerMask = light.renderingLayerMask;
    const RenderStateBlock state;
    DrawList list(settings.results, drawing, filtering, state);
    list.shadowBias = FindShadowBias();
    // Casters are looked up by the planes of the split, not taken from the camera's culling
    // results, since an object out of the camera's sight can still throw a shadow into it.
    list.Add(RendererTable::FindCasters(settings.splitData.planes));
    list.Submit();
}

void RenderContext::DrawSkybox(Camera& camera) {
    // An active Skybox on the camera wins if it has a material; otherwise the scene's is used.
    // Without either, nothing is drawn.
    const auto* own = camera.GetComponent<Skybox>();
    Material* material = own && own->IsActiveAndEnabled() ? own->material.Get() : nullptr;
    if (!material) material = RenderSettings::Active().skybox.Get();
    if (!material) return;
    static const int eyePose = ShaderNames::Id("MatrixInvV");
    const std::span<const float> pose = Device::globals.Numbers(eyePose); // a mirrored view has another one than the camera
    auto& cube = static_cast<Mesh&>(*BuiltinAssets::Find("builtin/cube"));
    // Elements 12 to 14 are the translation of the inverse view matrix, which is the eye's
    // position. The view must therefore be set before this call.
    const Matrix4x4 localToWorld = Matrix4x4::Translate({pose[12], pose[13], pose[14]});
    ObjectRecord record;
    ObjectData::FillAlone({&localToWorld, 1}, {&record, 1});
    RecordedSurface(*material, -1).Submit({.geometry = cube.GetGeometry(0), .objects = {&record, 1}});
}

void RenderContext::Execute(const CommandBuffer& buffer) { buffer.Execute(); }

} // namespace Engine

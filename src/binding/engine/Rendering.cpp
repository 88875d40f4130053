#include "binding/Table.h"
#include "engine/graphics/ShaderVariantCollection.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/LineRenderer.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/graphics/volume/Volume.h"
#include "engine/object/Actions.h"

namespace Client {

// Cameras and lights.

static void Bind(ClassTable<Camera>& type) {
    type.Sealed()
        .Function("Reset", &Camera::Reset)
        .Function("WorldToScreenPoint", &Camera::WorldToScreenPoint)
        .Function("WorldToViewportPoint", &Camera::WorldToViewportPoint)
        .Function("ScreenToWorldPoint", &Camera::ScreenToWorldPoint)
        .Function("ScreenPointToRay", &Camera::ScreenPointToRay)
        .NoConstructor()
        .Static("main", &Camera::Main)
        .Static("current", [] { return Camera::current; })
        .Variable("nearClipPlane", &Camera::nearClipPlane)
        .Variable("fieldOfView", &Camera::fieldOfView)
        .Variable("allowHDR", &Camera::allowHDR)
        .Variable("orthographic", &Camera::orthographic)
        .Variable("depth", &Camera::depth)
        .ReadOnly("velocity", &Camera::GetVelocity)
        .Variable("cullingMask", &Camera::cullingMask)
        .Variable("cameraType", &Camera::cameraType)
        .Variable("backgroundColor", &Camera::backgroundColor)
        .Variable("clearFlags", &Camera::clearFlags)
        .Variable("rect", &Camera::rect)
        .Variable("targetTexture", &Camera::GetTargetTexture, &Camera::SetTargetTexture)
        .Variable("worldToCameraMatrix", &Camera::GetWorldToCameraMatrix, &Camera::SetWorldToCameraMatrix)
        .Variable("projectionMatrix", &Camera::GetProjectionMatrix, &Camera::SetProjectionMatrix)
        .Variable("scene", &Camera::scene);
}
EXPOSE(ClassTable, Camera)

ENGINE_DELEGATE_FAMILY(CameraCallback, void, Camera*);
EXPOSE_DELEGATE("Engine.Camera.CameraCallback", CameraCallback)

static void Bind(EnumTable<CameraClearFlags>& type) {
    type.Value("Color", CameraClearFlags::SolidColor)
        .Value("SolidColor", CameraClearFlags::SolidColor)
        .Value("Depth", CameraClearFlags::Depth)
        .Value("Nothing", CameraClearFlags::Nothing);
}
EXPOSE(EnumTable, CameraClearFlags, "Engine.CameraClearFlags")

static void Bind(ClassTable<Light>& type) {
    type.Function("Reset", &Light::Reset)
        .NoConstructor()
        .Variable("type", &Light::type)
        .Variable("shape", &Light::shape)
        .Variable("color", &Light::color)
        .Variable("intensity", &Light::intensity)
        .Variable("range", &Light::range)
        .Variable("cullingMask", &Light::cullingMask)
        .Variable("cookie", &Light::cookie);
}
EXPOSE(ClassTable, Light)

static void Bind(EnumTable<LightType>& type) { type.Value("Point", LightType::Point); }
EXPOSE(EnumTable, LightType, "Engine.LightType")

static void Bind(ClassTable<ReflectionProbe>& type) {
    type.Sealed()
        .Function("Reset", &ReflectionProbe::Reset)
        .NoConstructor()
        .Variable("size", &ReflectionProbe::size)
        .Variable("center", &ReflectionProbe::center)
        .Variable("nearClipPlane", &ReflectionProbe::nearClipPlane)
        .Variable("intensity", &ReflectionProbe::intensity)
        .ReadOnly("bounds", &ReflectionProbe::GetBounds)
        .Variable("hdr", &ReflectionProbe::hdr)
        .Variable("resolution", &ReflectionProbe::resolution)
        .Variable("cullingMask", &ReflectionProbe::cullingMask)
        .Variable("clearFlags", &ReflectionProbe::clearFlags)
        .Variable("backgroundColor", &ReflectionProbe::backgroundColor)
        .Variable("mode", &ReflectionProbe::mode)
        .ReadOnly("texture", &ReflectionProbe::texture);
}
EXPOSE(ClassTable, ReflectionProbe)

// Renderers.

static void Bind(ClassTable<Renderer>& type) {
    type.NoConstructor()
        .Variable("bounds", &Renderer::GetBounds, &Renderer::SetBounds)
        .Variable("enabled", &Renderer::GetEnabled, &Renderer::SetEnabled)
        .ReadOnly("isVisible", &Renderer::IsVisible)
        .Variable("sortingOrder", &Renderer::sortingOrder)
        .Variable("materials", &Renderer::GetMaterials, &Renderer::SetMaterials)
        .Variable("material", &Renderer::GetMaterial, &Renderer::SetMaterial)
        .Variable("sharedMaterial", &Renderer::GetSharedMaterial, &Renderer::SetSharedMaterial)
        .Variable("sharedMaterials", &Renderer::GetSharedMaterials, &Renderer::SetSharedMaterials);
}
EXPOSE(ClassTable, Renderer)

static void Bind(ClassTable<MeshRenderer>& type) { type.NoConstructor(); }
EXPOSE(ClassTable, MeshRenderer)

static void Bind(ClassTable<SkinnedMeshRenderer>& type) {
    type.NoConstructor()
        .Variable("quality", &SkinnedMeshRenderer::quality)
        .Variable("updateWhenOffscreen", &SkinnedMeshRenderer::updateWhenOffscreen)
        .Variable("bones", &SkinnedMeshRenderer::bones);
}
EXPOSE(ClassTable, SkinnedMeshRenderer)

static void Bind(EnumTable<SkinQuality>& type) {
    type.Value("Auto", SkinQuality::Auto)
        .Value("Bone1", SkinQuality::Bone1)
        .Value("Bone2", SkinQuality::Bone2)
        .Value("Bone4", SkinQuality::Bone4);
}
EXPOSE(EnumTable, SkinQuality, "Engine.SkinQuality")

static void Bind(EnumTable<SkinWeights>&) {}
EXPOSE(EnumTable, SkinWeights, "Engine.SkinWeights")

static void Bind(ClassTable<SpriteRenderer>& type) {
    type.Sealed()
        .NoConstructor()
        .Variable("sprite", &SpriteRenderer::sprite)
        .Variable("size", &SpriteRenderer::GetSize, &SpriteRenderer::SetSize)
        .Variable("color", &SpriteRenderer::color);
}
EXPOSE(ClassTable, SpriteRenderer)

static void Bind(ClassTable<LineRenderer>& type) {
    type.Function("SetPosition", &LineRenderer::SetPosition)
        .Function("GetPosition", &LineRenderer::GetPosition)
        .NoConstructor()
        .Variable("loop", &LineRenderer::loop)
        .Variable("positionCount", &LineRenderer::GetPositionCount, &LineRenderer::SetPositionCount)
        .Variable("alignment", &LineRenderer::alignment);
}
EXPOSE(ClassTable, LineRenderer)

static void Bind(ClassTable<TrailRenderer>& type) {
    type.Function("SetPosition", &TrailRenderer::SetPosition)
        .Function("GetPosition", &TrailRenderer::GetPosition)
        .Function("Clear", &TrailRenderer::Clear)
        .NoConstructor()
        .Variable("time", &TrailRenderer::time)
        .ReadOnly("positionCount", &TrailRenderer::GetPositionCount)
        .Variable("alignment", &TrailRenderer::alignment);
}
EXPOSE(ClassTable, TrailRenderer)

// What still things share is found at drawing time.
struct StaticBatchingUtility {};
static void Bind(ClassTable<StaticBatchingUtility>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, StaticBatchingUtility, "Engine.StaticBatchingUtility")

static void Bind(EnumTable<PrimitiveType>& type) {
    type.Value("Capsule", PrimitiveType::Capsule).Value("Cube", PrimitiveType::Cube).Value("Plane", PrimitiveType::Plane);
}
EXPOSE(EnumTable, PrimitiveType, "Engine.PrimitiveType")

static void Bind(ClassTable<SceneObject>& type) { type.Function("CreatePrimitive", &SceneObject::CreatePrimitive); }
EXPOSE(ClassTable, SceneObject)

// Settings.

template <auto Field> static auto GetSetting() { return RenderSettings::Active().*Field; }
template <auto Field, class T> static void SetSetting(const T& value) { RenderSettings::Active().*Field = value; }

static void Bind(ClassTable<RenderSettings>& type) {
    using Settings = RenderSettings;
    type.Static("fog", &GetSetting<&Settings::fog>, &SetSetting<&Settings::fog, bool>)
        .Static("fogStartDistance", &GetSetting<&Settings::fogStartDistance>, &SetSetting<&Settings::fogStartDistance, float>)
        .Static("fogEndDistance", &GetSetting<&Settings::fogEndDistance>, &SetSetting<&Settings::fogEndDistance, float>)
        .Static("fogColor", &GetSetting<&Settings::fogColor>, &SetSetting<&Settings::fogColor, Color>)
        .Static("ambientLight", &GetSetting<&Settings::ambientSkyColor>, &SetSetting<&Settings::ambientSkyColor, Color>)
        .Static("skybox", &GetSetting<&Settings::skybox>, &SetSetting<&Settings::skybox, Ref<Material>>)
        .Static("sun", &GetSetting<&Settings::sun>, &SetSetting<&Settings::sun, Ref<Light>>);
}
EXPOSE(ClassTable, RenderSettings)

static void Bind(LibraryTable<QualitySettings>& type) {
    type.Function("SetQualityLevel", [](int level) { QualitySettings::SetQualityLevel(level); })
        .Function("SetQualityLevel", [](int level, bool) { QualitySettings::SetQualityLevel(level); }) // dear changes come at once, too
        .Function("GetQualityLevel", &QualitySettings::GetQualityLevel)
        .Equality()
        .Static("names", &QualitySettings::GetNames);
}
EXPOSE(LibraryTable, QualitySettings, "Engine.QualitySettings")

static void Bind(ClassTable<Rendering::Volume>& type) {
    type.Variable("priority", &Rendering::Volume::priority)
        .Variable("weight", &Rendering::Volume::weight)
        .Variable("profile", &Rendering::Volume::profile);
}
EXPOSE(ClassTable, Rendering::Volume)

static void Bind(ClassTable<ShaderVariantCollection>& type) {
    type.Function("Clear", &ShaderVariantCollection::Clear)
        .Function("Add", &ShaderVariantCollection::Add)
        .Function("Remove", &ShaderVariantCollection::Remove)
        .Function("Contains", &ShaderVariantCollection::Contains)
        .Constructor<>();
}
EXPOSE(ClassTable, ShaderVariantCollection)

} // namespace Client

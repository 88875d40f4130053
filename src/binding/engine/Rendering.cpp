/*
 * Describes cameras, lights, renderers and global render settings to the script side as tables of
 * named functions and properties. The Bind overloads differ in the table type they take, and an
 * EXPOSE line for the same type follows each one. Inside a Bind, one chain of calls ties script
 * names to member functions, data members or small lambdas, so a script call or read ends in the
 * engine class itself. The tables keep no state of their own; the render settings are looked up
 * again whenever a script touches them.
 */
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
    // The name `current` goes through a lambda that reads the static member at the time of the
    // call, and no writer is given for it, so scripts can look at the current camera but not
    // replace it. The matrices and the target texture have getter and setter pairs, so a script's
    // assignment runs the Camera setter, whereas `cameraType` and `scene` are bound straight to
    // their members.
    type.Sealed()
        .Function("Reset", &Camera::Reset)
        .Function("ScreenPointToRay", &Camera::ScreenPointToRay)
        .NoConstructor()
        .Static("main", &Camera::Main)
        .Static("current", [] { return Camera::current; })
        .Fields("nearClipPlane fieldOfView allowHDR orthographic depth cullingMask backgroundColor clearFlags rect")
        .ReadOnly("velocity", &Camera::GetVelocity)
        .Variable("cameraType", &Camera::cameraType)
        .Variable("targetTexture", &Camera::GetTargetTexture, &Camera::SetTargetTexture)
        .Variable("worldToCameraMatrix", &Camera::GetWorldToCameraMatrix, &Camera::SetWorldToCameraMatrix)
        .Variable("projectionMatrix", &Camera::GetProjectionMatrix, &Camera::SetProjectionMatrix)
        .Variable("scene", &Camera::scene)
        .Plain()
        .Function("WorldToScreenPoint", &Camera::WorldToScreenPoint)
        .Function("WorldToViewportPoint", &Camera::WorldToViewportPoint)
        .Function("ScreenToWorldPoint", &Camera::ScreenToWorldPoint);
}
EXPOSE(ClassTable, Camera)

ENGINE_DELEGATE_FAMILY(CameraCallback, void, Camera*);
// The script name nests the delegate inside Camera, while the C++ name stands directly in the
// namespace. That is why the full script name is spelled out here.
EXPOSE_DELEGATE("Engine.Camera.CameraCallback", CameraCallback)

EXPOSE_ENUM_VALUES("Engine.CameraClearFlags", CameraClearFlags, Color, SolidColor, Depth, Nothing)

static void Bind(ClassTable<Light>& type) {
    // Fields takes its names as one text, separated by spaces. They are not member pointers, so a
    // search or rename that follows C++ symbols passes them by, and this string has to be kept in
    // step by hand.
    type.Function("Reset", &Light::Reset).NoConstructor().Fields("type shape color intensity range cullingMask cookie");
}
EXPOSE(ClassTable, Light)

EXPOSE_ENUM_VALUES("Engine.LightType", LightType, Point)

static void Bind(ClassTable<ReflectionProbe>& type) {
    // `bounds` is worked out by a getter and `texture` is read from its member, but both are read
    // only: a script changes the probe through the names listed in Fields.
    type.Sealed()
        .Function("Reset", &ReflectionProbe::Reset)
        .NoConstructor()
        .Fields("size center nearClipPlane intensity hdr resolution cullingMask clearFlags backgroundColor mode")
        .ReadOnly("bounds", &ReflectionProbe::GetBounds)
        .ReadOnly("texture", &ReflectionProbe::texture);
}
EXPOSE(ClassTable, ReflectionProbe)

// Renderers.

static void Bind(ClassTable<Renderer>& type) {
    // The four material names each have their own getter and setter pair in Renderer. Keep them
    // apart when editing, because `material` and `sharedMaterial` look alike here but call
    // different functions.
    type.NoConstructor()
        .Variable("bounds", &Renderer::GetBounds, &Renderer::SetBounds)
        .Variable("enabled", &Renderer::GetEnabled, &Renderer::SetEnabled)
        .ReadOnly("isVisible", &Renderer::IsVisible)
        .Fields("sortingOrder")
        .Variable("materials", &Renderer::GetMaterials, &Renderer::SetMaterials)
        .Variable("material", &Renderer::GetMaterial, &Renderer::SetMaterial)
        .Variable("sharedMaterial", &Renderer::GetSharedMaterial, &Renderer::SetSharedMaterial)
        .Variable("sharedMaterials", &Renderer::GetSharedMaterials, &Renderer::SetSharedMaterials);
}
EXPOSE(ClassTable, Renderer)

static void Bind(ClassTable<MeshRenderer>& type) { type.NoConstructor(); }
EXPOSE(ClassTable, MeshRenderer)

static void Bind(ClassTable<SkinnedMeshRenderer>& type) {
    // `bones` is bound to the data member itself, so no setter runs when a script assigns it. Work
    // that must follow a change of bones cannot be hung on this binding as it stands.
    type.NoConstructor().Fields("quality updateWhenOffscreen").Variable("bones", &SkinnedMeshRenderer::bones);
}
EXPOSE(ClassTable, SkinnedMeshRenderer)

EXPOSE_ENUM("Engine.SkinQuality", SkinQuality)

EXPOSE_ENUM_VALUES("Engine.SkinWeights", SkinWeights)

static void Bind(ClassTable<SpriteRenderer>& type) {
    // Sprite and size are assigned through setters, so whatever SpriteRenderer does on a change
    // also happens when the change comes from a script.
    type.Sealed()
        .NoConstructor()
        .Fields("color")
        .Variable("sprite", &SpriteRenderer::GetSprite, &SpriteRenderer::SetSprite)
        .Variable("size", &SpriteRenderer::GetSize, &SpriteRenderer::SetSize);
}
EXPOSE(ClassTable, SpriteRenderer)

static void Bind(ClassTable<LineRenderer>& type) {
    // `positionCount` can be written here, so a script can set the number of points through
    // SetPositionCount as well as fill single points through SetPosition.
    type.Function("SetPosition", &LineRenderer::SetPosition)
        .Function("GetPosition", &LineRenderer::GetPosition)
        .NoConstructor()
        .Fields("loop")
        .Variable("positionCount", &LineRenderer::GetPositionCount, &LineRenderer::SetPositionCount)
        .Variable("alignment", &LineRenderer::alignment);
}
EXPOSE(ClassTable, LineRenderer)

static void Bind(ClassTable<TrailRenderer>& type) {
    // Unlike the line renderer's table, this one gives `positionCount` no setter. A script can
    // move points, read them or call Clear, but cannot choose how many there are by assigning the
    // count.
    type.Function("SetPosition", &TrailRenderer::SetPosition)
        .Function("GetPosition", &TrailRenderer::GetPosition)
        .Function("Clear", &TrailRenderer::Clear)
        .NoConstructor()
        .Fields("time")
        .ReadOnly("positionCount", &TrailRenderer::GetPositionCount)
        .Variable("alignment", &TrailRenderer::alignment);
}
EXPOSE(ClassTable, TrailRenderer)

// Does nothing: what still objects share is found when they are drawn.
struct StaticBatchingUtility {};
// The empty struct serves as the type that the table needs, and a constructor without arguments is
// its one entry.
static void Bind(ClassTable<StaticBatchingUtility>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, StaticBatchingUtility, "Engine.StaticBatchingUtility")

EXPOSE_ENUM("Engine.PrimitiveType", PrimitiveType)

// Settings.

template <auto Field> static auto GetSetting() { return RenderSettings::Active().*Field; }
// Field is a member pointer passed as a template argument, so each setting gets a plain function
// of its own with nothing captured. Active() is asked on every call, not once when the table is
// built, so a write reaches the settings that are active at that moment. T must be written out
// where the address is taken, as there is no argument to deduce it from.
template <auto Field, class T> static void SetSetting(const T& value) { RenderSettings::Active().*Field = value; }

// Scripts see these as statics of the class, although the values live in the object that Active()
// returns. The script name `ambientLight` stands for the member `ambientSkyColor`; the other names
// match their members.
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
    // The second form accepts a flag so that calls with two arguments find a match, then drops it:
    // (2, true) and (2, false) both end in SetQualityLevel(2). `names` has a getter only.
    type.Function("SetQualityLevel", [](int level) { QualitySettings::SetQualityLevel(level); })
        .Function("SetQualityLevel", [](int level, bool) { QualitySettings::SetQualityLevel(level); }) // with all expensive changes at once
        .Function("GetQualityLevel", &QualitySettings::GetQualityLevel)
        .Equality()
        .Static("names", &QualitySettings::GetNames);
}
EXPOSE(LibraryTable, QualitySettings, "Engine.QualitySettings")

static void Bind(ClassTable<Rendering::Volume>& type) { type.Fields("priority weight profile"); }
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

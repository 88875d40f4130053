/*
 * Draws the mirrored scene for objects that a camera is about to draw. OnWillDraw leads each
 * picture through three steps that subclasses fill in: Prepare makes the texture, Draw works out
 * the mirrored view and Show gives the texture to materials. The Draw methods end in DrawScene,
 * which sets up the hidden camera and renders at once, so the picture is ready before the object
 * itself is drawn. Texture and hidden camera are made on first need and kept until OnDisable.
 */
#include "render/builtin/Mirrors.h"

#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

using SrpEngine::SceneView;

ENGINE_DESCRIBE(MirrorBase) { type.Field("m_ReflectLayers", &MirrorBase::m_ReflectLayers); }
ENGINE_DESCRIBE(SquareMirror) {
    type.Field("m_DisablePixelLights", &SquareMirror::m_DisablePixelLights)
        .Field("m_TextureSize", &SquareMirror::m_TextureSize)
        .Field("m_ClipPlaneOffset", &SquareMirror::m_ClipPlaneOffset);
}
ENGINE_DESCRIBE(Mirror2) {}
ENGINE_DESCRIBE(Mirror) { type.Field("m_IsFlatMirror", &Mirror::m_IsFlatMirror).Field("renderer", &Mirror::renderer); }
ENGINE_DESCRIBE(PlanarReflection) {
    type.Field("reflectionMaterial", &PlanarReflection::reflectionMaterial)
        .Field("clipPlaneOffset", &PlanarReflection::clipPlaneOffset)
        .Field("renderTextureScale", &PlanarReflection::renderTextureScale)
        .Field("refleCameraName", &PlanarReflection::refleCameraName)
        .Field("skyboxMaterial", &PlanarReflection::skyboxMaterial);
}

namespace {

// Changes a value until the end of the scope.
template <class T> struct Meanwhile {
    // A reference, so the value must outlive this object.
    T& place;
    const T before;

    Meanwhile(T& place, T value) : place(place), before(std::exchange(place, value)) {}
    ~Meanwhile() { place = before; }
    // A copy would put the old value back a second time, perhaps over a newer one.
    Meanwhile(const Meanwhile&) = delete;
};

constexpr int waterLayer = 4; // water, which mirrors leave out

} // namespace

void MirrorBase::OnWillDraw(Camera& camera) {
    Renderer* renderer = FindRenderer();
    if (isDrawing || Camera::current != &camera || !renderer || !renderer->GetEnabled() || !renderer->GetSharedMaterial()) return;
    // Set before Draw, because rendering the hidden camera can lead back into this method for this
    // or another mirror.
    const Meanwhile drawing(isDrawing, true);
    if (Prepare(camera, *renderer)) Draw(camera);
    if (texture) Show(*renderer);
}

Renderer* MirrorBase::FindRenderer() const { return GetComponent<Renderer>(); }

void MirrorBase::OnDisable() {
    // The members are emptied before the objects go, so the next drawing after switching on again
    // makes new ones.
    if (const auto ended = std::exchange(texture, nullptr)) DestroyNow(ended.Get());
    if (const auto ended = std::exchange(reflection, nullptr)) DestroyNow(ended->sceneObject);
}

std::string MirrorBase::GetCameraName() const { return Format("Mirror Refl Camera id{0}", GetInstanceID()); }

void MirrorBase::DrawScene(const Camera& camera, const SceneView& view, Material* sky) {
    if (!reflection) {
        reflection = SceneObject::Make(GetCameraName())->AddComponent<Camera>();
        // Switched off, so that it draws only when Render is called below.
        reflection->SetEnabled(false);
    }
    // Must come first: it overwrites the settings, and the lines after it change those in which
    // the reflection differs from the viewing camera.
    reflection->CopyFrom(camera);
    reflection->rect = {0, 0, 1, 1};
    reflection->clearFlags = CameraClearFlags::Skybox;
    reflection->depthTextureMode = DepthTextureMode::None;
    // With the default mask of -1 all layers but the water's remain.
    reflection->cullingMask = m_ReflectLayers.value & ~LayerMask::Bit(waterLayer);
    reflection->SetTargetTexture(texture.Get());
    reflection->SetWorldToCameraMatrix(view.view);
    reflection->SetProjectionMatrix(view.projection);
    // The inverse of the view matrix holds the mirrored eye, so the transform agrees with the
    // matrices set above.
    reflection->transform->SetPosition(view.view.Inverse().GetPosition());
    auto* skybox = reflection->sceneObject->GetOrAddComponent<Skybox>();
    skybox->material = sky;
    // With no sky given the component is switched off, so a material from an earlier picture
    // doesn't linger.
    skybox->SetEnabled(sky);
    reflection->Render();
}

bool SquareMirror::Prepare(const Camera& camera, Renderer&) {
    const int size = std::max(m_TextureSize, 64);
    if (!texture) texture = New<RenderTexture>();
    texture->name = Format("__MirrorReflection{0}", GetInstanceID());
    // Described anew each time, so a changed `m_TextureSize` takes effect at the next picture; 0
    // or a negative size gives 64.
    texture->SetDescriptor({.width = size, .height = size, .depthBufferBits = 16});
    // For an orthographic camera the texture exists but isn't redrawn.
    return !camera.orthographic;
}

void SquareMirror::Draw(Camera& camera) {
    int& lamps = QualitySettings::Current().pixelLightCount;
    // Holds for the hidden camera's rendering only; the count returns when this method ends.
    const Meanwhile fewer(lamps, m_DisablePixelLights ? 0 : lamps);
    const Vector3 normal = GetNormal(camera);
    const auto* skybox = camera.GetComponent<Skybox>();
    // The plane is shifted along its normal: a mirror at height 2 that faces up reflects about
    // 2.07 by default. The sky is the viewing camera's own, if it has one switched on.
    DrawScene(camera, SceneView::Mirrored(camera, normal, transform->GetPosition() + normal * m_ClipPlaneOffset),
              skybox && skybox->GetEnabled() ? skybox->material.Get() : nullptr);
}

void SquareMirror::Show(Renderer& renderer) {
    const PropertyName name = GetTextureName();
    // These materials are shared, so other objects that use them show this texture too.
    for (const Ref<Material>& material : renderer.GetSharedMaterials())
        if (material && material->HasProperty(name)) material->SetTexture(name, texture.Get());
}

Renderer* Mirror::FindRenderer() const { return renderer ? renderer.Get() : SquareMirror::FindRenderer(); }

Vector3 Mirror::GetNormal(const Camera& camera) const {
    return m_IsFlatMirror ? transform->GetUp() : Maths::Normalize(transform->GetPosition() - camera.transform->GetPosition());
}

void Mirror::Draw(Camera& camera) {
    // Lives until the base method has rendered, then the fog returns to what it was.
    const Meanwhile clear(RenderSettings::Active().fog, false);
    SquareMirror::Draw(camera);
}

// Starts with `refleCameraName`, by which Prepare recognises hidden cameras and turns them away.
std::string PlanarReflection::GetCameraName() const { return Format("{0}{1}", refleCameraName, GetInstanceID()); }

bool PlanarReflection::Prepare(const Camera& camera, Renderer& renderer) {
    // An empty name has to be ruled out first, since it would be found in every camera's name.
    if (!refleCameraName.empty() && camera.sceneObject->name.find(refleCameraName) != std::string::npos) return false;
    if (!reflectionMaterial) reflectionMaterial = renderer.GetMaterial();
    // The first camera to get here fixes the size: 1920 by 1080 pixels at a scale of 0.3 give 576
    // by 324. Later cameras of other sizes reuse it.
    if (texture) return true;
    const Rect pixels = camera.PixelRect();
    const auto part = [&](float size) { return std::max(Maths::ToInt(size * renderTextureScale), 1); };
    // It has depth, or far things would cover near ones.
    texture =
        New<RenderTexture>(RenderTextureDescriptor{.width = part(pixels.width), .height = part(pixels.height), .depthBufferBits = 16});
    texture->name = "_ReflectionTex";
    return true;
}

void PlanarReflection::Draw(Camera& camera) {
    // Remembers the sky for the next comparison, so a change is logged once. The first picture
    // with a sky counts as a change too.
    if (std::exchange(shownSky, skyboxMaterial).Get() != skyboxMaterial.Get()) Debug::Log("skybox  not same ");
    DrawScene(camera, SceneView::Mirrored(camera, transform->GetUp(), transform->GetPosition(), clipPlaneOffset), skyboxMaterial.Get());
}

// Called only once a texture exists, and Prepare fills in `reflectionMaterial` before it makes
// one.
void PlanarReflection::Show(Renderer&) { reflectionMaterial->SetTexture("_ReflectionTex", texture.Get()); }

} // namespace Client

/*
 * Draws a light's flare as a chain of sprites along the line from the light through the middle of
 * the picture. `LensFareCom` creates the flare and registers it while enabled. Each frame
 * `AddPasses` finds the light on the screen, fades the flare in or out by whether the light can be
 * seen, and rebuilds the mesh from the asset's sprites. `IsVisible` and `AddSprite` both read
 * `sourceCoordinate`, so it has to be updated before either runs.
 */
#include "render/features/flares/LensFlare.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Time.h"
#include "render/features/QxFeaturesSettings.h"
#include "render/pipeline/settings/PipelineResources.h"

namespace SrpEngine {

void SpriteData::Describe(TypeBuilder<SpriteData>& type) {
    type.Field("useLightColor", &SpriteData::useLightColor)
        .Field("useRotation", &SpriteData::useRotation)
        .Field("index", &SpriteData::index)
        .Field("block", &SpriteData::block)
        .Field("scale", &SpriteData::scale)
        .Field("offset", &SpriteData::offset)
        .Field("color", &SpriteData::color);
}

ENGINE_DESCRIBE(LensFlareAsset) {
    type.Field("flareSprite", &LensFlareAsset::flareSprite)
        .Field("fadeWithScale", &LensFlareAsset::fadeWithScale)
        .Field("fadeWithAlpha", &LensFlareAsset::fadeWithAlpha)
        .Field("spriteBlocks", &LensFlareAsset::spriteBlocks)
        .Field("flareTexModel", &LensFlareAsset::flareTexModel);
}

void FlareLightData::Describe(TypeBuilder<FlareLightData>& type) {
    type.Field("asset", &FlareLightData::asset)
        .Field("color", &FlareLightData::color)
        .Field("Brightness", &FlareLightData::Brightness)
        .Field("directional", &FlareLightData::directional)
        .Field("ignoreLayers", &FlareLightData::ignoreLayers);
}

ENGINE_DESCRIBE(SRPLensFlare) {}

// Only the address of the data is kept, so later edits to its fields show in the next frame.
void SRPLensFlare::SetLightData(Transform& transform, const FlareLightData& data) {
    lightTransform = &transform;
    lightData = &data;
    fadeoutScale = 0;
}

bool SRPLensFlare::IsVisible(const Camera& camera, const Vector3& light) const {
    const Vector3 eye = camera.transform->GetPosition(), way = light - eye;
    // The light must lie at least 0.25 units in front of the camera, measured along its view
    // direction.
    if (Maths::Dot(way, camera.transform->GetForward()) < 0.25f) return false;
    const Rect view = camera.PixelRect();
    const Vector3& at = sourceCoordinate;
    if (at.x < view.x || at.y < view.y || at.x > view.x + view.width || at.y > view.y + view.height) return false;
    RaycastHit hit;
    // The ray ends at the light, so things behind it don't count. Despite its name, `ignoreLayers`
    // holds the layers that can block the ray.
    return !Physics::Raycast({eye, Maths::Normalize(way)}, hit, {.distance = Maths::Magnitude(way), .mask = lightData->ignoreLayers.value});
}

void SRPLensFlare::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    Material* material = pipelineContext.resources->featureMaterials.lensFlare.Get();
    if (!material || !lightTransform || !lightData->asset) return;
    const Camera& camera = *pipelineContext.camera;
    // A directional light has no place of its own, so one is made up 10000 units against its
    // direction: a light at the origin that shines along (0, -1, 0) is taken to be at (0, 10000,
    // 0).
    const Vector3 light = lightTransform->GetPosition() - lightTransform->GetForward() * (lightData->directional ? 10000.0f : 0.0f);
    const Vector3 at = camera.WorldToScreenPoint(light);
    // A point behind the camera has no usable place on the screen. Keeping the last one lets the
    // flare fade out where it was.
    if (at.z > 0) sourceCoordinate = at;
    const float step = Time::GetDeltaTime() / fadeoutTime;
    // At 0.02 seconds a frame and a fadeoutTime of 0.1 the step is 0.2, so a full fade takes five
    // frames. The fade is updated before the return below, or a hidden flare could never come
    // back.
    fadeoutScale = Maths::Clamp01(fadeoutScale + (IsVisible(camera, light) ? step : -step));
    if (fadeoutScale <= 0) return;
    BuildMesh(camera);
    propertyBlock.SetTexture("_BaseMap", lightData->asset->flareSprite.Get());
    passes.Name("LansFlare");
    // Moves the mesh to the camera, since its vertices are stored relative to the camera's
    // position.
    passes.DrawInto(Target::Picture())
        .DrawMesh(*mesh, Matrix4x4::Translate(camera.transform->GetPosition()), *material, 0, 0, &propertyBlock);
}

void SRPLensFlare::BuildMesh(const Camera& camera) {
    vertList.clear(), uvList.clear(), colorList.clear(), triangleList.clear();
    for (const SpriteData& sprite : lightData->asset->spriteBlocks) AddSprite(camera, sprite);
    // The indices depend only on the number of sprites, four vertices each, so they are set again
    // only when that number changes.
    const bool isNew = mesh->GetVertexCount() != std::ssize(vertList);
    mesh->SetVertices(vertList);
    mesh->Set(VertexInput::UV0, std::span<const Vector2>(uvList));
    mesh->Set(VertexInput::Color, std::span<const Color>(colorList));
    if (isNew) mesh->SetTriangles(triangleList, 0);
}

void SRPLensFlare::AddSprite(const Camera& camera, const SpriteData& sprite) {
    const LensFlareAsset& asset = *lightData->asset;
    const Rect view = camera.PixelRect(), &block = sprite.block;
    // With the middle at (960, 540) and the light at (1500, 800), `way` is (540, 260). An offset
    // of -1 gives the middle and -2 gives (420, 280), the mirrored point.
    const Vector2 source = {sourceCoordinate.x, sourceCoordinate.y}, middle = {view.x + view.width / 2, view.y + view.height / 2},
                  way = source - middle, center = source + way * sprite.offset;
    // Scaling stops at half size when faded out. The other 0.5 turns whole sizes into the half
    // sizes that the corners need.
    const float fade = asset.fadeWithScale ? 0.5f + 0.5f * fadeoutScale : 1, size = 0.5f * sprite.scale * fade;
    // A block 0.25 wide in an atlas of 1024 pixels gives a half width of 128 at scale 1 without
    // fading, so the sprite is 256 pixels wide on the screen. Without an atlas the sprite shrinks
    // to a point.
    const float w = asset.flareSprite ? block.width * static_cast<float>(asset.flareSprite->width) * size : 0,
                h = asset.flareSprite ? block.height * static_cast<float>(asset.flareSprite->height) * size : 0;
    std::array<Vector2, 4> corners = {{{-w, h}, {-w, -h}, {w, h}, {w, -h}}};
    if (sprite.useRotation) {
        // The angle is measured from straight up, and the added eighth of a turn leads to the
        // corner. For a square with w = h = 128 and the light right above the middle, s and t are
        // both 128, which gives the unrotated corners.
        const float angle = std::atan2(-way.x, way.y) + Maths::pi / 4, s = std::sin(angle) * std::hypot(w, h),
                    t = std::cos(angle) * std::hypot(w, h);
        corners = {{{-s, t}, {-t, -s}, {t, s}, {s, -t}}};
    }
    const int first = static_cast<int>(vertList.size());
    const float depth = 2 * camera.nearClipPlane; // anywhere in view, as nothing hides it
    for (const Vector2& corner : corners)
        vertList.push_back(camera.ScreenToWorldPoint({center.x + corner.x, center.y + corner.y, depth}) - camera.transform->GetPosition());
    for (const float y : {block.y, block.y + block.height})
        for (const float x : {block.x, block.x + block.width}) uvList.push_back({x, y});
    // Two triangles share the diagonal from corner 0 to corner 3. `first` shifts them to this
    // sprite's vertices, by 4 for the second sprite.
    for (const int corner : {0, 3, 1, 0, 2, 3}) triangleList.push_back(first + corner);

    const Color light = (sprite.useLightColor ? lightData->color : Color::white).ToLinear() * lightData->Brightness;
    // Sprites grow fainter away from the light: the last factor is 1 at offset 0, a third at -1,
    // and 0 from 1.5 on in either direction.
    const float alpha = sprite.color.a * (asset.fadeWithAlpha ? fadeoutScale : 1) * std::max(1.5f - std::abs(sprite.offset), 0.0f) / 1.5f;
    // One copy for each corner keeps the colors as many as the vertices.
    colorList.insert(colorList.end(), 4, {light.r * sprite.color.r, light.g * sprite.color.g, light.b * sprite.color.b, alpha});
}

ENGINE_DESCRIBE(LensFareCom) { type.Field("lightData", &LensFareCom::lightData); }

void LensFareCom::AddFlare(PassEvent passEvent, std::string_view featureName) {
    // The flare is made once and kept when the component is disabled, along with the fade it had
    // reached. It points into this component's `lightData`.
    if (!flare) {
        flare = New<SRPLensFlare>();
        flare->SetLightData(*transform, lightData);
    }
    Features::Instance().AddFeature(*flare, CameraTagFlag::MainCamera, passEvent, {.featureName = featureName});
}

// Relies on `AddFlare` having run, as it does in both versions of `OnEnable`.
void LensFareCom::OnDisable() { Features::Instance().RemoveFeature(*flare); }

} // namespace SrpEngine

namespace Client {

ENGINE_DESCRIBE(LensFareCom) {}

// Replaces the base's `OnEnable` without calling it, so the flare is registered for this one event
// only.
void LensFareCom::OnEnable() { AddFlare(SrpEngine::PassEvent::AfterRenderingTransparents, FeaturesName::LensFare); }

} // namespace Client

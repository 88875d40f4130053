/*
 * Puts domes in place of the sky and lets scripts tune land, fog and sunlight. The domes share the
 * static list `shown`, whose last entry is handed to the render features as the sky to draw.
 * ResetSkyBox moves a dome to the end of that list and CleanSkyBox takes it out, and both use
 * Install to pass on the change. The static setters have no part in this: they look up their
 * component anew on each call and do nothing if there is none.
 */
#include "render/atmosphere/sky/BackgroundDome.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/Material.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"
#include "render/atmosphere/shafts/RadialLightSetting.h"
#include "render/features/fog/HeightFog.h"
#include "render/scene/SceneOptimizeMgr.h"
#include "render/terrain/SRPTerrain.h"

#include <algorithm>

namespace Client {

using SRPWeatherSystem::RadialLightSetting;

ENGINE_DESCRIBE(BackgroundDome) {
    type.Field("SkyDome", &BackgroundDome::skyDome)
        .Field("Shader", &BackgroundDome::shader)
        .Field("texture", &BackgroundDome::texture)
        .Field("secondTexture", &BackgroundDome::secondTexture)
        .Field("MainTexST", &BackgroundDome::mainTexST)
        .Field("DrawLayer", &BackgroundDome::drawLayer);
}

// The event is raised even if ResetSkyBox gave up, for example for lack of a mesh, so a 1 doesn't
// prove that the dome is seen.
void BackgroundDome::OnEnable() {
    ResetSkyBox();
    Raise(OnSkyBoxChangeEvent, 1);
}

void BackgroundDome::OnDisable() {
    CleanSkyBox();
    Raise(OnSkyBoxChangeEvent, 0);
}

Mesh* BackgroundDome::GetMesh() const {
    const MeshFilter* filter = skyDome ? skyDome->GetComponent<MeshFilter>() : nullptr;
    return filter ? filter->GetSharedMesh() : nullptr;
}

// The material is made once and kept until CleanSkyBox. A later call therefore picks up a new
// `texture` or `mainTexST`, but a new `shader` or `secondTexture` needs CleanSkyBox first.
void BackgroundDome::ResetSkyBox() {
    if (!IsCreated() || !sceneObject->IsActiveInHierarchy() || !GetMesh()) return;
    if (!material) {
        if (!shader || !texture) return;
        material = New<Material>(*shader);
        if (secondTexture) material->SetTexture("_SecondTexture", secondTexture.Get());
    }
    material->SetMainTexture(texture.Get());
    material->SetVector("_MainTex_ST", mainTexST);
    // Erasing first keeps the list free of duplicates: with {A, B}, a reset of A gives {B, A}, and
    // A shows.
    std::erase(shown, this);
    shown.push_back(this);
    Install();
}

void BackgroundDome::CleanSkyBox() {
    material = nullptr;
    // Must be asked before the erasing. With {A, B}, cleaning B installs A, while cleaning A
    // changes nothing on screen. A second call finds nothing to erase and installs nothing.
    const bool wasSeen = !shown.empty() && shown.back() == this;
    std::erase(shown, this);
    if (wasSeen) Install();
}

// `shown` holds plain pointers, so a dome has to leave it before it is destroyed.
void BackgroundDome::Install() {
    BackgroundDome* dome = shown.empty() ? nullptr : shown.back();
    Debug::Log("SetOverrideSkyBox:" + (dome ? PathUtilities::GetHierarchyName(*dome->transform) : "null"));
    SrpEngine::Features::Instance().SetOverrideSkybox(dome);
}

void BackgroundDome::Draw(SrpEngine::PipelineContext& pipelineContext) {
    Mesh* mesh = GetMesh();
    if (!mesh || !material) return;
    pipelineContext.Record("DrawSkybox", [&](CommandBuffer& buffer) { buffer.DrawMesh(*mesh, Matrix4x4::identity, *material); });
}

// The ratio lives in the material alone: set before there is one, it is lost, and CleanSkyBox
// drops it, too.
void BackgroundDome::SetSkyBoxBlendRatio(float value) {
    static const PropertyName blendRatio("_BlendRatio");
    if (material) material->SetFloat(blendRatio, value);
}

static SrpEngine::Terrain::SRPTerrainData* FindLand() {
    const SceneObject* object = SceneOptimizeMgr::FindInScene("Main/SRPTerrain");
    const auto* terrain = object ? object->GetComponent<SrpEngine::Terrain::SRPTerrain>() : nullptr;
    return terrain ? terrain->terrainData.Get() : nullptr;
}

void BackgroundDome::SetTerrainRainEnable(bool hasRain, bool hasRipples) {
    // The comma keeps both assignments under the `if`.
    if (auto* land = FindLand()) land->enableRain = hasRain, land->enableRainRipple = hasRipples;
}

void BackgroundDome::SetTerrainMaterial(Material* material) {
    if (auto* land = FindLand()) land->SetMaterial(material);
}

// Of the active scene, as others may be unloading; else of any.
template <class T> static T* FindOfScene() {
    const std::vector<T*> all = FindObjectsOfType<T>();
    const auto found = std::ranges::find(all, SceneManager::GetActiveScene(), [](const T* one) { return one->sceneObject->GetScene(); });
    return found != all.end() ? *found : all.empty() ? nullptr : all.front();
}

void BackgroundDome::SetHighFogColor(const Color& color) {
    if (auto* fog = FindOfScene<SrpEngine::SrpMatHeightFog>()) fog->heightColor = color;
}

void BackgroundDome::SetRadialLightEnabled(bool isEnabled) {
    if (auto* light = FindOfScene<RadialLightSetting>()) light->SetEnabled(isEnabled);
}

void BackgroundDome::SetSunLightColor(const Color& radialColor, const Color& sunColor) {
    if (auto* light = FindOfScene<RadialLightSetting>()) light->sunRadialColor = radialColor, light->sunColor = sunColor;
}

} // namespace Client

/*
 * Draws the sun object's sphere into the picture, after handing its material the direction, the
 * light and the tint of this moment. An object without light, material or mesh is skipped.
 */
#include "render/atmosphere/day/Sun.h"

#include "engine/graphics/Material.h"

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(Sun) {}
ENGINE_DESCRIBE(SunSetting) {}

void Sun::AddPasses(EffectPasses& passes, PipelineContext&) {
    static const PropertyName directionDown("_VendrelSunDirectionDown"), sunColor("_VendrelSunColor"), tintColor("_VendrelSunTintColor");
    const SrpSunObject* sun = sunObject.Get();
    if (!sun || !sun->light || !sun->material) return;
    const MeshFilter* filter = sun->GetMeshFilter();
    Mesh* mesh = filter ? filter->GetSharedMesh() : nullptr;
    if (!mesh) return;
    const Vector3 forward = sun->transform->GetForward();
    const Color &light = sun->light->color, &tint = sun->tintColor;
    Material& material = *sun->material;
    material.SetVector(directionDown, {forward.x, forward.y, forward.z, 0});
    // The fourth part carries the intensity, apart from the colour.
    material.SetVector(sunColor, {light.r, light.g, light.b, sun->light->intensity});
    // Only alpha is multiplied, so it may pass 1: 0.5 at an intensity of 3 gives 1.5.
    material.SetVector(tintColor, {tint.r, tint.g, tint.b, tint.a * sun->tintIntensity});
    passes.Name("DrawSun");
    passes.DrawInto(Target::Picture()).DrawMesh(*mesh, sun->transform->LocalToWorld(), material);
}

} // namespace SrpEngine::SrpFeatures

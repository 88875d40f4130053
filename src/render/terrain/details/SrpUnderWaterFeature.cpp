/*
 * Registers a water object as a feature of the main camera, tells the pipeline whether the eye is
 * under the surface and adds the pass that draws the material.
 */
#include "render/terrain/details/SrpUnderWaterFeature.h"

#include "engine/physics/Physics.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(SrpUnderWaterFeature) {
    type.Field("material", &SrpUnderWaterFeature::material).Field("triggerCollider", &SrpUnderWaterFeature::triggerCollider);
}
ENGINE_DESCRIBE(SrpUnderWaterSetting) {}

void SrpUnderWaterFeature::OnEnable() {
    Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing, {.featureTrigger = this});
}

bool SrpUnderWaterFeature::OnCheckTrigger(PipelineContext& pipelineContext) {
    const Vector3 eye = pipelineContext.camera->transform->GetPosition();
    RaycastHit hit;
    // The ray starts 1000 above the eye, so that it meets the top of the collider even when the
    // eye is inside it. The material is tested here because AddPasses uses it unchecked.
    return material && triggerCollider && eye.y < transform->GetPosition().y &&
           triggerCollider->Raycast({eye + Vector3::up * 1000, Vector3::down}, hit, 10000);
}

void SrpUnderWaterFeature::AddPasses(EffectPasses& passes, PipelineContext&) {
    static const PropertyName underWaterHeight("_UnderWaterHeight");
    passes.Name("Under Water2");
    // Set with each pass, so the surface may move.
    material->SetFloat(underWaterHeight, transform->GetPosition().y);
    passes.Draw({.material = material.Get()});
}

} // namespace SrpEngine::Terrain

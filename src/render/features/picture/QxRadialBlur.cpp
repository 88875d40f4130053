/*
 * Adds a full-picture blur to the main camera just before post-processing. The pass is drawn by a
 * private copy of the material, into which the component's three values are written whenever
 * passes are added.
 */
#include "render/features/picture/QxRadialBlur.h"

#include "engine/platform/Debug.h"
#include "render/features/QxFeaturesSettings.h"

namespace Old::SRP {

using namespace SrpEngine;

ENGINE_DESCRIBE(QxRadialBlur) {
    type.Field("material", &QxRadialBlur::material)
        .Field("_intensity", &QxRadialBlur::intensity)
        .Field("_sampleDistance", &QxRadialBlur::sampleDistance)
        .Field("_fadeRadius", &QxRadialBlur::fadeRadius);
}

void QxRadialBlur::OnEnable() {
    Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing,
                                    {.featureName = Client::FeaturesName::RadialBlur});
}

void QxRadialBlur::OnStart() {
    if (!material) Debug::LogError("[QxRadialBlur] Unable to process without a material!", this);
}

AttributeFlag QxRadialBlur::GetAttributeFlag(PipelineContext&) {
    using enum AttributeFlag;
    // Without a material it asks for no intermediate picture, matching AddPasses, which then adds
    // nothing.
    return material ? Intermediate | SingleInPassEvent : None;
}

void QxRadialBlur::AddPasses(EffectPasses& passes, PipelineContext&) {
    if (!material) return;
    // A new copy is made only when another material is assigned. Writing to the copy keeps the
    // values out of the material that was given.
    if (copied != material) {
        copied = material;
        copy = New<Material>(*material);
        copy->name += " (Instance)";
    }
    copy->SetFloat("_intensity", intensity);
    copy->SetFloat("_sampleDistance", sampleDistance);
    copy->SetFloat("_fadeRadius", fadeRadius);
    passes.Name("Radial Blur Effect");
    passes.Draw({.material = copy.Get(), .pass = 0});
}

} // namespace Old::SRP

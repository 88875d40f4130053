/*
 * Keeps the state shared by the steps of a frame: it refreshes the settings and the global
 * switches derived from them, hands out one material per shader until disposal, and restores view
 * and targets after a failed part.
 */
#include "render/pipeline/PipelineContext.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/targets/RenderBufferAction.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

void PipelineContext::AssemblySetting() {
    // Has to come first: it fills the setting pointers that the lines below read.
    setting.GetSetting(*this);
    Shader::globalMaximumLOD = static_cast<int>(quality->shaderQuality);
    RenderBufferAction::isEnableOptimize = optimize->useRenderBuffAction;
    Analyze::Profilings::maxProfillingLevel = static_cast<ProfilingLevel>(analyzeSetting->profillingLevel);
}

void PipelineContext::SetCamera(Camera* drawn) {
    camera = drawn;
    cameraTag = Cameras::GetCameraTag(drawn);
}

Material* PipelineContext::TryGetSharedMaterial(const Ref<Shader>& shader) {
    if (!shader) return nullptr;
    // The lookup adds an empty entry for a new shader, which the next line fills.
    Ref<Material>& material = sharedMaterials[shader->GetInstanceID()];
    if (!material) material = New<Material>(*shader);
    return material.Get();
}

void PipelineContext::OnPipelineDispose() {
    for (const auto& [shader, material] : sharedMaterials) DestroyNow(material.Get());
    // Drops the references to destroyed materials; a later request would create new ones.
    sharedMaterials.clear();
    camera = nullptr;
}

PipelineContext::TargetMark PipelineContext::MarkTargets() { return RenderTarget::Instance().GetMark(); }

void PipelineContext::Recover(std::string_view name, const std::exception& error, const TargetMark& before) {
    Debug::LogException(std::runtime_error("[VukRenderPipeline]" + std::string(name) + ", " + error.what()));
    // The failed part may have left another view set, or have destroyed the camera.
    if (ObjectHeader::IsAlive(camera)) context->SetupCameraProperties(*camera);
    RenderTarget::Instance().ReturnTo(before, *this);
}

} // namespace SrpEngine

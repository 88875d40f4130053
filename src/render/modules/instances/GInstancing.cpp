/*
 * When a camera begins, gives the members the copy of their material that has `_LightmapST_ON`
 * set. The choice is made for this view only, and the renderers keep the material they share.
 * `SetUp` has to come first: without a material nothing happens.
 */
#include "render/modules/instances/GInstancing.h"

#include "engine/graphics/Shader.h"
#include "render/pipeline/PipelineContext.h"

namespace QxGame::Code {

using SrpEngine::Executers, SrpEngine::ProcessStep;

ENGINE_DESCRIBE(GInstancing) {}

static const PropertyName hasPlaces("_LightmapST_ON");

void GInstancing::SetUp(std::span<MeshRenderer* const> things, Material& shared, Material& own) {
    members.assign(things.begin(), things.end());
    material = &shared, ownMaterial = &own;
    ownMaterial->EnableKeyword(hasPlaces);
}

void GInstancing::OnEnable() { Executers::Instance().AddExecuter(*this); }
void GInstancing::OnDisable() { Executers::Instance().RemoveExectuter(*this); }

void GInstancing::Execute(ProcessStep step, SrpEngine::PipelineContext& pipelineContext) {
    Shader* shader = material ? material->GetShader() : nullptr;
    if (step != ProcessStep::CameraRenderBegin || !shader || !shader->Knows(hasPlaces.id)) return;
    const uint64_t now = material->GetValues().Version();
    // Copies only if the values have a new version or the queue differs. The keyword is set again,
    // as the copy follows the shared material, which need not have it.
    if (std::exchange(version, now) != now || ownMaterial->GetRenderQueue() != material->GetRenderQueue()) {
        ownMaterial->CopyPropertiesFromMaterial(*material);
        ownMaterial->EnableKeyword(hasPlaces);
    }
    // A member that was given another material since keeps it.
    for (const WeakRef<MeshRenderer>& member : members)
        if (member && member->GetEnabled() && member->sceneObject->IsActiveInHierarchy() && member->GetSharedMaterial() == material.Get())
            pipelineContext.choices.For(*member).material = ownMaterial;
}

} // namespace QxGame::Code

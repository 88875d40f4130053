/*
 * When the main camera begins, gathers the members of each group that it sees and that still look
 * as they did when grouped. The `GInstancing` of the group draws these, and they are left out of
 * the cameras' view, or they would be drawn twice. `OnAwake` must have brought the groups before
 * there is anything to draw.
 */
#include "render/modules/instances/CullingGroupSpawn.h"

#include "render/modules/LayerBits.h"
#include "render/modules/instances/GInstancing.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/cameras/Cameras.h"

namespace QxGame::Code {

using SrpEngine::Cameras, SrpEngine::Executers, SrpEngine::Modules::LayerBits;

ENGINE_DESCRIBE(CullingGroupSpawn) {}

// The material of the first member stands for the whole group, so no group may come empty. A
// second call replaces the earlier groups.
void CullingGroupSpawn::OnAwake(std::span<const QxGInstancingPreProccess::Group> found) {
    groups.clear();
    for (const auto& [object, members] : found)
        groups.push_back({object, {members.begin(), members.end()}, members.front()->GetSharedMaterial()});
}

void CullingGroupSpawn::OnEnable() { Executers::Instance().AddExecuter(*this); }
void CullingGroupSpawn::OnDisable() { Executers::Instance().RemoveExectuter(*this); }

void CullingGroupSpawn::Execute(SrpEngine::ProcessStep step, SrpEngine::PipelineContext& pipelineContext) {
    if (step != SrpEngine::ProcessStep::CameraRenderBegin || !pipelineContext.IsMainCamera()) return;
    for (const Group& group : groups)
        if (group.object) Draw(group, pipelineContext);
}

void CullingGroupSpawn::Draw(const Group& group, SrpEngine::PipelineContext& pipelineContext) {
    auto* drawn = group.object->GetComponent<GInstancing>();
    if (!drawn || !group.object->IsActiveInHierarchy()) return;
    const Camera& camera = *pipelineContext.camera;
    // Tests the layers as chosen so far for this camera, so what was left out before this step is
    // not drawn again here.
    const auto isSeen = [&](const MeshRenderer& member) {
        const uint32_t layers = ViewChoices::LayersOf(member, pipelineContext.choices.Find(member)); // others may have left it out
        return member.GetEnabled() && member.sceneObject->IsActiveInHierarchy() && !member.forceRenderingOff &&
               layers & static_cast<uint32_t>(LayerBits::ofCameras) && camera.cullingMask & LayerMask::Bit(member.GetLayer()) &&
               GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), member.GetBounds());
    };
    const auto isAsGrouped = [&](const MeshRenderer& member) { // else it draws itself
        const auto* filter = member.GetComponent<MeshFilter>();
        return filter && filter->GetSharedMesh() == drawn->GetMesh() && member.GetSharedMaterial() == group.material.Get();
    };
    // The list is made anew each time, as the view and the members change.
    drawn->Clear();
    for (const WeakRef<MeshRenderer>& member : group.members) {
        // The first test guards the other two, which read the member. Who fails here keeps its
        // choice and draws itself.
        if (!member || !isSeen(*member) || !isAsGrouped(*member)) continue;
        drawn->Add(*member);
        LayerBits::LeaveOut(pipelineContext.choices.For(*member), LayerBits::ofCameras);
    }
    drawn->Draw(*pipelineContext.camera);
}

} // namespace QxGame::Code

#include "render/modules/instances/CullingGroupSpawn.h"

#include "engine/platform/Debug.h"
#include "render/modules/instances/GInstancing.h"
#include "render/pipeline/cameras/Cameras.h"

namespace QxGame::Code {

ENGINE_DESCRIBE(CullingGroupSpawn) {}

void CullingGroupSpawn::OnAwake(std::span<const QxGInstancingPreProccess::Group> found) {
    groups.clear();
    groupOfSphere.clear();
    for (const auto& [object, members] : found) {
        const int first = static_cast<int>(groupOfSphere.size());
        groupOfSphere.resize(groupOfSphere.size() + members.size(), static_cast<int>(groups.size()));
        groups.push_back({object, {members.begin(), members.end()}, first});
    }
    camera = nullptr;
}

void CullingGroupSpawn::OnFrame() {
    Camera* main = SrpEngine::Cameras::GetMainCamera();
    if (!groups.empty() && (!main || camera != main)) Watch(main);
    for (Group& group : groups)
        if (std::exchange(group.isDirty, false)) Refresh(group);
}

// All spheres begin unseen.
void CullingGroupSpawn::Watch(Camera* main) {
    camera = main;
    cullingGroup = nullptr;
    for (Group& group : groups) group.isDirty = true;
    if (!main) return;
    Debug::Log(main->GetName());
    std::vector<SphereVisibility::Sphere> spheres;
    for (const Group& group : groups)
        for (const WeakRef<MeshRenderer>& member : group.members) {
            const Bounds box = member ? member->GetBounds() : Bounds();
            spheres.push_back({box.center, box.extents.Magnitude()});
        }
    cullingGroup = std::make_unique<SphereVisibility>();
    cullingGroup->targetCamera = main;
    cullingGroup->SetSpheres(std::move(spheres));
    cullingGroup->onStateChanged = [this](int index, bool) {
        groups[static_cast<size_t>(groupOfSphere[static_cast<size_t>(index)])].isDirty = true;
    };
}

void CullingGroupSpawn::Refresh(Group& group) const {
    auto* drawn = group.object ? group.object->GetComponent<GInstancing>() : nullptr;
    if (!drawn) return;
    drawn->Clear();
    bool isSeen = false;
    for (size_t i = 0; i < group.members.size(); ++i) {
        const MeshRenderer* member = group.members[i].Get();
        if (!member || !cullingGroup || !cullingGroup->IsVisible(group.firstSphere + static_cast<int>(i))) continue;
        drawn->Add(*member);
        isSeen = true;
    }
    group.object->SetActive(isSeen);
}

} // namespace QxGame::Code

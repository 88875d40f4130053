#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/SphereVisibility.h"
#include "render/modules/instances/QxGInstancingPreProccess.h"

namespace QxGame::Code {

// Lets groups draw those of their things that the main camera sees.
class CullingGroupSpawn : public Behaviour {
    ENGINE_TYPE(CullingGroupSpawn, Behaviour)

public:
    void OnAwake(std::span<const QxGInstancingPreProccess::Group> found);

private:
    struct Group {
        WeakRef<SceneObject> object;
        std::vector<WeakRef<MeshRenderer>> members;
        int firstSphere; // that of its first member; the others follow
        bool isDirty = false;
    };
    std::vector<Group> groups;
    std::vector<int> groupOfSphere;
    WeakRef<Camera> camera;
    std::unique_ptr<SphereVisibility> cullingGroup;

    void Watch(Camera* main);
    void Refresh(Group& group) const;
    void OnFrame() override;
    void OnDestroy() override { cullingGroup = nullptr; }
};

} // namespace QxGame::Code

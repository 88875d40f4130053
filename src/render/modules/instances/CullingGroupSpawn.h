#pragma once

#include "render/modules/instances/QxGInstancingPreProccess.h"
#include "render/pipeline/PipelineContext.h"

namespace QxGame::Code {

// Lets groups draw those of their things that the main camera sees, in their place. For all others the things draw themselves.
class CullingGroupSpawn : public Behaviour, public SrpEngine::IExecute {
    ENGINE_TYPE(CullingGroupSpawn, Behaviour)

public:
    void OnAwake(std::span<const QxGInstancingPreProccess::Group> found);
    void Execute(SrpEngine::ProcessStep step, SrpEngine::PipelineContext& pipelineContext) override;

private:
    struct Group {
        WeakRef<SceneObject> object;
        std::vector<WeakRef<MeshRenderer>> members;
        WeakRef<Material> material; // that they had
    };
    std::vector<Group> groups;

    static void Draw(const Group& group, SrpEngine::PipelineContext& pipelineContext);
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace QxGame::Code

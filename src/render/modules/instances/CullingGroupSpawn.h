#pragma once

#include "render/modules/instances/QxGInstancingPreProccess.h"
#include "render/pipeline/PipelineContext.h"

namespace QxGame::Code {

// For the main camera, draws the visible things of each group together. For other cameras the things draw themselves.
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

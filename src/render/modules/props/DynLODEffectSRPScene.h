#pragma once

#include "engine/scene/Component.h"
#include "render/modules/props/DynLODSceneData.h"
#include "render/modules/props/ParkedProps.h"

namespace SrpEngine::DynLOD {

// Parks a scene's effects while walls hide them.
class DynLODEffectSRPScene : public Behaviour, public ParkedProps {
    ENGINE_TYPE(DynLODEffectSRPScene, Behaviour)

public:
    Ref<SceneObject> dynLodEffectCullingRoot, dynLodEffectCullingRootBack; // as those of props
    Ref<DynLODEffectSceneData> sceneLODsData;
    Ref<Modules::SRPSceneData> sceneData;

    void Culling(PipelineContext& pipelineContext) override;
    std::string_view GetSection() const override { return "DynLODEffectCullingCpu"; }

private:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace SrpEngine::DynLOD

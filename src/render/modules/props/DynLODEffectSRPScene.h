#pragma once

#include "engine/scene/Component.h"
#include "render/modules/props/DynLODSceneData.h"
#include "render/modules/props/HiddenProps.h"

namespace SrpEngine::DynLOD {

// Lets the main camera leave out a scene's effects while walls hide them. Their particles pause if no other camera sees them.
class DynLODEffectSRPScene : public Behaviour, public HiddenProps {
    ENGINE_TYPE(DynLODEffectSRPScene, Behaviour)

public:
    Ref<SceneObject> dynLodEffectCullingRoot, dynLodEffectCullingRootBack; // the second is that of older scenes, as for props
    Ref<DynLODEffectSceneData> sceneLODsData;
    Ref<Modules::SRPSceneData> sceneData;

    void Culling(PipelineContext& pipelineContext) override;
    std::string_view GetSection() const override { return "DynLODEffectCullingCpu"; }

private:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace SrpEngine::DynLOD

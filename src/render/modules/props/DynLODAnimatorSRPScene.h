#pragma once

#include "engine/animation/Animator.h"
#include "render/modules/BoxSizes.h"
#include "render/modules/props/DynLODSceneData.h"
#include "render/modules/props/ParkedProps.h"

namespace SrpEngine::DynLOD {

// Parks a scene's animated props that are out of view, behind walls, or far away and small. Parked ones stand still.
class DynLODAnimatorSRPScene : public Behaviour, public ParkedProps {
    ENGINE_TYPE(DynLODAnimatorSRPScene, Behaviour)

public:
    Ref<SceneObject> dynLodAniCullingRoot, dynLodAniCullingRootBack; // the second is active, but no camera looks there
    Ref<DynLODAnimatorSceneData> sceneLODsData;
    Ref<Modules::SRPSceneData> sceneData;

    void Culling(PipelineContext& pipelineContext) override;
    std::string_view GetSection() const override { return "DynLODAnimatorCullingCpu"; }

private:
    Modules::BoxSizes sizes;
    std::vector<AnimatorCullingMode> ownModes;

    Animator* FindAnimator(size_t prop) const;
    bool IsFit(Transform& prop) const override;
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace SrpEngine::DynLOD

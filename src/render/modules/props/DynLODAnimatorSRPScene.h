#pragma once

#include "engine/animation/Animator.h"
#include "render/modules/BoxSizes.h"
#include "render/modules/props/DynLODSceneData.h"
#include "render/modules/props/HiddenProps.h"

namespace SrpEngine::DynLOD {

// Lets the main camera leave out a scene's animated props that are behind walls, or far away and small.
// Props that no camera sees stop their animation.
class DynLODAnimatorSRPScene : public Behaviour, public HiddenProps {
    ENGINE_TYPE(DynLODAnimatorSRPScene, Behaviour)

public:
    Ref<SceneObject> dynLodAniCullingRoot, dynLodAniCullingRootBack; // older scenes name the second, where nothing stands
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

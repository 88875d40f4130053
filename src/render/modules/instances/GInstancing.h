#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/pipeline/Executers.h"

namespace QxGame::Code {

using namespace Engine;

// Equal things that stand in many places. They draw themselves, which the card does in a few draws for all. This component only tells their
// shader by `_LightmapST_ON` that each of them has its own place in the lightmap, if that wants to know it.
class GInstancing : public Behaviour, public SrpEngine::IExecute {
    ENGINE_TYPE(GInstancing, Behaviour)

public:
    // `own` is a copy of the material that they share, and follows it.
    void SetUp(std::span<MeshRenderer* const> things, Material& shared, Material& own);
    void Execute(SrpEngine::ProcessStep step, SrpEngine::PipelineContext& pipelineContext) override;

private:
    std::vector<WeakRef<MeshRenderer>> members;
    Ref<Material> material, ownMaterial;
    uint64_t version = 0; // of the first one's values, when they were copied

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace QxGame::Code

#pragma once

#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/device/Readback.h"
#include "render/modules/lod/SceneLodCulling.h"

namespace SrpEngine::LOD {

// Lets the card choose: a kernel decides about all things at once, also whether others hide them. Its answer comes some frames later.
class SceneLODCullingGPU final : public SceneLodCulling {
public:
    using SceneLodCulling::SceneLodCulling;
    ~SceneLODCullingGPU() override { ClearCpBuffers(); }

    void SetDirty() override { isDirty = true; }
    void Culling(PipelineContext& pipelineContext) override;
    void Dispose() override;

private:
    bool isDirty = true;
    Ref<GraphicsBuffer> cullingObjectDataBuffer, visibleObjectDataBuffer;
    Vector4 sizeOfPicture;         // in pixels, by which the buffer's limits go
    std::vector<int> visibleCodes; // the last answer, by place in `rendererList`; empty before the first one
    size_t handleObjectIndex = 0;

    // Those that wait for an answer, in the order of the questions' numbers.
    static inline std::vector<SceneLODCullingGPU*> waiting;
    static inline int lastQuestion = 0;
    int question = 0; // 0: none

    void UpdateBuffers(const PipelineContext& pipelineContext);
    void ForgetAnswers();
    void ClearCpBuffers();
    void CullingPass(PipelineContext& pipelineContext);
    static void OnRequestAsyncReadback(int question, const Readback& request);
    void UpdateRenderers(PipelineContext& pipelineContext);
    void UpdateMeshes(int budget);
};

} // namespace SrpEngine::LOD

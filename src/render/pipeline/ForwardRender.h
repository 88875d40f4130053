#pragma once

#include "render/pipeline/passes/DepthMap.h"
#include "render/pipeline/passes/DrawPass.h"
#include "render/pipeline/passes/EarlyDrawPass.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/HizGenerator.h"
#include "render/pipeline/passes/MainShadowmap.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/post/PostProcessing.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Walks its list of executers at every step of a frame. Modules and features join through the two registries at its head.
class ForwardRender {
public:
    explicit ForwardRender(VukRenderPipelineAsset& asset);

    // Called in this order: the frame's begin, the three steps for each camera, the frame's end.
    void MonitorRenderBegin(RenderContext& renderContext, std::span<Camera* const> cameras);
    void CameraRenderBegin(Camera& camera);
    void CameraRender(Camera& camera);
    void CameraRenderEnd(Camera& camera);
    void MonitorRenderEnd();
    void Dispose();

private:
    struct PipelineExecuteItem {
        IExecute& execute;
        std::string_view name; // of its section in the profiler
    };

    PipelineContext pipelineContext;
    std::vector<AttributeFlag> attributeFlags; // what each camera of the frame needs
    ShaderConstants shaderConstants;
    RenderTarget renderTarget;
    ForwardLight forwardLight;
    MainShadowmap mainShadowmap;
    EarlyDrawPass earlyDrawPass;
    DepthMap depthMap;
    Culling::HizGenerator hizGenerator;
    DrawPass drawPass{depthMap, mainShadowmap, hizGenerator};
    PostProcessing postProcessing;
    const std::vector<PipelineExecuteItem> executeList;
    int framesWithoutMain = 0; // not counted any more when there has been a main camera

    void CheckMainCamera(std::span<Camera* const> cameras);
    void Run(ProcessStep step);
    AttributeFlag FindAttributeFlag();
    AttributeFlag JoinAttributeFlags(int firstCamera) const;
};

} // namespace SrpEngine

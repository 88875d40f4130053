/*
 * Drives a frame by handing each step to a fixed list of executers, all sharing one
 * PipelineContext. MonitorRenderBegin gathers one attribute flag per camera, and CameraRenderBegin
 * takes them back by a running index, so cameras must be rendered in the order in which they were
 * passed. Each executer runs its step in a guarded section of its own: a std::exception ends that
 * part, and the executers after it still run.
 */
#include "render/pipeline/ForwardRender.h"

#include "engine/graphics/pipeline/BuiltinPipeline.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine {

// The order of the list is the order of work within each step. It holds references to members, so
// `executeList` has to stay declared after them.
ForwardRender::ForwardRender(VukRenderPipelineAsset& asset)
    : pipelineContext(asset), executeList{{Executers::Instance(), "Executers"}, {Features::Instance(), "Features"},
                                          {shaderConstants, "ShaderConstants"}, {renderTarget, "RenderTarget"},
                                          {forwardLight, "ForwardLight"},       {mainShadowmap, "MainShadowmap"},
                                          {earlyDrawPass, "EarlyDrawPass"},     {depthMap, "DepthMap"},
                                          {hizGenerator, "Cullings"},           {drawPass, "DrawPass"},
                                          {postProcessing, "PostProcessing"}} {}

void ForwardRender::Run(ProcessStep step) {
    for (const PipelineExecuteItem& item : executeList)
        pipelineContext.Run(item.name, Analyze::ProfilingLevel::Level2, [&] { item.execute.Execute(step, pipelineContext); });
}

// Cut-scenes may do without a main camera for a time, but effects and scripts need one before.
void ForwardRender::CheckMainCamera(std::span<Camera* const> cameras) {
    // Serves both as the limit and as the mark for "settled". The 60th frame that has a plain
    // camera but no main one warns; finding a main camera jumps straight to 60. Either way the
    // search ends for good.
    constexpr int many = 60;
    if (framesWithoutMain == many) return;
    const Camera* plain = nullptr; // that shows something to the player
    for (const Camera* camera : cameras) {
        const CameraTag tag = Cameras::GetCameraTag(camera);
        if (tag == CameraTag::MainCamera) {
            framesWithoutMain = many;
            return;
        }
        if (tag == CameraTag::Untagged && !camera->GetTargetTexture()) plain = camera;
    }
    // Frames without a plain camera leave the count as it is, neither raising nor resetting it.
    if (plain && ++framesWithoutMain == many)
        Debug::LogWarning("[Camera]the main camera is missing: does \"" + plain->GetName() + "\" lack the tag \"MainCamera\"?");
}

void ForwardRender::MonitorRenderBegin(RenderContext& renderContext, std::span<Camera* const> cameras) {
    Cameras::SetCameras(cameras);
    CheckMainCamera(cameras);
    // CameraRenderBegin raises the index before using it, so the first camera gets 0.
    pipelineContext.cameraRenderIndex = -1;
    pipelineContext.context = &renderContext;
    pipelineContext.SetCamera(nullptr);
    pipelineContext.AssemblySetting();
    Run(ProcessStep::MonitorRenderBegin);
    attributeFlags.clear();
    // Executers answer for the camera that the context holds, so it is switched before each query.
    for (Camera* camera : cameras) {
        pipelineContext.SetCamera(camera);
        AttributeFlag flag = FindAttributeFlag();
        // One that goes on with the depth of the camera before it must draw where that has drawn.
        if (camera->clearFlags == CameraClearFlags::Nothing && !attributeFlags.empty() &&
            attributeFlags.back() & AttributeFlag::Intermediate)
            flag |= AttributeFlag::Intermediate;
        // Stored after the inheritance, which therefore chains: if camera 0 needs `Intermediate`
        // and cameras 1 and 2 clear nothing, 1 takes it from 0 and 2 from 1.
        attributeFlags.push_back(flag);
    }
}

AttributeFlag ForwardRender::FindAttributeFlag() {
    AttributeFlag flag = AttributeFlag::None;
    for (const PipelineExecuteItem& item : executeList) flag |= item.execute.GetAttributeFlag(pipelineContext);
    // A depth map implies an intermediate texture: a camera that asks for `DepthMap` (2) alone
    // ends up with 3.
    if (flag & (AttributeFlag::DepthMap | AttributeFlag::IncludeTransparentDepthMap)) flag |= AttributeFlag::Intermediate;
    return flag;
}

// For the last camera `firstCamera` equals the size, so the result is `None`. With flags 1, 2 and
// 8, joining from 1 gives 10.
AttributeFlag ForwardRender::JoinAttributeFlags(int firstCamera) const {
    AttributeFlag joined = AttributeFlag::None;
    for (size_t i = static_cast<size_t>(firstCamera); i < attributeFlags.size(); ++i) joined |= attributeFlags[i];
    return joined;
}

static void LeaveOutFog(CameraValues& values) {
    values.SetVector("FogParams", {});
    for (const char* kind : {"ENABLE_HEIGHT_FOG", "ENABLE_VERTICAL_FOG"}) values.SetKeyword(kind, false);
}

void ForwardRender::CameraRenderBegin(Camera& camera) {
    PipelineContext& context = pipelineContext;
    // Reset before the step, or a camera without lights would keep those of the camera before it.
    context.mainLightIndex = -1;
    context.additionalLightCount = 0;
    context.choices.Clear();
    context.SetCamera(&camera);
    const int index = ++context.cameraRenderIndex;
    // Throws if more cameras are rendered than MonitorRenderBegin was given.
    context.curCameraAtrributeFlag = attributeFlags.at(static_cast<size_t>(index));
    context.nextCamerasAttributeFlag = JoinAttributeFlags(index + 1);
    context.camerasAttributeFlag = context.curCameraAtrributeFlag | context.nextCamerasAttributeFlag;
    Cameras::SetCurrentCamera(context);
    Run(ProcessStep::CameraRenderBegin);
    // Comes after the executers, so that it overrides the fog they may have set for this camera.
    if (!BuiltinPipeline::SeesFog(camera)) LeaveOutFog(context.cameraValues);
}

void ForwardRender::CameraRender(Camera& camera) {
    pipelineContext.context->SetupCameraProperties(camera);
    // Culling reads the choices made during CameraRenderBegin and fills the results that the
    // step's draws use, so it belongs between the two.
    pipelineContext.cullingResults = RenderPipelineUtil::GetCullingResults(pipelineContext, false);
    depthMap.CalcDepthDrawMode(pipelineContext);
    Run(ProcessStep::CamerRender);
    // Runs when all executers are through, although the pass itself stands in the middle of the
    // list.
    earlyDrawPass.OnCameraRenderExecuteComplete(pipelineContext);
}

void ForwardRender::CameraRenderEnd(Camera&) {
    Run(ProcessStep::CamerRenderEnd);
    pipelineContext.cameraValues.End();
}

void ForwardRender::MonitorRenderEnd() {
    Run(ProcessStep::MonitorRenderEnd);
    pipelineContext.SetCamera(nullptr); // the camera may be destroyed before the next frame
}

void ForwardRender::Dispose() {
    // Executers dispose first, while the context's shared materials still exist.
    Run(ProcessStep::PipelineDispose);
    pipelineContext.OnPipelineDispose();
}

} // namespace SrpEngine

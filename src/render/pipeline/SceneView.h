#pragma once

#include "engine/graphics/renderers/Projector.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

// Some things of the scene, and how they are drawn.
struct SceneDraw {
    std::span<const int> tags; // all their passes with one of these
    RenderQueueRange queues = opaqueQueues;
    int layerMask = -1;
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod;
    bool hasObjectData = true;    // light on single things
    Material* material = nullptr; // its first pass takes the place of theirs

    void Draw(const PipelineContext& pipelineContext) const; // what the context's culling results hold, into what is bound
};

// The scene seen from elsewhere than by the camera that draws, or through another lens.
struct SceneView {
    Matrix4x4 view, projection;
    int cullingMask = -1;
    bool isMirrored = false;

    static SceneView Mirrored(const Camera& camera, const Vector3& normal, const Vector3& point,
                              float clipPlaneOffset = 0); // what lies
                                                          // behind the mirror is cut off
    static SceneView From(const Projector& projector);
    static SceneView WithFieldOfView(const Camera& camera, float fieldOfView); // degrees

    CullingResults Cull(const PipelineContext& pipelineContext) const; // lit as the camera sees it

    // Runs `draw` with a context and shaders that see the scene from here. Afterwards all is as before, also if it fails.
    template <class F> void Show(PipelineContext& pipelineContext, F&& draw) const {
        const OwnResults own(pipelineContext);
        pipelineContext.cullingResults = Cull(pipelineContext);
        Begin(pipelineContext);
        draw();
        pipelineContext.context->SetupCameraProperties(*pipelineContext.camera);
    }
    // The same into a texture with depth, cleared before.
    template <class F> void Show(PipelineContext& pipelineContext, const Target& target, const Color& background, F&& draw) const {
        Show(pipelineContext, [&] {
            RenderTarget::Instance().PushColorRt(
                pipelineContext, target, {RenderBufferType::Color, RenderBufferActionType::NoLoad_Store, ClearFlag::All, background},
                RenderBufferAction::DepthMemoryless);
            draw();
            RenderTarget::Instance().Pop(pipelineContext);
        });
    }

private:
    struct OwnResults {
        PipelineContext& context;
        const CullingResults results;
        explicit OwnResults(PipelineContext& context) : context(context), results(context.cullingResults) {}
        ~OwnResults() { context.cullingResults = results; }
    };

    void Begin(PipelineContext& pipelineContext) const;
};

} // namespace SrpEngine

#pragma once

#include "engine/graphics/renderers/Projector.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

enum class SceneParts { Solid = 1, Sky = 2, Transparent = 4, All = 7 };
template <> inline constexpr bool isFlags<SceneParts> = true;

// Some things of the scene, and how they are drawn.
struct SceneDraw {
    SceneParts parts = SceneParts::All;
    PassTags tags = PassTags::ofCameras;
    int layerMask = -1;
    RenderingLayerMask renderingLayerMask = RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod;
    bool hasObjectData = true;    // light on single things
    Material* material = nullptr; // replaces their materials; only its first pass is drawn

    void Draw(PipelineContext& pipelineContext) const; // draws into the bound target what the context's culling results hold

private:
    void Draw(const PipelineContext& pipelineContext, RenderQueueRange queues, int sorting) const;
};

// The scene as it is seen from another place than the camera's, or through another lens.
struct SceneView {
    Matrix4x4 view, projection;
    int cullingMask = 0; // at first that of the camera
    bool isMirrored = false;
    const ViewChoices* choices = nullptr; // of this view

    // Cuts off what lies behind the mirror and up to `clipPlaneOffset` before it.
    static SceneView Mirrored(const Camera& camera, const Vector3& normal, const Vector3& point, float clipPlaneOffset = 0);
    static SceneView From(const Projector& projector, const Camera& camera);
    static SceneView WithFieldOfView(const Camera& camera, float fieldOfView); // degrees

    // Runs `draw` with culling results, lights and shader values for this view.
    // Afterwards the camera's own ones are restored, also after an error.
    template <class F> void Show(PipelineContext& pipelineContext, F&& draw) const {
        const OtherResults other(pipelineContext, Cull(pipelineContext));
        Look(pipelineContext, draw);
    }
    // Does the same into a texture with its own depth, and clears both before.
    template <class F> void Show(PipelineContext& pipelineContext, const Target& target, const Color& background, F&& draw) const {
        Show(pipelineContext, [&] {
            BeginTarget(pipelineContext, target, background);
            draw();
            RenderTarget::Instance().Pop(pipelineContext);
        });
    }
    // Only changes the view and keeps the context's results, for what needs no culling.
    template <class F> void Look(PipelineContext& pipelineContext, F&& draw) const {
        Begin(pipelineContext);
        draw();
        pipelineContext.context->SetupCameraProperties(*pipelineContext.camera);
    }

    // Draws the things that are seen from here once more, as the camera sees them, with `material`. The material finds the place of a point
    // in this view by `_ProjectionMatrix`.
    void Throw(PipelineContext& pipelineContext, Material& material, SceneDraw receivers) const;
    void SetMatrix(Material& material) const { material.SetMatrix("_ProjectionMatrix", projection * view); }

private:
    // Takes the place of the camera's own results until the end of the scope.
    struct OtherResults {
        PipelineContext& context;
        const CullingResults own;
        OtherResults(PipelineContext& context, const CullingResults& results) : context(context), own(context.cullingResults) {
            ForwardLight::UseResults(context, results);
        }
        ~OtherResults() { ForwardLight::UseResults(context, own); }
    };

    CullingResults Cull(const PipelineContext& pipelineContext) const;
    void Begin(PipelineContext& pipelineContext) const;
    static void BeginTarget(PipelineContext& pipelineContext, const Target& target, const Color& background);
};

} // namespace SrpEngine

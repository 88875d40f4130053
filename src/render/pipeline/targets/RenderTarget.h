#pragma once

#include "render/pipeline/targets/RenderBufferAction.h"

namespace SrpEngine {

// Draws the finished picture from the intermediate textures onto the cameras' target.
class IBlit {
public:
    virtual void BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) = 0;

protected:
    ~IBlit() = default;
};

// The targets that are drawn into. Each camera has its own target as its base or, if the quality or an effect needs it, a pair of
// intermediate textures. These pass from camera to camera and at last to the screen. Passes push their own targets for a while.
class RenderTarget : public IExecute {
public:
    RenderTarget();
    ~RenderTarget();
    static RenderTarget& Instance() { return *instance; } // of the pipeline that draws

    // Called by the early pass at a camera's begin and end.
    void PushCamera(PipelineContext& pipelineContext);
    void PushIntermediate(PipelineContext& pipelineContext);
    void PopCamera(PipelineContext& pipelineContext);

    void PushColorRt(PipelineContext& pipelineContext, const Target& colorRt, const RenderBufferAction& colorAction); // without depth
    // Uses the texture's own depth buffer. A texture without one shares the camera's, if that is as large.
    void PushColorRt(PipelineContext& pipelineContext, const Target& colorRt, const RenderBufferAction& colorAction,
                     const RenderBufferAction& depthAction);
    void PushColorAndDepthRt(PipelineContext& pipelineContext, const Target& colorRt, const Target& depthRt,
                             const RenderBufferAction& colorAction, const RenderBufferAction& depthAction);
    void Pop(PipelineContext& pipelineContext); // back to the one below
    // Binds the current target again, after commands that have bound something else.
    void RevertRenderTarget(PipelineContext& pipelineContext, const RenderBufferAction& colorAction = RenderBufferAction::ColorLoadStore,
                            const RenderBufferAction& depthAction = RenderBufferAction::DepthLoadStore);
    Target GetActiveColorRT() const { return states.empty() ? Target::None() : states.back().color; }
    Target GetActiveDepthRT() const { return states.empty() ? Target::None() : states.back().depth; }

    // Null while the camera draws on its own target. An effect over the whole picture reads the current one and draws into the next. Both
    // keep their content, as the commands may run later.
    RenderTexture* GetIntermediateColorRT() const;
    RenderTexture* GetIntermediateDepthRT() const { return intermediateDepth.Get(); }
    RenderTexture& NextIntermediateColorRT(PipelineContext& pipelineContext);

    // The blit runs once: before a camera that draws on its own target, or at the end of the last camera.
    void SetFinalBlit(IBlit& blit) { finalBlit = &blit; }
    void TryFinalBlit(PipelineContext& pipelineContext);
    const Rect& GetIntermediateArea() const { return intermediateArea; }            // the pixels of the target that it fills
    std::optional<Color> TakeBackground() { return std::exchange(background, {}); } // what the first blit clears the target with

    // Records the binding instead of running it at once. It is not remembered.
    static void WrapperTarget(CommandBuffer& buffer, const Target& colorRt, const RenderBufferAction& colorAction,
                              const Target& depthRt = Target::None(),
                              const RenderBufferAction& depthAction = RenderBufferAction::DepthLoadStore);

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;

    // These two undo what a failed pass did to the targets.
    PipelineContext::TargetMark GetMark() const { return {states.size(), steps}; }
    void ReturnTo(const PipelineContext::TargetMark& mark, PipelineContext& pipelineContext);

private:
    struct State {
        Target color, depth;
    };

    static inline RenderTarget* instance = nullptr;
    std::vector<State> states; // the bound one last
    IBlit* finalBlit = nullptr;
    std::array<Ref<RenderTexture>, 2> intermediateColors; // read one, draw into the other
    Ref<RenderTexture> intermediateDepth;
    int intermediateIndex = -1;
    Rect intermediateArea;
    std::optional<Color> background;
    unsigned steps = 0; // from one intermediate texture to the other

    void Push(PipelineContext& pipelineContext, const State& state, const RenderBufferAction& colorAction,
              const RenderBufferAction& depthAction);
    void PushBase(PipelineContext& pipelineContext, const State& state);
    static void Bind(PipelineContext& pipelineContext, const State& state, const RenderBufferAction& colorAction,
                     const RenderBufferAction& depthAction);
    void StepIntermediateColor(PipelineContext& pipelineContext, int width, int height);
    void FillIntermediateColor(PipelineContext& pipelineContext, RenderTexture* before);
    Rect PlaceInIntermediate(const Rect& pixels) const;
    void FitIntermediateDepth(PipelineContext& pipelineContext, int width, int height, const Rect* kept);
    void ReleaseIntermediates();
    static ClearFlag GetClearFlag(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine

/*
 * Keeps a stack of color and depth targets and records a binding whenever its top changes or has
 * to be restored. A camera starts with `PushCamera` or `PushIntermediate`, which put its base on
 * the stack, and ends with `PopCamera`, which empties it. In between, passes push and pop their
 * own targets, and effects swap the two intermediate color textures through
 * `NextIntermediateColorRT`. The picture in these textures outlives the single camera, until
 * `TryFinalBlit` hands it to the blit that was set. At MonitorRenderEnd the textures, the stack
 * and a blit that has not run are dropped.
 */
#include "render/pipeline/targets/RenderTarget.h"

#include "engine/platform/Debug.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

using enum RenderBufferActionType;

// The newest object becomes the one that `Instance` returns.
RenderTarget::RenderTarget() { instance = this; }

RenderTarget::~RenderTarget() {
    ReleaseIntermediates();
    // A newer object may have taken over the instance, which must then stay.
    if (instance == this) instance = nullptr;
}

// Binding.

void RenderTarget::WrapperTarget(CommandBuffer& buffer, const Target& colorRt, const RenderBufferAction& colorAction, const Target& depthRt,
                                 const RenderBufferAction& depthAction) {
    // The target must be bound before the clear, which works on what is bound.
    buffer.SetTarget(colorRt, colorAction.GetLoadAction(), colorAction.GetStoreAction(), depthRt, depthAction.GetLoadAction(),
                     depthAction.GetStoreAction());
    // Only the flag and color of the color action lead to a clear. A flag on the depth action
    // merely keeps the old depth from being loaded, so a depth clear has to be asked for in
    // `colorAction` too.
    const ClearFlag flag = colorAction.GetClearFlag();
    if (flag != ClearFlag::None) buffer.ClearTarget(flag & ClearFlag::Depth, flag & ClearFlag::Color, colorAction.GetClearColor());
}

void RenderTarget::Bind(PipelineContext& pipelineContext, const State& state, const RenderBufferAction& colorAction,
                        const RenderBufferAction& depthAction) {
    pipelineContext.Record(RenderBufferAction::GetCmdName(colorAction, depthAction), [&](CommandBuffer& buffer) {
        // The first camera clears the whole target, also beside its own part. Later ones keep what others have drawn there.
        const bool isPart = state.color == Target::Camera() && pipelineContext.cameraRenderIndex > 0;
        // Set ahead of the clear to limit it to the camera's pixels, and lifted right after it, so
        // that it does not cut off later draws.
        if (isPart) buffer.SetScissor(pipelineContext.camera->PixelRect());
        WrapperTarget(buffer, state.color, colorAction, state.depth, depthAction);
        if (isPart) buffer.DisableScissor();
    });
}

void RenderTarget::Push(PipelineContext& pipelineContext, const State& state, const RenderBufferAction& colorAction,
                        const RenderBufferAction& depthAction) {
    // Remembers the targets, so that `Pop` and `RevertRenderTarget` can bind them again. `Bind`
    // alone leaves the stack as it is.
    states.push_back(state);
    Bind(pipelineContext, state, colorAction, depthAction);
}

void RenderTarget::PushColorRt(PipelineContext& pipelineContext, const Target& colorRt, const RenderBufferAction& colorAction) {
    Push(pipelineContext, {colorRt, Target::None()}, colorAction, RenderBufferAction::DepthLoadStore);
}

void RenderTarget::PushColorRt(PipelineContext& pipelineContext, const Target& colorRt, const RenderBufferAction& colorAction,
                               const RenderBufferAction& depthAction) {
    const auto* texture = Cast<RenderTexture>(Targets::Find(colorRt));
    // Naming the color target as depth too means its own depth buffer. This also holds for a
    // target that `Targets::Find` does not give as a render texture.
    Target depth = colorRt;
    if (texture && !texture->GetDepth() && !states.empty()) {
        // Shares the depth of the entry now on top, which may be another pass's. The sizes must be
        // equal: a 960x540 texture does not take the depth of a 1920x1080 target.
        const Texture* shared = Targets::Find(states.back().depth);
        if (shared && shared->width == texture->width && shared->height == texture->height) depth = states.back().depth;
    }
    Push(pipelineContext, {colorRt, depth}, colorAction, depthAction);
}

void RenderTarget::PushColorAndDepthRt(PipelineContext& pipelineContext, const Target& colorRt, const Target& depthRt,
                                       const RenderBufferAction& colorAction, const RenderBufferAction& depthAction) {
    Push(pipelineContext, {colorRt, depthRt}, colorAction, depthAction);
}

void RenderTarget::Pop(PipelineContext& pipelineContext) {
    if (states.empty()) return Debug::LogError("[RenderTarget]Pop without a push");
    states.pop_back();
    // After the last entry is gone nothing is bound in its place. The target below is bound with
    // load and store, so its content goes on.
    if (!states.empty()) RevertRenderTarget(pipelineContext);
}

void RenderTarget::RevertRenderTarget(PipelineContext& pipelineContext, const RenderBufferAction& colorAction,
                                      const RenderBufferAction& depthAction) {
    if (!states.empty()) Bind(pipelineContext, states.back(), colorAction, depthAction);
}

// If the failed pass had moved on to the other intermediate texture, the previous one still holds a whole picture.
void RenderTarget::ReturnTo(const PipelineContext::TargetMark& mark, PipelineContext& pipelineContext) {
    // Drops what the failed pass has pushed and left on the stack.
    if (states.size() > mark.states) states.erase(states.begin() + static_cast<ptrdiff_t>(mark.states), states.end());
    // An odd number of steps means that the other texture is current now. With a mark at 4 and
    // `steps` at 7, three steps were made and the index goes back; at 6 it already points to the
    // same texture as at the mark.
    if ((steps - mark.steps) % 2 && GetIntermediateColorRT() && intermediateColors[1 - static_cast<size_t>(intermediateIndex)]) {
        const Target failed = Target::Of(*GetIntermediateColorRT());
        intermediateIndex = 1 - intermediateIndex;
        // `NextIntermediateColorRT` replaces the top entry, so one that survives the cut above may
        // still name the failed texture.
        for (State& state : states)
            if (state.color == failed) state.color = Target::Of(*GetIntermediateColorRT());
    }
    RevertRenderTarget(pipelineContext);
}

// Cameras.

ClearFlag RenderTarget::GetClearFlag(const PipelineContext& pipelineContext) {
    // Decides both what the base binding clears and what `PushIntermediate` has to carry over from
    // earlier cameras.
    switch (pipelineContext.camera->clearFlags) {
    case CameraClearFlags::Nothing: return ClearFlag::None;
    // For the first camera there is nothing to draw on yet.
    case CameraClearFlags::Depth: return pipelineContext.cameraRenderIndex > 0 ? ClearFlag::Depth : ClearFlag::All;
    default: return ClearFlag::All;
    }
}

void RenderTarget::PushBase(PipelineContext& pipelineContext, const State& state) {
    const ClearFlag flag = GetClearFlag(pipelineContext);
    const Color& color = pipelineContext.camera->backgroundColor;
    // Both actions get the same flag: the color action carries out the clear, and each of them
    // skips loading only if its own buffer is cleared. With ClearFlag::Depth the color is still
    // loaded.
    Push(pipelineContext, state, {RenderBufferType::Color, Load_Store, flag, color}, {RenderBufferType::Depth, Load_Store, flag, color});
}

void RenderTarget::PushCamera(PipelineContext& pipelineContext) {
    TryFinalBlit(pipelineContext); // earlier cameras' pictures lie below this one
    PushBase(pipelineContext, {Target::Camera(), Target::Camera()});
}

// Lets the camera continue in the current texture if size and area are the same. Otherwise it
// takes the other texture and brings over what the camera does not clear.
void RenderTarget::PushIntermediate(PipelineContext& pipelineContext) {
    const ClearFlag flag = GetClearFlag(pipelineContext);
    const int width = Cameras::GetCameraWidth(), height = Cameras::GetCamerHeight();
    const Rect area = pipelineContext.camera->PixelRect();
    const Ref<RenderTexture> before = GetIntermediateColorRT();
    const bool isElsewhere = before && area != intermediateArea;
    // Must come before `intermediateArea` changes, as the old picture belongs to the old part of
    // the target.
    if (isElsewhere) TryFinalBlit(pipelineContext);
    // Only the first camera sets this, and only if it clears the color. `TakeBackground` then
    // hands it out once.
    if (pipelineContext.cameraRenderIndex == 0 && flag & ClearFlag::Color) background = pipelineContext.camera->backgroundColor;
    // The old area is kept for the depth, which still stands for those pixels.
    const Rect areaBefore = std::exchange(intermediateArea, area);
    if (!before || isElsewhere || before->width != width || before->height != height) {
        StepIntermediateColor(pipelineContext, width, height);
        // A camera that clears the color needs no old picture, as the base binding clears the
        // texture anyway.
        if (!(flag & ClearFlag::Color)) FillIntermediateColor(pipelineContext, isElsewhere ? nullptr : before.Get());
    }
    // Comes after the new area is set and the color texture chosen, because `PlaceInIntermediate`
    // works with both. A camera that clears depth passes null, so nothing is copied.
    FitIntermediateDepth(pipelineContext, width, height, flag & ClearFlag::Depth ? nullptr : &areaBefore);
    PushBase(pipelineContext, {Target::Of(*GetIntermediateColorRT()), Target::Of(*intermediateDepth)});
}

// Fills it with the picture of cameras of another resolution. Without one, or for another part of the target, with what lies there.
void RenderTarget::FillIntermediateColor(PipelineContext& pipelineContext, RenderTexture* before) {
    RenderTexture& next = *GetIntermediateColorRT();
    pipelineContext.Record("BlitInDiffIntermediateColorRT", [&](CommandBuffer& buffer) {
        if (before) return buffer.Blit(Target::Of(*before), Target::Of(next));
        // The whole target is drawn, but placed so that the camera's own area exactly fills the
        // texture. The rest falls outside.
        const RenderTexture& whole = pipelineContext.camera->GetTarget();
        buffer.SetTarget(Target::Of(next));
        RenderPipelineUtil::DrawFullScreen(buffer, Target::Camera(),
                                           pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.blit),
                                           PlaceInIntermediate({0, 0, static_cast<float>(whole.width), static_cast<float>(whole.height)}));
    });
}

// Converts pixels of the target. The result is mostly outside if the intermediate textures stand for a small part.
Rect RenderTarget::PlaceInIntermediate(const Rect& pixels) const {
    const Rect& area = intermediateArea;
    // An empty area would lead to a division by zero below.
    if (area.width <= 0 || area.height <= 0) return {};
    const float x = static_cast<float>(GetIntermediateColorRT()->width) / area.width;
    const float y = static_cast<float>(GetIntermediateColorRT()->height) / area.height;
    // With an area of 960x1080 at x = 960 and a texture of 480x540, both factors are 0.5. A whole
    // target of 1920x1080 becomes x = -480, width 960, height 540, so its right half covers the
    // texture.
    return {(pixels.x - area.x) * x, (pixels.y - area.y) * y, pixels.width * x, pixels.height * y};
}

void RenderTarget::PopCamera(PipelineContext& pipelineContext) {
    // Earlier cameras leave their picture in the textures for the next one. With three active
    // cameras, only index 2 gets here.
    if (pipelineContext.cameraRenderIndex + 1 == Cameras::GetActiveCameraCount()) {
        // This must come last: passes that bind something else in between still need the depth.
        RevertRenderTarget(pipelineContext, RenderBufferAction::ColorLoadStore, RenderBufferAction::DepthOnlyLoad);
        TryFinalBlit(pipelineContext);
    }
    // Also removes entries that passes have not popped, so the next camera starts with an empty
    // stack.
    states.clear();
}

void RenderTarget::TryFinalBlit(PipelineContext& pipelineContext) {
    RenderTexture* picture = GetIntermediateColorRT();
    // The pointer is cleared before the blit runs, so a second call does nothing until
    // `SetFinalBlit` is called again. Without a picture the blit stays set.
    if (picture && finalBlit) std::exchange(finalBlit, nullptr)->BlitToBackBuffer(pipelineContext, Target::Of(*picture));
}

// Intermediate textures.

RenderTexture* RenderTarget::GetIntermediateColorRT() const {
    return intermediateIndex < 0 ? nullptr : intermediateColors[static_cast<size_t>(intermediateIndex)].Get();
}

void RenderTarget::StepIntermediateColor(PipelineContext& pipelineContext, int width, int height) {
    // Counts every swap, so that `ReturnTo` can tell from the difference to its mark which texture
    // was current.
    ++steps;
    // Goes from -1 to 0 at first use, then back and forth between 0 and 1.
    intermediateIndex = (intermediateIndex + 1) % 2;
    Ref<RenderTexture>& next = intermediateColors[static_cast<size_t>(intermediateIndex)];
    // A texture of the right size is used again with its old content, which the caller has to draw
    // over, clear or fill.
    if (next && next->width == width && next->height == height) return;
    RenderTexture::ReleaseTemporary(next.Get());
    const bool needsAlpha = pipelineContext.camera->GetTargetTexture(); // what windows show may have a clear background
    RenderTextureDescriptor descriptor = RenderTextures::GetHDRColorRtDescriptor(pipelineContext, RtDimensionSize::Full, needsAlpha);
    // The given size replaces the one from the descriptor, so that both textures of a pair can be
    // kept equal.
    descriptor.width = width, descriptor.height = height;
    next = RenderTexture::GetTemporary(descriptor);
    next->name = intermediateIndex ? "IntermediateColor2" : "IntermediateColor1";
}

// `kept` is set if the camera continues with the old depth, and names the pixels of the target for which that stands.
void RenderTarget::FitIntermediateDepth(PipelineContext& pipelineContext, int width, int height, const Rect* kept) {
    const int bits = RenderTextures::GetDepthBit(pipelineContext);
    // Holds the old depth until it has been copied into the new texture and released at the end.
    const Ref<RenderTexture> before = intermediateDepth;
    // Matters only if depth is kept: the same pixels of the texture would now stand for another
    // part of the target.
    const bool isElsewhere = kept && *kept != intermediateArea;
    if (before && before->width == width && before->height == height && before->GetDepth() == bits && !isElsewhere) return;
    intermediateDepth =
        RenderTexture::GetTemporary({.width = width, .height = height, .colorFormat = RenderTextureFormat::Depth, .depthBufferBits = bits});
    intermediateDepth->name = "IntermediateDepth";
    if (kept)
        pipelineContext.Record("BlitInDiffIntermediateDepthRT", [&](CommandBuffer& buffer) {
            buffer.SetTarget(Target::Of(*intermediateDepth));
            // The old depth may cover only a part of the new texture, or none. If the left half
            // was kept and the camera draws the right half, the copy lies fully outside and the
            // cleared depth is all that remains.
            buffer.ClearTarget(true, false, Color::clear);
            Material* material = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.copyDepth);
            if (before) RenderPipelineUtil::DrawFullScreen(buffer, Target::Of(*before), material, PlaceInIntermediate(*kept));
        });
    RenderTexture::ReleaseTemporary(before.Get());
}

RenderTexture& RenderTarget::NextIntermediateColorRT(PipelineContext& pipelineContext) {
    RenderTexture* before = GetIntermediateColorRT();
    if (!before) throw std::logic_error("the camera draws on its own target: the effect has to ask for `AttributeFlag::Intermediate`");
    // If the picture itself is on top, its entry is replaced, so the stack does not grow with each
    // effect. If a pass has its own target on top, that stays below the new entry.
    if (GetActiveColorRT() == Target::Of(*before)) states.pop_back();
    // Takes the size of the current picture, so an effect reads and draws at the same resolution.
    StepIntermediateColor(pipelineContext, before->width, before->height);
    RenderTexture& next = *GetIntermediateColorRT();
    Push(pipelineContext, {Target::Of(next), Target::Of(*intermediateDepth)}, RenderBufferAction::ColorLoadStore,
         RenderBufferAction::DepthLoadStore);
    return next;
}

void RenderTarget::ReleaseIntermediates() {
    for (Ref<RenderTexture>* texture : {&intermediateColors[0], &intermediateColors[1], &intermediateDepth}) {
        RenderTexture::ReleaseTemporary(texture->Get());
        *texture = nullptr;
    }
    // With -1, `GetIntermediateColorRT` returns null and the next `PushIntermediate` starts
    // afresh.
    intermediateIndex = -1;
    background.reset();
}

void RenderTarget::Execute(ProcessStep step, PipelineContext&) {
    if (step != ProcessStep::MonitorRenderEnd) return;
    ReleaseIntermediates();
    states.clear();
    // A blit that found no picture must not be carried over into later rendering.
    finalBlit = nullptr;
}

} // namespace SrpEngine

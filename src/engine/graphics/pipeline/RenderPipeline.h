#pragma once

#include "engine/scene/ScriptableObject.h"

#include <span>

namespace Engine {

class Camera;
class RenderContext;

// Draws the frame in place of `BuiltinPipeline`.
class RenderPipeline {
public:
    virtual ~RenderPipeline() = default;
    // Called once for the cameras of each target: textures first, the screen last. The screen's call comes even without cameras.
    virtual void Render(RenderContext& context, std::span<Camera* const> cameras) = 0;
    virtual void Dispose(bool disposing) = 0; // the last call, always with true
};

// The settings of a pipeline, which also create it. Installed in `QualitySettings` or `GraphicsSettings`.
class RenderPipelineAsset : public ScriptableObject {
    ENGINE_TYPE(RenderPipelineAsset, ScriptableObject)

public:
    virtual std::unique_ptr<RenderPipeline> CreatePipeline() = 0;
    virtual bool HasShadows() const { return false; }
};

} // namespace Engine

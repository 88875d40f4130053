#pragma once

#include "engine/graphics/pipeline/RenderContext.h"

namespace Engine {

class CameraBehaviour;
class Shader;

// How a camera draws while no pipeline is installed.
class BuiltinPipeline {
public:
    explicit BuiltinPipeline(Camera& camera) : camera(camera) {}

    void Draw();
    // Draws everything that has a pass with the tag, but with the first pass of this shader.
    void DrawWith(Shader& shader, std::string_view tag);

    // Screens, and things that a camera in a window shows there, have no place in the scene, so its fog must not reach them. Defined beside
    // the canvas.
    static bool SeesFog(const Camera& camera);

private:
    Camera& camera;
    RenderContext context;
    CullingResults results;

    void Begin();
    void Clear() const;
    void SetLights();
    void DrawThings(int criteria, int queueMin, int queueMax);
    void DrawScene();
    void RunBuffers(CameraEvent event);
    void CopyDepth() const;
    void DrawAside(std::span<CameraBehaviour* const> effects);
};

} // namespace Engine

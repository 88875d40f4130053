#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

// Draws the particles of the system beside it, each as a picture that faces the camera.
class ParticleSystemRenderer : public Renderer {
    ENGINE_TYPE(ParticleSystemRenderer, Renderer)

public:
    ParticleSystemRenderer() : Renderer(true) {}

private:
    uint32_t run = 0, count = 0;

    void OnEnable() override;
    Bounds ComputeBounds() const override;
    void Build(const View& view) override;
    Geometry GetGeometry(int) override;
    std::span<const Matrix4x4> GetDrawMatrices() const override { return {&Matrix4x4::identity, 1}; }
};

} // namespace Engine

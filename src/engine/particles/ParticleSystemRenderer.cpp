/*
 * Writes the corners of all particles for a view and hands them out as geometry. Build must come
 * before GetGeometry, as it leaves the run and count, which is 0 when there is nothing to draw.
 */
#include "engine/particles/ParticleSystemRenderer.h"

#include "engine/graphics/SharedMaterial.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/particles/ParticleSystem.h"

namespace Engine {

ENGINE_DESCRIBE(ParticleSystemRenderer) {}

void ParticleSystemRenderer::OnEnable() {
    // One material serves all renderers that come without their own.
    static SharedMaterial shared{"effects/Effect", "Default Particle Material"};
    if (!GetSharedMaterial()) SetSharedMaterial(shared.Get());
    Renderer::OnEnable();
}

Bounds ParticleSystemRenderer::ComputeBounds() const {
    const auto* system = GetComponent<ParticleSystem>();
    return system ? system->GetBounds() : Bounds{transform->GetPosition(), {}};
}

void ParticleSystemRenderer::Build(const View& view) {
    const auto* system = GetComponent<ParticleSystem>();
    count = system ? static_cast<uint32_t>(system->GetParticleCount()) : 0;
    if (!count) return;
    run = FrameQuads::Add(count);
    // Up crossed with forward gives right: (0, 1, 0) and (0, 0, 1) make (1, 0, 0).
    system->FillQuads(Maths::Cross(view.up, view.forward), view.up, FrameQuads::At(run));
}

Geometry ParticleSystemRenderer::GetGeometry(int) { return FrameQuads::Of(run, count); }

} // namespace Engine

/*
 * Takes a material's shader and values, and those of a block, when a draw is recorded, and submits
 * the draw with them later.
 */
#include "engine/graphics/pipeline/RecordedSurface.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"

namespace Engine {

RecordedSurface::RecordedSurface(const Material& material, int pass, const PropertyBlock* block)
    : shader(material.GetShader()), pass(pass), values(material.GetValues()), block(block ? block->GetValues() : ShaderValues()) {}

void RecordedSurface::Submit(Draw draw) const {
    if (!shader) return;
    draw.material = &values;
    draw.block = &block;
    // With -1 the loop runs from 0 to the pass count; with 2 it runs for pass 2 alone. Passes that
    // come back null are skipped.
    const int end = pass < 0 ? shader->GetPassCount() : pass + 1;
    for (int i = std::max(pass, 0); i < end; ++i)
        if ((draw.pass = shader->GetPass(i))) Device::Submit(draw);
}

} // namespace Engine

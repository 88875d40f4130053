#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/Draw.h"

namespace Engine {

// A material with a block as they were when a draw was recorded.
class RecordedSurface {
public:
    // All passes if the number is -1.
    RecordedSurface(const Material& material, int pass, const PropertyBlock* block = nullptr);

    void Submit(Draw draw) const; // with each of its passes

private:
    Ref<Shader> shader;
    int pass;
    ShaderValues values, block;
};

} // namespace Engine

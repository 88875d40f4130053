#pragma once

#include "engine/graphics/shader/ShaderProperties.h"

namespace Engine {

// Values that override a material's for single renderers and draws. These copy the block.
class PropertyBlock final : public ShaderProperties {
public:
    bool IsEmpty() const { return values.IsEmpty(); }
};

} // namespace Engine

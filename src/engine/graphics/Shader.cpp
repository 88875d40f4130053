#include "engine/graphics/Shader.h"

namespace Engine {

ENGINE_DESCRIBE(Shader) { type.Field("text", &Shader::text); }

} // namespace Engine

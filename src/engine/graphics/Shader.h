#pragma once

#include "engine/object/Type.h"

namespace Engine {

// A shader's text. It states the name under which it is found in its first line that is no comment: `@shader Kestrom/Tree`.
class Shader : public Object {
    ENGINE_TYPE(Shader, Object)

public:
    std::string text; // includes resolved
};

} // namespace Engine

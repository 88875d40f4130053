#pragma once

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

namespace Engine {

// A value that content sets for a property of the shader: a texture, or numbers from x on.
struct MaterialValue {
    std::string name;
    Vector4 numbers;
    Ref<Texture> texture;

    static void Describe(TypeBuilder<MaterialValue>& type);
};

// How a surface looks: a shader with its values.
class Material : public Object {
    ENGINE_TYPE(Material, Object)

public:
    Ref<Shader> shader;
    int renderQueue = -1; // -1 = the shader's
    std::vector<std::string> keywords;
    std::vector<MaterialValue> values;
};

} // namespace Engine

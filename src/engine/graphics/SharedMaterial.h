#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"

namespace Engine {

// The material of things for which nothing else was set:
//     static SharedMaterial shared{"Vuk/UIDefault", "Default UI Material"};
struct SharedMaterial {
    const char *shader, *name;
    Ref<Material> made;

    // Null until the shader is loaded.
    Material* Get() {
        if (made && made->GetShader()) return made.Get(); // the shader is destroyed when the client starts again
        if (Shader* found = Shader::Find(shader)) {
            made = New<Material>(*found);
            made->name = name;
            made->hideFlags = Object::KeepWhenUnused;
        }
        return made.Get();
    }
};

} // namespace Engine

#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"

namespace Engine {

// What is drawn with if nobody has given a material:
//     static SharedMaterial shared{"Vuk/UIDefault", "Default UI Material"};
struct SharedMaterial {
    const char *shader, *name;
    Ref<Material> made;

    // None as long as the shader is not there.
    Material* Get() {
        if (made && made->GetShader()) return made.Get(); // which goes when the client ends and starts again
        if (Shader* found = Shader::Find(shader)) {
            made = New<Material>(*found);
            made->name = name;
            made->hideFlags = Object::KeepWhenUnused;
        }
        return made.Get();
    }
};

} // namespace Engine

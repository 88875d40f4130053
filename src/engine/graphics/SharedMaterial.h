#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"

namespace Engine {

// The material of things for which nothing else was set:
//     static SharedMaterial shared{"Vuk/UIDefault", "Default UI Material"};
struct SharedMaterial {
    const char *shader, *name;
    Ref<Material> made;

    static inline std::vector<WeakRef<Material>> all;

    // Null until the shader is loaded.
    Material* Get() {
        if (made && made->GetShader()) return made.Get(); // its shader may have been destroyed
        if (Shader* found = Shader::Find(shader)) {
            made = New<Material>(*found);
            made->name = name;
            all.emplace_back(made);
        }
        return made.Get();
    }

    // Makes them all look as at first, as scripts may have changed them.
    static void Reset() {
        std::erase_if(all, [](const WeakRef<Material>& one) { return !one; });
        for (const WeakRef<Material>& one : all) {
            one->Clear();
            one->SetRenderQueue(-1);
        }
    }
};

} // namespace Engine

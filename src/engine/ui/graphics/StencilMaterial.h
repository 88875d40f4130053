#pragma once

#include "engine/graphics/Material.h"

namespace Engine::UI {

// Copies of materials that use the stencil. Equal requests get the same copy.
struct StencilMaterial {
    // Numbers as shaders' `@state` lines have them.
    struct Settings {
        int reference = 0, operation = 0, comparison = 8, colorMask = 15, readMask = 255, writeMask = 255;
        bool operator==(const Settings&) const = default;
    };

    static Material* Add(Material& base, const Settings& settings);
    static void Remove(const Material* copy); // once for each `Add`; others are left alone
};

} // namespace Engine::UI

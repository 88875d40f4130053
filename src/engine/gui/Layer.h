#pragma once

#include "engine/graphics/Texture.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/object/maths/Rect.h"

#include <span>

namespace Engine::Gui {

// The rectangles that a window is drawn of, in pixels from the top left of the screen.
class Layer {
public:
    void Clear();
    void Add(const Rect& place, const Rect& uv, const Color& color, Texture& texture, const Rect& clip); // `uv` from the bottom left

    static void Show(std::span<const Layer* const> layers); // onto the screen

private:
    struct Run {
        Ref<Texture> texture; // which may end in the same pass
        uint32_t count;
    };
    std::vector<QuadCorner> corners;
    std::vector<Run> runs;
};

} // namespace Engine::Gui

#pragma once

namespace Engine {

// Places in the drawing order: lower ones first. Materials may choose any number in between.
struct RenderQueue {
    static constexpr int geometry = 2000;    // solid things
    static constexpr int alphaTest = 2450;   // solid things with holes
    static constexpr int lastOpaque = 2500;  // the sky comes next
    static constexpr int transparent = 3000; // glass, effects, screens
    static constexpr int last = 5000;
};

} // namespace Engine

#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/graphics/device/RenderTexture.h"

namespace Engine {

// What draws go into. A binding waits for the first draw, clear or read.
struct TargetBinding {
    RenderTexture* color = nullptr;
    RenderTexture* depth = nullptr; // may be the same texture: its own depth buffer
    int mip = 0, slice = 0;
};

// The one way to the card: OpenGL ES 3.2 by EGL without a display, by an SDL window with one. Both draw into the screen target.
struct Device {
    static void Open(); // by the settings `display` and `screen`
    static bool IsOpen();
    static void Close();
    static RenderTexture& Screen();
    static void Present(); // to the window, if there is one

    static void SetTarget(const TargetBinding& target); // viewport = all of it; scissor stays
    static const TargetBinding& Target();
    static void SetViewport(const Rect& pixels);
    static void SetScissor(const std::optional<Rect>& pixels);
    static void SetInvertCulling(bool on);
    static void Clear(bool color, bool depth, const Color& value, float depthValue = 1, int stencil = 0);
    static void Submit(const Draw& draw);

    static ShaderValues globals;
    static void SetGlobalKeyword(int id, bool on);
    static bool IsGlobalKeyword(int id);
};

} // namespace Engine

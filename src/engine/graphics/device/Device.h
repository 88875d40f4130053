#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/graphics/device/RenderTexture.h"

namespace Engine {

// What draws go into.
struct TargetBinding {
    RenderTexture* color = nullptr; // a depth format counts as `depth`
    RenderTexture* depth = nullptr; // may be the same texture: its own depth buffer
    int mip = 0, slice = 0;

    bool operator==(const TargetBinding&) const = default;
};

struct DrawFigures {
    uint32_t passChanges = 0; // of program or material
    uint32_t draws = 0;
    uint64_t triangles = 0; // without indirect draws
};

// The one way to the card: OpenGL ES 3.2 by EGL without a display, by an SDL window with one. Both draw into the screen target. Main
// thread.
struct Device {
    static void Open(); // by the settings `display` and `screen`; for the rest of the process
    static bool IsOpen();
    static RenderTexture& Screen();
    static void FollowScreen(); // gives it the size that `Screen` tells now, before a frame is drawn
    static void Present();      // ends the frame: to the window, if there is one

    // A binding waits for the first draw, clear or read, as changing targets is slow.
    static void SetTarget(const TargetBinding& target); // viewport = all of it; scissor and matrices stay
    static const TargetBinding& Target();
    static void Forget(const RenderTexture& texture); // which ends
    static void SetViewport(const Rect& pixels);
    static void SetScissor(const std::optional<Rect>& pixels);
    static void SetInvertCulling(bool isInverted);
    static void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection); // the globals `MatrixV`, `MatrixP` ...
    static void Clear(bool color, bool depth, const Color& value = Color::clear, float depthValue = 1,
                      int stencil = 0);          // within the scissor
    static void Discard(bool color, bool depth); // what the target holds is not needed any more

    static void Submit(std::span<const Draw> draws); // in their order; many at once are faster
    static void Submit(const Draw& draw) { Submit(std::span(&draw, 1)); }
    // Copies, scaled as the source's filter says. A target that holds only depth gets depth. Returns false if the formats don't allow it.
    static bool Copy(RenderTexture& from, RenderTexture& to);
    static const Geometry& Quad(); // `Position` from -1 to 1, `UV0` from 0 to 1, for passes over the whole target

    static ShaderValues& globals; // with the global keywords; `Shader::Globals` is the same with types

    static inline DrawFigures figures, lastFrame; // of this frame, of the last one
    static inline std::string_view section;       // the command buffer that runs, for messages
    static inline bool showsDiscarded = false;    // for tests: what was discarded turns magenta
    static std::string Place();                   // for messages: what is being drawn

private:
    static void Close();
};

} // namespace Engine

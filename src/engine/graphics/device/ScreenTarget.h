#pragma once

#include "engine/graphics/device/RenderTexture.h"

namespace Engine {

// What is drawn on the screen. It goes straight into the window if that has the same size, until somebody needs it as a texture: to sample
// it, or to go on with the last picture.
struct ScreenTarget {
    static RenderTexture& Get() { return *texture; }
    static bool Is(const RenderTexture* other) { return other && other == texture.Address(); }

    static constexpr int framesToSettle = 8;     // of one size, before the window is drawn into
    static void BeginFrame();                    // of the size that `Screen` tells
    static void Show();                          // ends it; without a new picture the window keeps the last one
    static unsigned FrameBuffer();               // with depth and stencil, to draw into
    static void BeginDrawing(bool isNewPicture); // before all that draws: whether it leaves nothing of what was there
    static void NeedTexture();                   // takes the picture out of the window, and the next frame begins beside it

private:
    static Ref<RenderTexture>& texture;
    static inline int shownOfSize = 0;
    static inline bool isInWindow = false, isTextureNeeded = false, isUntouched = true;

    static void FollowScreen();
};

} // namespace Engine

/*
 * Draws the screen's picture either straight into the window or into a texture that is copied
 * there at the end. `BeginFrame` chooses the way, `BeginDrawing` must precede the first drawing,
 * and `Show` presents the result. `NeedTexture` can move the picture into the texture in the
 * middle of a frame, and its request lasts into the next `BeginFrame`.
 */
#include "engine/graphics/device/ScreenTarget.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/FrameBuffers.h"
#include "engine/graphics/device/GL.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Screen.h"

namespace Engine {

Ref<RenderTexture>& ScreenTarget::texture = ForGood<Ref<RenderTexture>>();

static Ref<RenderTexture> MakeTexture(int width, int height) {
    const Ref<RenderTexture> made = New<RenderTexture>(RenderTextureDescriptor{.width = width, .height = height, .depthBufferBits = 24});
    made->name = "Screen";
    return made;
}

void ScreenTarget::FollowScreen() {
    if (!texture) texture = MakeTexture(Screen::defaultWidth, Screen::defaultHeight);
    if (texture->width == Screen::GetWidth() && texture->height == Screen::GetHeight()) return;
    const Ref<RenderTexture> next = MakeTexture(Screen::GetWidth(), Screen::GetHeight());
    // The old texture is replaced only once the new one has its memory. If the card refuses, the
    // game's resolution goes back to the old size.
    if (!next->Create()) return Screen::SetGameResolution(texture->width, texture->height);
    texture = next;
    shownOfSize = 0;
}

void ScreenTarget::BeginFrame() {
    FollowScreen();
    // A window that changes its size meanwhile may lose what is drawn into it.
    const bool isSettled = shownOfSize >= framesToSettle;
    // The request is read first, so it is used up whatever the other conditions say.
    isInWindow = !std::exchange(isTextureNeeded, false) && isSettled && Context::CanDrawIntoWindow(texture->width, texture->height);
    if (isInWindow) texture->Release();
    isUntouched = true;
}

// 0 is OpenGL's name for the window's own frame buffer.
unsigned ScreenTarget::FrameBuffer() {
    if (isInWindow) return 0;
    const bool isNeeded = isTextureNeeded; // by others
    const unsigned found = FrameBuffers::Find({&texture->OnCard()}, {&texture->OwnDepth()});
    // `OwnDepth` calls `NeedTexture`, which sets the flag. It is put back, as drawing into the
    // texture is no reason to keep the next frame out of the window.
    isTextureNeeded = isNeeded;
    return found;
}

void ScreenTarget::BeginDrawing(bool isNewPicture) {
    // Only the first call in a frame goes on.
    if (!std::exchange(isUntouched, false)) return;
    if (isInWindow && !Context::HasWindow()) {
        isInWindow = false;
        ++DeviceTexture::changes;
    }
    if (!isNewPicture) NeedTexture(); // what a window has shown need not stay
}

void ScreenTarget::Show() {
    if (isUntouched || Screen::isHeld) return;
    if (!isInWindow) Context::FillWindow({FrameBuffer(), texture->width, texture->height});
    Context::ShowWindow();
    // Reaches 8 after eight shown frames of one size, so the ninth is the first that may go into
    // the window.
    if (shownOfSize < framesToSettle) ++shownOfSize;
}

void ScreenTarget::NeedTexture() {
    isTextureNeeded = true;
    // Must be cleared before `FrameBuffer` is called below, which would otherwise return the
    // window as the target, too.
    if (!std::exchange(isInWindow, false)) return;
    const int width = texture->width, height = texture->height;
    CardState::Copy({0, width, height}, {FrameBuffer(), width, height}, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT,
                    false);
    ++DeviceTexture::changes; // so that cached frame buffers are looked up again
}

} // namespace Engine

/*
 * Copies texture levels on the card and reports how much memory the engine's textures and buffers
 * take there. CopyTexture turns both ends into a Level, then copies pixels directly or, if the
 * source level was dropped, scales up a coarser one.
 */
#include "engine/graphics/Graphics.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/FrameBuffers.h"
#include "engine/graphics/device/GL.h"
#include "engine/profiling/MemoryFigures.h"

#include <algorithm>

namespace Engine {

namespace {

struct Level {
    const DeviceTexture& texture;
    int mip, slice, width, height;

    // Callers count levels from the full texture, the card from the finest level it holds. With a
    // width of 1024 and two levels dropped, level 3 is level 1 on the card, and level 1 is clamped
    // to 0. The sizes still follow the requested level: 128 and 512. The inner max keeps the
    // clamp's range valid for a texture without levels.
    Level(Texture& owner, int mip, int slice)
        : texture(owner.OnCard()), mip(std::clamp(mip - owner.GetDroppedLevels(), 0, std::max(0, texture.Levels() - 1))), slice(slice),
          width(std::max(1, owner.width >> mip)), height(std::max(1, owner.height >> mip)) {}
};

// Copies from a texture whose finest levels are not on the card: the nearest level that is there gets enlarged.
void CopyScaled(const Level& from, int width, int height, const Level& to) {
    CardState::Copy({FrameBuffers::Find({&from.texture, from.mip, from.slice}, {}), width, height},
                    {FrameBuffers::Find({&to.texture, to.mip, to.slice}, {}), to.width, to.height}, GL_COLOR_BUFFER_BIT, true);
}

} // namespace

void Graphics::CopyTexture(Texture& fromTexture, int fromSlice, int fromMip, Texture& toTexture, int toSlice, int toMip) {
    const Level from(fromTexture, fromMip, fromSlice), to(toTexture, toMip, toSlice);
    if (!from.texture || !to.texture) return; // the card refused one
    const int dropped = fromTexture.GetDroppedLevels();
    if (fromMip < dropped)
        CopyScaled(from, std::max(1, fromTexture.width >> dropped), std::max(1, fromTexture.height >> dropped), to);
    else
        glCopyImageSubData(from.texture.Handle(), from.texture.Target(), from.mip, 0, 0, from.slice, to.texture.Handle(),
                           to.texture.Target(), to.mip, 0, 0, to.slice, std::min(from.width, to.width), std::min(from.height, to.height),
                           1);
    toTexture.OnCardChanged();
}

int64_t MemoryFigures::GraphicsDriver() { return static_cast<int64_t>(Graphics::AllocatedBytes()); }

} // namespace Engine

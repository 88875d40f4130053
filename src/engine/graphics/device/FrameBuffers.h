#pragma once

#include <compare>

namespace Engine {

class DeviceTexture;

// OpenGL draws into frame buffers. One is kept for each pair of textures that was ever bound together.
struct FrameBuffers {
    struct Attachment {
        const DeviceTexture* texture = nullptr;
        int level = 0, slice = 0;
    };

    static unsigned Find(const Attachment& color, const Attachment& depth);
    static void TextureGone(unsigned texture);
    static void Clear();
};

} // namespace Engine

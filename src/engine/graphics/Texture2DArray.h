#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// Pictures of one size, of which a shader picks by number. Begins empty: `Graphics::CopyTexture` fills it.
class Texture2DArray : public Texture {
    ENGINE_TYPE(Texture2DArray, Texture)

public:
    const int depth; // slices
    const TextureFormat format;

    Texture2DArray(int width, int height, int slices, TextureFormat format = TextureFormat::RGBA32, bool mipmaps = true,
                   bool linear = false);

private:
    void Upload() override;
};

} // namespace Engine

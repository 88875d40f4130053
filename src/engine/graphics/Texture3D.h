#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// A volume: slices from front to back, each like a `Texture2D`. A mip level has half as many slices, too.
class Texture3D : public Texture {
    ENGINE_TYPE(Texture3D, Texture)

public:
    int depth = 0;
    TextureFormat format = TextureFormat::RGBA32;
    bool mipmaps = true;
    bool linear = false; // as for `Texture2D`

    std::span<const std::byte> GetRawTextureData() const { return pixels; } // empty once the card has them
    void SetRawTextureData(std::span<const std::byte> bytes);

private:
    std::vector<std::byte> pixels;

    void Upload() override;
};

} // namespace Engine

#pragma once

#include "engine/graphics/Texture2D.h"

namespace Engine {

// Six square pictures around a point: +x -x +y -y +z -z, each as one sees it from inside, with its mip levels and from the top row down.
class Cubemap : public Texture {
    ENGINE_TYPE(Cubemap, Texture)

public:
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

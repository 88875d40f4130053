#pragma once

#include "engine/graphics/device/DeviceTexture.h"
#include "engine/object/Type.h"

#include <algorithm>

namespace Engine {

enum class FilterMode { Point, Bilinear, Trilinear };
ENGINE_ENUM(FilterMode, Point, Bilinear, Trilinear)

enum class TextureWrapMode { Repeat, Clamp, Mirror };
ENGINE_ENUM(TextureWrapMode, Repeat, Clamp, Mirror)

// What shaders can sample.
class Texture : public Object {
    ENGINE_TYPE(Texture, Object)

public:
    int width = 0, height = 0;
    int mipmapCount = 1;
    FilterMode filterMode = FilterMode::Bilinear;
    TextureWrapMode wrapMode = TextureWrapMode::Repeat;
    int anisoLevel = 1; // how sharp it stays where it is seen from the side, up to 16
    float mipMapBias = 0;

    // Returns the card's texture, up to date and sampled as the members above say. The device must be open.
    const DeviceTexture& OnCard() {
        Upload();
        const int aniso = std::clamp(anisoLevel, leastAniso, mostAniso);
        device.SetSampling({static_cast<int>(filterMode), static_cast<int>(wrapMode), aniso, mipMapBias});
        return device;
    }

    static inline int leastAniso = 1, mostAniso = 16; // by the quality level

    // Whether cards and memory can hold a texture of this size: at most 8,192 pixels a side.
    static bool CanHold(int width, int height);

    virtual int GetDroppedLevels() const { return 0; } // that the card goes without, from the finest on
    virtual void OnCardChanged() {}                    // its pixels were written there

protected:
    DeviceTexture device;

    virtual void Upload() = 0; // what the card does not have yet
    static int AllLevels(int width, int height, int depth = 1);
    void CheckStored(); // raises an error if the size that content states is impossible
};

} // namespace Engine

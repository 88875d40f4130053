#pragma once

#include "engine/graphics/device/RenderTexture.h"

namespace SRPWeatherSystem {

using namespace Engine;

// How many times smaller a texture is than the camera's picture, in width and height.
enum class DownSample {
    Down_0 = 1,
    Down_2 = 2,
    Down_4 = 4,
    Down_5 = 5,
    Down_6 = 6,
    Down_7 = 7,
    Down_8 = 8,
    Down_16 = 16,
    Down_32 = 32,
    Down_64 = 64,
};
ENGINE_ENUM(DownSample, Down_0, Down_2, Down_4, Down_5, Down_6, Down_7, Down_8, Down_16, Down_32, Down_64)

// Describes a texture for the current camera, without a depth buffer.
RenderTextureDescriptor DescribeReduced(DownSample by, RenderTextureFormat format);

} // namespace SRPWeatherSystem

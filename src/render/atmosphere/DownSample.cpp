/*
 * Divides the full render size by the given factor and rounds down: 1920 x 1080 by 7 gives 274 x
 * 154.
 */
#include "render/atmosphere/DownSample.h"

#include "render/pipeline/targets/RenderTextures.h"

#include <algorithm>

namespace SRPWeatherSystem {

RenderTextureDescriptor DescribeReduced(DownSample by, RenderTextureFormat format) {
    int width, height;
    SrpEngine::RenderTextures::GetRenderTextureSize(SrpEngine::RtDimensionSize::Full, width, height);
    // A factor below 1 counts as 1, which also rules out a division by zero.
    const int divisor = std::max(static_cast<int>(by), 1);
    return {.width = std::max(width / divisor, 1), .height = std::max(height / divisor, 1), .colorFormat = format};
}

} // namespace SRPWeatherSystem

#pragma once

#include "engine/graphics/ComputeShader.h"
#include "engine/scene/ScriptableObject.h"

namespace Engine {
class Shader;
}

namespace SrpEngine::Culling {

// Leaves out whatever lay behind nearer things in the last frame's depth.
struct HizSetting {
    enum class HizResolution { SIZE_1024_512 = 0, SIZE_512_256 = 1, SIZE_256_128 = 2 }; // a larger map costs more and culls more exactly

    bool useHiz = false;
    bool isGPUDriven = true; // kernels make the map's levels; else the shader does
    Ref<ComputeShader> genHizMipmapCS;
    Ref<Shader> genHizMipmap;
    HizResolution hizResolution = HizResolution::SIZE_512_256;
    int maxMipmapCount = 9;

    static void Describe(TypeBuilder<HizSetting>& type);
};
ENGINE_ENUM(HizSetting::HizResolution, SIZE_1024_512, SIZE_512_256, SIZE_256_128)

// Leaves out whatever covers less than this share of the screen, unless it is near.
struct SizeSetting {
    bool useSize = false;
    float cullingNear = 0;
    float screenSizeCulling = 0.01f;

    static void Describe(TypeBuilder<SizeSetting>& type);
};

// Settings for what the card leaves out by itself.
class CullingSetting : public ScriptableObject {
    ENGINE_TYPE(CullingSetting, ScriptableObject)

public:
    HizSetting hiz;
    SizeSetting sizeCulling;
    bool useFrustum = true;
};

} // namespace SrpEngine::Culling

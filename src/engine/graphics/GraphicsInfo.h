#pragma once

#include "engine/graphics/device/RenderTexture.h"

namespace Engine {

// What the device's graphics are and can do. Scripts find it in `SystemInfo`.
struct GraphicsInfo {
    enum class Feature { AsyncCompute, LoadStoreActions, ReversedDepth, Compute, Readback, Instancing, CopyTexture, ImageEffects, Shadows };
    struct GroupSize {
        int x, y, z, total; // threads
    };

    static bool Supports(Feature feature);
    static bool Supports(RenderTextureFormat format) { return RenderTexture::Supports(format); }
    static bool SupportsRandomWrite(RenderTextureFormat format) { return RenderTexture::SupportsRandomWrite(format); }
    static inline bool hasLoadStoreActions = false; // only tests change it

    static GroupSize GetMaxComputeGroupSize();
    static int GetComputeBuffers(); // storage blocks that kernels may have
    static int GetVertexBuffers();  // and vertex stages
    static int GetSupportedRenderTargetCount();
    static int GetMaxCubemapSize();
    static std::string GetDeviceName();
    static std::string GetDeviceVendor();
    static std::string GetDeviceVersion();
};

} // namespace Engine

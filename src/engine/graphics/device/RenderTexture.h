#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

enum class RenderTextureFormat {
    ARGB32 = 0,
    Depth = 1,
    ARGBHalf = 2,
    RGB565 = 4,
    Default = 7,
    DefaultHDR = 9,
    RFloat = 14,
    RHalf = 15,
    RGB111110Float = 22,
    R8 = 30,
    R16 = 31,
    ARGB4444 = 32,
    Shadowmap = 33,
    RG8 = 34,
    RGHalf = 35,
    ARGB2101010 = 36,
    ARGBFloat = 37,
};

struct RenderTextureDescriptor {
    int width = 1, height = 1;
    RenderTextureFormat colorFormat = RenderTextureFormat::Default;
    int depthBufferBits = 0;
    bool useMipMap = false;
    int mipmapCount = 0; // 0 = all
    bool autoGenerateMips = false;
    bool enableRandomWrite = false;
    int msaaSamples = 1, volumeDepth = 1;
    bool useDynamicScale = false;

    bool operator==(const RenderTextureDescriptor&) const = default;
};

// A texture that can be drawn into, with a depth buffer of its own if asked.
class RenderTexture : public Texture {
    ENGINE_TYPE(RenderTexture, Texture)

public:
    explicit RenderTexture(const RenderTextureDescriptor& descriptor = {});
    ~RenderTexture() override;

    const RenderTextureDescriptor& GetDescriptor() const { return descriptor; }
    bool Create(); // on the card at once; else the first use does it
    bool IsCreated() const;
    void Release();
    void DiscardContents();

    // From the pool: content undefined; name, wrap and filter reset.
    static Ref<RenderTexture> GetTemporary(const RenderTextureDescriptor& descriptor);
    static void ReleaseTemporary(RenderTexture* texture);
    static Ref<RenderTexture> active; // what `ReadPixels` reads

private:
    RenderTextureDescriptor descriptor;
};

} // namespace Engine

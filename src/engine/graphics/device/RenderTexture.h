#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

enum class RenderTextureFormat {
    ARGB32 = 0,
    Depth = 1, // sampled as `.r`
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
    Shadowmap = 33, // depth with comparison, for `sampler2DShadow`
    RG8 = 34,
    RGHalf = 35,
    ARGB2101010 = 36,
    ARGBFloat = 37,
};

ENGINE_ENUM(RenderTextureFormat, ARGB32, Depth, ARGBHalf, RGB565, Default, DefaultHDR, RFloat, RHalf, RGB111110Float, R8, R16, ARGB4444,
            Shadowmap, RG8, RGHalf, ARGB2101010, ARGBFloat)

struct RenderTextureDescriptor {
    int width = 1, height = 1;
    RenderTextureFormat colorFormat = RenderTextureFormat::Default;
    int depthBufferBits = 0; // 16; 24 and 32 with a stencil
    bool useMipMap = false;
    int mipmapCount = 0; // 0 = all
    bool autoGenerateMips = false;
    bool enableRandomWrite = false;
    int msaaSamples = 1, volumeDepth = 1; // stored, as the next one
    bool useDynamicScale = false;

    bool operator==(const RenderTextureDescriptor&) const = default;
};

// A texture that can be drawn into, with a depth buffer of its own if asked.
class RenderTexture : public Texture {
    ENGINE_TYPE(RenderTexture, Texture)

public:
    explicit RenderTexture(const RenderTextureDescriptor& descriptor = {});
    ~RenderTexture() override;

    // New properties take effect with the next use, which then begins with an empty picture.
    RenderTextureDescriptor GetDescriptor() const;
    void SetDescriptor(const RenderTextureDescriptor& wanted);
    RenderTextureFormat GetFormat() const { return descriptor.colorFormat; }
    void SetFormat(RenderTextureFormat format);
    int GetDepth() const { return descriptor.depthBufferBits; } // 0, 16, 24 or 32
    void SetDepth(int bits);
    bool IsDepth() const; // has no colours
    bool Create();        // on the card at once; else the first use does it. False if the card refuses: then nothing is drawn into it
    bool IsCreated() const { return static_cast<bool>(device); }
    void Release(); // of the card's memory; the next use takes it again

    static bool Supports(RenderTextureFormat format);
    static bool SupportsRandomWrite(RenderTextureFormat format);

    // Takes a texture from the pool. Its content is undefined; name, wrap and filter are reset. Textures unused for 8 frames are dropped.
    static Ref<RenderTexture> GetTemporary(const RenderTextureDescriptor& descriptor);
    static void ReleaseTemporary(RenderTexture* texture);
    static void DropIdle(); // once a frame

    static Ref<RenderTexture>& active; // what `Texture2D::ReadPixels` reads; null = the screen

    const DeviceTexture& OwnDepth(); // of the texture itself if it holds depth
    bool hasNewPicture = false;      // drawn since mip levels were made

private:
    RenderTextureDescriptor descriptor;
    DeviceTexture ownDepth;
    bool isTemporary = false;
    bool isRefused = false; // by the card, which was logged

    void Reset();
    void Upload() override;
};

} // namespace Engine

/*
 * Builds a pyramid of the main camera's depth, each level half as large as the one before, and
 * hands it to the pipeline context together with the matrix that belongs to it. TryGenHizMipmap
 * checks the settings, takes or replaces the textures, and fills the levels either with compute
 * kernels or by drawing with a material. Execute gives the textures back once MonitorRenderEnd
 * comes without a new map, or when the pipeline is disposed.
 */
#include "render/pipeline/passes/HizGenerator.h"

#include "engine/graphics/GraphicsInfo.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/DepthMap.h"
#include "render/pipeline/settings/CullingSetting.h"
#include "render/pipeline/targets/RenderTarget.h"

#include <bit>

namespace SrpEngine::Culling {

namespace {

constexpr int groupWidth = 32, groupHeight = 16;
// 16 bits would round towards the eye, and things before a hill would vanish.
constexpr RenderTextureFormat format = RenderTextureFormat::RFloat;

// Compute shaders are required even where the map itself is drawn with a material, because both
// ways pass through this test.
bool IsNeedGenerateHiz(const HizSetting& setting) {
    return setting.useHiz && SystemInfos::IsSupportComputeShader() && SystemInfos::IsSupportComputeGroupSize(groupWidth, groupHeight, 1);
}

bool IsGPUDriven(const HizSetting& setting) {
    return setting.isGPUDriven && setting.genHizMipmapCS && GraphicsInfo::SupportsRandomWrite(format);
}

RenderTextureDescriptor Describe(const HizSetting& setting) {
    using enum HizSetting::HizResolution;
    const int height = setting.hizResolution == SIZE_256_128 ? 128 : setting.hizResolution == SIZE_512_256 ? 256 : 512;
    // A height of 128 gives 128 / 32 = 4, whose bit width is 3: levels of 256 x 128, 128 x 64 and
    // 64 x 32. Heights of 256 and 512 allow 4 and 5 levels. Stopping there keeps each level a
    // multiple of the group size, so the divisions before a dispatch leave no remainder.
    const int levels = std::bit_width(static_cast<unsigned>(height / groupWidth)); // the smallest one is 64 x 32
    return {.width = 2 * height,
            .height = height,
            .colorFormat = format,
            .useMipMap = true,
            .mipmapCount = std::clamp(setting.maxMipmapCount, 1, levels),
            .enableRandomWrite = IsGPUDriven(setting)};
}

Ref<RenderTexture> Take(const RenderTextureDescriptor& descriptor, const char* name) {
    Ref<RenderTexture> texture = RenderTexture::GetTemporary(descriptor);
    texture->name = name;
    texture->wrapMode = TextureWrapMode::Clamp;
    // Point sampling returns one stored depth; a blend of neighbours would no longer be the
    // farthest of them.
    texture->filterMode = FilterMode::Point;
    return texture;
}

// Returns the size of a texel as a share of the level, and two more numbers for the shader.
Vector4 ParamsOf(const RenderTexture& map, int level, int z, int w = 0) {
    return {1 / static_cast<float>(map.width >> level), 1 / static_cast<float>(map.height >> level), static_cast<float>(z),
            static_cast<float>(w)};
}

} // namespace

void HizGenerator::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    // The flag is read and cleared only at MonitorRenderEnd, so a fresh map survives that end and
    // is dropped at the next one unless it was made again.
    const bool isStale = step == ProcessStep::MonitorRenderEnd && !std::exchange(isNew, false); // another scene may follow
    if (isStale || step == ProcessStep::PipelineDispose) Release(pipelineContext);
}

AttributeFlag HizGenerator::GetAttributeFlag(PipelineContext& pipelineContext) {
    const bool isNeeded = pipelineContext.IsMainCamera() && IsNeedGenerateHiz(pipelineContext.cullingSetting->hiz);
    return isNeeded ? AttributeFlag::DepthMap : AttributeFlag::None;
}

void HizGenerator::Release(PipelineContext& pipelineContext) {
    // The context was given the bare pointer, so it is cleared before the texture goes back.
    pipelineContext.lastHizMipmap = nullptr;
    for (Ref<RenderTexture>* texture : {&hizMipmap, &hizMipmapPingPong})
        if (*texture) RenderTexture::ReleaseTemporary(std::exchange(*texture, nullptr).Get());
}

void HizGenerator::TryGenHizMipmap(PipelineContext& pipelineContext) {
    if (!pipelineContext.IsMainCamera()) return;
    const HizSetting& setting = pipelineContext.cullingSetting->hiz;
    const bool isByKernels = IsGPUDriven(setting);
    Material* material = isByKernels ? nullptr : pipelineContext.TryGetSharedMaterial(setting.genHizMipmap);
    // If the map cannot be made, the old one goes too, so that culling does not continue with
    // outdated depth.
    if (!IsNeedGenerateHiz(setting) || (!isByKernels && !material)) return Release(pipelineContext);
    const RenderTextureDescriptor wanted = Describe(setting);
    // Random write is part of the descriptor, so a change between kernels and drawing also leads
    // to new textures. Release drops both, which keeps the ping-pong texture in step with the map.
    if (hizMipmap && hizMipmap->GetDescriptor() != wanted) Release(pipelineContext);
    if (!hizMipmap) hizMipmap = Take(wanted, "hizMipmap");
    if (isByKernels)
        GenHizMipmapInGPU(pipelineContext, *setting.genHizMipmapCS);
    else
        GenHizMipmapInCPU(pipelineContext, *material);
    pipelineContext.lastHizMipmap = hizMipmap.Get();
    pipelineContext.lastVpMatrix = Cameras::GetVpMatrix();
    isNew = true;
}

void HizGenerator::GenHizMipmapInGPU(PipelineContext& pipelineContext, ComputeShader& shader) {
    static const PropertyName source("_SourceTex"), destination("_DestTex"), depthMap("_DepthMap"), params("_HizMipmapParams");
    const int first = shader.FindKernel("GenHizMipmap0"), next = shader.FindKernel("GenHizMipmap");
    pipelineContext.Record("Hiz-GenMipMap(GPUDriven)", [&](CommandBuffer& buffer) {
        int width = hizMipmap->width, height = hizMipmap->height;
        buffer.SetComputeVector(shader, params, ParamsOf(*hizMipmap, 0, width, height));
        buffer.SetComputeTexture(shader, first, depthMap, DepthMap::GetDepthmapIdentifier());
        buffer.SetComputeTexture(shader, first, destination, Target::Of(*hizMipmap));
        // A map of 256 x 128 takes 8 x 8 groups here, then 4 x 4 and 2 x 2 in the loop.
        buffer.Dispatch(shader, first, width / groupWidth, height / groupHeight, 1);
        for (int level = 1; level < hizMipmap->mipmapCount; ++level) {
            width /= 2, height /= 2;
            buffer.SetComputeTexture(shader, next, source, Target::Of(*hizMipmap), level - 1);
            buffer.SetComputeTexture(shader, next, destination, Target::Of(*hizMipmap), level);
            buffer.Dispatch(shader, next, width / groupWidth, height / groupHeight, 1);
        }
    });
}

void HizGenerator::GenHizMipmapInCPU(PipelineContext& pipelineContext, Material& material) {
    static const PropertyName params("_MainTexParams");
    if (!hizMipmapPingPong) hizMipmapPingPong = Take(hizMipmap->GetDescriptor(), "hizPingPong");
    pipelineContext.Record("Hiz-GenMipMap", [&](CommandBuffer& buffer) {
        buffer.SetGlobalVector(params, ParamsOf(*hizMipmap, 0, 0));
        buffer.Blit(DepthMap::GetDepthmapIdentifier(), Target::Of(*hizMipmap), &material, 0);
        // Pass 1 reads level - 1 of the map and writes this level of the ping-pong texture; pass 2
        // brings the result back into the map. The params change before each draw, because they
        // carry the level that is read and its texel size.
        for (int level = 1; level < hizMipmap->mipmapCount; ++level) {
            buffer.SetGlobalVector(params, ParamsOf(*hizMipmap, level - 1, level - 1));
            buffer.Blit(Target::Of(*hizMipmap), Target::Of(*hizMipmapPingPong, level), &material, 1);
            buffer.SetGlobalVector(params, ParamsOf(*hizMipmap, level, level));
            buffer.Blit(Target::Of(*hizMipmapPingPong), Target::Of(*hizMipmap, level), &material, 2);
        }
    });
    // The blits changed the render target, so it is put back for whatever is drawn next.
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

} // namespace SrpEngine::Culling

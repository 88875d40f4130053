/*
 * Records a full-screen effect into one command buffer for each camera and fills it with the fog
 * passes. QxFullScreenFog::Record copies its settings into the effect, CreateCommandBuffer finds
 * or attaches the camera's buffer and clears it, and AddPasses draws the fog small, blurs it and
 * composes it. The buffers stay attached until Dispose, which the component calls when it is
 * disabled.
 */
#include "render/builtin/WeatherFog.h"

#include "render/builtin/Weather.h"

namespace Client {

ENGINE_DESCRIBE(QxCloudProfile) { type.Field("CloudCoverTotal", &QxCloudProfile::CloudCoverTotal); }
ENGINE_DESCRIBE(QxFullScreenFog) {
    type.Field("FogProfile", &QxFullScreenFog::FogProfile)
        .Field("FogMaterial", &QxFullScreenFog::FogMaterial)
        .Field("FogBlurMaterial", &QxFullScreenFog::FogBlurMaterial)
        .Field("FogRenderQueue", &QxFullScreenFog::FogRenderQueue);
}

void QxFullScreenEffect::CreateCommandBuffer(Camera& camera) {
    // Cameras that no longer exist drop out here, together with their buffers, so the list does
    // not grow as cameras come and go.
    std::erase_if(cameras, [](const Seen& seen) { return !seen.camera; });
    auto known = std::ranges::find(cameras, &camera, [](const Seen& seen) { return seen.camera.Get(); });
    if (known == cameras.end()) {
        // The event is stored with the buffer because RenderQueue may change later, and removal
        // must name the event it was added under. A change of RenderQueue or of the name therefore
        // reaches a known camera only after Dispose.
        known = cameras.insert(known, {&camera, New<CommandBuffer>(), RenderQueue});
        known->buffer->name = CommandBufferName;
        camera.AddCommandBuffer(RenderQueue, *known->buffer);
    }
    CommandBuffer& buffer = *known->buffer;
    // The buffer stays on the camera between frames, so without this each recording would add its
    // commands to the earlier ones.
    buffer.Clear();
    const int scale = std::clamp(DownsampleScale, 1, 16);
    const Rect pixels = camera.PixelRect();
    RenderTextureDescriptor size{.width = Maths::ToInt(pixels.width),
                                 .height = Maths::ToInt(pixels.height),
                                 .colorFormat = camera.allowHDR ? RenderTextureFormat::DefaultHDR : RenderTextureFormat::Default};
    EffectPasses passes(buffer, size);
    buffer.SetGlobalFloat("_VendrelDownsampleScale", static_cast<float>(scale));
    // The passes object above is made with the full size, so the division has to come after it. At
    // a scale of 16, a picture of 1920 by 1080 gives 120 by 67.
    size.width = std::max(size.width / scale, 1), size.height = std::max(size.height / scale, 1);
    AddPasses(passes, buffer, size);
    passes.End();
}

// A second call finds an empty list, so the destructor may follow OnDisable. The next recording
// attaches new buffers.
void QxFullScreenEffect::Dispose() {
    for (const auto& [camera, buffer, event] : cameras)
        if (camera) camera->RemoveCommandBuffer(event, *buffer);
    cameras.clear();
}

void QxFullScreenEffectFog::AddPasses(EffectPasses& passes, CommandBuffer& buffer, const RenderTextureDescriptor& part) {
    enum Pass { Fog = 0, Depth = 1, PostStep = 2, CopyBack = 3 };
    enum BlurPass { Across = 0, Down = 1, Compose = 2 };
    static const PropertyName input("_MainTex2"), from("_SrcBlendMode"), to("_DstBlendMode");
    constexpr int zero = 0, one = 1, oneMinusAlpha = 10;
    // Without both materials nothing is drawn, though the emptied buffer stays on the camera.
    if (!material || !blurMaterial) return;
    const Target fog = passes.Texture("_MainTex3", part), other = passes.Texture("_MainTex4", part);
    const Target depth =
        passes.Texture("_VendrelTemporaryDepthTexture",
                       {.width = part.width, .height = part.height, .colorFormat = RenderTextureFormat::RFloat}, FilterMode::Point);
    // One and zero let the fog replace what the small texture held instead of mixing with it.
    buffer.SetGlobalInt(from, one), buffer.SetGlobalInt(to, zero);
    passes.Draw({.material = material.Get(), .pass = Fog, .source = depth, .target = fog});
    // These passes are optional: a material needs at least four to get them. They go through the
    // second texture and end in fog again, so the blur below starts from the same place either
    // way.
    if (material->GetPassCount() > CopyBack) {
        buffer.SetGlobalTexture(input, fog);
        passes.Draw({.material = material.Get(), .pass = PostStep, .source = fog, .target = other});
        passes.Draw({.material = material.Get(), .pass = CopyBack, .source = other, .target = fog});
        buffer.SetGlobalTexture(input, Target::None());
    }
    if (material->GetPassCount() > Depth) passes.Draw({.material = material.Get(), .pass = Depth, .source = fog, .target = depth});
    // For a shader that blends with these factors, the fog is added to what remains of the
    // picture. Fog of 0.3 with an alpha of 0.4 over 0.5 gives 0.3 + 0.5 * 0.6 = 0.6.
    buffer.SetGlobalInt(to, oneMinusAlpha);
    // The blur is split into two directions, which takes far fewer samples than a square one. Each
    // step writes to the texture it does not read, and the result is back in fog for Compose.
    passes.Draw({.material = blurMaterial.Get(), .pass = Across, .source = fog, .target = other});
    passes.Draw({.material = blurMaterial.Get(), .pass = Down, .source = other, .target = fog});
    passes.Draw({.material = blurMaterial.Get(), .pass = Compose, .source = fog});
}

// The settings are copied on each call, so an exchanged material shows at the next recording.
// Without a QxWeather nothing new is recorded, but a buffer from before stays on the camera.
void QxFullScreenFog::Record(Camera& camera) {
    if (root.Check(!QxWeather::Instance(), "Cannot create command buffer, WeatherScript.Instance is null")) return;
    effect.CommandBufferName = "VendrelFullScreenFogScript";
    effect.RenderQueue = FogRenderQueue;
    effect.material = FogMaterial, effect.blurMaterial = FogBlurMaterial;
    effect.CreateCommandBuffer(camera);
}

} // namespace Client

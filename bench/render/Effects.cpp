/*
 * Times full-screen effects at 1280 by 720: bloom, volume clouds, fog and the joint post pass,
 * each against a simpler or costlier way to a similar picture. The first two run whole frames
 * through EmptyPicture, whose camera sees no things, so that the effect makes the difference. The
 * fog and the joint pass skip the pipeline and run their commands directly. Each draw ends with
 * glFinish, so the measured time includes the card's work and leaves none for the next draw.
 */
#include "Benchmark.h"
#include "Content.h"
#include "core/SRPEngine.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/atmosphere/sky/VolumeCloudSetting.h"
#include "render/builtin/WeatherFog.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/post/Bloom.h"
#include "render/pipeline/settings/PipelineResources.h"

using namespace SrpEngine;

namespace {

constexpr RenderTextureDescriptor full{.width = 1280, .height = 720};

// The keywords choose which effects the pass contains. All parameters and textures are set
// whatever the keywords, so the joint pass and the single ones work with the same values.
Ref<Material> MakeJointPass(std::initializer_list<const char*> keywords) {
    const Ref<Material> material = New<Material>(*Shader::Find("post/Uber"));
    for (const char* keyword : keywords) material->EnableKeyword(keyword);
    material->SetVector("_Distortion_Params", {1, 20, 1, 0});
    material->SetVector("_Bloom_Params", {1, 1, 1, 1});
    // Matches the table's texture below: 32 slices of 32 by 32 side by side make 1024 by 32, and
    // 31 is the last index in a slice.
    material->SetVector("_Lut_Params", {1.0f / 1024, 1.0f / 32, 31, 1});
    material->SetTexture("_Bloom_Texture", New<RenderTexture>(full).Get());
    material->SetTexture("_ColorLutTexture", New<RenderTexture>(RenderTextureDescriptor{.width = 1024, .height = 32}).Get());
    return material;
}

// The glow without a pyramid, and without its faint farther half.
class WideGlowPost : public PostEffect {
    ENGINE_TYPE(WideGlowPost, PostEffect)

public:
    // Static, as the pipeline asks the effect through IsOpening while the benchmark has no
    // instance at hand.
    static inline bool isOn = false;

    // Runs under the flag of motion blur, so a benchmark that wants this effect must put that flag
    // into the asset's post-processing.
    WideGlowPost() : PostEffect(PostProcessingFlag::MotionBlur) {}
    bool IsOpening() override { return isOn; }
    void AddPasses(EffectPasses& passes, PipelineContext&, UberPass&) override {
        // A blur in two steps: along x into a texture of its own, then along y from there. That
        // takes 49 samples twice, where a square kernel would take 49 times 49.
        const Target across = passes.Texture("_Across", full);
        passes.Draw({.material = material.Get(), .pass = 0, .target = across});
        passes.Draw({.material = material.Get(), .pass = 1, .source = across});
    }

private:
    // Writes one pass of the shader, with the axis, the light taken from each sample and the final
    // colour spliced into the text. The 49 samples lie 2 texels apart and so reach 48 texels to
    // each side. Their weights exp(-i * i / 128) form a bell with a deviation of 8 steps, or 16
    // texels. They add up to about the square root of 128 pi, which is 20.05, so dividing by that
    // keeps the brightness.
    static std::string Pass(const std::string& state, const std::string& axis, const std::string& light, const std::string& result) {
        return "@pass\n@state cull 0 ztest 8 zwrite 0 " + state + R"(
@vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position, 1.0); }
@fragment
in vec2 uv;
out vec4 color;
uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
void main() {
    vec3 sum = vec3(0.0);
    for (float i = -24.0; i <= 24.0; i += 1.0) {
        vec3 c = texture(_MainTex, uv + 2.0 * i * _MainTex_TexelSize.xy * )" +
               axis + R"().rgb;
        sum += exp(-i * i / 128.0) / 20.05 * )" +
               light + R"(;
    }
    color = vec4()" +
               result + ", 1.0);\n}\n";
    }
    // The first pass converts each sample to linear light and keeps what exceeds 0.79. The second
    // sums that without another threshold and returns to gamma only at the end.
    const Ref<Material> material =
        New<Material>(*New<Shader>("@shader Bench/WideGlow\n" + Pass("", "vec2(1.0, 0.0)", "max(ToLinear(c) - 0.79, 0.0)", "sum") +
                                   Pass("blend 1 1", "vec2(0.0, 1.0)", "c", "ToGamma(sum)")));
};
ENGINE_DESCRIBE(WideGlowPost) {}

// Of a camera that sees nothing, drawn by the client's pipeline.
struct EmptyPicture {
    const Ref<VukRenderPipelineAsset> asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    const Ref<SceneObject> camera = SceneObject::Make("Camera");

    EmptyPicture() {
        OpenContent();
        Screen::SetResolution(full.width, full.height);
        Device::Present(); // which takes the new size for the next frame
        // Given to the asset before the engine starts with it.
        asset->builtinResources = Resources::Bundle().LoadAsset<PipelineResources>("PipelineResources");
        GraphicsSettings::SetRenderPipelineAsset(asset.Get());
        SRPEngine::StartUpEngine();
        Frame::Clear();
        Graphics::AddFrameSteps();
        camera->tag = "MainCamera";
        camera->AddComponent<Camera>()->clearFlags = CameraClearFlags::SolidColor;
    }
    ~EmptyPicture() {
        SRPEngine::DisposeEngine();
        SceneManager::UnloadAll();
    }
    static void Draw() {
        Frame::Run();
        glFinish();
    }
};

// The fixed seed gives the same noise, and so the same work, in every run. Each pixel takes 4
// bytes, 131,072 in all.
Ref<Texture3D> MakeNoise() {
    constexpr int side = 32;
    const Ref<Texture3D> noise = New<Texture3D>();
    // Only one level of data is supplied, so mipmaps are off.
    noise->width = noise->height = noise->depth = side, noise->mipmaps = false;
    std::vector<uint32_t> pixels(side * side * side);
    RandomGenerator random(1);
    for (uint32_t& pixel : pixels) pixel = random.Next();
    noise->SetRawTextureData(std::as_bytes(std::span(pixels)));
    return noise;
}

} // namespace

BENCHMARK("render/bloom", "ms") { // a frame, against one wide blur
    const EmptyPicture picture;
    // Both flags stay set throughout. For each frame, the lambda below lets just one of the two
    // effects be active.
    picture.asset->postProcessing.scenePostProcessing = PostProcessingFlag::Bloom | PostProcessingFlag::MotionBlur;
    auto& volume = *picture.camera->AddComponent<Volume>();
    volume.profile = New<Rendering::VolumeProfile>();
    const Ref<Bloom> bloom = New<Bloom>();
    bloom->intensity.Override(1);
    volume.profile->components = {bloom};
    const auto draw = [&](bool isPyramid) {
        bloom->active = isPyramid;
        WideGlowPost::isOn = !isPyramid;
        EmptyPicture::Draw();
    };
    benchmark.Compare([&] { draw(true); }, [&] { draw(false); });
}

BENCHMARK("render/clouds", "ms") { // a frame with clouds at an eighth of its size, against full size
    using namespace SRPWeatherSystem;
    const EmptyPicture picture;
    const auto entry = ScriptableObject::CreateInstance<SrpVolumeCloudSetting>();
    // The setting names the feature it belongs to by the full name of its type.
    entry->typeFeatureFullName = VolumeCloudSetting::StaticType().fullName;
    picture.asset->srpFeaturesSetting = ScriptableObject::CreateInstance<SrpFeaturesProfile>();
    picture.asset->srpFeaturesSetting->components = {entry};
    const Ref<SceneObject> object = SceneObject::Make("Clouds");
    object->transform->SetPosition({0, 0, 300});
    object->transform->SetLocalScale({900, 500, 500});
    auto& clouds = *object->AddComponent<VolumeCloudSetting>();
    clouds.cloudMaterial = New<Material>(*Shader::Find("atmosphere/VolumeClouds"));
    // One texture serves as both noises, since the picture's look does not matter here, only its
    // cost.
    clouds.shapeNoiseTex = clouds.detailNoiseTex = MakeNoise();
    const auto draw = [&](DownSample size) {
        // A list with a single entry leaves one quality to choose from, the size under test.
        clouds.qualityConfig = {{size, false}};
        EmptyPicture::Draw();
    };
    benchmark.Compare([&] { draw(DownSample::Down_8); }, [&] { draw(DownSample::Down_0); });
}

BENCHMARK("render/haze", "ms") { // fog without a pipeline, at a sixteenth of the size, against full size
    OpenContent();
    Screen::SetResolution(full.width, full.height);
    Device::Present();
    auto& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    Client::QxFullScreenEffectFog fog;
    fog.material = New<Material>(*Shader::Find("camera/Fog"));
    fog.blurMaterial = New<Material>(*Shader::Find("camera/FogBlur"));
    const auto draw = [&](int scale) {
        // Has to be set before CreateCommandBuffer, which records the commands anew for each draw.
        fog.DownsampleScale = scale;
        fog.CreateCommandBuffer(camera);
        Graphics::Execute(*camera.GetCommandBuffers(fog.RenderQueue)[0]);
        glFinish();
    };
    benchmark.Compare([&] { draw(16); }, [&] { draw(1); });
    SceneManager::UnloadAll();
}

BENCHMARK("render/uber", "ms") { // against a pass for each effect
    OpenContent();
    const Ref<RenderTexture> textures[] = {New<RenderTexture>(full), New<RenderTexture>(full)};
    const Ref<Material> all = MakeJointPass({"_DISTORTION_WAVE", "_BLOOM", "_COLOR_LUT"}),
                        single[] = {MakeJointPass({"_DISTORTION_WAVE"}), MakeJointPass({"_BLOOM"}), MakeJointPass({"_COLOR_LUT"})};
    const auto draw = [&](std::span<const Ref<Material>> passes) {
        // The two textures swap roles after each pass: the first pass reads texture 0 and writes
        // 1, the second reads 1 and writes 0, the third reads 0 again. No pass reads what it
        // writes.
        for (size_t i = 0; i < passes.size(); ++i) Graphics::Blit(textures[i % 2].Get(), textures[1 - i % 2].Get(), passes[i].Get());
        glFinish();
    };
    benchmark.Compare([&] { draw({&all, 1}); }, [&] { draw(single); });
}

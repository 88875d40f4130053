#include "Benchmark.h"
#include "builder/Build.h"
#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/object/maths/Random.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "support/TemporaryFolder.h"

using namespace SrpEngine;

namespace {

// 2,000 trees on a plain in the sun, drawn by the client's pipeline with the shaders that ship with it.
struct Forest {
    const Ref<VukRenderPipelineAsset> asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();

    Forest() {
        Squares::OpenDevice();
        OpenContent();
        asset->builtinResources = Resources::Bundle().LoadAsset<PipelineResources>("PipelineResources");
        asset->shadow.screenShadowShader = Shader::Find("pipeline/ScreenShadow");
        Screen::SetResolution(1280, 720);
        Device::Present(); // which takes the new size for the next frame
        GraphicsSettings::SetRenderPipelineAsset(asset.Get());
        SRPEngine::StartUpEngine();
        Frame::Clear();
        Graphics::AddFrameSteps();
        Plant();
    }
    ~Forest() {
        SRPEngine::DisposeEngine();
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        SceneManager::UnloadAll();
    }
    static void Draw() {
        Frame::Run();
        glFinish(); // or the next one would wait for it
    }

    static void OpenContent() {
        static bool isOpen = false;
        if (std::exchange(isOpen, true)) return;
        const TemporaryFolder folder;
        FileWriter::Write(folder / "project.json", R"({ "roots": [")" + std::filesystem::absolute("content").string() + R"("] })");
        Builder::Build build({.project = folder.path, .out = folder / "out"});
        if (!build.Run() || !Resources::Open(folder / "out/package/resources")) throw std::runtime_error("no content");
    }

    // Every other place is a gap.
    static Ref<Texture2D> MakeLeaves() {
        constexpr int side = 64;
        std::vector<Color> pixels;
        for (int i = 0; i < side * side; ++i) pixels.push_back({1, 1, 1, static_cast<float>((i / 8 + i / side / 8) % 2)});
        const Ref<Texture2D> texture = New<Texture2D>(side, side);
        texture->SetPixels(pixels);
        texture->Apply();
        return texture;
    }

    static void Plant() {
        const auto make = [](PrimitiveType type, const Vector3& place, const Vector3& size, const Ref<Material>& material) {
            const Ref<SceneObject> part = SceneObject::CreatePrimitive(type);
            part->transform->SetPosition(place);
            part->transform->SetLocalScale(size);
            part->GetComponent<Renderer>()->SetSharedMaterial(material.Get());
            part->GetComponent<Renderer>()->renderingLayerMask = 5;
        };
        const auto color = [](const Color& value) {
            const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
            material->SetColor(value);
            return material;
        };
        const Ref<Material> bark = color({0.4f, 0.3f, 0.2f, 1}), leaves = color({0.2f, 0.5f, 0.2f, 1});
        leaves->SetMainTexture(MakeLeaves().Get());
        leaves->EnableKeyword("ENABLE_ALPHA_TEST");
        leaves->SetFloat("_CullMode", 0);
        leaves->SetRenderQueue(2450);
        make(PrimitiveType::Plane, {0, 0, 50}, {20, 1, 20}, color({0.4f, 0.6f, 0.3f, 1}));
        for (int i = 0; i < 2000; ++i) {
            const Vector3 place = {Random::Range(-60.0f, 60.0f), 0, Random::Range(0.0f, 100.0f)};
            make(PrimitiveType::Cube, place + Vector3{0, 1, 0}, {0.2f, 2, 0.2f}, bark);
            make(PrimitiveType::Cube, place + Vector3{0, 3, 0}, {1.5f, 2, 1.5f}, leaves);
        }
        Light& sun = *SceneObject::Make("Sun")->AddComponent<Light>();
        sun.transform->SetForward({1, -1, 0.5f});
        sun.shadows = LightShadows::Soft;
        Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
        camera.sceneObject->tag = "MainCamera";
        camera.transform->SetPosition({0, 6, -10});
        camera.transform->SetEulerAngles({10, 0, 0});
        camera.clearFlags = CameraClearFlags::SolidColor;
    }
};

} // namespace

BENCHMARK("render/depth", "ms") { // a frame whose effects read depth: a copy, against drawing all once more
    Forest forest;
    using enum VukRenderPipelineAsset::DepthMapOption;
    const auto frame = [&](VukRenderPipelineAsset::DepthMapOption option) {
        forest.asset->depthmap = option;
        Forest::Draw();
    };
    benchmark.Compare([&] { frame(DelayBlit); }, [&] { frame(PerDraw); });
}

BENCHMARK("render/shadows", "ms") { // a frame with shadows: on the finished picture, against in the shaders of things
    Forest forest;
    forest.asset->shadow.isSupportShadow = forest.asset->shadow.isSupportSoftShadow = true;
    const auto frame = [&](bool isOnScreen) {
        forest.asset->shadow.useScreenShadow = isOnScreen;
        Forest::Draw();
    };
    benchmark.Compare([&] { frame(true); }, [&] { frame(false); });
}

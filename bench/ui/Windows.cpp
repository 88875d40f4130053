/*
 * Draws a window through the whole render pipeline and measures what two kinds of content add to a
 * frame. The Window object starts the engine, the frame steps, a camera and a canvas, and takes
 * them down again. Each benchmark fills two groups of the same layout, one for each way of doing
 * the job, and hands them to Compare. That shows one group at a time and subtracts the time of a
 * frame with neither.
 */
#include "Benchmark.h"
#include "Content.h"
#include "core/SRPEngine.h"
#include "core/scene/GameLayers.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/windows/UI3DDisplay.h"
#include "ui/windows/UI3DModel.h"

#include <algorithm>

using namespace SrpEngine;
using namespace Client;

namespace {

// A window before the camera of the screens.
struct Window {
    const Ref<VukRenderPipelineAsset> asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    Canvas* canvas = nullptr;

    Window() {
        OpenContent();
        asset->builtinResources = Resources::Bundle().LoadAsset<PipelineResources>("PipelineResources");
        Screen::SetResolution(640, 360);
        Device::Present(); // which takes the new size for the next frame
        GraphicsSettings::SetRenderPipelineAsset(asset.Get());
        SRPEngine::StartUpEngine();
        // Drops the steps registered so far, so that a frame runs only those added below.
        Frame::Clear();
        Frame::AddSceneSteps();
        Frame::At(Phase::Frame, "orders in windows", [] { OverrideOrderGroupMgr::Instance().Update(); });
        Frame::At(Phase::AfterLate, "canvases", &UiSystem::UpdateCanvases);
        Graphics::AddFrameSteps();

        Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
        camera.sceneObject->tag = "UICamera";
        camera.orthographic = true;
        // Half the height of the view: 2 x 180 = 360, so one unit of the window is one pixel of
        // the screen.
        camera.orthographicSize = 180;
        camera.cullingMask = LayerMask::Bit(GameLayers::UI) | LayerMask::Bit(GameLayers::UI3D);
        canvas = SceneObject::Make("Window")->AddComponent<Canvas>();
        canvas->renderMode = RenderMode::ScreenSpaceCamera;
        canvas->worldCamera = &camera;
        canvas->sceneObject->layer = GameLayers::UI;
        canvas->sceneObject->AddComponent<UI::CanvasScaler>()->referenceResolution = {640, 360};
    }
    // Takes things down in about the reverse order of the constructor: scene objects, engine,
    // pipeline. The asset is a member and so is released only after the pipeline has let go of it.
    ~Window() {
        SceneManager::UnloadAll();
        Frame::Run();
        SRPEngine::DisposeEngine();
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        Frame::Clear();
    }

    // A group that covers the window, and is seen only while it is measured.
    RectTransform& AddGroup() const {
        auto& group = *SceneObject::Make("Group", canvas->transform)->AddComponent<RectTransform>();
        group.SetSizeDelta({640, 360});
        return group;
    }
    // Puts a square into a grid that fills up row by row from the lower left corner. The edge is
    // one unit short of the cell, which leaves a gap between neighbours.
    static RectTransform& AddPlace(Transform& group, int index, int columns, float size) {
        auto& place = *SceneObject::Make("Place", &group)->AddComponent<RectTransform>();
        place.SetSizeDelta({size - 1, size - 1});
        // Index 33 with 32 columns of size 20 is column 1, row 1: x = 1.5 x 20 - 320 = -290 and y
        // = 1.5 x 20 - 180 = -150. The offsets are half the size of the window, as the position
        // counts from its middle.
        place.SetAnchoredPosition(
            {(static_cast<float>(index % columns) + 0.5f) * size - 320, (static_cast<float>(index / columns) + 0.5f) * size - 180});
        return place;
    }

    // Frames with either of both, less an empty one.
    static void Compare(Benchmark& benchmark, Transform& ours, Transform& plain) {
        // Null matches neither group, so both are hidden and the empty window is timed.
        const auto measure = [&](Transform* shown) {
            constexpr int frames = 20;
            for (Transform* group : {&ours, &plain}) group->sceneObject->SetActive(group == shown);
            // Frames that are not timed, for the work that showing a group causes once.
            for (int i = 0; i < 5; ++i) Frame::Run();
            const double start = Benchmark::MicrosecondsSpent();
            for (int i = 0; i < frames; ++i) Frame::Run();
            return (Benchmark::MicrosecondsSpent() - start) / frames;
        };
        std::vector<double> ourTimes, plainTimes;
        for (int round = 0; round < 9; ++round) {
            // Measured again in each round, right beside the other two, so that a slow drift of
            // the machine mostly cancels out.
            const double empty = measure(nullptr);
            ourTimes.push_back(measure(&ours) - empty);
            plainTimes.push_back(measure(&plain) - empty);
        }
        std::ranges::sort(ourTimes);
        std::ranges::sort(plainTimes);
        // The middle one of nine sorted rounds.
        benchmark.Report(ourTimes[4], plainTimes[4]);
    }
};

} // namespace

BENCHMARK("ui/looks", "us") { // a frame with 500 icons that share 5 looks, against a material for each
    const Window window;
    RectTransform &ours = window.AddGroup(), &plain = window.AddGroup();
    for (int i = 0; i < 500; ++i) {
        // Takes the values 50, 100, 150, 200 and 250 in turn, which are the five looks.
        const int grey = 50 * (i % 5 + 1);
        const auto add = [&](RectTransform& group) { return Window::AddPlace(group, i, 32, 20).sceneObject->AddComponent<UI::Image>(); };
        add(ours)->sceneObject->AddComponent<Kestrom::UIGrayscale>()->SetGrayScale(grey);
        // A new material for each icon, even where the values are equal: 500 of them for five
        // looks.
        const Ref<Material> material = New<Material>(*Shader::Find("UI/Effect"));
        material->EnableKeyword("UIEFFECT_GRAYSCALE_LERP");
        // A grey of 50 gives about 0.8 and one of 250 about 0.02, so a higher grey means a weaker
        // effect.
        material->SetFloat("_GrayLerp", 1 - static_cast<float>(grey) / 255);
        add(plain)->SetMaterial(material.Get());
    }
    Window::Compare(benchmark, ours, plain);
}

BENCHMARK("ui/figures", "us") { // a frame with 20 figures in a window, against 20 previews with a camera and a texture each
    const Window window;
    RectTransform &ours = window.AddGroup(), &plain = window.AddGroup();
    const auto makeFigure = [] {
        const Ref<SceneObject> figure = SceneObject::Make("Figure");
        for (int i = 0; i < 4; ++i) {
            const Ref<SceneObject> part = SceneObject::CreatePrimitive(PrimitiveType::Cube); // few corners, as the software driver is slow
            part->transform->SetParent(figure->transform);
            part->transform->SetLocalPosition({0.3f * static_cast<float>(i), 0, 0});
            // Each part has its own material, so 20 figures bring 80 of them to either side.
            part->GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("VukStandard")).Get());
        }
        return figure;
    };
    for (int i = 0; i < 20; ++i) {
        auto& element = *Window::AddPlace(ours, i, 7, 90).sceneObject->AddComponent<UI3DModel>();
        const Ref<SceneObject> figure = makeFigure();
        figure->transform->SetParent(element.transform, false);
        // Turns the small cubes into window units: parts 0.3 apart come to stand 6 units apart,
        // well within a place of 89.
        figure->transform->SetLocalScale({20, 20, 20});
        element.OnAddSceneobject(figure.Get());

        RectTransform& place = Window::AddPlace(plain, i, 7, 90);
        place.sceneObject->AddComponent<UI::RawImage>();
        auto& display = *place.sceneObject->AddComponent<Kestrom::UI3DDisplay>();
        // The camera hangs below its place and so is switched off with the group, which keeps it
        // out of the frames of the other side.
        display.displayCamera = SceneObject::Make("Eye", &place)->AddComponent<Camera>();
        display.displayCamera->clearFlags = CameraClearFlags::SolidColor;
        display.SetScale({20, 20, 20});
        display.DisplayOrthographic(*makeFigure(), {0, 0, -100}, {}, 45);
    }
    Window::Compare(benchmark, ours, plain);
}

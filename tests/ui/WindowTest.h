/*
 * Gives window tests two cameras, one for the scene and one for windows, and the work that each
 * frame has to do for them. The constructor hangs particle steps, window orders and canvas updates
 * on the AfterLate phase, so that Frames moves them all on. OpenWindow makes the canvas to build
 * upon, and MakeSparks fills a place in it.
 */
#pragma once

#include "core/scene/GameLayers.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "support/pictures/PipelineTest.h"
#include "support/pictures/UiTest.h"
#include "ui/windows/OverrideOrderGroupMgr.h"

namespace Client {

using SrpEngine::PipelineTest;

// Windows before the camera of the screens, a pixel a unit. The main camera sees the scene.
struct WindowTest : PipelineTest {
    static constexpr int width = 240, height = 160;
    Camera& scene = MakeCameraFor("MainCamera", 0, {0, 0, -5}, {});
    // Stands 1000 units aside, so that things around the origin are out of its sight.
    Camera& screens = MakeCameraFor("UICamera", GameLayers::UI, {1000, 0, 0}, {1000, 0, 1});

    WindowTest() {
        UseScreen(width, height);
        Frame::At(Phase::AfterLate, "particles", &ParticleSystem::StepAll);
        Frame::At(Phase::AfterLate, "orders in windows", [] { OverrideOrderGroupMgr::Instance().Update(); });
        Frame::At(Phase::AfterLate, "canvases", &UiSystem::UpdateCanvases);
        scene.clearFlags = CameraClearFlags::SolidColor;
        scene.backgroundColor = {0.2f, 0.3f, 0.35f, 1};
        for (const int layer : {GameLayers::UI3D, GameLayers::UI3DEffect, GameLayers::UI3DTerrain, GameLayers::UIEffect1})
            screens.cullingMask |= LayerMask::Bit(layer);
        screens.orthographic = true;
        // Half the view's height: 160 units over 160 pixels make one unit a pixel.
        screens.orthographicSize = height / 2.0f;
    }
    // The manager is a singleton and outlives the test.
    ~WindowTest() override { OverrideOrderGroupMgr::Instance().OnGameStop(); }

    static void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }

    Canvas& OpenWindow(int order = 100) {
        Canvas& canvas = UiTest::MakeCanvas(RenderMode::ScreenSpaceCamera);
        canvas.worldCamera = &screens;
        canvas.sortingOrder = order;
        canvas.sceneObject->layer = GameLayers::UI;
        canvas.sceneObject->AddComponent<UI::CanvasScaler>()->referenceResolution = {width, height};
        return canvas;
    }

    // Twenty sparks, which fly out of one point.
    static ParticleSystem& MakeSparks(Transform& parent) {
        const Ref<SceneObject> object = SceneObject::Make("Sparks", &parent);
        // Kept inactive until all is set, so that the burst at time 0 already uses these values
        // and the fixed seed, which makes pictures repeat.
        object->SetActive(false);
        ParticleSystem& sparks = *object->AddComponent<ParticleSystem>();
        sparks.transform->SetLocalPosition({0, 0, -50});
        sparks.main.startSpeed = 40;
        sparks.main.startSize = 12;
        sparks.main.startColor.colorMax = sparks.main.startColor.colorMin = {1, 0.7f, 0.2f, 1};
        sparks.main.cullingMode = ParticleCulling::Always;
        sparks.emission = {.rateOverTime = 0, .bursts = {{0, 20, 20}}};
        sparks.shape.radius = 1;
        sparks.randomSeed = 7;
        object->SetActive(true);
        return sparks;
    }
};

} // namespace Client

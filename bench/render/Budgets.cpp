/*
 * Compares one Execute of the Effects module under its default budget per frame with one that has
 * no practical limit, over 1,000 effects scattered round the camera. The setting, context and
 * current camera must be in place before any effect is made and looked at, and the same lambda
 * serves both sides by changing only the budget.
 */
#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/maths/Random.h"
#include "engine/scene/SceneManager.h"
#include "render/modules/Effects.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

using namespace SrpEngine;
using namespace SrpEngine::Modules;

BENCHMARK("render/effects", "us") { // a frame's look after 1,000 effects of five renderers, as far as the budget goes, against all of them
    Squares::OpenDevice();
    const auto asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    asset->modulesSetting = ScriptableObject::CreateInstance<ModulesSetting>();
    EffectSetting& setting = asset->modulesSetting->effect;
    setting.useCulling = setting.useDistanceCulling = setting.useAvageSizeCulling = true;
    setting.cullings = {{}};
    setting.cullingDistances = {{AssetMaskFlag::Default, 80}};
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.sceneObject->tag = "MainCamera";
    PipelineContext context(*asset);
    context.AssemblySetting();
    context.SetCamera(&camera);
    Cameras::SetCurrentCamera(context);

    for (int i = 0; i < 1000; ++i) {
        const Ref<SceneObject> root = SceneObject::Make("Dust");
        // Inactive while it is filled, so that the effect becomes active with all five renderers
        // in its list.
        root->SetActive(false);
        root->transform->SetPosition({Random::Range(-100.0f, 100.0f), 0, Random::Range(-100.0f, 100.0f)});
        SRPEffect& effect = *root->AddComponent<SRPEffect>();
        for (int part = 0; part < 5; ++part) {
            SRPEffect::RenderCullingItem& item = effect.cullingRendererList.emplace_back();
            item.renderer = SceneObject::Make("Part", root->transform)->AddComponent<MeshRenderer>();
            item.size = static_cast<float>(part + 1);
        }
        root->SetActive(true);
    }
    // Kept before the first look overwrites the setting.
    const int budget = setting.budgetPerFrame;
    const auto look = [&](int units) {
        setting.budgetPerFrame = units;
        Effects::Instance().Execute(ProcessStep::CameraRenderBegin, context);
    };
    // One full look beforehand, so that neither side pays for the first visit to each effect.
    look(INT_MAX);
    benchmark.Compare([&] { look(budget); }, [&] { look(INT_MAX); });
    SceneManager::UnloadAll();
}

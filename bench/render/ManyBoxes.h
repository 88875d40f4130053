/*
 * Makes a tagged camera the current one through a pipeline context and spreads random boxes about
 * the origin, for benchmarks to measure.
 */
#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/object/maths/Random.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine {

// 10,000 boxes round the main camera, once the device is open.
struct ManyBoxes {
    const Ref<VukRenderPipelineAsset> asset = ScriptableObject::CreateInstance<VukRenderPipelineAsset>();
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    // Built from the asset, so it has to stay declared below it.
    PipelineContext context{*asset};
    std::vector<Bounds> boxes;

    ManyBoxes() {
        camera.sceneObject->tag = "MainCamera";
        context.AssemblySetting();
        context.SetCamera(&camera);
        Cameras::SetCurrentCamera(context);
        // Heights are divided by 10, so centres lie within 200 sideways but only 20 up or down.
        const auto coordinate = [] { return Random::Range(-200.0f, 200.0f); };
        while (boxes.size() < 10000) boxes.push_back({{coordinate(), coordinate() / 10, coordinate()}, Vector3::one});
    }
    ~ManyBoxes() { DestroyNow(camera.sceneObject); }
};

} // namespace SrpEngine

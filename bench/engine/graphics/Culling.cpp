/*
 * Times the engine's culling of 10,000 cubes against a plain walk that tests the bounds of one
 * cube after another. Both closures work on the same scene and fetch the camera's parameters anew
 * on each call, so that cost counts on either side. The scene is unloaded only after both have
 * been measured.
 */
#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/CullingResults.h"
#include "engine/object/maths/Random.h"
#include "engine/scene/SceneManager.h"

using namespace Engine;

namespace {

// All over a square kilometre, of which the camera sees a part.
std::vector<Ref<SceneObject>> MakeThings(size_t count) {
    std::vector<Ref<SceneObject>> things;
    for (size_t i = 0; i < count; ++i) {
        const Ref<SceneObject>& thing = things.emplace_back(SceneObject::CreatePrimitive(PrimitiveType::Cube));
        thing->transform->SetPosition({Random::Range(-500.0f, 500.0f), 0, Random::Range(-500.0f, 500.0f)});
    }
    return things;
}

} // namespace

BENCHMARK("graphics/culling", "us") { // 10,000 renderers
    Squares::OpenDevice();
    const std::vector<Ref<SceneObject>> things = MakeThings(10000);
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    const auto cull = [&] {
        CullingResults::Cull(camera.GetCullingParameters());
        CullingResults::EndFrame();
    };
    // Kept outside the closure, because clear() leaves the capacity in place: once the list has
    // grown, later passes measure the tests and not the allocation.
    std::vector<Renderer*> seen;
    const auto walk = [&] {
        seen.clear();
        const FrustumPlanes planes = camera.GetCullingParameters().planes;
        for (const Ref<SceneObject>& thing : things) {
            auto* renderer = thing->GetComponent<Renderer>();
            if (GeometryUtility::TestPlanesAABB(planes, renderer->GetBounds())) seen.push_back(renderer);
        }
    };
    benchmark.Compare(cull, walk);
    SceneManager::UnloadAll();
}

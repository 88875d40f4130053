/*
 * Times the whole way from culling through sorting to drawing for thousands of cubes. Crowd builds
 * the scene and offers two ways through it: Draw leaves the work to RenderContext, while
 * DrawPlainly tests, sorts and submits object by object. Both run between Begin and End, so they
 * share the target, the clearing and the end of the frame. The first benchmark sets one way
 * against the other, the second sets Draw with instancing against Draw without.
 */
#include "Benchmark.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/maths/Random.h"
#include "engine/scene/SceneManager.h"

#include <algorithm>

using namespace Engine;

namespace {

// Many cubes before a camera with a small picture.
struct Crowd {
    std::vector<Ref<SceneObject>> things;
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64, .depthBufferBits = 24});
    // Only a reference: the camera must stay in the scene until the destructor unloads it.
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    const std::vector<int> tags = {ShaderNames::Id("Forward")};
    RenderContext context;

    // All around the camera, or all in its view.
    Crowd(size_t count, std::span<const Ref<Material>> materials, bool isAround) {
        camera.SetTargetTexture(target.Get());
        for (size_t i = 0; i < count; ++i) {
            const Ref<SceneObject>& thing = things.emplace_back(SceneObject::CreatePrimitive(PrimitiveType::Cube));
            // In view, the width grows with the distance: at z = 300 a cube stands between -100
            // and 100. Around the camera, x and z both range over the full 500 each way.
            const float z = isAround ? Random::Range(-500.0f, 500.0f) : Random::Range(100.0f, 500.0f), width = isAround ? 500 : z / 3;
            thing->transform->SetPosition({Random::Range(-width, width), 0, z});
            // Materials are dealt out in turn, so with several of them neighbours in the list
            // differ, and with one all cubes are alike.
            thing->GetComponent<Renderer>()->SetSharedMaterial(materials[i % materials.size()].Get());
        }
    }
    ~Crowd() { SceneManager::UnloadAll(); }

    void Begin() {
        context.SetupCameraProperties(camera);
        Device::SetTarget({target.Get(), target.Get()});
        Device::Clear(true, true);
    }
    void Draw(bool joins) {
        Begin();
        // Only the instancing flag depends on joins, so two runs that differ in it show what
        // joining alone brings.
        const DrawingSettings drawing{.camera = &camera, .criteria = SortingCriteria::Opaque, .tags = tags, .enableInstancing = joins};
        context.DrawRenderers(context.Cull(camera.GetCullingParameters()), drawing, {});
        End();
    }
    static void End() {
        glFlush();
        CullingResults::EndFrame();
    }

    // Object by object: seen, near ones first, each drawn by itself.
    void DrawPlainly() {
        Begin();
        const FrustumPlanes planes = camera.GetCullingParameters().planes;
        // The distance stands first in the pair, so sorting puts near objects first; the pointer
        // decides between equal distances.
        std::vector<std::pair<float, SceneObject*>> seen;
        for (const Ref<SceneObject>& thing : things)
            if (GeometryUtility::TestPlanesAABB(planes, thing->GetComponent<Renderer>()->GetBounds()))
                seen.emplace_back(Maths::Distance(camera.transform->GetPosition(), thing->transform->GetPosition()), thing.Get());
        std::ranges::sort(seen);
        for (const auto& [distance, thing] : seen) {
            const Matrix4x4& localToWorld = thing->transform->LocalToWorld();
            ObjectRecord record;
            for (int row = 0; row < 3; ++row)
                for (int column = 0; column < 4; ++column) record.toWorld[4 * row + column] = localToWorld(row, column);
            Material& material = *thing->GetComponent<Renderer>()->GetSharedMaterial();
            // One call for one object: the record lives only for this round of the loop, so it
            // cannot be gathered into a longer list as it stands.
            Device::Submit({.pass = material.GetShader()->GetPass(0),
                            .geometry = thing->GetComponent<MeshFilter>()->GetSharedMesh()->GetGeometry(0),
                            .objects = {&record, 1},
                            .material = &material.GetValues()});
        }
        End();
    }
};

} // namespace

BENCHMARK("graphics/sorting", "ms") { // 10,000 renderers, culled, put in order and drawn
    Squares::OpenDevice();
    Crowd crowd(10000, Squares::MakeMaterials(), true);
    benchmark.Compare([&] { crowd.Draw(true); }, [&] { crowd.DrawPlainly(); });
}

BENCHMARK("graphics/joining", "us") { // one of 2,000 equal things, with and without its neighbours
    Squares::OpenDevice();
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    // A single material for all cubes, so that a difference in material does not keep them from
    // being joined.
    Crowd crowd(2000, std::span(materials).first(1), false);
    benchmark.Compare([&] { crowd.Draw(true); }, [&] { crowd.Draw(false); }, 2000);
}

/*
 * Times whole frames of the pipeline over a scene of simple squares. One benchmark sets them
 * against PlainSquares, which draws without the engine's frame; the other compares two ways of
 * changing the colour of 500 things. SquareScene starts the engine and owns the mesh and materials
 * that Add hands to each square, so it has to outlive the frames drawn from it.
 */
#include "Benchmark.h"
#include "core/SRPEngine.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "render/looks/KestromRenderer.h"
#include "render/looks/MaterialMgr.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

using namespace SrpEngine;
using Kestrom::KestromRenderer;
using Kestrom::ShaderKeywords;

namespace {

// Two units wide. The two triangles share the edge between corners 1 and 2.
Ref<Mesh> MakeSquare() {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::array<Vector3, 4>{{{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}}});
    mesh->SetTriangles(std::array{0, 1, 2, 2, 1, 3});
    return mesh;
}

// Squares as things of a scene, drawn by the client's pipeline, before a camera that sees exactly them.
struct SquareScene {
    // The comma makes the device open before the mesh is built. Members are initialized in the
    // order of declaration, so the materials below find it open as well.
    const Ref<Mesh> mesh = (Squares::OpenDevice(), MakeSquare());
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    Camera* camera;

    SquareScene() {
        Screen::SetResolution(64, 64);
        Device::Present(); // which takes the new size for the next frame
        GraphicsSettings::SetRenderPipelineAsset(ScriptableObject::CreateInstance<VukRenderPipelineAsset>().Get());
        SRPEngine::StartUpEngine();
        Frame::Clear();
        Graphics::AddFrameSteps();
        camera = SceneObject::Make("Camera")->AddComponent<Camera>();
        camera->transform->SetPosition({0, 0, -5});
        camera->orthographic = true;
        // Half the height of the view. As the picture is as wide as it is high, the camera covers
        // -1 to 1 both ways.
        camera->orthographicSize = 1;
        camera->clearFlags = CameraClearFlags::SolidColor;
    }
    ~SquareScene() {
        SRPEngine::DisposeEngine();
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        SceneManager::UnloadAll();
    }

    // Takes only position and scale from the matrix, so a rotation in it would be lost.
    MeshRenderer& Add(size_t square) const {
        const Matrix4x4 localToWorld = Squares::MatrixOf(square);
        const Ref<SceneObject> object = SceneObject::Make("Square");
        object->transform->SetPosition(localToWorld.GetPosition());
        object->transform->SetLocalScale(localToWorld.GetLossyScale());
        object->AddComponent<MeshFilter>()->SetSharedMesh(mesh.Get());
        auto& renderer = *object->AddComponent<MeshRenderer>();
        renderer.SetSharedMaterial(materials[Squares::MaterialOf(square)].Get());
        return renderer;
    }
};

} // namespace

BENCHMARK("graphics/draws", "us") { // a draw, with all that a frame does for its picture
    const SquareScene scene;
    for (size_t i = 0; i < Squares::drawCount; ++i) scene.Add(i);
    PlainSquares plain;
    benchmark.Compare([] { Frame::Run(); }, [&] { plain.Draw(); }, Squares::drawCount);
}

BENCHMARK("render/tints", "ms") { // a frame in which 500 things change their colour: with shared variants, against a copy each
    const SquareScene scene;
    std::vector<KestromRenderer*> companions;
    std::vector<Renderer*> owners;
    // Each square is added twice: one for the companions on the layer it was made with, and one
    // for the copies on layer 1. The camera's mask then shows one set at a time.
    for (size_t i = 0; i < 500; ++i) {
        MeshRenderer& one = scene.Add(i);
        companions.push_back(one.sceneObject->AddComponent<KestromRenderer>());
        companions.back()->materials = one.GetSharedMaterials();
        companions.back()->SetKeyword(ShaderKeywords::TintColor);
        owners.push_back(&scene.Add(i));
        owners.back()->sceneObject->layer = 1;
    }
    Color tint = Color::white;
    const auto draw = [&](int layer, auto&& change) {
        // Gives every frame a new colour, or a change could cost nothing. Red climbs by 0.01 and
        // falls back to 0 once it reaches 1; as white starts at 1, the first frame has 0.
        tint.r = tint.r < 1 ? tint.r + 0.01f : 0;
        change();
        scene.camera->cullingMask = LayerMask::Bit(layer);
        Frame::Run();
    };
    const auto tintAll = [&] {
        // Sets the colour in a block that belongs to the companion and leaves the shared material
        // as it is.
        for (KestromRenderer* one : companions) one->GetPropertyBlock().SetColor("_Color", tint);
    };
    const auto tintCopies = [&] {
        // Each owner asks for its own clone of the material, and the colour is written into that.
        for (Renderer* one : owners) Client::MaterialMgr::Instance().GetClonedMaterial(one)->SetColor("_Color", tint);
    };
    benchmark.Compare([&] { draw(0, tintAll); }, [&] { draw(1, tintCopies); });
    Client::MaterialMgr::Instance().OnGameStop();
}

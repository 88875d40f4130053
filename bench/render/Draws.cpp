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
#include "render/pipeline/VukRenderPipelineAsset.h"

using namespace SrpEngine;

namespace {

Ref<Mesh> MakeSquare() {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::array<Vector3, 4>{{{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}}});
    mesh->SetTriangles(std::array{0, 1, 2, 2, 1, 3});
    return mesh;
}

// Squares as things of a scene, before a camera that sees exactly them.
void MakeScene() {
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    const Ref<Mesh> mesh = MakeSquare();
    for (size_t i = 0; i < Squares::drawCount; ++i) {
        const Matrix4x4 localToWorld = Squares::MatrixOf(i);
        const Ref<SceneObject> square = SceneObject::Make("Square");
        square->transform->SetPosition(localToWorld.GetPosition());
        square->transform->SetLocalScale(localToWorld.GetLossyScale());
        square->AddComponent<MeshFilter>()->SetSharedMesh(mesh.Get());
        square->AddComponent<MeshRenderer>()->SetSharedMaterial(materials[Squares::MaterialOf(i)].Get());
    }
    Camera& camera = *SceneObject::Make("Camera")->AddComponent<Camera>();
    camera.transform->SetPosition({0, 0, -5});
    camera.orthographic = true;
    camera.orthographicSize = 1;
    camera.clearFlags = CameraClearFlags::SolidColor;
}

} // namespace

BENCHMARK("graphics/draws", "us") { // a draw, with all that a frame does for its picture
    Squares::OpenDevice();
    Screen::SetResolution(64, 64);
    Device::Present(); // which takes the new size for the next frame
    GraphicsSettings::SetRenderPipelineAsset(ScriptableObject::CreateInstance<VukRenderPipelineAsset>().Get());
    SRPEngine::StartUpEngine();
    Frame::Clear();
    Graphics::AddFrameSteps();
    MakeScene();
    PlainSquares plain;
    benchmark.Compare([] { Frame::Run(); }, [&] { plain.Draw(); }, Squares::drawCount);
    SRPEngine::DisposeEngine();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    SceneManager::UnloadAll();
}

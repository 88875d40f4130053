#include "Benchmark.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"

#include <dlfcn.h>

using namespace Engine;

// All data that the program sends to the card, counted on its way.
static size_t sent = 0;

#define NEXT(function) static const auto next = reinterpret_cast<decltype(&function)>(dlsym(RTLD_NEXT, #function))
extern "C" void glBufferData(GLenum target, GLsizeiptr size, const void* data, GLenum usage) {
    NEXT(glBufferData);
    if (data) sent += static_cast<size_t>(size);
    next(target, size, data, usage);
}
extern "C" void glBufferSubData(GLenum target, GLintptr offset, GLsizeiptr size, const void* data) {
    NEXT(glBufferSubData);
    sent += static_cast<size_t>(size);
    next(target, offset, size, data);
}
extern "C" void glTexSubImage2D(GLenum target, GLint level, GLint x, GLint y, GLsizei width, GLsizei height, GLenum format, GLenum type,
                                const void* pixels) {
    NEXT(glTexSubImage2D);
    sent += static_cast<size_t>(width) * static_cast<size_t>(height) * (type == GL_FLOAT ? 16 : 4);
    next(target, level, x, y, width, height, format, type, pixels);
}

namespace {

constexpr int figures = 300, vertices = 1500, bones = 60;

Ref<Mesh> MakeSkin() {
    const Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> positions;
    std::vector<BoneWeight> weights;
    std::vector<int> triangles;
    for (int i = 0; i < vertices; ++i) {
        positions.push_back({static_cast<float>(i % 3), static_cast<float>(i % 7), static_cast<float>(i % 5)});
        weights.push_back({{i % bones, (i + 1) % bones}, {0.6f, 0.4f}});
        triangles.push_back(i);
    }
    mesh->SetVertices(positions);
    mesh->Set<Vector3>(VertexInput::Normal, std::vector(vertices, Vector3::back));
    mesh->Set<Vector4>(VertexInput::Tangent, std::vector(vertices, Vector4{1, 0, 0, 1}));
    mesh->Set<Vector2>(VertexInput::UV0, std::vector(vertices, Vector2::zero));
    mesh->SetTriangles(triangles);
    mesh->SetBoneWeights(weights);
    mesh->bindposes.resize(bones);
    return mesh;
}

// What a frame sends once it is like the one before.
template <class F> double SentBy(F prepare) {
    for (int i = 0; i < 4; ++i) {
        sent = 0;
        prepare();
        Frame::Run();
    }
    return static_cast<double>(sent) / 1e6;
}

} // namespace

// What 300 figures send to the card in a frame, against vertices that the processor has moved.
BENCHMARK("graphics/figures", "MB") {
    Squares::OpenDevice();
    Frame::Clear();
    Graphics::AddFrameSteps();
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64, .depthBufferBits = 24});
    SceneObject::Make("Camera")->AddComponent<Camera>()->SetTargetTexture(target.Get());
    const Ref<Mesh> skin = MakeSkin();
    const Ref<Material> material = Squares::MakeMaterials()[0];
    std::vector<SkinnedMeshRenderer*> crowd;
    for (int i = 0; i < figures; ++i) {
        auto& figure = *crowd.emplace_back(SceneObject::Make("Figure")->AddComponent<SkinnedMeshRenderer>());
        figure.SetSharedMesh(skin.Get());
        figure.SetSharedMaterial(material.Get());
        figure.localBounds = {{0, 0, 100}, {1, 1, 1}};
        for (int bone = 0; bone < bones; ++bone) figure.bones.emplace_back(SceneObject::Make("Bone", figure.transform)->transform);
    }
    const double ours = SentBy([] {});
    std::vector<Ref<Mesh>> moved;
    for (SkinnedMeshRenderer* figure : crowd) {
        figure->SetEnabled(false);
        figure->BakeMesh(*moved.emplace_back(New<Mesh>()));
        SceneObject& object = *figure->sceneObject;
        object.transform->SetPosition({0, 0, 100});
        object.AddComponent<MeshFilter>()->SetSharedMesh(moved.back().Get());
        object.AddComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
    }
    const double plain = SentBy([&] {
        for (const Ref<Mesh>& mesh : moved) mesh->SetVertices(mesh->GetVertices());
    });
    SceneManager::UnloadAll();
    Frame::Clear();
    benchmark.Report(ours, plain);
}

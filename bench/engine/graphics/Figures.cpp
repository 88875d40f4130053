/*
 * Measures bytes instead of time: three GL upload functions are defined here in front of the real
 * ones, add their size to one counter and pass the call on. The same figures are measured twice,
 * first as skinned renderers, then as plain meshes whose vertices are set again in each frame. The
 * order matters, because the second half disables the skinned renderers and reuses their objects.
 */
#include "Benchmark.h"
#include "engine/animation/Crowd.h"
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

// RTLD_NEXT looks for the name in the libraries behind this program, so a wrapper reaches the real
// function and not itself. Being static, the pointer is looked up at the first call only.
#define NEXT(function) static const auto next = reinterpret_cast<decltype(&function)>(dlsym(RTLD_NEXT, #function))
extern "C" void glBufferData(GLenum target, GLsizeiptr size, const void* data, GLenum usage) {
    NEXT(glBufferData);
    // Without data the call only reserves memory, so nothing is sent.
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
    // The size is reckoned from the type: 16 bytes a pixel for floats, else 4. A block of 64 x 2
    // floats adds 2,048.
    sent += static_cast<size_t>(width) * static_cast<size_t>(height) * (type == GL_FLOAT ? 16 : 4);
    next(target, level, x, y, width, height, format, type, pixels);
}

namespace {

// What a frame sends once it is like the one before.
template <class F> double SentBy(F prepare) {
    // The counter starts again in each round, so only the fourth frame is returned and first-time
    // uploads fall away. Whatever prepare sends belongs to the frame.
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
    const Ref<Mesh> skin = Crowd::MakeSkin(1500);
    const Ref<Material> material = Squares::MakeMaterials()[0];
    std::vector<SkinnedMeshRenderer*> crowd;
    for (int i = 0; i < Crowd::figures; ++i) {
        auto& figure = *crowd.emplace_back(SceneObject::Make("Figure")->AddComponent<SkinnedMeshRenderer>());
        figure.SetSharedMesh(skin.Get());
        figure.SetSharedMaterial(material.Get());
        figure.localBounds = {{0, 0, 100}, {1, 1, 1}};
        for (int bone = 0; bone < Crowd::bones; ++bone) figure.bones.emplace_back(SceneObject::Make("Bone", figure.transform)->transform);
    }
    const double ours = SentBy([] {});
    std::vector<Ref<Mesh>> moved;
    for (SkinnedMeshRenderer* figure : crowd) {
        // Switched off so that the object is not drawn a second time beside the MeshRenderer it
        // gets below.
        figure->SetEnabled(false);
        figure->BakeMesh(*moved.emplace_back(New<Mesh>()));
        SceneObject& object = *figure->sceneObject;
        object.transform->SetPosition({0, 0, 100});
        object.AddComponent<MeshFilter>()->SetSharedMesh(moved.back().Get());
        object.AddComponent<MeshRenderer>()->SetSharedMaterial(material.Get());
    }
    const double plain = SentBy([&] {
        // Hands each mesh its own vertices again, as a program would after moving them itself.
        for (const Ref<Mesh>& mesh : moved) mesh->SetVertices(mesh->GetVertices());
    });
    SceneManager::UnloadAll();
    Frame::Clear();
    benchmark.Report(ours, plain);
}

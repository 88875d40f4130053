#include "builder/bakes/Appearance.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace Builder {

// Particles and the like have no size before they run. They are assumed to reach this far.
constexpr float reachOfEffects = 5;

static Bounds BoxOf(const FinishedScene& scene, Renderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    const auto* skinned = Cast<SkinnedMeshRenderer>(&renderer);
    // A skinned renderer's own mesh goes before that of a filter.
    Mesh* standIn = skinned ? skinned->GetSharedMesh() : filter ? filter->GetSharedMesh() : nullptr;
    const Ref<Mesh> mesh = standIn ? scene.Load(*standIn) : nullptr;
    if (!mesh) return {renderer.transform->GetPosition(), Vector3::one * reachOfEffects};
    const Bounds& own = mesh->GetBounds();
    Bounds box = {renderer.transform->TransformPoint(own.center), {}};
    // The bits of `corner` choose the sides: 5 is binary 101 and gives (1, -1, 1). All eight
    // corners are needed, as a rotation can make any of them the outermost.
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3 way = {corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
        box.Encapsulate(
            renderer.transform->TransformPoint(own.center + Vector3{own.extents.x * way.x, own.extents.y * way.y, own.extents.z * way.z}));
    }
    return box;
}

std::optional<Bounds> FindBox(const FinishedScene& scene, const SceneObject& object, bool withChildren) {
    std::optional<Bounds> box;
    for (Renderer* renderer : withChildren ? object.GetComponentsInChildren<Renderer>(true) : object.GetComponents<Renderer>()) {
        const Bounds own = BoxOf(scene, *renderer);
        // The first box is copied, not joined to an empty one, which would draw the result towards
        // wherever that lies. The cast gives both branches the type void.
        box ? box->Encapsulate(own) : void(box = own);
    }
    return box;
}

// Returns the material with its shader, which has the defaults. Null if it is missing.
static Ref<Material> LoadWhole(const FinishedScene& scene, Material& material) {
    const Ref<Material> whole = scene.Load(material);
    if (Shader* shader = whole ? whole->GetShader() : nullptr) whole->SetShader(scene.Load(*shader).Get());
    return whole;
}

// A missing material has queue 0.
int FindQueue(const FinishedScene& scene, Material& material) {
    const Ref<Material> whole = LoadWhole(scene, material);
    return whole ? whole->GetRenderQueue() : 0;
}

bool Mirrors(const FinishedScene& scene, Material& material) {
    const Ref<Material> whole = LoadWhole(scene, material);
    return whole && (whole->GetFloat("_Smoothness") > 0 || whole->GetFloat("_Metallic") > 0);
}

// Transparent materials come in later queues than those with cut-out holes, so one limit covers
// both.
bool HasHoles(const FinishedScene& scene, Material& material) { return FindQueue(scene, material) >= RenderQueue::alphaTest; }
bool IsWall(const FinishedScene& scene, Material& material) {
    return !HasHoles(scene, material) && !scene.Load(material)->IsKeywordEnabled(SrpEngine::ShaderKeywordStrings::ViewHole);
}

} // namespace Builder

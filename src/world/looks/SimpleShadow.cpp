/*
 * Finds the ground below each object with a ray and gathers the spots of one material and layer in
 * one mesh of quads. In its late frame, a `SimpleShadow` joins or leaves its `SimpleShadowMesh`
 * and sets `isChanged` there if the picture differs. The mesh has its turn one step later, so it
 * takes in all changes of the frame at once. Its list holds plain pointers, so a spot must leave
 * before it is gone.
 */
#include "world/looks/SimpleShadow.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Frustum.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Time.h"
#include "render/pipeline/cameras/CameraUtility.h"
#include "render/pipeline/cameras/Cameras.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(SimpleShadow) {
    type.Field("shadowMaterial", &SimpleShadow::shadowMaterial)
        .Field("shadowSize", &SimpleShadow::ShadowSize)
        .Field("groundMask", &SimpleShadow::GroundMask)
        .Field("offset", &SimpleShadow::Offset)
        .Field("scaleDistance", &SimpleShadow::ScaleDistance)
        .Field("staticEnvironment", &SimpleShadow::staticEnvironment)
        .Field("checkRealtimeShadow", &SimpleShadow::checkRealtimeShadow)
        .Field("relativeRenderer", &SimpleShadow::relativeRenderer);
}
ENGINE_DESCRIBE(SimpleShadowMesh) {}

void SimpleShadow::SetShadowMaterial(Material* material) {
    if (shadowMaterial == material) return;
    // The mesh belongs to the old material. The next late frame joins one for the new material, if
    // there is one.
    Leave();
    shadowMaterial = material;
}

void SimpleShadow::Join(int layer) {
    if (mesh && mesh->sceneObject->layer != layer) Leave();
    if (mesh || !shadowMaterial) return;
    mesh = &SimpleShadowMesh::Of(*shadowMaterial, layer);
    mesh->shadows.push_back(this);
    mesh->isChanged = true;
}

void SimpleShadow::Leave() {
    if (!mesh) return;
    std::erase(mesh->shadows, this);
    mesh->isChanged = true;
    mesh = nullptr;
}

// Without a `relativeRenderer`, the quality settings alone decide.
bool SimpleShadow::IsReplaced() const {
    return checkRealtimeShadow && QualitySettings::HasShadows() &&
           (!relativeRenderer || relativeRenderer->shadowCastingMode != Rendering::ShadowCastingMode::Off);
}

void SimpleShadow::FindGround() {
    const Vector3 position = transform->GetPosition();
    RaycastHit hit;
    // Starts far above the object, so the highest surface in `GroundMask` counts, even one over
    // the object such as a roof. After a miss, `groundPos` keeps its old value.
    hasGround = Physics::Raycast({position + Vector3::up * 10000, Vector3::down}, hit,
                                 {.mask = GroundMask, .triggers = QueryTriggerInteraction::Ignore});
    if (hasGround) groundPos = {position.x, hit.point.y + Offset, position.z};
}

// Computes the planes once a frame, for all spots.
static const FrustumPlanes& GetPlanes(const Camera& camera) {
    static FrustumPlanes planes;
    static int frame = -1;
    if (std::exchange(frame, Time::GetFrameCount()) != frame) planes = SrpEngine::CameraUtility::GetFrustumPlanes(camera);
    return planes;
}

void SimpleShadow::OnLateFrame() {
    const Camera* camera = SrpEngine::Cameras::GetMainCamera();
    if (!camera || !camera->IsActiveAndEnabled()) return;
    if (IsReplaced()) return Leave();
    const Vector3 position = transform->GetPosition(), lastGround = groundPos;
    const Quaternion rotation = transform->GetRotation();
    // `lastRotation` starts as all zeros, which no real rotation equals, so the first check looks
    // for the ground even with `staticEnvironment`.
    const bool hasMoved = position != lastPosition || !(rotation == lastRotation);
    lastPosition = position;
    lastRotation = rotation;
    if (hasMoved || !staticEnvironment) FindGround();
    if (!hasGround) return Leave();
    const int layer = relativeRenderer ? relativeRenderer->GetLayer() : sceneObject->layer;
    Join(layer);
    const bool isOfCamera = camera->cullingMask & LayerMask::Bit(layer); // and not of a window's
    const bool isInView = GeometryUtility::TestPlanesAABB(GetPlanes(*camera), Bounds(groundPos, {ShadowSize.x, 0.1f, ShadowSize.y}));
    // If the main camera does not draw this layer, the spot counts as visible, since its frustum
    // says nothing about what other cameras see.
    const bool wasVisible = std::exchange(isVisible, isInView || !isOfCamera);
    if (mesh && (wasVisible != isVisible || (isVisible && (hasMoved || groundPos != lastGround)))) mesh->isChanged = true;
}

void SimpleShadow::WriteQuad(Vector3* corners) const {
    // At a height of 1 and a `ScaleDistance` of 1 the scale is 1/2, so a `ShadowSize` of 0.5 gives
    // a quad 0.25 wide. The cap below keeps a small negative `ScaleDistance` from enlarging the
    // spot.
    const float scale = 1 / (std::abs(lastPosition.y - groundPos.y) * ScaleDistance + 1);
    const Vector3 right = lastRotation * Vector3::right * (ShadowSize.x * std::min(scale, 1.0f) / 2),
                  forward = lastRotation * Vector3::forward * (ShadowSize.y * std::min(scale, 1.0f) / 2);
    // This order must match the texture coordinates and triangles in `SetQuadCount`.
    corners[0] = groundPos + forward - right;
    corners[1] = groundPos + forward + right;
    corners[2] = groundPos - forward - right;
    corners[3] = groundPos - forward + right;
}

SimpleShadowMesh& SimpleShadowMesh::Of(Material& material, int layer) {
    // Looks through the living meshes first, so that spots with the same material and layer end up
    // in the same one.
    for (Object* object : StaticType().objects)
        if (auto& known = static_cast<SimpleShadowMesh&>(*object); known.material == &material && known.sceneObject->layer == layer)
            return known;
    const Ref<SceneObject> object = SceneObject::Make("ShadowMesh: " + material.GetName());
    object->layer = layer;
    SurviveSceneLoads(*object);
    auto& made = *object->AddComponent<SimpleShadowMesh>();
    made.material = &material;
    made.mesh = New<Mesh>();
    made.mesh->SetName("Shadow Mesh");
    object->AddComponent<MeshFilter>()->SetSharedMesh(made.mesh.Get());
    auto& renderer = *object->AddComponent<MeshRenderer>();
    renderer.shadowCastingMode = Rendering::ShadowCastingMode::Off;
    renderer.receiveShadows = false;
    renderer.lightProbeUsage = Rendering::LightProbeUsage::Off;
    renderer.SetSharedMaterial(&material);
    return made;
}

void SimpleShadowMesh::SetQuadCount(size_t count) {
    vertices.resize(4 * count);
    mesh->SetVertices(vertices);
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    for (size_t i = 0; i < count; ++i) {
        uvs.insert(uvs.end(), {{0, 0}, {1, 0}, {0, 1}, {1, 1}});
        // The two triangles share the edge between corners 1 and 2. The second quad gets 4, 5, 6
        // and 6, 5, 7.
        for (const int corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(static_cast<int>(4 * i) + corner);
    }
    mesh->Set<Vector2>(VertexInput::UV0, uvs);
    mesh->SetTriangles(triangles);
}

void SimpleShadowMesh::OnLateFrame() {
    if (!material) return Destroy(sceneObject);
    if (!std::exchange(isChanged, false)) return;
    const auto count = static_cast<size_t>(std::ranges::count(shadows, true, &SimpleShadow::isVisible));
    // Moves alone keep the count, so then only the positions are written anew.
    if (4 * count != vertices.size()) SetQuadCount(count);
    Vector3* next = vertices.data();
    // Tests the same flag as the count above, so `next` stays within `vertices`.
    for (const SimpleShadow* shadow : shadows)
        if (shadow->isVisible) shadow->WriteQuad(std::exchange(next, next + 4));
    mesh->SetVertices(vertices);
    mesh->RecalculateBounds();
}

} // namespace Kestrom

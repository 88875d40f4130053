/*
 * Turns the colliders and terrains that stand still in a scene into triangles in world space, each
 * with the box around it. `FindAll` picks the components, and `Read` chooses a routine by their
 * type. These routines append to `corners`, either from a mesh through `AddTriangles` or from a
 * grid of heights through `AddField`. A component without triangles is dropped, so `Read` needs no
 * result to say that it knew the type.
 */
#include "builder/bakes/ColliderShapes.h"

#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/physics/colliders/SphereCollider.h"
#include "engine/scene/Transform.h"
#include "render/terrain/SRPTerrain.h"

namespace Builder {

namespace {

using SrpEngine::Terrain::SRPTerrain, SrpEngine::Terrain::SRPTerrainData, SrpEngine::Terrain::TerrainLayer;

// Writes each triangle's corners out in full, so a shared vertex appears several times. The order
// of corners stays that of the mesh; callers that mirror it have to turn it themselves.
template <class F> void AddTriangles(ColliderShape& shape, const Mesh& mesh, F toWorld) {
    const std::vector<Vector3> vertices = mesh.GetVertices();
    for (const int index : mesh.GetTriangles()) shape.corners.push_back(toWorld(vertices[static_cast<size_t>(index)]));
}

void AddBox(ColliderShape& shape, const BoxCollider& box) {
    shape.isFilled = true;
    // The size and center are applied before the transform, in the collider's own space. For the
    // result to match the collider, the cube must be one unit wide and centred on the origin.
    AddTriangles(shape, *Cast<Mesh>(BuiltinAssets::Find("builtin/cube")),
                 [&](const Vector3& point) { return box.transform->TransformPoint(box.GetCenter() + Maths::Scale(box.GetSize(), point)); });
}

// Adds a capsule with its round ends at two places. If these are equal, it is a sphere.
void AddRound(ColliderShape& shape, const Vector3& middle, const Vector3& toEnd, const Vector3& axis, float radius) {
    shape.isFilled = true;
    const Quaternion turn = Quaternion::FromToRotation(Vector3::up, axis);
    AddTriangles(shape, *Cast<Mesh>(BuiltinAssets::Find("builtin/capsule")), [&](const Vector3& point) {
        // Each half is moved to its own end, then scaled. The top point (0, 1, 0) loses 0.5 in
        // height, is multiplied by twice the radius, and so lands one radius beyond `middle +
        // toEnd`. Points at height 0 go with the lower half.
        const float end = point.y > 0 ? 1 : -1; // this capsule is 2 high, with a radius of 0.5
        return middle + toEnd * end + turn * (point - Vector3{0, end / 2, 0}) * (2 * radius);
    });
}

void AddCapsule(ColliderShape& shape, const CapsuleCollider& capsule) {
    const Transform& transform = *capsule.transform;
    const Vector3 scale = transform.GetLossyScale();
    const std::array scales = {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    const auto axis = static_cast<size_t>(std::clamp(capsule.GetDirection(), 0, 2));
    // The ends stay round under uneven scale, so the larger of the two scales across the axis
    // counts. For axis 1 these are the scales of z and x.
    const float radius = std::abs(capsule.GetRadius()) * std::max(scales[(axis + 1) % 3], scales[(axis + 2) % 3]);
    // The distance from the middle to the center of each round end. A height of 2 and a radius of
    // 0.5 give 0.5 at scale 1. A capsule lower than it is wide would give a negative number, and
    // becomes a sphere instead.
    const float half = std::max(std::abs(capsule.GetHeight()) * scales[axis] / 2 - radius, 0.0f);
    const Vector3 direction = transform.TransformDirection(std::array{Vector3::right, Vector3::up, Vector3::forward}[axis]);
    AddRound(shape, transform.TransformPoint(capsule.GetCenter()), direction * half, direction, radius);
}

void AddSphere(ColliderShape& shape, const SphereCollider& sphere) {
    const Vector3 scale = sphere.transform->GetLossyScale();
    // A sphere stays a sphere under uneven scale and takes the largest one: a radius of 0.5 at
    // scale (1, 2, -3) becomes 1.5.
    const float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    AddRound(shape, sphere.transform->TransformPoint(sphere.GetCenter()), {}, Vector3::up, std::abs(sphere.GetRadius()) * largest);
}

void AddMesh(ColliderShape& shape, const Transform& transform, const Mesh& mesh) {
    AddTriangles(shape, mesh, [&](const Vector3& point) { return transform.TransformPoint(point); });
    const Vector3 scale = transform.GetLossyScale();
    // An odd number of negative scales turns the triangles inside out, and swapping two corners
    // turns them back. Two negative scales cancel out: (-1, -1, 1) needs no swap. The loop starts
    // at the first corner, so the shape must hold nothing but this mesh.
    if (scale.x * scale.y * scale.z < 0) // mirrored
        for (size_t i = 0; i + 2 < shape.corners.size(); i += 3) std::swap(shape.corners[i], shape.corners[i + 1]);
}

void AddField(ColliderShape& shape, const Transform& transform, const HeightField& field) {
    const int side = field.GetResolution();
    if (field.GetHeights().size() != static_cast<size_t>(side) * static_cast<size_t>(side)) return; // the client reports this
    // Gives a grid point's place in the world. Only the position of the transform counts, not its
    // rotation or scale. With 3 points a side and a width of 10, x = 1 lies at 5. Heights are
    // factors of `size.y`, stored row by row along x.
    const auto at = [&](int x, int z) {
        const float cells = static_cast<float>(side - 1), height = field.GetHeights()[static_cast<size_t>(z * side + x)];
        return transform.GetPosition() + Maths::Scale(field.size, {static_cast<float>(x) / cells, height, static_cast<float>(z) / cells});
    };
    // There is one cell less than points on each side. With a single point there are no cells, so
    // `at` never runs and can't divide by 0.
    for (int z = 0; z + 1 < side; ++z)
        for (int x = 0; x + 1 < side; ++x) {
            // Holes belong to cells, not to points, so their rows are `side - 1` long. An empty
            // list means no holes.
            if (!field.holes.empty() && field.holes[static_cast<size_t>(z * (side - 1) + x)]) continue;
            // Two triangles share the diagonal from (x, z) to (x + 1, z + 1), both clockwise as
            // seen from above.
            for (const Vector3& corner : {at(x, z), at(x + 1, z + 1), at(x + 1, z), at(x, z), at(x, z + 1), at(x + 1, z + 1)})
                shape.corners.push_back(corner);
        }
}

// Copies the terrain into a temporary height field, so that `AddField` serves both kinds. Holes
// come from the mask texture of the layer, one for each cell; without a mask there are none.
void AddLand(ColliderShape& shape, const FinishedScene& scene, const Transform& transform, const SRPTerrainData& data) {
    const Ref<HeightField> field = New<HeightField>();
    field->size = data.terrainSize;
    field->SetResolution(data.heightmap.GetResolution());
    field->SetHeights(0, 0, data.heightmap.GetHeightsForEngineTerrain());
    const TerrainLayer* layer = data.GetGPUTerrainLayer();
    if (layer && layer->maskTexture)
        field->holes = TerrainLayer::FindHoles(scene.Load(*layer->maskTexture).Get(), data.heightmap.GetResolution() - 1);
    AddField(shape, transform, *field);
}

// Expects a shape with its owner set and no corners. Meshes and height fields are loaded through
// the scene before their contents are read.
void Read(ColliderShape& shape, const FinishedScene& scene) {
    Component* collider = shape.owner;
    if (const auto* box = Cast<BoxCollider>(collider)) return AddBox(shape, *box);
    if (const auto* sphere = Cast<SphereCollider>(collider)) return AddSphere(shape, *sphere);
    if (const auto* capsule = Cast<CapsuleCollider>(collider)) return AddCapsule(shape, *capsule);
    if (const auto* mesh = Cast<MeshCollider>(collider); mesh && mesh->GetSharedMesh())
        AddMesh(shape, *collider->transform, *scene.Load(*mesh->GetSharedMesh()));
    if (const auto* field = Cast<HeightFieldCollider>(collider); field && field->GetHeightField())
        AddField(shape, *collider->transform, *scene.Load(*field->GetHeightField()));
    if (const auto* land = Cast<SRPTerrain>(collider); land && land->terrainData)
        AddLand(shape, scene, *land->transform, *land->terrainData);
}

} // namespace

std::vector<ColliderShape> ColliderShape::FindAll(const FinishedScene& scene) {
    std::vector<ColliderShape> shapes;
    for (const SceneObject* object : scene.FindActive()) {
        if (object->GetComponentInParent<Rigidbody>(true)) continue; // it moves
        // Looks at all components rather than only colliders, because a terrain is read as well.
        // Triggers are left out, since they hold nothing up.
        for (Component* owner : object->GetComponents<Component>()) {
            const auto* collider = Cast<Collider>(owner);
            if (!owner->IsSwitchedOn() || (collider && collider->GetIsTrigger())) continue;
            ColliderShape shape = {owner};
            Read(shape, scene);
            // This also makes sure that there is a first corner, from which the box starts.
            // Starting at zero would stretch the box to the world's origin.
            if (shape.corners.empty()) continue;
            shape.low = shape.high = shape.corners[0];
            for (const Vector3& corner : shape.corners)
                shape.low = Maths::Min(shape.low, corner), shape.high = Maths::Max(shape.high, corner);
            shapes.push_back(std::move(shape));
        }
    }
    return shapes;
}

} // namespace Builder

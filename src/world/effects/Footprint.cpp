/*
 * Collects footprints in one mesh per material and scene, so that many prints are drawn together.
 * FootprintManager finds or makes the mesh, and FootprintMesh writes each print into it as four
 * vertices. Once the limit is reached, the oldest print is overwritten.
 */
#include "world/effects/Footprint.h"

#include "engine/platform/Time.h"
#include "engine/scene/NeedComponent.h"
#include "engine/scene/SceneManager.h"

namespace Kestrom {

ENGINE_DESCRIBE(Footprint) {
    type.Field("material", &Footprint::material)
        .Field("uv1", &Footprint::uv1)
        .Field("uv2", &Footprint::uv2)
        .Field("uv3", &Footprint::uv3)
        .Field("uv4", &Footprint::uv4)
        .Field("size", &Footprint::size)
        .Field("duration", &Footprint::duration)
        .Field("fadeout", &Footprint::fadeout)
        .Field("groundOffset", &Footprint::groundOffset);
}
ENGINE_DESCRIBE(FootprintMesh) { type.Requires<MeshFilter>().template Requires<MeshRenderer>(); }

void FootprintMesh::AddFootprint(const Vector3& position, const Vector3& forward, const Vector3& right, const Footprint& footprint) {
    const auto first = static_cast<size_t>(footprintIndex) * 4;
    // True as long as the lists still grow. After the index has wrapped to 0, the four vertices
    // exist already and are reused.
    const bool isNew = first == vertices.size();
    if (isNew) {
        for (auto* list : {&vertices, &normals}) list->resize(first + 4, Vector3::up);
        for (auto* list : {&uvs, &times}) list->resize(first + 4);
        // Two triangles that share the edge between corners 1 and 2. The third print, at index 2,
        // starts at vertex 8 and adds 8, 9, 10 and 10, 9, 11.
        for (const int corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(static_cast<int>(first) + corner);
    }
    const Vector3 middle = position + Vector3::up * footprint.groundOffset;
    const Vector3 front = forward * (footprint.size.y / 2), side = right * (footprint.size.x / 2);
    // Front left, front right, back left, back right: the triangles above and the order uv1 to uv4
    // rely on this.
    const std::array corners = {middle + front - side, middle + front + side, middle - front - side, middle - front + side};
    const std::array parts = {footprint.uv1, footprint.uv2, footprint.uv3, footprint.uv4};
    std::ranges::copy(corners, vertices.begin() + static_cast<ptrdiff_t>(first));
    std::ranges::copy(parts, uvs.begin() + static_cast<ptrdiff_t>(first));
    // Each vertex carries the moment when the print's duration is over, and the length of its
    // fade: a print made at second 10 with a duration of 5 gets 15. So old prints need no update
    // here.
    std::fill_n(times.begin() + static_cast<ptrdiff_t>(first), 4,
                Vector2{Time::GetTimeSinceLevelLoad() + footprint.duration, footprint.fadeout});
    footprintIndex = (footprintIndex + 1) % maxFootprints;

    const Ref<Mesh> mesh = NeedComponent<MeshFilter>(*this).GetSharedMesh();
    mesh->SetVertices(vertices);
    mesh->Set<Vector3>(VertexInput::Normal, normals);
    mesh->Set<Vector2>(VertexInput::UV0, uvs);
    mesh->Set<Vector2>(VertexInput::UV1, times);
    // A reused print keeps its triangles, but its vertices have moved: with the old bounds the
    // mesh could be culled while the print is in view.
    if (isNew)
        mesh->SetTriangles(triangles);
    else
        mesh->RecalculateBounds();
}

// The mesh is destroyed or switched off with the scene in which it was made. The next print then makes another.
static FootprintMesh& MeshFor(Material& material) {
    for (Object* object : FootprintMesh::StaticType().objects) {
        auto* mesh = static_cast<FootprintMesh*>(object);
        const SceneObject& place = *mesh->sceneObject;
        // Meshes of other scenes are passed over, as a print there would vanish with that scene.
        if (!place.IsActiveInHierarchy() || place.GetScene() != SceneManager::GetActiveScene()) continue;
        const auto* renderer = mesh->GetComponent<Renderer>();
        // Compares the material object itself, so two materials that look alike get a mesh each.
        if (renderer && renderer->GetSharedMaterial() == &material) return *mesh;
    }
    auto* made = SceneObject::Make("Footprint: " + material.name)->AddComponent<FootprintMesh>();
    made->GetComponent<Renderer>()->SetSharedMaterial(&material);
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->name = "Footprints Mesh";
    // AddFootprint writes into this shared mesh, so it must be in place before the first print.
    made->GetComponent<MeshFilter>()->SetMesh(mesh.Get());
    return *made;
}

void FootprintManager::AddFootprint(const Vector3& position, const Vector3& forward, const Vector3& right, const Footprint& footprint) {
    MeshFor(*footprint.material).AddFootprint(position, forward, right, footprint);
}

} // namespace Kestrom

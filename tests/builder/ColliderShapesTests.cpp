/*
 * Checks that the triangles gathered for a scene's colliders lie where physics rays strike the
 * same colliders. The fixture puts each collider on a root object of its own, and the test hands
 * these roots to ColliderShape::FindAll. Random rays then fall on each shape and are answered
 * twice, by the collider's own Raycast and by HeightOf over the triangles; the two heights must
 * agree within 0.1.
 */
#include "builder/bakes/ColliderShapes.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/maths/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/physics/colliders/SphereCollider.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

using namespace Engine;
using Builder::ColliderShape;

namespace {

struct ColliderShapeTest : testing::Test {
    std::vector<Ref<SceneObject>> roots;

    ~ColliderShapeTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
    }

    // Turned and scaled, each a good way from the others.
    template <class T> T& Make(const Vector3& scale = {1.5f, 0.7f, -2}) {
        roots.push_back(SceneObject::Make());
        Transform& place = *roots.back()->transform;
        // The object is already in the list, so the first one stands at x = 20 and the next at 40.
        // A failure prints this x, which tells colliders of one type apart.
        place.SetPosition({static_cast<float>(roots.size()) * 20, 3, 0});
        place.SetRotation(Quaternion::Euler(20, 70, -30));
        // The default scale is negative in z and so mirrors the shape, which turns the winding of
        // its triangles round.
        place.SetLocalScale(scale);
        return *roots.back()->AddComponent<T>();
    }
    // Where a ray from above meets the front of a triangle.
    static float HeightOf(const ColliderShape& shape, const Vector3& above) {
        float height = -INFINITY;
        for (size_t i = 0; i < shape.corners.size(); i += 3) {
            const Vector3 a = shape.corners[i], ab = shape.corners[i + 1] - a, ac = shape.corners[i + 2] - a, way = above - a;
            // Twice the signed area seen from above. It is zero for an upright triangle, where the
            // divisions give infinity or NaN and the comparisons below let no hit through.
            const float area = ab.x * ac.z - ab.z * ac.x;
            const float alongAb = (way.x * ac.z - way.z * ac.x) / area, alongAc = (ab.x * way.z - ab.z * way.x) / area;
            // The highest hit on a filled shape is its outside, so back faces may count there; on
            // an open one they are left out.
            const bool isFront = shape.isFilled || Maths::Cross(ab, ac).y > 0;
            if (isFront && alongAb >= 0 && alongAc >= 0 && alongAb + alongAc <= 1)
                height = std::max(height, a.y + ab.y * alongAb + ac.y * alongAc);
        }
        return height;
    }
};

TEST_F(ColliderShapeTest, LiesWhereRaysMeetTheCollider) {
    Make<BoxCollider>().SetSize({3, 4, 2});
    Make<SphereCollider>().SetRadius(2);
    for (const int direction : {0, 1, 2}) {
        auto& capsule = Make<CapsuleCollider>();
        capsule.SetDirection(direction);
        capsule.SetHeight(6);
        capsule.SetCenter({1, 0, 1});
    }
    const Ref<Mesh> mesh = New<Mesh>(); // a hat, whose inside nobody sees
    mesh->SetVertices(std::vector<Vector3>{{0, 3, 0}, {2, 0, 2}, {2, 0, -2}, {-2, 0, -2}, {-2, 0, 2}});
    mesh->SetTriangles(std::vector{0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 1});
    Make<MeshCollider>().SetSharedMesh(mesh.Get());
    Make<MeshCollider>(Vector3::one * 2).SetSharedMesh(mesh.Get());
    const Ref<HeightField> field = New<HeightField>();
    field->size = {5, 3, 4};
    field->SetResolution(3);
    field->SetHeights(0, 0, std::vector<std::vector<float>>{{0, 0.5f, 1}, {0.2f, 0.9f, 0}, {1, 0, 0.4f}});
    Make<HeightFieldCollider>().SetHeightField(field.Get());

    // None of these three may turn up: the box, the sphere, three capsules, two meshes and the
    // field already make eight.
    Make<BoxCollider>().SetIsTrigger(true);
    Make<BoxCollider>().sceneObject->AddComponent<Rigidbody>();
    Make<BoxCollider>().sceneObject->SetActive(false);

    Builder::ObjectNotes notes;
    std::vector<Ref<Object>> levels;
    const auto load = [](Object& object, const std::string&) { return Ref<Object>(&object); };
    const Builder::FinishedScene scene = {.roots = roots, .load = load, .notes = notes, .levels = levels};
    const std::vector<ColliderShape> shapes = ColliderShape::FindAll(scene);
    ASSERT_EQ(shapes.size(), 8u);
    RandomGenerator random(1);
    for (const ColliderShape& shape : shapes) {
        int hits = 0;
        for (int i = 0; i < 300; ++i) {
            const Vector3 above = {random.Range(shape.low.x, shape.high.x), 50, random.Range(shape.low.z, shape.high.z)};
            RaycastHit hit;
            if (!static_cast<Collider*>(shape.owner)->Raycast({above, Vector3::down}, hit, 100) || hit.normal.y < 0.4f)
                continue; // what is round has edges here
            ++hits;
            EXPECT_NEAR(HeightOf(shape, above), hit.point.y, 0.1f)
                << shape.owner->GetType().name << " " << shape.owner->transform->GetPosition().x;
        }
        // Without this a shape that the rays hardly meet would pass.
        EXPECT_GT(hits, 50) << shape.owner->GetType().name;
    }
}

} // namespace

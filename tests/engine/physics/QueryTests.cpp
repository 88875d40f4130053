/*
 * Checks what rays, moving spheres, boxes and nearest-point questions find among colliders. The
 * tests place shapes, ask Physics or a single collider, and compare the answers with heights and
 * distances worked out by hand or by a slow search. No frames are run, so a changed transform,
 * size, layer or switch has to show in the very next query. The wavy ground exists both as a
 * height field and as a mesh with the same triangles, so one expectation serves both.
 */
#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/maths/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "engine/physics/colliders/SphereCollider.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"

#include "support/pictures/PictureTest.h"

using namespace Engine;

namespace {

class QueryTest : public testing::Test {
protected:
    // Removes the colliders of a test, which would otherwise be met by the queries of the next.
    ~QueryTest() override {
        SceneManager::UnloadAll();
        Objects::Sweep();
    }

    template <class T> static T& Make(const Vector3& position, const std::string& name = "thing") {
        const Ref<SceneObject> object = SceneObject::Make(name);
        object->transform->SetPosition(position);
        return *object->AddComponent<T>();
    }

    // Waves from 0 to 1.
    static float Wave(int x, int z) {
        return 0.5f + 0.25f * std::sin(static_cast<float>(x) * 0.7f) + 0.25f * std::cos(static_cast<float>(z));
    }
    static Ref<HeightField> Waves(int resolution, const Vector3& size) {
        const Ref<HeightField> field = New<HeightField>();
        field->size = size;
        field->SetResolution(resolution);
        std::vector<std::vector<float>> rows(static_cast<size_t>(resolution));
        // Rows run along z and the values in a row along x. The heights are parts of size.y, which
        // is why the mesh below multiplies by it itself.
        for (int z = 0; z < resolution; ++z)
            for (int x = 0; x < resolution; ++x) rows[static_cast<size_t>(z)].push_back(Wave(x, z));
        field->SetHeights(0, 0, rows);
        return field;
    }
    // The same surface as a mesh, its cells cut as the ground is drawn.
    static Ref<Mesh> WavesAsMesh(int resolution, const Vector3& size) {
        std::vector<Vector3> vertices;
        std::vector<int> triangles;
        const float cells = static_cast<float>(resolution - 1);
        for (int z = 0; z < resolution; ++z)
            for (int x = 0; x < resolution; ++x) {
                vertices.push_back({static_cast<float>(x) / cells * size.x, Wave(x, z) * size.y, static_cast<float>(z) / cells * size.z});
                // Every point becomes a vertex, but those in the last row and column begin no
                // cell: 33 points a side make 32 cells.
                if (x == resolution - 1 || z == resolution - 1) continue;
                const int corner = z * resolution + x, above = corner + resolution;
                // Both triangles share the diagonal from corner to above + 1, and their order
                // makes the fronts face up. The tests rely on this cut for the expected heights,
                // and on the fronts because backs are not met.
                for (int index : {corner, above + 1, corner + 1, corner, above, above + 1}) triangles.push_back(index);
            }
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(vertices);
        mesh->SetTriangles(triangles);
        return mesh;
    }
};

// Feet stand on the drawn ground to a hundredth of a millimetre, however far above the ray starts.
TEST_F(QueryTest, GroundIsFoundExactlyFromFarAbove) {
    constexpr int resolution = 33;
    const Vector3 size = {64, 20, 64}, corner = {100, 5, -30};
    Make<HeightFieldCollider>(corner).SetHeightField(Waves(resolution, size).Get());
    Make<MeshCollider>(corner + Vector3{200, 0, 0}).SetSharedMesh(WavesAsMesh(resolution, size).Get());
    Random::Seed(1);
    for (int i = 0; i < 300; ++i)
        for (const float shift : {0.0f, 200.0f}) {
            // The limit of 63.9 keeps column and row at 31 or less, so that the neighbours at + 1
            // still exist.
            const Ray ray{{100 + shift + Random::Range(0.0f, 63.9f), 10000, -30 + Random::Range(0.0f, 63.9f)}, Vector3::down};
            // The place is taken back from the ray's own floats, so rounding in its origin does
            // not count as an error of the hit. A cell is 64 / 32 = 2 m wide.
            const double x = (ray.origin.x - 100.0 - shift) / 2, z = (ray.origin.z + 30.0) / 2;
            const int column = static_cast<int>(x), row = static_cast<int>(z);
            const double inX = x - column, inZ = z - row, a = Wave(column, row), b = Wave(column + 1, row + 1);
            // The greater of inX and inZ tells which triangle of the cell is meant. At 0.75 and
            // 0.25 it is the one with the corner at column + 1: go 0.75 of the way along x on its
            // first edge, then 0.25 along z on its second.
            const double height = inX > inZ ? a + (Wave(column + 1, row) - a) * inX + (b - Wave(column + 1, row)) * inZ
                                            : a + (Wave(column, row + 1) - a) * inZ + (b - Wave(column, row + 1)) * inX;
            RaycastHit hit;
            ASSERT_TRUE(Physics::Raycast(ray, hit, {20000})) << shift;
            // Near 10000 neighbouring floats are about 0.001 apart, so a point worked out from the
            // origin and a float distance would miss this tolerance a hundredfold.
            EXPECT_NEAR(hit.point.y, 5 + height * 20, 0.00001) << x << " " << z << " " << shift;
        }
}

// From a point to the triangle between the origin, b and c.
float DistanceToTriangle(const Vector3& point, const Vector3& b, const Vector3& c) {
    // Clamping to 0..1 keeps the nearest point on the segment: beyond an end, that end itself is
    // taken. The way must not be zero, as its square is the divisor.
    const auto toSegment = [&](const Vector3& from, const Vector3& way) {
        return Maths::Distance(point, from + way * Maths::Clamp01(Maths::Dot(point - from, way) / way.SqrMagnitude()));
    };
    const Vector3 normal = Maths::Cross(b, c);
    // onB and onC are the shares of b and c in the point's foot on the plane. For b = (1, 0, 0), c
    // = (0, 0, 1) and the point (0.25, 2, 0.25) both are 0.25, so the foot is inside and the
    // distance is 2.
    const float onB = Maths::Dot(Maths::Cross(point, c), normal) / normal.SqrMagnitude();
    const float onC = Maths::Dot(Maths::Cross(b, point), normal) / normal.SqrMagnitude();
    if (onB >= 0 && onC >= 0 && onB + onC <= 1) return std::abs(Maths::Dot(point, normal)) / normal.Magnitude();
    // With the foot outside the triangle, the nearest place is on one of its three edges.
    return std::min({toSegment({}, b), toSegment({}, c), toSegment(b, c - b)});
}

// Of a sphere on its way: steps that no triangle can be within, until one is touched.
double SearchTouch(const Mesh& mesh, const Ray& ray, double radius, double length) {
    const std::vector<Vector3> vertices = mesh.GetVertices();
    const std::vector<int> indices = mesh.GetTriangles();
    for (double distance = 0; distance < length;) {
        const Vector3 middle = ray.GetPoint(static_cast<float>(distance));
        // Starts at length, so that without any triangle facing the ray the loop takes long steps
        // and soon ends.
        double nearest = length;
        for (size_t i = 0; i < indices.size(); i += 3) {
            const Vector3 a = vertices[static_cast<size_t>(indices[i])], ab = vertices[static_cast<size_t>(indices[i + 1])] - a,
                          ac = vertices[static_cast<size_t>(indices[i + 2])] - a;
            // Triangles that turn their back to the movement are left out, as the casts do not
            // meet them either.
            if (Maths::Dot(Maths::Cross(ab, ac), ray.direction) >= 0) continue;
            // DistanceToTriangle expects one corner at the origin, hence everything is given
            // relative to a.
            nearest = std::min<double>(nearest, DistanceToTriangle(middle - a, ab, ac));
        }
        // The steps get ever shorter near a touch and might never quite reach it, so a gap of
        // 0.00001 counts as touching.
        if (nearest < radius + 1e-5) return distance;
        // With a radius of 0.5 and the nearest triangle 3 m away, the sphere can go 2.5 m before
        // it could touch that one or one further off.
        distance += nearest - radius;
    }
    return length;
}

TEST_F(QueryTest, SpheresTouchRoughGroundWhereASearchDoes) {
    const Vector3 size = {16, 3, 16};
    const Ref<Mesh> mesh = WavesAsMesh(9, size);
    Collider& ground = Make<HeightFieldCollider>({});
    static_cast<HeightFieldCollider&>(ground).SetHeightField(Waves(9, size).Get());
    Collider& same = Make<MeshCollider>({});
    static_cast<MeshCollider&>(same).SetSharedMesh(mesh.Get());
    same.SetEnabled(false);
    Random::Seed(2);
    int touches = 0;
    for (int i = 0; i < 300; ++i) {
        const float radius = Random::Range(0.05f, 0.8f), length = 20;
        const auto anywhere = [&](float height) { return Vector3{Random::Range(0.0f, 16.0f), height, Random::Range(0.0f, 16.0f)}; };
        // The start is at least 4 m up, while the ground reaches 3 and the radius 0.8 at most, so
        // no sphere begins in the ground.
        const Vector3 from = anywhere(Random::Range(4.0f, 6.0f));
        const Ray ray{from, (anywhere(Random::Range(0.0f, 3.0f)) - from).Normalized()};
        const double expected = SearchTouch(*mesh, ray, radius, length);
        for (int form = 0; form < 2; ++form) {
            // Just one of the two forms is switched on, since they fill the same place and would
            // hide each other's errors.
            ground.SetEnabled(form == 0), same.SetEnabled(form == 1);
            // The distance is preset to the full length, which is also what SearchTouch returns
            // for a miss. So hits and misses go through the same comparison.
            RaycastHit hit{nullptr, {}, {}, length};
            Physics::SphereCast(ray, radius, hit, {length});
            EXPECT_NEAR(hit.distance, expected, 0.002) << i << " " << form;
            if (!hit.collider) continue;
            ++touches;
            // From the point of contact, one radius along the normal must lead back to the
            // sphere's centre at the hit. This checks point, normal and distance against each
            // other.
            EXPECT_NEAR(Maths::Distance(hit.point + hit.normal * radius, ray.GetPoint(hit.distance)), 0, 1e-4) << i << " " << form;
        }
    }
    // Out of 600 casts enough must touch, or the test could pass on misses alone.
    EXPECT_GT(touches, 400);
}

// What a ray meets, by name.
std::string Meet(const Ray& ray, const Query& query = {}) {
    std::string names;
    // Each name is followed by a space, the last one too, so the expected texts end with one. The
    // order of the hits is kept and thereby tested.
    for (const RaycastHit& hit : Physics::RaycastAll(ray, query)) names += hit.collider->GetName() + " ";
    return names;
}
const Ray fromAbove = {{0, 1000, 0}, Vector3::down}, fromBelow = {{0, -1000, 0}, Vector3::up};

TEST_F(QueryTest, FrontsAreMetInTheirOrder) {
    const Vector3 quad[] = {{-5, 0, -5}, {-5, 0, 5}, {5, 0, 5}, {5, 0, -5}};
    const Ref<Mesh> up = New<Mesh>(), down = New<Mesh>();
    up->SetVertices(quad), down->SetVertices(quad);
    // The second order of indices runs the other way round, which turns the front of the same
    // square downwards.
    up->SetTriangles(std::vector{0, 1, 2, 0, 2, 3}), down->SetTriangles(std::vector{0, 2, 1, 0, 3, 2});
    Make<MeshCollider>({0, 0, 0}, "ground").SetSharedMesh(up.Get());
    Make<MeshCollider>({0, 4, 0}, "ceiling").SetSharedMesh(down.Get());
    Make<MeshCollider>({0, 5, 0}, "roof").SetSharedMesh(up.Get());
    EXPECT_EQ(Meet(fromAbove), "roof ground ");
    EXPECT_EQ(Meet(fromBelow), "ceiling ");
    // The ray starts between roof and ceiling and passes the ceiling from behind, so only the
    // ground is met.
    EXPECT_EQ(Meet({{0, 4.5f, 0}, Vector3::down}), "ground ");
    // The roof at y = 5 is exactly 995 m below the start: a ray of just that length still meets
    // it, one of 994 does not.
    EXPECT_EQ(Meet(fromAbove, {995}), "roof ");
    EXPECT_EQ(Meet(fromAbove, {994}), "");

    // There is room for one hit although two surfaces are on the ray, and the nearer one must be
    // kept.
    std::array<RaycastHit, 1> nearest;
    EXPECT_EQ(Physics::Raycast(fromAbove, nearest), 1);
    EXPECT_EQ(nearest[0].collider->GetName(), "roof");
    EXPECT_EQ(nearest[0].point, (Vector3{0, 5, 0}));
    EXPECT_EQ(nearest[0].normal, Vector3::up);
    EXPECT_EQ(nearest[0].distance, 995);
}

// Turned, moved, scaled and mirrored: each shape stays where it is drawn.
TEST_F(QueryTest, ShapesFollowTheirTransforms) {
    BoxCollider& box = Make<BoxCollider>({0, 0, 0});
    SphereCollider& sphere = Make<SphereCollider>({0, 10, 0});
    CapsuleCollider& capsule = Make<CapsuleCollider>({0, 20, 0});
    MeshCollider& mesh = Make<MeshCollider>({0, 30, 0});
    const Vector3 slope[] = {{0, 0, 0}, {0, 0, 1}, {1, 1, 1}, {1, 1, 0}};
    const Ref<Mesh> ramp = New<Mesh>();
    ramp->SetVertices(slope);
    ramp->SetTriangles(std::vector{0, 1, 2, 0, 2, 3});
    mesh.SetSharedMesh(ramp.Get());
    const auto heightAt = [](const Collider& collider, float x, float z) {
        RaycastHit hit;
        // Asks one collider alone, so the other shapes above and below do not matter. A miss gives
        // -1, which is no height expected of a hit here.
        return collider.Raycast({{x, 1000, z}, Vector3::down}, hit, 2000) ? hit.point.y : -1;
    };

    box.transform->SetEulerAngles({0, 0, 45});
    box.SetSize({1, 1, 4});
    // Turned by 45 degrees the box stands on its edge, with half its diagonal, sqrt(0.5), above
    // the centre. Along z it reaches to 2, so 1.9 is on it and 2.1 is not.
    EXPECT_NEAR(heightAt(box, 0, 1.9f), std::sqrt(0.5f), 1e-5f);
    EXPECT_EQ(heightAt(box, 0, 2.1f), -1);
    EXPECT_NEAR(box.GetBounds().extents.x, std::sqrt(0.5f), 1e-5f);

    sphere.transform->SetLocalScale({1, 4, 2});
    sphere.SetCenter({3, 0, 0});
    // The sphere stays round and takes the largest scale: 0.5 * 4 = 2, so its top is at 12. One
    // metre aside the height is sqrt(4 - 1) above the centre.
    EXPECT_NEAR(heightAt(sphere, 3, 0), 12, 1e-5f);
    EXPECT_NEAR(heightAt(sphere, 4, 0), 10 + std::sqrt(3.0f), 1e-5f);

    capsule.SetDirection(2);
    capsule.transform->SetLocalScale({1, 2, 3});
    EXPECT_NEAR(heightAt(capsule, 0, 1.9f), 21, 1e-5f); // 6 long, radius 1
    // The straight part ends at z = 2, and there the round end begins. At 2.5 it is half a metre
    // further out: sqrt(1 - 0.25) = sqrt(0.75).
    EXPECT_NEAR(heightAt(capsule, 0, 2.5f), 20 + std::sqrt(0.75f), 1e-5f);
    EXPECT_EQ(heightAt(capsule, 0, 3.1f), -1);

    EXPECT_NEAR(heightAt(mesh, 0.25f, 0.5f), 30.25f, 1e-5f);
    // The ramp rises by its local x, and -2 lays it out from x = 0 to -2. World -0.5 is thus local
    // 0.25, which again gives 30.25. Mirroring turns the order of the corners round, and this has
    // to be made up for.
    mesh.transform->SetLocalScale({-2, 1, 1});
    EXPECT_NEAR(heightAt(mesh, -0.5f, 0.5f), 30.25f, 1e-5f); // its front is still above
    EXPECT_EQ(heightAt(mesh, 0.5f, 0.5f), -1);
    mesh.transform->SetEulerAngles({0, 180, 0});
    EXPECT_NEAR(heightAt(mesh, 0.5f, -0.5f), 30.25f, 1e-5f);
}

TEST_F(QueryTest, QueriesSeeEachColliderAsItIsNow) {
    const Ref<SceneObject> parent = SceneObject::Make("parent");
    BoxCollider& box = *SceneObject::Make("box", parent->transform)->AddComponent<BoxCollider>();
    EXPECT_EQ(Meet(fromAbove), "box ");
    parent->transform->SetPosition({5, 0, 0});
    EXPECT_EQ(Meet(fromAbove), "");
    // The box is still centred at x = 5, but now reaches from -5 to 15 and so back under the ray
    // at 0.
    box.SetSize({20, 1, 1});
    EXPECT_EQ(Meet(fromAbove), "box ");
    box.sceneObject->layer = 9;
    EXPECT_EQ(Meet(fromAbove, {.mask = ~(1 << 9)}), "");
    EXPECT_EQ(Meet(fromAbove, {.mask = 1 << 9}), "box ");

    box.SetIsTrigger(true);
    EXPECT_EQ(Meet(fromAbove), "box ");
    // A query's own setting for triggers goes before the common switch, which decides only where
    // the query names none.
    EXPECT_EQ(Meet(fromAbove, {.triggers = QueryTriggerInteraction::Ignore}), "");
    Physics::queriesHitTriggers = false;
    EXPECT_EQ(Meet(fromAbove), "");
    EXPECT_EQ(Meet(fromAbove, {.triggers = QueryTriggerInteraction::Collide}), "box ");
    // The switch is shared by the whole program, so it has to be set back for the tests that
    // follow.
    Physics::queriesHitTriggers = true;

    box.SetEnabled(false);
    EXPECT_EQ(Meet(fromAbove), "");
    EXPECT_EQ(box.GetBounds(), Bounds());
    box.SetEnabled(true);
    parent->SetActive(false);
    EXPECT_EQ(Meet(fromAbove), "");
    parent->SetActive(true);
    EXPECT_EQ(Meet(fromAbove), "box ");
    Destroy(&box);
    // Destroy only makes a request, and no frame runs here that would fulfil it.
    DestroyRequested();
    EXPECT_EQ(Meet(fromAbove), "");
}

// The camera behind a figure, whose way is a sphere's: it ends before what stands there, and nothing that it begins in holds it.
TEST_F(QueryTest, SpheresEndBeforeWallsAndAreNeverHeldAtTheirStart) {
    const Vector3 quad[] = {{0, -5, -5}, {0, -5, 5}, {0, 5, 5}, {0, 5, -5}}; // faces to the left
    const Ref<Mesh> facingLeft = New<Mesh>();
    facingLeft->SetVertices(quad);
    facingLeft->SetTriangles(std::vector{0, 1, 2, 0, 2, 3});
    const auto distanceTo = [](const Vector3& from, const Vector3& direction) {
        RaycastHit hit;
        return Physics::SphereCast({from, direction}, 0.5f, hit, {100}) ? hit.distance : -1;
    };
    MeshCollider& wall = Make<MeshCollider>({10, 0, 0});
    wall.SetSharedMesh(facingLeft.Get());
    EXPECT_NEAR(distanceTo({0, 0, 0}, Vector3::right), 9.5f, 1e-5f);
    EXPECT_EQ(distanceTo({20, 0, 0}, Vector3::left), -1);                    // its back
    EXPECT_EQ(distanceTo({9.8f, 0, 0}, Vector3::right), -1);                 // begins in it
    EXPECT_EQ(distanceTo({9.8f, 0, 0}, Vector3::left), -1);                  // behind the start
    // The sphere's centre passes 0.3 above the edge, so it touches when still sqrt(0.25 - 0.09) =
    // 0.4 before the wall.
    EXPECT_NEAR(distanceTo({0, 5.3f, 0}, Vector3::right), 10 - 0.4f, 1e-5f); // its upper edge
    // The next shape takes the same place and has to be alone there.
    wall.SetEnabled(false);

    BoxCollider& box = Make<BoxCollider>({10, 0, 0});
    EXPECT_NEAR(distanceTo({0, 0, 0}, Vector3::right), 9, 1e-5f);
    EXPECT_NEAR(distanceTo({0, 0.8f, 0}, Vector3::right), 9.5f - 0.4f, 1e-5f);
    EXPECT_EQ(distanceTo({10, 0, 0}, Vector3::right), -1);
    box.SetEnabled(false);

    Make<SphereCollider>({10, 0, 0});
    // Two radii of 0.5 make a touch at 1 m between the centres. Passing 0.6 to the side leaves
    // sqrt(1 - 0.36) = 0.8 along the way.
    EXPECT_NEAR(distanceTo({0, 0.6f, 0}, Vector3::right), 10 - 0.8f, 1e-5f);
    EXPECT_EQ(distanceTo({9.2f, 0, 0}, Vector3::right), -1);
}

TEST_F(QueryTest, PrimitivesAreSolid) {
    const float heights[] = {1, 0.5f, 0};
    int number = 0;
    for (const auto type : {PrimitiveType::Capsule, PrimitiveType::Cube, PrimitiveType::Plane}) {
        const Ref<SceneObject> object = SceneObject::CreatePrimitive(type);
        RaycastHit hit;
        ASSERT_TRUE(Physics::Raycast(fromAbove, hit));
        EXPECT_EQ(hit.collider->sceneObject, object.Get());
        EXPECT_EQ(hit.point.y, heights[number++]);
        // Removed at once rather than on request, or the next ray could still meet this one.
        DestroyNow(object.Get());
    }
}

TEST_F(QueryTest, BoxesAndPointsFindWhatIsNear) {
    BoxCollider& box = Make<BoxCollider>({0, 0, 0});
    box.transform->SetEulerAngles({0, 45, 0});
    // The turned box reaches to 0.707 and the asked one 0.5 towards it, 1.207 together: 1.1
    // touches and 1.3 does not. When both are turned alike, 1.3 is near enough again.
    EXPECT_TRUE(Physics::CheckBox({1.1f, 0, 0}, Vector3::one / 2));
    EXPECT_FALSE(Physics::CheckBox({1.3f, 0, 0}, Vector3::one / 2));
    EXPECT_TRUE(Physics::CheckBox({1.3f, 0, 0}, Vector3::one / 2, Quaternion::Euler(0, 45, 0)));
    EXPECT_FALSE(Physics::CheckBox({}, Vector3::one / 2, Quaternion::identity, {.mask = 2}));

    EXPECT_EQ(box.ClosestPoint({3, 0.2f, 0}), (Vector3{std::sqrt(0.5f), 0.2f, 0}));
    // A point inside is its own nearest point and is not moved to the surface.
    EXPECT_EQ(box.ClosestPoint({0.1f, 0, 0}), (Vector3{0.1f, 0, 0}));
    // The given place and rotation are used instead of the collider's own, so the unturned side is
    // at 1 + 0.5.
    EXPECT_EQ(Physics::ClosestPoint({3, 0, 0}, box, {1, 0, 0}, Quaternion::identity), (Vector3{1.5f, 0, 0}));
    EXPECT_EQ(Make<SphereCollider>({0, 5, 0}).ClosestPoint({3, 5, 0}), (Vector3{0.5f, 5, 0}));
    EXPECT_EQ(Make<CapsuleCollider>({0, 10, 0}).ClosestPoint({3, 10.4f, 0}), (Vector3{0.5f, 10.4f, 0}));

    const Ref<SceneObject> plane = SceneObject::CreatePrimitive(PrimitiveType::Plane);
    plane->transform->SetPosition({0, 50, 0});
    // The asked box reaches 0.5 down, to 49.9 in the first case and 50.1 in the second, just below
    // and above the plane at 50.
    EXPECT_TRUE(Physics::CheckBox({1, 50.4f, 1}, Vector3::one / 2) && !Physics::CheckBox({1, 50.6f, 1}, Vector3::one / 2));

    HeightFieldCollider& ground = Make<HeightFieldCollider>({0, 100, 0});
    const Ref<HeightField> flat = New<HeightField>();
    flat->size = {64, 1, 64};
    flat->SetResolution(33);
    ground.SetHeightField(flat.Get());
    EXPECT_TRUE(Physics::CheckBox({9, 100.4f, 9}, Vector3::one / 2) && !Physics::CheckBox({9, 100.6f, 9}, Vector3::one / 2));
    EXPECT_EQ(ground.ClosestPoint({31, 170, 7}), (Vector3{31, 100, 7}));
    // A field begins at its object's place and is not centred on it, so a point at x = -40 is
    // nearest to the edge at x = 0.
    EXPECT_EQ(ground.ClosestPoint({-40, 100, 7}), (Vector3{0, 100, 7}));
}

TEST_F(QueryTest, TerrainsGetAnEmptyFieldOfTheirOwn) {
    PictureTest::SetUpTestSuite();
    const Ref<HeightField> field = HeightField::LoadBuiltIn();
    // Changing one loaded field must not show in the next, so the second call still has to give a
    // resolution of 0.
    field->SetResolution(2);
    EXPECT_EQ(HeightField::LoadBuiltIn()->GetResolution(), 0);
    HeightFieldCollider& ground = Make<HeightFieldCollider>({});
    ground.SetHeightField(HeightField::LoadBuiltIn().Get());
    EXPECT_EQ(ground.GetBounds(), Bounds());
}

// What was downloaded may lie, and scripts may compute nonsense: it is told, and all others are found as before.
TEST_F(QueryTest, DamagedShapesHideNothing) {
    // Being static, the counter can be used by count without a capture. It keeps its value between
    // runs, hence the reset below.
    static int errors;
    errors = 0;
    const auto count = [](const std::string&, const std::string&, LogType type) { errors += type == LogType::Error; };
    Debug::messageReceived += count;
    Make<BoxCollider>({0, 0, 0}, "sound");

    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::vector<Vector3>(4));
    mesh->SetTriangles(std::vector{0, 1, 3});
    // The index 3 was right while there were four vertices. Taking one away afterwards leaves it
    // pointing past the end.
    mesh->SetVertices(std::vector<Vector3>(3)); // one index too far
    Make<MeshCollider>({0, 1, 0}, "mesh").SetSharedMesh(mesh.Get());
    EXPECT_EQ(errors, 1);

    const float nothing = std::numeric_limits<float>::quiet_NaN();
    const std::vector<std::vector<float>> row = {{0.5f, nothing}};
    const Ref<HeightField> field = Waves(5, {8, 1, 8});
    // The two values fill columns 3 and 4, the last of five. Starting at 4 would need a column 5,
    // which is refused by an exception.
    field->SetHeights(3, 0, row);
    EXPECT_THROW(field->SetHeights(4, 0, row), std::out_of_range);
    Make<HeightFieldCollider>({-4, 2, -4}, "field").SetHeightField(field.Get());
    EXPECT_EQ(errors, 2);

    BoxCollider& lost = Make<BoxCollider>({0, 3, 0}, "lost");
    // The ray goes through the middle of the field as well, yet one NaN in its corner takes the
    // whole field out of the query.
    EXPECT_EQ(Meet(fromAbove), "lost sound ");
    lost.SetSize({nothing, 1, 1});
    EXPECT_EQ(Meet(fromAbove), "sound ");
    // A good size brings the collider back, so nonsense must not put it out of use for good.
    lost.SetSize(Vector3::one);
    EXPECT_EQ(Meet(fromAbove), "lost sound ");
    EXPECT_EQ(Meet({{nothing, 0, 0}, Vector3::down}), "");
    EXPECT_EQ(Meet({{0, 10, 0}, {}}), "");
    // The list of listeners outlives this test, so count has to be taken off again.
    Debug::messageReceived -= count;
}

} // namespace

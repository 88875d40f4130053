/*
 * Checks a camera's arithmetic by going there and back or by comparing two independent ways to the
 * same value. Screen points return to the world, frustum corners must lie on the planes, and an
 * oblique matrix must cut where the plane's own equation does. The last tests look at the list of
 * cameras and at the warning for a scene that has none.
 */
#include "engine/scene/SceneManager.h"
#include "support/pictures/PictureTest.h"

namespace Engine {

struct CameraTest : PictureTest {};

TEST_F(CameraTest, PointsGoToTheScreenAndBack) {
    Camera& camera = MakeCamera({1, 2, 3}, {4, 1, 9});
    for (const bool orthographic : {false, true}) {
        camera.orthographic = orthographic;
        // The last point lies behind the camera; its depth is negative, and it must find its way
        // back all the same.
        for (const Vector3& point : {Vector3{4, 1, 9}, Vector3{2, 2.5f, 7}, Vector3{0, 5, -9}}) {
            const Vector3 seen = camera.WorldToScreenPoint(point);
            EXPECT_LT(Maths::Distance(camera.ScreenToWorldPoint(seen), point), 1e-3f);
            // The z of a screen point is the distance along the view direction, not the straight
            // distance to the camera.
            EXPECT_NEAR(seen.z, Maths::Dot(point - camera.transform->GetPosition(), camera.transform->GetForward()), 1e-4f);
        }
        EXPECT_NEAR(camera.WorldToScreenPoint({4, 1, 9}).x, 32, 1e-3f) << "it looks there";
        const Ray ray = camera.ScreenPointToRay({10, 50, 0});
        // The ray starts on the near plane, and 20 units further it still meets the same pixel
        // column.
        EXPECT_NEAR(camera.WorldToScreenPoint(ray.origin).z, camera.nearClipPlane, 1e-3f);
        EXPECT_NEAR(camera.WorldToScreenPoint(ray.GetPoint(20)).x, 10, 1e-2f);
    }
}

TEST_F(CameraTest, MatricesAreComputedUntilSet) {
    Camera& camera = MakeCamera({}, {0, 0, 1});
    camera.rect = {0, 0, 0.5f, 1};
    EXPECT_EQ(camera.GetAspect(), 0.5f);
    camera.SetAspect(2);
    camera.fieldOfView = 90;
    // Half of 90 degrees has the cotangent 1, and divided by the aspect of 2 that gives 0.5.
    EXPECT_NEAR(camera.GetProjectionMatrix()(0, 0), 0.5f, 1e-6f);
    camera.SetProjectionMatrix(Matrix4x4::identity);
    // An impossible angle, which must not matter as long as a matrix has been set.
    camera.fieldOfView = 400;
    EXPECT_EQ(camera.GetProjectionMatrix(), Matrix4x4::identity);
    camera.Reset();
    // Reset drops the matrix, the aspect and the narrow rect together, so the square default view
    // is back.
    EXPECT_EQ(camera.GetProjectionMatrix(), Matrix4x4::Perspective(60, 1, 0.3f, 1000));
}

TEST_F(CameraTest, TheFrustumHoldsWhatIsSeen) {
    Camera& camera = MakeCamera({0, 0, -5}, {});
    const FrustumPlanes planes = GeometryUtility::CalculateFrustumPlanes(camera.GetCullingMatrix());
    // Plane 4 is the near one: 0.3 in front of a camera at z = -5 is -4.7.
    EXPECT_NEAR(planes[4].DistanceTo({0, 0, -4.7f}), 0, 1e-5f);
    std::array<Vector3, 4> corners;
    camera.CalculateFrustumCorners({0, 0, 1, 1}, 10, corners);
    for (size_t i = 0; i < 4; ++i) {
        const Vector3 point = camera.transform->TransformPoint(corners[i]);
        // The corners run from bottom left to top left, top right and bottom right. The first two
        // lie on plane 0, the left one, the others on plane 1.
        EXPECT_EQ(camera.WorldToViewportPoint(point), Vector3(i > 1, i == 1 || i == 2, 10));
        EXPECT_NEAR(planes[i > 1].DistanceTo(point), 0, 1e-4f);
    }

    // The oblique near plane cuts where it should, and nowhere else.
    const Vector3 normal = Vector3{0.2f, 0.3f, -1}.Normalized(); // as the view sees it, looking along -z
    const float distance = -2;
    const Matrix4x4 oblique = camera.CalculateObliqueMatrix({normal.x, normal.y, normal.z, distance});
    for (const Vector3& point : {Vector3{0.5f, 0.2f, -2.5f}, Vector3{-0.5f, 0.1f, -1.8f}, Vector3{1, 1, -8}}) {
        const Vector4 clip = oblique * Vector4{point.x, point.y, point.z, 1};
        // A point is kept when its clip z is above -w. The first has about 2.5 - 2 and stays, the
        // second about 1.6 - 2 and is cut, the third lies far behind the plane.
        EXPECT_EQ(clip.z > -clip.w, Maths::Dot(normal, point) + distance > 0);
    }
}

// Whoever switches his camera off for a while knows what he does.
TEST_F(CameraTest, ASceneWithoutOneIsToldOnce) {
    const Ref<Camera> camera = &MakeCamera({0, 0, -5}, {});
    MakeThing(PrimitiveType::Cube, {});
    SceneManager::GetActiveScene().SetName("meadow");
    camera->SetEnabled(false);
    // The camera still exists, only switched off, so even 70 frames bring no complaint.
    Draw(70);
    EXPECT_EQ(complaints, std::vector<std::string>());
    DestroyNow(camera->sceneObject);
    Draw(200);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[Camera]nobody sees the scene meadow: it has no Camera"});
    SceneManager::GetActiveScene().SetName("");
}

TEST_F(CameraTest, CamerasStandInOrder) {
    Camera &first = MakeCamera({}, Vector3::forward), &second = MakeCamera({}, Vector3::forward), &third = MakeCamera({}, Vector3::forward);
    first.depth = 1;
    third.sceneObject->tag = first.sceneObject->tag = "MainCamera";
    // Lower depth comes first, and equal depths keep the order of creation.
    EXPECT_TRUE(std::ranges::equal(Camera::AllCameras(), std::vector{&second, &third, &first}));
    // The main camera is the first in that order that has the tag and is switched on.
    EXPECT_EQ(Camera::Main(), &third);
    third.SetEnabled(false);
    EXPECT_EQ(Camera::Main(), &first);
}

} // namespace Engine

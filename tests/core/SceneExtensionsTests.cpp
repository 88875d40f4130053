#include "core/scene/Constraints.h"
#include "core/scene/SceneExtensions.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"

#include <gtest/gtest.h>

using namespace Kestrom;

namespace {

// Moves as cameras do.
struct LateMover final : Behaviour {
    ENGINE_TYPE(LateMover, Behaviour)

    static constexpr int lateTurn = Client::LateTurn::Cameras;

    void OnLateFrame() override { transform->SetPosition({0, 0, -5}); }
};
ENGINE_DESCRIBE(LateMover) {}

struct SceneExtensionsTest : testing::Test {
    SceneExtensionsTest() {
        Frame::Clear();
        Frame::AddSceneSteps();
    }
    ~SceneExtensionsTest() override {
        SceneManager::UnloadAll();
        Frame::Run();
    }

    static Transform* Make(const std::string& name, Transform* parent = nullptr) { return SceneObject::Make(name, parent)->transform; }
};

TEST_F(SceneExtensionsTest, FindAndMarkWhatIsBelow) {
    Transform* root = Make("root");
    Transform* arm = Make("arm", root);
    Transform* hand = Make("hand", arm);
    Transform* leg = Make("leg", root);
    arm->sceneObject->SetActive(false);
    EXPECT_EQ(TransformExtensions::FindByName(*root, "hand"), hand);
    EXPECT_EQ(TransformExtensions::FindByName(*root, "leg", "hand"), hand) << "depth first";
    EXPECT_EQ(TransformExtensions::FindByName(*root, "foot", "leg", "root"), root);
    EXPECT_EQ(TransformExtensions::FindByName(*root, ""), nullptr);
    EXPECT_EQ(TransformExtensions::FindHard(*root, "arm/hand"), hand);
    EXPECT_EQ(TransformExtensions::FindHard(*root, ""), root);
    EXPECT_EQ(TransformExtensions::FindHard(*root, "hand"), nullptr);

    SceneObjectExtensions::SetLayerRecursively(*arm->sceneObject, 7);
    EXPECT_EQ(hand->sceneObject->layer, 7);
    EXPECT_EQ(leg->sceneObject->layer, 0);
}

TEST_F(SceneExtensionsTest, AddComponentsOnce) {
    Transform* object = Make("object");
    const Type& type = LookAtConstraint::StaticType();
    EXPECT_FALSE(ComponentExtensions::HasComponent(*object, type));
    Component* added = ComponentExtensions::GetOrAddComponent(*object, type);
    EXPECT_EQ(SrpEngine::ObjectUtility::GetOrAddComponent<LookAtConstraint>(*object->sceneObject), added);
    EXPECT_EQ(ComponentExtensions::GetOrAddComponentDontSave<LookAtConstraint>(*object)->hideFlags, 0);
    EXPECT_EQ(ComponentExtensions::GetOrAddComponentDontSave<FollowConstraint>(*object)->hideFlags, Object::KeepWhenUnused);

    Transform* child = Make("child", object);
    object->sceneObject->SetActive(false);
    EXPECT_EQ(ComponentExtensions::GetComponentInParentHard<LookAtConstraint>(*child), added);
}

TEST_F(SceneExtensionsTest, RectanglesTellTheirCorners) {
    auto& rectangle = *Make("panel")->sceneObject->AddComponent<RectTransform>();
    rectangle.SetSizeDelta({40, 20});
    rectangle.SetPivot({0.25f, 1});
    float x = 0, y = 0;
    RectTransformExtensions::GetRectMin(rectangle, x, y);
    EXPECT_EQ(Vector2(x, y), Vector2(-10, -20));
    RectTransformExtensions::GetRectMax(rectangle, x, y);
    EXPECT_EQ(Vector2(x, y), Vector2(30, 0));
}

TEST_F(SceneExtensionsTest, ConstraintsFollowInTheLatePhase) {
    Transform* target = Make("target");
    target->SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    auto* follower = Make("follower")->sceneObject->AddComponent<FollowConstraint>();
    follower->offset = {0, 0, 1};
    follower->rotation = {0, 90, 0};
    auto* watcher = Make("watcher")->sceneObject->AddComponent<LookAtConstraint>();
    Frame::Run();
    EXPECT_EQ(follower->transform->GetPosition(), Vector3::zero) << "there is no target yet";
    follower->target = target, watcher->target = target;
    Frame::Run();
    EXPECT_EQ(follower->transform->GetPosition(), (Vector3{11, 0, 0}));
    EXPECT_EQ(follower->transform->GetForward(), Vector3::back);
    EXPECT_EQ(watcher->transform->GetForward(), Vector3::right);

    watcher->target = Make("camera")->sceneObject->AddComponent<LateMover>()->transform;
    Frame::Run();
    EXPECT_EQ(watcher->transform->GetForward(), Vector3::back) << "it faces where the target stands at the end of the frame";
}

} // namespace

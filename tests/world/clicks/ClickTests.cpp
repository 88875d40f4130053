/*
 * Taps on a small scene seen from above and checks who hears of it: an object, the ground or
 * nobody. A tap goes through the gesture input to the ClickManager, which looks along a ray from
 * the camera and passes the tap to a Clickable's owner or to the ground listener. The listeners
 * write into one static log, and TapAt returns what a single tap has added to it. The tests then
 * change owners, parts, the left-out area and the manager, and tap again.
 */
#include "world/clicks/ClickManager.h"

#include "core/scene/GameLayers.h"
#include "engine/gestures/GestureInput.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/scene/SceneManager.h"
#include "support/pictures/UiTest.h"
#include "world/clicks/ClickableObject.h"

using namespace Client;

namespace {

// Looks down on a meadow from 10 units above. A pixel is a fifth of a unit there.
struct ClickTest : UiTest {
    // Static because the listeners are lambdas without captures and can reach nothing of the
    // fixture itself. It outlives each test, so the constructor empties it.
    static inline std::string log;
    // The tiny z keeps the view from being exactly vertical, where its up direction would be
    // undefined.
    Camera& camera = MakeCamera({0, 10, 0}, {0, 0, 0.0001f});
    ClickManager& manager = *camera.sceneObject->AddComponent<ClickManager>();

    ClickTest() {
        UseScreen(100, 100);
        Frame::At(Phase::Input, "gestures", &Touch::GestureInput::Step);
        SceneObject::Make("Gesture Input")->AddComponent<Touch::GestureInput>();
        // At 90 degrees and a height of 10 the view spans 20 units, so 100 pixels give 0.2 units
        // each.
        camera.fieldOfView = 90;
        // The box is one unit thick with its centre at -0.5, which puts its top at height 0.
        MakeBox(GameLayers::Walkable, {0, -0.5f, 0}).SetSize({100, 1, 100});
        manager.ListenClickGround(+[](RaycastHit hit) { log += "ground" + std::to_string(std::lround(hit.point.x)) + " "; });
        log.clear();
    }
    ~ClickTest() override {
        SceneManager::UnloadAll();
        // Gesture handlers are static too, and any still registered would hear the taps of the
        // next test.
        Touch::GestureInput::ForgetHandlers();
    }

    // The local Ref ends with this call, so the returned box lives only as long as the scene keeps
    // its object.
    static BoxCollider& MakeBox(int layer, const Vector3& place) {
        const Ref<SceneObject> object = SceneObject::Make("box");
        object->transform->SetPosition(place);
        object->layer = layer;
        return *object->AddComponent<BoxCollider>();
    }
    // Its parts wake up with their owner, as in content.
    static ClickableObject& MakeLamp(std::initializer_list<Vector3> parts) {
        const Ref<SceneObject> root = SceneObject::Make("lamp");
        auto& lamp = *root->AddComponent<ClickableObject>();
        // The root is off while parts are added. Each part is put under it before it gets its
        // Clickable, so it wakes only when the root is switched on and its owner is known.
        root->SetActive(false);
        for (const Vector3& place : parts) {
            const BoxCollider& box = MakeBox(GameLayers::Clickable, place);
            box.transform->SetParent(root->transform);
            box.sceneObject->AddComponent<Clickable>()->SetOwner(&lamp);
        }
        root->SetActive(true);
        return lamp;
    }
    static std::string TapAt(float x) { // units along the meadow
        // The middle of the screen is x = 0 and a unit is five pixels, so 4 gives pixel 70.
        Tap({50 + x * 5, 50});
        return std::exchange(log, {});
    }
};

TEST_F(ClickTest, ATapReachesTheNearestThingThatTakesIt) {
    ClickableObject &lamp = MakeLamp({{0, 1, 0}, {4, 1, 0}}), &cat = MakeLamp({{0, 3, 0}}), &mute = MakeLamp({{-4, 1, 0}});
    MakeBox(GameLayers::Clickable, {0, 5, 0}); // belongs to nobody
    lamp.SetClickListener(+[] { log += "lamp "; });
    cat.SetClickListener(+[] { log += "cat "; });
    EXPECT_EQ(TapAt(0), "cat ");
    EXPECT_EQ(TapAt(4), "lamp ");
    EXPECT_EQ(TapAt(8), "ground8 ");
    EXPECT_EQ(TapAt(-4), "") << "a thing that does nothing still takes the tap";

    // A thing that is switched off lets the tap through to what lies below it, here from the cat
    // at height 3 to the lamp at height 1.
    cat.SetClickable(false);
    EXPECT_EQ(TapAt(0), "lamp ");
    lamp.SetClickable(false);
    EXPECT_EQ(TapAt(0), "ground0 ");
    lamp.SetClickable(true);
    EXPECT_EQ(TapAt(4), "lamp ");
    // An empty listener does not switch the lamp off: it still keeps the tap from the ground.
    lamp.SetClickListener({});
    EXPECT_EQ(TapAt(4), "");
    DestroyNow(mute.sceneObject);
    EXPECT_EQ(TapAt(-4), "ground-4 ");
}

TEST_F(ClickTest, PartsComeAndGoWithoutTheirOwner) {
    ClickableObject& lamp = MakeLamp({{0, 1, 0}, {4, 1, 0}});
    lamp.SetClickListener(+[] { log += "lamp "; });
    DestroyNow(lamp.transform->GetChild(0)->sceneObject);
    // One part is already destroyed, and switching the lamp must pass over it.
    lamp.SetClickable(false);
    EXPECT_EQ(TapAt(0), "ground0 ");

    const BoxCollider& late = MakeBox(GameLayers::Clickable, {0, 1, 0});
    late.sceneObject->AddComponent<Clickable>()->SetOwner(&lamp);
    EXPECT_EQ(TapAt(0), "lamp ") << "it is not switched";
    // The late part is no child of the lamp and stays behind. Without an owner it no longer takes
    // taps.
    DestroyNow(lamp.sceneObject);
    EXPECT_EQ(TapAt(0), "ground0 ");
    DestroyNow(late.sceneObject);
}

TEST_F(ClickTest, SomePixelsMayBeLeftOut) {
    const Method& set = *manager.GetType().FindMethod("SetResearveArea"); // as events of the scene call it
    // The rectangle covers the left half of the screen. A tap at -1 lands on pixel 45 and is
    // dropped, one at 1 lands on pixel 55 and counts.
    set.Call(manager, Ref<Sys::Object>(&MakeRect(MakeCanvas(), {0, 0, 50, 100})));
    EXPECT_EQ(TapAt(-1), "");
    EXPECT_EQ(TapAt(1), "ground1 ");
    // A call without an argument removes the area again.
    set.Call(manager);
    EXPECT_EQ(TapAt(-1), "ground-1 ");
}

TEST_F(ClickTest, TheLastManagerCountsUntilItGoes) {
    EXPECT_EQ(ClickManager::Instance(), &manager);
    ClickManager& next = *MakeCamera({0, 10, 0}, {0, 0, 0.0001f}).sceneObject->AddComponent<ClickManager>();
    EXPECT_EQ(ClickManager::Instance(), &next);
    // The older manager goes while a newer one is in charge and must not clear Instance. The
    // fixture's manager reference is dead from here on.
    DestroyNow(manager.sceneObject);
    EXPECT_EQ(ClickManager::Instance(), &next);
    EXPECT_EQ(TapAt(1), "") << "nobody listens to it";
    DestroyNow(next.sceneObject);
    EXPECT_EQ(ClickManager::Instance(), nullptr);
    EXPECT_FALSE(Touch::GestureInput::On_SimpleTap);
}

} // namespace

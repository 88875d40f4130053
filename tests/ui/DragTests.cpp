/*
 * Leads a draggable thing about with simulated touches and checks the order of its callbacks, the
 * pixels on the way, and the state it is left in. The fixture builds the scene, its callbacks
 * write words into one shared string, and ExpectBack holds what must be true after a drag. A drop
 * only reports: the thing returns to its own slot whether or not another slot took it.
 */
#include "support/pictures/UiTest.h"

#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "ui/touch/UIDrag.h"

using namespace Engine;
using Client::UIDrag;

namespace {

// A bag with two slots in a window that cuts what leaves it, and a third slot beside. A red thing lies in the first.
struct DragTest : UiTest {
    // The callbacks are lambdas turned into plain function pointers by the +, so they can't
    // capture the fixture. A static outlives its test, hence the clear() in the constructor.
    static inline std::string heard;
    Canvas& canvas = MakeCanvas();
    RectTransform& window = MakeRect(canvas, {0, 0, 100, 60}, "Window");
    UIDrag& second = MakeSlot(window, {60, 10, 40, 40});
    UIDrag& outside = MakeSlot(canvas, {140, 10, 40, 40});
    RectTransform& first = MakeRect(window, {10, 10, 40, 40});
    UI::Image& image = MakeImage(first, {5, 5, 30, 30}, Color::red);
    UIDrag& thing = *image.sceneObject->AddComponent<UIDrag>();

    DragTest() {
        UseScreen(200, 60);
        window.sceneObject->AddComponent<UI::RectMask2D>();
        thing.isCanDrag = true;
        thing.dragData = &first;
        thing.beginDragCallback = +[] { heard += "begin "; };
        thing.endDragCallback = +[] { heard += "end "; };
        heard.clear();
        Frame::Run();
    }

    static UIDrag& MakeSlot(const Component& parent, const Rect& rect) {
        UIDrag& slot = *MakeImage(parent, rect, Color::blue).sceneObject->AddComponent<UIDrag>();
        slot.isCanDrop = true;
        slot.dropCallback =
            +[](Sys::Object* data, SceneObject* dragged) { heard += dragged->GetComponent<UIDrag>()->dragData == data ? "drop " : "? "; };
        return slot;
    }
    static bool IsRed(int x, int y) { return ScreenPixel(x, y).r == 255 && ScreenPixel(x, y).b == 0; }
    // Can be called repeatedly, as it ends with the slot where it began: {10, 10, 40, 40} has its
    // centre at (30, 30). No Canvas may stay on a thing that had none.
    void ExpectBack() {
        Frame::Run();
        EXPECT_TRUE(IsRed(30, 30));
        EXPECT_EQ(image.GetRectTransform()->GetAnchoredPosition(), Vector2(20, 20));
        EXPECT_FALSE(thing.GetComponent<Canvas>());
        // With the slot's centre at -5 the thing spans -20 to 10, so it must be clipped but not
        // culled.
        first.SetAnchoredPosition({-5, 30}); // the window's edge cuts it again
        Frame::Run();
        EXPECT_FALSE(image.IsCulled());
        EXPECT_TRUE(image.GetClipRect());
        first.SetAnchoredPosition({30, 30});
    }
};

TEST_F(DragTest, AThingGoesFromSlotToSlotAndIsSeenAllTheWay) {
    Touch(TouchPhase::Began, {30, 30});
    // The thing is 30 wide and held by its middle, so 13 to either side is just inside its edges.
    // At 105 it spans 90 to 120, across the window's edge at 100.
    for (const int x : {50, 80, 105, 130, 160}) {
        Touch(TouchPhase::Moved, {static_cast<float>(x), 30});
        Frame::Run();
        EXPECT_TRUE(IsRed(x, 30) && IsRed(x + 13, 30) && IsRed(x - 13, 30)) << x;
    }
    Touch(TouchPhase::Ended, {160, 30});
    EXPECT_EQ(heard, "begin drop end ");
    ExpectBack();
}

TEST_F(DragTest, DroppedBesideOrInterruptedItIsBack) {
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"beside",
         [] {
             // 120 lies between the slots, which end at 100 and begin at 140.
             Touch(TouchPhase::Ended, {120, 30});
         }},
        {"focus lost",
         [] {
             // No Ended is sent here, so the end has to come from the loss of focus.
             Input::Focus(false);
             Frame::Run();
             Input::Focus(true);
         }},
        {"hidden",
         [&] {
             thing.sceneObject->SetActive(false);
             thing.sceneObject->SetActive(true);
             // The same finger goes on after the thing is shown again, and must not start a second
             // drag.
             Touch(TouchPhase::Moved, {150, 30});
             Touch(TouchPhase::Ended, {120, 30});
         }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        heard.clear();
        Touch(TouchPhase::Began, {30, 30});
        Touch(TouchPhase::Moved, {120, 30});
        end();
        EXPECT_EQ(heard, "begin end ");
        ExpectBack();
    }
    thing.isCanDrag = false;
    heard.clear();
    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Moved, {120, 30});
    EXPECT_EQ(heard, "");
    EXPECT_TRUE(IsRed(30, 30));
    Touch(TouchPhase::Ended, {120, 30});
}

TEST_F(DragTest, AThingThatADropHasFixedIsBack) {
    // The drop comes before the end, so the way back must not depend on isCanDrag still being set.
    second.dropCallback = +[](Sys::Object*, SceneObject* dragged) { dragged->GetComponent<UIDrag>()->isCanDrag = false; };
    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Moved, {80, 30});
    Touch(TouchPhase::Ended, {80, 30});
    EXPECT_FALSE(thing.isCanDrag);
    ExpectBack();
}

TEST_F(DragTest, AThingStaysWithItsFirstFinger) {
    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Began, {25, 30}, 1);
    Touch(TouchPhase::Moved, {120, 30});
    // Finger 1 is on the thing too, but may neither pull it to 80 nor drop it there.
    Touch(TouchPhase::Moved, {80, 30}, 1);
    Frame::Run();
    EXPECT_TRUE(IsRed(120, 30));
    Touch(TouchPhase::Ended, {80, 30}, 1); // over a slot
    EXPECT_EQ(heard, "begin ");
    Touch(TouchPhase::Ended, {160, 30});
    EXPECT_EQ(heard, "begin drop end ");
    ExpectBack();
}

TEST_F(DragTest, ALayoutMovesOnlyThePlaceToWhichItGoesBack) {
    auto& row = *first.sceneObject->AddComponent<UI::HorizontalLayoutGroup>();
    row.SetChildForceExpandWidth(false);
    image.sceneObject->AddComponent<UI::LayoutElement>()->SetPreferredWidth(10);
    Frame::Run();
    const float before = image.GetRectTransform()->GetAnchoredPosition().x;
    Touch(TouchPhase::Began, {15, 30});
    Touch(TouchPhase::Moved, {120, 30});
    RectTransform& other = MakeRect(first, {});
    other.sceneObject->AddComponent<UI::LayoutElement>()->SetPreferredWidth(10);
    // Both ask for a width of 10, so the newcomer in front shifts the thing's place by 10, while
    // the thing stays under the finger.
    other.SetAsFirstSibling();
    Frame::Run();
    EXPECT_TRUE(IsRed(120, 30));
    Touch(TouchPhase::Ended, {120, 30});
    Frame::Run();
    EXPECT_EQ(image.GetRectTransform()->GetAnchoredPosition().x, before + 10);
}

TEST_F(DragTest, AThingIsBackInAWindowThatACameraShows) {
    Camera& camera = *SceneObject::Make("Eye")->AddComponent<Camera>();
    // Turned and far from the origin, so a place worked out again from world coordinates could
    // come back slightly off.
    camera.transform->SetPosition({3, 1000, 5});
    camera.transform->SetEulerAngles({20, 130, 7});
    canvas.renderMode = RenderMode::ScreenSpaceCamera;
    canvas.worldCamera = &camera;
    Frame::Run();
    const Vector2 before = image.GetRectTransform()->GetAnchoredPosition();
    Touch(TouchPhase::Began, {30, 30});
    for (const float x : {50.f, 83.f, 121.f}) {
        Touch(TouchPhase::Moved, {x, 31});
        MakeRect(first, {}); // has it laid out anew
        Frame::Run();
    }
    Touch(TouchPhase::Ended, {121, 31});
    EXPECT_EQ(image.GetRectTransform()->GetAnchoredPosition(), before);
}

TEST_F(DragTest, AnAuthoredCanvasStays) {
    Canvas& own = *thing.sceneObject->AddComponent<Canvas>();
    thing.sceneObject->AddComponent<UI::GraphicRaycaster>();
    own.sortingOrder = 5;
    Frame::Run();
    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Moved, {80, 30});
    // The drag borrows the thing's own canvas, and must give back its override without removing
    // it.
    EXPECT_TRUE(own.GetOverrideSorting());
    Touch(TouchPhase::Ended, {80, 30});
    Frame::Run();
    EXPECT_EQ(thing.GetComponent<Canvas>(), &own);
    EXPECT_EQ(own.sortingOrder, 5);
    EXPECT_FALSE(own.GetOverrideSorting());
    thing.Resume();
    EXPECT_TRUE(thing.GetComponent<Canvas>());

    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Moved, {80, 30});
    // The last touch has to cope with a thing that is gone. ExpectBack can't follow, as its
    // references now lead to destroyed objects.
    DestroyNow(thing.sceneObject);
    Touch(TouchPhase::Ended, {80, 30});
}

} // namespace

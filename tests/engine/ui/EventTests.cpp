/*
 * Fingers and keys are played into a small scene of nested scroll views and buttons, and what its
 * objects hear is compared as text. The log components append "name:event " to the shared string;
 * PressLog and DragLog then call onEvent, through which a test can throw or destroy the object in
 * the middle of an event. EventTest builds the scene, and its tests touch, take the log, which
 * also empties it, and compare. Touch has told its events when it returns, while those of
 * Input::Touch and Input::Key come with the next Frame::Run. The tests on plain UiTest make their
 * own canvases and check what raycasts hit.
 */
#include "support/pictures/UiTest.h"

#include "engine/object/maths/Random.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/events/Leaving.h"
#include "engine/ui/graphics/RectMask2D.h"

#include <functional>

namespace Engine {

using namespace EventSystems;
using UI::Button;
using UI::ScrollRect;

// Outlives a single test, so the constructor of EventTest empties it.
static std::string events;                                          // "button:down "
// The text passed in may be a view of a temporary string, as with "drag12", so a function set here
// must not keep it beyond the call.
static std::function<void(SceneObject&, std::string_view)> onEvent; // what handlers do besides

// It handles presses but no drags, so a drag that starts on a button goes on to the view around
// it: the touch that tells "button:down" tells "row:potential" as well.
struct PressLog : ScriptBehaviour, EventReceiver {
    ENGINE_TYPE(PressLog, ScriptBehaviour)
protected:
    void Note(std::string_view event) {
        events += sceneObject->name + ":" + std::string(event) + " ";
        // This stays the last statement, since the function may destroy this very object; after
        // that neither sceneObject nor its name may be read.
        if (onEvent) onEvent(*sceneObject, event);
    }

private:
    void OnPointerEnter(PointerEventData&) override { Note("enter"); }
    void OnPointerExit(PointerEventData&) override { Note("exit"); }
    void OnPointerDown(PointerEventData&) override { Note("down"); }
    void OnPointerUp(PointerEventData&) override { Note("up"); }
    void OnPointerClick(PointerEventData&) override { Note("click"); }
};
ENGINE_DESCRIBE(PressLog) {}

struct DragLog : ScriptBehaviour, EventReceiver {
    ENGINE_TYPE(DragLog, ScriptBehaviour)
private:
    void Note(std::string_view event) {
        events += sceneObject->name + ":" + std::string(event) + " ";
        if (onEvent) onEvent(*sceneObject, event);
    }
    void OnInitializePotentialDrag(PointerEventData&) override { Note("potential"); }
    void OnBeginDrag(PointerEventData&) override { Note("begin"); }
    // One number is enough because the tests move along one axis at a time: a delta of {-30, 0}
    // gives "drag-30" and one of {0, 15} gives "drag15". Rounding keeps small float errors out of
    // the compared text.
    void OnDrag(PointerEventData& data) override { Note("drag" + std::to_string(std::lround(data.delta.x + data.delta.y))); }
    void OnEndDrag(PointerEventData& data) override { Note("end" + std::to_string(std::lround(data.delta.x + data.delta.y))); }
    void OnDrop(PointerEventData&) override { Note("drop"); }
};
ENGINE_DESCRIBE(DragLog) {}

struct KeyLog : ScriptBehaviour, EventReceiver {
    ENGINE_TYPE(KeyLog, ScriptBehaviour)
private:
    void Note(const std::string& event) { events += sceneObject->name + ":" + event + " "; }
    // Changes the selection while it is being changed. KeysGoToTheSelectedObject would lose its
    // key events if this call took effect.
    void OnSelect(BaseEventData&) override {
        Note("select");
        EventSystem::SetSelected(nullptr); // is ignored
    }
    void OnDeselect(BaseEventData&) override { Note("deselect"); }
    void OnMove(AxisEventData& data) override { Note("move" + std::to_string(static_cast<int>(data.moveDir))); }
    void OnSubmit(BaseEventData&) override { Note("submit"); }
    void OnCancel(BaseEventData&) override { Note("cancel"); }
};
ENGINE_DESCRIBE(KeyLog) {}

// A list at the left of the screen holds a row that scrolls on its own, with a button in it, and a button below that.
struct EventTest : UiTest {
    Canvas* canvas;
    // On the screen, with y going up, the list covers x 20 to 160 and y 20 to 220, the row 30 to
    // 150 and 150 to 210, the button 40 to 120 and 160 to 200, and the lower one 30 to 110 and 40
    // to 80.
    RectTransform *list, *row, *button, *lower;

    EventTest() {
        events.clear();
        UseScreen(320, 240);
        canvas = &MakeCanvas();
        list = &MakeView(*canvas, {20, 20, 140, 200}, "list");
        row = &MakeView(Content(*list), {10, 130, 120, 60}, "row");
        button = &MakeButton(Content(*row), {10, 10, 80, 40}, "button");
        lower = &MakeButton(Content(*list), {10, 20, 80, 40}, "lower");
        // One frame passes before the first touch, so that the tests start with a scene that has
        // already been updated.
        Frame::Run();
    }
    // A test may leave a function behind, as AnErrorEndsOnlyItsHandler does, and one that captures
    // locals by reference must not be called once they are gone.
    ~EventTest() override { onEvent = nullptr; }

    static RectTransform& MakeView(const Component& parent, const Rect& rect, const std::string& name) {
        UI::Image& image = MakeImage(parent, rect, Color::black);
        image.sceneObject->name = name;
        // The log sits on the same object as the ScrollRect, so it hears the drags that scroll
        // this view.
        image.sceneObject->AddComponent<DragLog>();
        ScrollRect& view = *image.sceneObject->AddComponent<ScrollRect>();
        // Clamped content stops at its edges. It starts at the lower left of the view, so dragging
        // it right or up does not move it, and the button stays under the finger in such tests.
        view.movementType = ScrollRect::MovementType::Clamped;
        // Twice the size of the view, which leaves room to scroll by one whole view each way.
        view.SetContent(&MakeRect(image, {0, 0, 2 * rect.width, 2 * rect.height}, "content"));
        return static_cast<RectTransform&>(*image.transform);
    }
    static RectTransform& Content(const RectTransform& view) { return *view.GetComponent<ScrollRect>()->GetContent(); }
    static RectTransform& MakeButton(const Component& parent, const Rect& rect, const std::string& name) {
        UI::Image& image = MakeImage(parent, rect);
        image.sceneObject->name = name;
        image.sceneObject->AddComponent<Button>();
        image.sceneObject->AddComponent<PressLog>();
        return static_cast<RectTransform&>(*image.transform);
    }

    // Leaves the log empty, so the next comparison sees only what came after this one.
    static std::string Take() { return std::exchange(events, {}); }
    static std::string TakeAfter(TouchPhase phase, const Vector2& position, int finger = 0) {
        Touch(phase, position, finger);
        return Take();
    }
};

// onList lies on the list but right of the lower button and below the row; outside is to the right
// of the list, over nothing that the scene holds.
static constexpr Vector2 onButton = {60, 180}, onLower = {60, 60}, onList = {140, 40}, outside = {300, 10};

TEST_F(EventTest, TouchesGiveTheirEventsInOrder) {
    using enum TouchPhase;
    EXPECT_EQ(TakeAfter(Began, onButton), "button:enter button:down row:potential ");
    EXPECT_EQ(TakeAfter(Moved, onButton + Vector2{6, 0}), "") << "not far enough to drag";
    EXPECT_EQ(TakeAfter(Ended, onButton), "button:up button:click button:exit ");

    // The row takes the drag, so the button loses its click; the list above the row hears nothing.
    Touch(Began, onButton);
    Take();
    // A way of 6 was not yet a drag and 12 is one. The first drag tells the whole way from where
    // the finger went down, and the next only what was added: 15 - 12 = 3.
    EXPECT_EQ(TakeAfter(Moved, onButton + Vector2{12, 0}), "button:up row:begin row:drag12 ");
    EXPECT_EQ(TakeAfter(Moved, onButton + Vector2{15, 0}), "row:drag3 ");
    EXPECT_EQ(TakeAfter(Ended, onButton + Vector2{15, 0}), "row:drop row:end0 button:exit ");

    // Several moves in a frame are one drag, told before the release.
    Touch(Began, onLower);
    Take();
    // Input::Touch runs no frame, so both moves and the release wait for the one Frame::Run below.
    // The drag tells 40, the way to the place of the release, and not 20 or 30. At y 100 the
    // finger has also left the button, which ends at 80, so the exit comes first.
    for (const float way : {20.0f, 30.0f}) Input::Touch(0, Moved, onLower + Vector2{0, way});
    Input::Touch(0, Ended, onLower + Vector2{0, 40});
    Frame::Run();
    EXPECT_EQ(Take(), "lower:exit lower:up list:begin list:drag40 list:drop list:end40 ");

    // The system takes the touch away.
    Touch(Began, onLower);
    Touch(Moved, onLower + Vector2{0, 15});
    Take();
    // Losing the focus ends the drag without a drop, because nobody released anything. The exit
    // still comes, so the button does not stay entered.
    Input::Focus(false);
    Frame::Run();
    EXPECT_EQ(Take(), "list:end0 lower:exit ");
    // A finger that never touched is over nothing.
    EXPECT_FALSE(EventSystem::IsPointerOverObject(3));
}

TEST_F(EventTest, AButtonOnACanvasWithoutRaycasterIsToldOnceItIsTouched) {
    // The row's own canvas takes the button out of the reach of the outer canvas's raycaster, and
    // the row has none itself.
    row->sceneObject->AddComponent<Canvas>(); // on one with a raycaster
    Tap(outside);
    EXPECT_EQ(complaints.size(), 0u);
    // Tapping twice shows that the complaint is made once and not with each touch; the tap outside
    // before it made none.
    for (int i = 0; i < 2; ++i) Tap(onButton);
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[Canvas]no finger reaches button: row needs a GraphicRaycaster"});
}

TEST_F(EventTest, TwoFingersDoNotDisturbEachOther) {
    using enum TouchPhase;
    const Vector2 right = onButton + Vector2{50, 0};
    Touch(Began, right, 0);
    Take();
    EXPECT_EQ(TakeAfter(Began, onLower, 1), "lower:enter lower:down list:potential ");
    // The moves of finger 0 stand on both sides of that of finger 1 in the same frame. They still
    // become one drag of -30 for the row, apart from the 15 of the list.
    Input::Touch(0, Moved, right - Vector2{20, 0});
    Input::Touch(1, Moved, onLower + Vector2{0, 15});
    Input::Touch(0, Moved, right - Vector2{30, 0});
    Frame::Run();
    EXPECT_EQ(Take(), "button:up row:begin lower:up list:begin row:drag-30 list:drag15 ");
    // The content is 240 wide, so its middle starts at 120. Of the 30 to the left, 10 are spent on
    // reaching the threshold, which leaves 100.
    EXPECT_NEAR(Content(*row).GetAnchoredPosition().x, 120 - 30 + 10, 0.1f) << "the way to the threshold does not count";
    EXPECT_EQ(TakeAfter(Ended, onLower + Vector2{0, 15}, 1), "list:drop list:end0 lower:exit ");
    EXPECT_EQ(TakeAfter(Ended, right - Vector2{30, 0}, 0), "row:drop row:end0 button:exit ");
}

TEST_F(EventTest, WhatLeavesTakesNothingAndLetsNothingThrough) {
    using enum TouchPhase;
    // The listener is a plain function without captures, so it can only count in a static, which
    // is set back to 0 for a repeated run.
    static int clicks;
    clicks = 0;
    button->GetComponent<Button>()->onClick.AddListener(+[] { ++clicks; });
    Touch(Began, onButton);
    Take();
    {
        // Covers the row and the button in it until the end of the block; the tap after the block
        // clicks again.
        const Leaving leaving(*row->sceneObject);
        Touch(Began, onButton, 1);
        EXPECT_TRUE(EventSystem::IsPointerOverObject(1)) << "the scene behind is not touched either";
        // Finger 1 makes a whole gesture, with a way long enough for a drag, and nobody hears of
        // it: not the button or the row that leave, and not the list behind them.
        Touch(Moved, onButton + Vector2{20, 0}, 1);
        Touch(Ended, onButton + Vector2{20, 0}, 1);
        Input::Key(KeyCode::Return, true); // the button is selected
        Frame::Run();
        EXPECT_EQ(Take(), "");
        EXPECT_EQ(button->GetComponent<Button>()->GetState(), Button::SelectionState::Pressed) << "it keeps its look";
        EXPECT_EQ(TakeAfter(Ended, onButton), "button:up button:exit ") << "a press that began before is no click";
    }
    EXPECT_EQ(clicks, 0);
    Tap(onButton);
    EXPECT_EQ(clicks, 1);
}

// As a list's cell that scrolls out of view.
TEST_F(EventTest, WhatIsHiddenHearsHowItsDragEnds) {
    using enum TouchPhase;
    Touch(Began, onLower);
    Touch(Moved, onLower + Vector2{0, 15});
    list->sceneObject->SetActive(false);
    // Drops the events up to here, so that what follows is only what the hidden list is told.
    Take();
    // The drag goes on with the object that began it, even though that is inactive now: from 15 to
    // 20 is 5. The release then tells the end but no drop.
    EXPECT_EQ(TakeAfter(Moved, onLower + Vector2{0, 20}), "list:drag5 ");
    EXPECT_EQ(TakeAfter(Ended, onLower + Vector2{0, 20}), "list:end0 ");
}

// Each round lets one event destroy the object that hears it, then builds the views again and
// checks with a tap that the event system kept nothing of the destroyed one.
TEST_F(EventTest, HandlersMayEndTheirOwnObject) {
    using enum TouchPhase;
    // The names must match the log to the letter, with their numbers: the second touch moves by 20
    // in one step and is released where it stands, hence "drag20" and "end0".
    for (const std::string_view last : {"enter", "down", "up", "click", "exit", "potential", "begin", "drag20", "end0"}) {
        const Ref<SceneObject> former = list->sceneObject;
        bool isGone = false;
        Take();
        onEvent = [&](SceneObject& object, std::string_view event) {
            // Only the first such event destroys something. The touches that follow can tell the
            // same event again, from another object too, and that must pass untouched.
            if (event != last || std::exchange(isGone, true)) return;
            DestroyNow(&object);
            throw MissingObject(); // as handlers do that go on with what is gone
        };
        // A tap, then a drag, so that between them each event of the list above comes up,
        // whichever object is gone by then.
        Touch(Began, onButton);
        Touch(Ended, onButton);
        Touch(Began, onButton);
        Touch(Moved, onButton + Vector2{20, 0});
        Touch(Ended, onButton + Vector2{20, 0});
        onEvent = nullptr;
        EXPECT_TRUE(isGone) << last;
        EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << last;

        // The old list takes its children with it, the lower button included. That one is not made
        // again, since this test touches only the upper one.
        if (former) DestroyNow(former.Get());
        list = &MakeView(*canvas, {20, 20, 140, 200}, "list");
        row = &MakeView(Content(*list), {10, 130, 120, 60}, "row");
        button = &MakeButton(Content(*row), {10, 10, 80, 40}, "button");
        Frame::Run();
        Take();
        Tap(onButton);
        EXPECT_EQ(Take(), "button:enter button:down row:potential button:up button:click button:exit ") << "after " << last;
    }
}

TEST_F(EventTest, AnErrorEndsOnlyItsHandler) {
    // With a DragLog of its own the button takes the potential drag, which otherwise goes to the
    // row.
    button->sceneObject->AddComponent<DragLog>();
    onEvent = [](SceneObject&, std::string_view event) {
        if (event != "click") throw std::runtime_error("cannot " + std::string(event));
    };
    static bool isClicked;
    isClicked = false;
    button->GetComponent<Button>()->onClick.AddListener(+[] { isClicked = true; });
    Frame::Run();
    Tap(onButton);
    EXPECT_EQ(Take(), "button:enter button:down button:potential button:up button:click button:exit ");
    EXPECT_TRUE(isClicked);
    // Six events are told and all but the click throw, which makes five complaints; each error
    // stops neither the events after it nor the onClick of the Button.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 5u);
}

TEST_F(EventTest, KeysGoToTheSelectedObject) {
    MakeButton(*canvas, {200, 100, 50, 50}, "keys").sceneObject->AddComponent<KeyLog>();
    Frame::Run();
    // The tap selects the button; what it tells, the selection included, is dropped before the
    // keys are pressed.
    Tap({210, 110});
    Take();
    Input::Key(KeyCode::LeftArrow, true);
    Input::Key(KeyCode::Return, true);
    Input::Key(KeyCode::Escape, true);
    Frame::Run();
    EXPECT_EQ(Take(), "keys:move0 keys:submit keys:cancel ");
    // Pressing on something that cannot be selected takes the selection away, and the old object
    // hears that before the new one hears of the press.
    EXPECT_EQ(TakeAfter(TouchPhase::Began, onList), "keys:deselect list:potential ");
    Touch(TouchPhase::Ended, onList);
    EventSystem::SetSelected(lower->sceneObject);
    EXPECT_EQ(EventSystem::GetSelected(), lower->sceneObject);
}

// An object with an EventTrigger counts as a handler of events it has no entry for: the row has
// one for Scroll only, yet the search for Cancel stops there too.
TEST_F(EventTest, ATriggerEndsEveryClimb) {
    auto& trigger = *row->sceneObject->AddComponent<EventTrigger>();
    trigger.triggers.push_back({EventTriggerType::Scroll, {}});
    static int scrolls;
    scrolls = 0;
    trigger.triggers[0].callback.AddListener(
        +[](BaseEventData* data) { scrolls += static_cast<PointerEventData*>(data)->scrollDelta.y > 0; });
    const Ref<PointerEventData> data = New<PointerEventData>();
    data->scrollDelta = {0, 1};
    EXPECT_EQ(EventSystem::ExecuteUp(button->sceneObject, EventTriggerType::Scroll, *data), row->sceneObject);
    EXPECT_EQ(EventSystem::HandlerOf(button->sceneObject, EventTriggerType::Cancel), row->sceneObject);
    EXPECT_EQ(scrolls, 1);
}

// What is hit first is what the player sees.
TEST_F(UiTest, HitsFollowTheOrderOfDrawing) {
    UseScreen(128, 128);
    // A fixed seed makes the same pile in every run, so a failure can be repeated.
    Random::Seed(5);
    Camera& camera = MakeCamera({0, 0, -10}, {0, 0, 0});
    camera.clearFlags = CameraClearFlags::SolidColor;
    std::map<uint32_t, std::string> names;
    std::vector<Component*> parents;
    const auto addCanvas = [&](Canvas& canvas) { parents.push_back(&canvas); };
    for (const float distance : {30.0f, 20.0f}) {
        Canvas& root = MakeCanvas(RenderMode::ScreenSpaceCamera);
        root.worldCamera = &camera, root.planeDistance = distance;
        addCanvas(root);
    }
    addCanvas(MakeCanvas());
    addCanvas(MakeCanvas());
    // Of the two overlay canvases, the one added later is put below the other, so the order of
    // adding alone does not decide.
    parents[3]->GetComponent<Canvas>()->sortingOrder = -1;
    for (int i = 0; i < 120; ++i) {
        const auto at = [](float end) { return Random::Range(0.0f, end); };
        Component& parent = *parents[static_cast<size_t>(Random::Range(0, static_cast<int>(parents.size())))];
        // Red is twice the index, at most 238, so no two images share a color, and being opaque
        // the topmost one shows its color unmixed.
        const Color32 color = {static_cast<uint8_t>(i * 2), static_cast<uint8_t>(255 - i), static_cast<uint8_t>(i % 7 * 30), 255};
        UI::Image& image = MakeImage(parent, {at(80), at(80), 10 + at(30), 10 + at(30)}, color);
        image.sceneObject->name = std::to_string(i);
        names[uint32_t{color.r} << 16 | uint32_t{color.g} << 8 | color.b] = image.sceneObject->name;
        // Later images can become children of this one, so the tree grows deeper as the loop goes
        // on.
        if (i % 5 == 0) parents.push_back(&image);
        if (i % 11 == 0) image.sceneObject->AddComponent<UI::RectMask2D>();
        if (i % 13 == 0) {
            Canvas& nested = *image.sceneObject->AddComponent<Canvas>();
            image.sceneObject->AddComponent<UI::GraphicRaycaster>();
            // Odd multiples of 13 sort on their own and even ones stay in the order of their
            // parent canvas, where the sorting order below should make no difference to what is
            // first.
            nested.SetOverrideSorting(i % 2);
            nested.sortingOrder = Random::Range(-2, 3);
        }
    }
    Frame::Run();
    Frame::Run();
    const Ref<PointerEventData> data = New<PointerEventData>();
    std::vector<RaycastResult> hits;
    int compared = 0;
    for (int y = 2; y < 128; y += 3)
        for (int x = 2; x < 128; x += 3) {
            const Color32 pixel = ScreenPixel(x, y);
            const auto name = names.find(uint32_t{pixel.r} << 16 | uint32_t{pixel.g} << 8 | pixel.b);
            data->position = {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
            EventSystem::RaycastAll(*data, hits);
            // A pixel whose color is not in the map is background, and then nothing may be hit
            // either. The first difference ends the test.
            ASSERT_EQ(hits.empty() ? "none" : hits[0].sceneObject->name, name == names.end() ? "none" : name->second) << x << ", " << y;
            compared += !hits.empty();
        }
    // The grid has 42 by 42 points, 1764 in all. Most must lie on an image, or the comparison
    // would pass by finding nothing on both sides.
    EXPECT_GT(compared, 1000);
}

// Scripts make things on the layer 0, and hide windows by another one.
TEST_F(UiTest, ANestedCanvasWithoutALayerIsOnThatOfItsWindow) {
    constexpr int seen = 5, hidden = 7;
    UseScreen(32, 32);
    Camera& camera = MakeCamera({0, 0, -10}, {0, 0, 0});
    camera.cullingMask = 1 << seen;
    Canvas& root = MakeCanvas(RenderMode::ScreenSpaceCamera);
    root.worldCamera = &camera, root.sceneObject->layer = seen;
    SceneObject& window = *MakeRect(root, {0, 0, 32, 32}).sceneObject;
    window.AddComponent<Canvas>();
    SceneObject& part = *MakeImage(*window.transform, {0, 0, 32, 32}, Color::red).sceneObject;
    part.AddComponent<Canvas>();
    part.AddComponent<UI::GraphicRaycaster>();
    const Ref<PointerEventData> data = New<PointerEventData>();
    data->position = {16, 16};
    // With the window on 7 and the part on 0, the part takes over the 7, which the camera leaves
    // out. With the part on 5 it shows even though its window is on 7, since a layer of its own
    // goes first.
    for (const auto& [windowLayer, partLayer, isSeen] :
         {std::tuple(0, 0, true), {seen, 0, true}, {hidden, 0, false}, {0, hidden, false}, {hidden, seen, true}}) {
        window.layer = windowLayer, part.layer = partLayer;
        Frame::Run();
        std::vector<RaycastResult> hits;
        EventSystem::RaycastAll(*data, hits);
        EXPECT_EQ(ScreenPixel(16, 16) == Color32(Color::red), isSeen) << windowLayer << ", " << partLayer;
        EXPECT_EQ(!hits.empty(), isSeen);
    }
}

TEST_F(UiTest, WhatACameraCutsOffCannotBeHit) {
    UseScreen(32, 32);
    Camera& camera = MakeCamera({0, 0, -10}, {0, 0, 0});
    // The camera draws only to the upper right quarter of the screen, pixels 16 to 32 each way.
    camera.rect = {0.5f, 0.5f, 0.5f, 0.5f};
    Canvas& root = MakeCanvas(RenderMode::ScreenSpaceCamera);
    root.worldCamera = &camera;
    root.sceneObject->AddComponent<UI::GraphicRaycaster>();
    // Reaches 32 units past the lower left corner of the canvas, so at x 8 it is the camera's edge
    // and not the image's that prevents a hit.
    MakeImage(root, {-32, -32, 64, 64}, Color::red);
    Frame::Run();
    const Ref<PointerEventData> data = New<PointerEventData>();
    std::vector<RaycastResult> hits;
    for (const auto& [x, isSeen] : {std::pair{24.0f, true}, {8.0f, false}}) {
        data->position = {x, 24};
        EventSystem::RaycastAll(*data, hits);
        EXPECT_EQ(!hits.empty(), isSeen) << x;
    }
}

TEST_F(EventTest, GroupsAndFiltersLetTouchesThrough) {
    CanvasGroup& group = *row->sceneObject->AddComponent<CanvasGroup>();
    group.SetInteractable(false);
    Frame::Run();
    EXPECT_EQ(button->GetComponent<Button>()->GetState(), UI::Selectable::SelectionState::Disabled);
    // Not being interactable only disables the button. It takes this second switch to let touches
    // pass through the row to the list.
    group.SetBlocksRaycasts(false);
    EXPECT_EQ(TakeAfter(TouchPhase::Began, onButton), "list:potential ");
    Touch(TouchPhase::Ended, onButton);
    // With the row let through and the list's image no target, nothing is left under the finger.
    list->GetComponent<UI::Image>()->raycastTarget = false;
    Touch(TouchPhase::Began, onButton);
    EXPECT_FALSE(EventSystem::IsPointerOverObject(0));
    Touch(TouchPhase::Ended, onButton);
}

TEST_F(EventTest, AGroupThatIsOffStopsNothing) {
    CanvasGroup& group = *row->sceneObject->AddComponent<CanvasGroup>();
    group.SetInteractable(false);
    group.SetEnabled(false);
    Frame::Run();
    EXPECT_EQ(button->GetComponent<Button>()->GetState(), UI::Selectable::SelectionState::Normal);
}

// As the list of a dropdown does within a scrolling one.
TEST_F(UiTest, WhatIsSeenBeyondItsMaskCanBeHitThere) {
    RectTransform& area = MakeRect(MakeCanvas(), {0, 0, 40, 40});
    area.sceneObject->AddComponent<UI::RectMask2D>();
    auto& popup = *MakeRect(area, {0, 0, 40, 40}).sceneObject->AddComponent<Canvas>();
    UI::Image& image = MakeImage(popup, {0, 0, 90, 90});
    // The point lies within the image, which reaches to 90, but outside the mask, which ends at
    // 40. The two switches that follow first free the canvas from the mask and then bind it again.
    EXPECT_FALSE(image.Raycast({60, 60}, nullptr));
    popup.SetOverrideSorting(true);
    EXPECT_TRUE(image.Raycast({60, 60}, nullptr));
    popup.SetStaysInRectMasks(true);
    EXPECT_FALSE(image.Raycast({60, 60}, nullptr));
}

} // namespace Engine

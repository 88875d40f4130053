/*
 * Stacks covers of equal size on one canvas, touches them and compares who heard what, and in
 * which order. Ears and callbacks write to one shared string, and Heard hands it over and empties
 * it, so each check sees only what came since the last one. A frame runs between building a stack
 * and touching it.
 */
#include "support/pictures/UiTest.h"

#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/Leaving.h"
#include "ui/touch/PassEvents.h"
#include "ui/touch/PenetratableDragEventListener.h"

#include <functional>

using namespace Engine;
using Client::PenetratableDragEventListener;
using Client::UIClickPass;
using EventSystems::PointerEventData;

namespace {

// Outlives each test, so the fixture clears it at the start.
std::string heard;
std::function<void(SceneObject&)> onClick; // once, with the object that was clicked

// Notes what it hears, with its name.
struct Ear : Behaviour, EventSystems::EventReceiver {
    ENGINE_TYPE(Ear, Behaviour)
public:
    void OnPointerDown(PointerEventData&) override { Note("down"); }
    void OnPointerUp(PointerEventData&) override { Note("up"); }
    void OnPointerExit(PointerEventData&) override { Note("exit"); }
    void OnPointerClick(PointerEventData&) override {
        Note("click");
        // Emptied before the call, so it runs once even if it leads to another click. The local
        // copy keeps the function alive, and nothing touches this Ear afterwards, as the call may
        // have destroyed it.
        if (const auto now = std::exchange(onClick, nullptr)) now(*sceneObject);
    }
    void Note(const std::string& text) const { heard += GetName() + "-" + text + " "; }
};
ENGINE_DESCRIBE(Ear) {}

// Also notes presses and clicks as an Ear does, so a drag test would show any that got passed on
// by mistake.
struct DragEar : Ear {
    ENGINE_TYPE(DragEar, Ear)
public:
    void OnBeginDrag(PointerEventData&) override { Note("begin"); }
    void OnDrag(PointerEventData&) override { Note("drag"); }
    void OnEndDrag(PointerEventData&) override { Note("end"); }
};
ENGINE_DESCRIBE(DragEar) {}

struct PassTest : UiTest {
    Canvas& canvas = MakeCanvas();

    PassTest() { heard.clear(); }
    // Each new cover lies above the earlier ones, so tests list the lowest first. All span 0 to
    // 60, which puts a touch at {30, 30} in the middle.
    template <class T> T& Cover(const std::string& name = "Cover") {
        SceneObject& object = *MakeImage(canvas, {0, 0, 60, 60}).sceneObject;
        object.name = name;
        return *object.AddComponent<T>();
    }
    static std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(PassTest, TheNextObjectBelowHearsToo) {
    Cover<Ear>("c");
    Cover<Ear>("b");
    Cover<Client::PenetratEvent>();
    Frame::Run();
    Tap({30, 30});
    // Only the click is passed, without the press, and it stops at b: c hears nothing.
    EXPECT_EQ(Heard(), "b-click ");
    Cover<Client::PenetratEvent>(); // two above each other
    Frame::Run();
    Tap({30, 30});
    // The upper one must not count the lower one as the next object, nor may both pass the click
    // on.
    EXPECT_EQ(Heard(), "b-click ");
    Cover<Ear>("a");
    Cover<Kestrom::PassPointerDownEvent>();
    Frame::Run();
    Tap({30, 30});
    EXPECT_EQ(Heard(), "a-down ");

    const auto& toggle = Cover<UI::Toggle>();
    const bool wasOn = toggle.IsOn();
    Cover<Kestrom::PassPointerClickEvent>();
    Frame::Run();
    Tap({30, 30});
    // A second click would turn the toggle back, so this also shows that it got exactly one.
    EXPECT_NE(toggle.IsOn(), wasOn);
}

TEST_F(PassTest, WhoIsClickedMayEndWhatLiesAboveAndBelow) {
    Cover<Ear>("c");
    Cover<Ear>("b");
    Cover<Ear>("a");
    const auto& lower = Cover<Kestrom::PassPointerClickEvent>();
    Cover<Kestrom::PassPointerClickEvent>();
    Frame::Run();
    // The object that hears the click is gone before the call returns, and b must not inherit the
    // same click.
    onClick = [](SceneObject& clicked) { DestroyNow(&clicked); };
    Tap({30, 30});
    // This time the lower passing surface goes while a click is on its way. The third tap then has
    // only the upper one to go through.
    onClick = [&](SceneObject&) { DestroyNow(lower.sceneObject); };
    Tap({30, 30});
    Tap({30, 30});
    EXPECT_EQ(Heard(), "a-click b-click b-click ");
}

TEST_F(PassTest, ADragStaysWithTheObjectBelowWhereItBegan) {
    Cover<DragEar>("a");
    auto& right = Cover<DragEar>("b");
    // The centre moves from x = 30 to 60, so b spans 30 to 90 and a is alone on the left.
    static_cast<RectTransform&>(*right.transform).SetAnchoredPosition({60, 30}); // covers the right half
    Cover<Client::PassDragEvent>();
    Cover<Client::PassDragEvent>(); // two above each other
    Frame::Run();
    // One finger starts over a, the other over b. Neither is heard of until it moves.
    Touch(TouchPhase::Began, {10, 30});
    Touch(TouchPhase::Began, {50, 30}, 1);
    Touch(TouchPhase::Moved, {25, 30});
    EXPECT_EQ(Heard(), "a-begin a-drag ");
    Touch(TouchPhase::Moved, {35, 30}, 1);
    EXPECT_EQ(Heard(), "b-begin b-drag ");
    // At x = 45 the finger is over b, but the drag still belongs to a.
    Touch(TouchPhase::Moved, {45, 30});
    Touch(TouchPhase::Ended, {45, 30});
    EXPECT_EQ(Heard(), "a-drag a-end ");
    Touch(TouchPhase::Ended, {150, 30}, 1); // beside all
    EXPECT_EQ(Heard(), "b-drag b-end ");
}

TEST_F(PassTest, SeveralObjectsBelowHear) {
    Cover<Ear>("d");
    Cover<Ear>("c");
    Cover<Behaviour>(); // hears nothing
    const Ear& first = Cover<Ear>("a");
    auto& pass = Cover<UIClickPass>();
    Frame::Run();
    // Calls the handler directly with an event made by hand, whose raycast is the topmost hit
    // under the point. The temporary Ref lives until the handler returns.
    const auto clicked = [&](UIClickPass::PassType type, int layers) {
        pass.passType = type, pass.passLayer = layers;
        heard.clear();
        pass.OnPointerClick(*[] {
            const auto data = New<PointerEventData>();
            data->position = {30, 30};
            std::vector<EventSystems::RaycastResult> hits;
            EventSystems::EventSystem::RaycastAll(*data, hits);
            data->pointerCurrentRaycast = hits.front();
            return data;
        }());
        return Heard();
    };
    // Even with 0 layers the first listener below gets the click.
    EXPECT_EQ(clicked(UIClickPass::PassType::OnlyClick, 0), "a-click ");
    // Only objects that hear clicks count here, so the deaf one is skipped and c is the second.
    EXPECT_EQ(clicked(UIClickPass::PassType::OnlyClick, 2), "a-click c-click ");
    // Here every object counts: a is the first, the deaf one the second, and it takes three layers
    // to reach c.
    EXPECT_EQ(clicked(UIClickPass::PassType::AllBlock, 2), "a-click ");
    EXPECT_EQ(clicked(UIClickPass::PassType::AllBlock, 3), "a-click c-click ");
    const EventSystems::Leaving leaving(*first.sceneObject); // a second tap doesn't get through to those behind
    EXPECT_EQ(clicked(UIClickPass::PassType::OnlyClick, 2), "");
}

TEST_F(PassTest, SurfacesAboveEachOtherPassAnEventOnce) {
    const auto& toggle = Cover<UI::Toggle>();
    // With two layers each, both surfaces could reach the toggle. Were both to pass the click on,
    // it would turn twice and look untouched.
    Cover<UIClickPass>().passLayer = 2;
    auto& upper = Cover<UIClickPass>();
    upper.passLayer = 2;
    // The tap lands on this child first, which must not be taken for an object below its parent.
    MakeImage(upper, {0, 0, 60, 60}); // belongs to it
    Frame::Run();
    const bool wasOn = toggle.IsOn();
    Tap({30, 30});
    EXPECT_NE(toggle.IsOn(), wasOn);

    Cover<Ear>("a");
    Cover<PenetratableDragEventListener>();
    MakeImage(Cover<PenetratableDragEventListener>(), {0, 0, 60, 60});
    Frame::Run();
    Tap({30, 30});
    EXPECT_EQ(Heard(), "a-down a-up a-click ");
}

TEST_F(PassTest, ASurfaceTakesDragsAndLeavesClicks) {
    Cover<Ear>("a");
    // The cover has no listener yet, so Get has to add one.
    auto& surface = *PenetratableDragEventListener::Get(Cover<Behaviour>(), nullptr);
    surface.onBeginDrag = +[](PointerEventData*) { heard += "begin "; };
    surface.onDrag = +[](PointerEventData*) { heard += "drag "; };
    // A drag that was broken off is told by its zero delta.
    surface.onEndDrag = +[](PointerEventData* data) { heard += data->delta == Vector2::zero ? "stop " : "end "; };
    Frame::Run();
    Touch(TouchPhase::Began, {30, 30});
    // The second finger presses and lifts while the first is down, and a hears only the first.
    Touch(TouchPhase::Began, {20, 20}, 1);
    Touch(TouchPhase::Ended, {20, 20}, 1);
    Touch(TouchPhase::Ended, {30, 30});
    EXPECT_EQ(Heard(), "a-down a-up a-click ");

    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Moved, {50, 30});
    // Once the drag begins, a loses the finger: it hears exit and up, but no click.
    EXPECT_EQ(Heard(), "a-down a-exit a-up begin drag ");
    Touch(TouchPhase::Moved, {55, 30});
    // Losing the focus ends the drag without the finger lifting.
    Input::Focus(false);
    Frame::Run();
    Input::Focus(true);
    EXPECT_EQ(Heard(), "drag stop ");

    Touch(TouchPhase::Began, {30, 30});
    Input::Focus(false);
    Frame::Run();
    Input::Focus(true);
    EXPECT_EQ(Heard(), "a-down a-up ") << "no click";
    Touch(TouchPhase::Began, {30, 30});
    surface.sceneObject->SetActive(false);
    // Hiding the surface releases the press at once, without waiting for a frame.
    EXPECT_EQ(Heard(), "a-down a-up ");
    Touch(TouchPhase::Ended, {30, 30});
}

TEST_F(PassTest, AuthoredCallbacksHearPresses) {
    Cover<Client::UIPointerDown>().callback.AddListener(
        +[](PointerEventData* data) { heard += "down" + std::to_string(std::lround(data->position.x)); });
    Frame::Run();
    Tap({30, 30});
    EXPECT_EQ(Heard(), "down30");
}

} // namespace

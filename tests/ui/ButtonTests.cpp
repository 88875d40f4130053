/*
 * Checks the small behaviours around buttons, tabs, dropdowns and sliding panels, driven by
 * simulated touches and by tweens. The fixture hooks the tween system into the frame and fixes the
 * rate at 50 frames a second, so frame counts stand for times: five frames are 0.1 seconds.
 * Listeners append words to the shared string heard, and Heard() hands them over and empties it.
 * Most cases stop halfway through a movement, because closing, reversing or switching off on the
 * way is where the final state can go wrong.
 */
#include "support/pictures/UiTest.h"

#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "ui/controls/ButtonCompanions.h"
#include "ui/motion/ShrinkButton.h"
#include "ui/motion/UITweener.h"
#include "ui/touch/PenetratableDragEventListener.h"

using namespace Engine;
using namespace Client;

namespace {

// Global because the listeners are function pointers without captures. The fixture clears it
// before each test.
std::string heard;

struct ButtonTest : UiTest {
    Canvas& canvas = MakeCanvas();

    ButtonTest() {
        heard.clear();
        // Frame::Run drives the tweens through these three hooks: the ordinary step, a late step,
        // and the sweep of those that have ended.
        Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
        Frame::At(Phase::AfterLate, "tweens", &Tweening::TweenSystem::StepLate);
        Frame::At(Phase::Sweep, "ended tweens", &Tweening::TweenSystem::Sweep);
        Time::captureFramerate = 50;
    }
    // Time is global. A test that sets timeScale to 0 would otherwise stop the clock for those
    // that follow.
    ~ButtonTest() override {
        Time::captureFramerate = 0;
        Time::timeScale = 1;
        Tweening::TweenSystem::Clear();
    }
    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) Frame::Run();
    }
    // Empties the text as it returns it, so each check sees what was told since the one before.
    static std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(ButtonTest, ItGivesWayUnderTheFinger) {
    Time::timeScale = 0;
    auto& button = *MakeRect(canvas, {0, 0, 40, 40}).sceneObject->AddComponent<UI::Button>();
    auto& scale = *button.sceneObject->AddComponent<ButtonClickScale>();
    scale.OnPointDownCallback.AddListener(+[](bool isDown) { heard += isDown ? "down " : "up "; });
    const auto size = [&] { return button.transform->GetLocalScale().x; };
    Frame::Run();
    Touch(TouchPhase::Began, {20, 20});
    RunFrames(4);
    EXPECT_FLOAT_EQ(size(), 0.9f) << "though time stands still";
    Touch(TouchPhase::Ended, {20, 20});
    RunFrames(4);
    EXPECT_EQ(size(), 1);
    EXPECT_EQ(Heard(), "down up ");

    Touch(TouchPhase::Began, {20, 20});
    // Switched off while the finger is still down: the button must go back to full size and not
    // stay half pressed.
    scale.SetEnabled(false);
    RunFrames(4);
    EXPECT_EQ(size(), 1) << "switched off on its way";
    scale.SetEnabled(true);
    // A button that cannot be used keeps its size, though the sequence expected below still ends
    // with a press.
    button.SetInteractable(false);
    Touch(TouchPhase::Ended, {20, 20});
    Touch(TouchPhase::Began, {20, 20});
    RunFrames(4);
    EXPECT_EQ(size(), 1);
    EXPECT_EQ(Heard(), "down up down ");
    Touch(TouchPhase::Ended, {20, 20});
}

TEST_F(ButtonTest, ItDoesSoBelowASurfaceThatTakesDrags) {
    auto& image = MakeImage(canvas, {10, 10, 40, 40}, {0.4f, 0.9f, 0.5f, 1});
    image.SetSprite(MakeSprite());
    image.sceneObject->AddComponent<ButtonClickScale>()->ClickDownScale = 0.5f;
    image.sceneObject->AddComponent<UI::Button>()->onClick.AddListener(+[] { heard += "bought "; });
    // Made after the button, so it lies on top and covers the touched point (30, 30). The press
    // has to pass through it for the button to shrink and for the click to count.
    MakeImage(canvas, {0, 0, 60, 60}, {0.2f, 0.2f, 1, 0.25f}).sceneObject->AddComponent<PenetratableDragEventListener>();
    Frame::Run();
    Touch(TouchPhase::Began, {30, 30});
    RunFrames(4);
    ExpectPicture("PressedBelowSurface");
    Touch(TouchPhase::Ended, {30, 30});
    EXPECT_EQ(Heard(), "bought ");
}

TEST_F(ButtonTest, ItTellsItsStateAndFlipsObjects) {
    auto& button = *MakeImage(canvas, {0, 0, 40, 40}).sceneObject->AddComponent<Kestrom::ButtonEx>();
    button.ToNormalEvent = +[] { heard += "normal "; };
    button.ToPressedEvent = +[] { heard += "pressed "; };
    button.ToDisabledEvent = +[] { heard += "disabled "; };
    SceneObject &on = *SceneObject::Make("On"), &off = *SceneObject::Make("Off");
    off.SetActive(false);
    // Off while the activator is added, so that its list is filled before it wakes.
    button.sceneObject->SetActive(false);
    button.sceneObject->AddComponent<Kestrom::ButtonActivator>()->objects = {&on, &off};
    button.sceneObject->SetActive(true);
    Frame::Run();
    // Drops what was told on waking, so that the tap is judged by itself.
    Heard();
    Tap({20, 20});
    EXPECT_EQ(Heard(), "pressed ");
    EXPECT_TRUE(!on.IsActiveSelf() && off.IsActiveSelf());
    button.SetInteractable(false);
    EXPECT_EQ(Heard(), "disabled ");
}

TEST_F(ButtonTest, APressedItemComesToTheFront) {
    // Four items, children 0 to 3. The one at x = 20 is child 1.
    for (const int x : {0, 20, 40, 60}) MakeImage(canvas, {static_cast<float>(x), 0, 18, 20});
    auto& item = *canvas.transform->GetChild(1)->sceneObject->AddComponent<PressActivator>();
    // Among the first three, the front is index 2. The pressed item goes there and no further, so
    // the fourth child stays in front of it.
    item.count = 3;
    Frame::Run();
    Touch(TouchPhase::Began, {25, 10});
    EXPECT_EQ(item.transform->GetSiblingIndex(), 2);
    // 50 is above the item, which is 20 high. Leaving it with the finger down puts it back at
    // index 1, and coming back brings it to the front again.
    Touch(TouchPhase::Moved, {25, 50});
    EXPECT_EQ(item.transform->GetSiblingIndex(), 1);
    Touch(TouchPhase::Moved, {25, 10});
    EXPECT_EQ(item.transform->GetSiblingIndex(), 2);
    // Switching the item off while it is held must restore its place too, as no release will reach
    // it first.
    item.sceneObject->SetActive(false);
    EXPECT_EQ(item.transform->GetSiblingIndex(), 1);
    Touch(TouchPhase::Ended, {25, 10});
}

TEST_F(ButtonTest, ADropdownTellsWhetherItsListIsOpen) {
    SceneObject &arrow = *SceneObject::Make("Arrow"), &dot = *SceneObject::Make("Dot");
    auto& dropdown = *MakeImage(canvas, {0, 0, 40, 20}).sceneObject->AddComponent<DropdownEx>();
    RectTransform& list = MakeRect(dropdown, {0, 0, 40, 20}, "Template");
    MakeImage(list, {0, 0, 40, 20}).sceneObject->AddComponent<UI::Toggle>();
    list.sceneObject->SetActive(false);
    dropdown.SetTemplate(&list);
    dropdown.AddOptions({New<UI::Dropdown::OptionData>("one")});
    dropdown.activeSceneObject = {&arrow};
    dropdown.inactiveSceneObject = {&dot};
    dropdown.OnShowStatusChange = +[](bool isShown) { heard += isShown ? "open " : "closed "; };
    Frame::Run();
    dropdown.Show();
    EXPECT_TRUE(arrow.IsActiveSelf() && !dot.IsActiveSelf() && dropdown.GetListShowStatus());
    dropdown.Hide();
    // Closing is given 0.4 seconds before it is checked, while opening is checked at once.
    RunFrames(20);
    EXPECT_TRUE(!arrow.IsActiveSelf() && dot.IsActiveSelf());
    EXPECT_EQ(Heard(), "open closed ");
}

TEST_F(ButtonTest, AnObjectHidesItselfAfterAWhile) {
    SceneObject& hint = *SceneObject::Make("Hint");
    hint.AddComponent<DelaySetDisactive>()->delayTime = 1;
    // It was active when the component was added. Off and on again starts the wait with the delay
    // that has just been set.
    hint.SetActive(false);
    hint.SetActive(true);
    RunFrames(30);
    hint.SetActive(false);
    hint.SetActive(true);
    // 30 and 40 frames make 1.4 seconds together, but 0.8 since it was last switched on, which is
    // below the delay of 1. The 15 frames below bring that to 1.1.
    RunFrames(40);
    EXPECT_TRUE(hint.IsActiveSelf()) << "the time begins anew";
    RunFrames(15);
    EXPECT_FALSE(hint.IsActiveSelf());
}

TEST_F(ButtonTest, ScreensSlideIn) {
    RectTransform& panel = MakeRect(canvas, {0, 0, 20, 20});
    SceneObject& screen = *SceneObject::Make("Screen");
    screen.SetActive(false);
    UITweener& tweener = *screen.AddComponent<UITweener>();
    tweener.itemList = {
        {.targetRect = &panel, .moveType = UITweener::MoveTypeEnum::TopToDown, .distance = 100, .isAlpha = true, .moveTime = 0.2f}};
    // The first round runs to its end, the others are closed halfway. Each must start from the
    // same place again, or an unfinished slide would shift the panel a little further each time.
    for (int round = 0; round < 3; ++round) {
        screen.SetActive(true);
        Frame::Run();
        // The panel's resting place is (10, 10). Coming from the top over a distance of 100, it
        // starts at 10 + 100 = 110, fully transparent.
        EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(10, 110));
        EXPECT_EQ(panel.GetComponent<CanvasGroup>()->alpha, 0);
        RunFrames(5);
        // Five frames are 0.1 of 0.2 seconds, so about half of the 100 is left: 10 + 50 = 60.
        EXPECT_NEAR(panel.GetAnchoredPosition().y, 60, 12);
        if (round == 0) RunFrames(10);
        screen.SetActive(false); // the second time on its way
        EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(10, 10));
    }
    // With no duration the panel must be in place and opaque after one frame.
    tweener.itemList[0].moveTime = 0;
    screen.SetActive(true);
    RunFrames(1);
    EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(10, 10)) << "at once";
    EXPECT_EQ(panel.GetComponent<CanvasGroup>()->alpha, 1);
}

TEST_F(ButtonTest, APanelSlidesInFromACorner) {
    RectTransform& panel = MakeRect(canvas, {0, 0, 20, 20});
    SceneObject& screen = *SceneObject::Make("Screen");
    using enum UITweener::MoveTypeEnum;
    // Two movements of one panel add up. It starts 50 to the left and 100 above, at (10 - 50, 10 +
    // 100) = (-40, 110), and each axis runs for its own time.
    screen.AddComponent<UITweener>()->itemList = {{.targetRect = &panel, .moveType = TopToDown, .distance = 100, .moveTime = 0.2f},
                                                  {.targetRect = &panel, .moveType = LeftToRight, .distance = 50, .moveTime = 0.1f}};
    Frame::Run();
    EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(-40, 110));
    RunFrames(15);
    EXPECT_EQ(panel.GetAnchoredPosition(), Vector2(10, 10));
    // First the panel is closed as it slides and must return to (10, 10). Then it is moved by hand
    // on the way, and closing must keep that new place instead of the remembered one.
    for (const Vector2 place : {Vector2{10, 10}, Vector2{30, 40}}) {
        screen.SetActive(false);
        screen.SetActive(true);
        RunFrames(3);
        if (place.x == 30) panel.SetAnchoredPosition(place); // by a script
        screen.SetActive(false);
        EXPECT_EQ(panel.GetAnchoredPosition(), place) << "closed on its way";
    }
}

TEST_F(ButtonTest, AMenuSlidesToWhereItsLayoutPutsIt) {
    RectTransform& menu = MakeRect(canvas, {0, 0, 300, 20});
    menu.sceneObject->SetActive(false);
    menu.sceneObject->AddComponent<UI::HorizontalLayoutGroup>();
    auto& tweener = *menu.sceneObject->AddComponent<UITweener>();
    std::vector<RectTransform*> buttons;
    for (int i = 0; i < 3; ++i) {
        buttons.push_back(&MakeRect(menu, {}));
        tweener.itemList.push_back(
            {.targetRect = buttons.back(), .moveType = UITweener::MoveTypeEnum::DownToTop, .distance = 100, .moveTime = 0.2f});
    }
    // Checks as many buttons as there are places, so the hidden third one is left out when two are
    // given.
    const auto expect = [&](const std::vector<float>& places, float height, float tolerance) {
        for (size_t i = 0; i < places.size(); ++i) {
            EXPECT_NEAR(buttons[i]->GetPosition().x, places[i], 0.01f) << i;
            EXPECT_NEAR(buttons[i]->GetPosition().y, height, tolerance) << i;
        }
    };
    menu.sceneObject->SetActive(true);
    Frame::Run();
    // Three buttons share 300, 100 each, with centres at 50, 150 and 250. They rest at height 10
    // and start 100 below, at -90.
    expect({50, 150, 250}, -90, 0.01f);
    RunFrames(5);
    buttons[2]->sceneObject->SetActive(false); // so that the others are wider
    Frame::Run();
    // Two buttons are now 150 wide, with centres at 75 and 225. Six frames, 0.12 of 0.2 seconds,
    // have brought them about 60 up from -90. The layout may move them sideways without disturbing
    // the slide.
    expect({75, 225}, -30, 12);
    RunFrames(10);
    expect({75, 225}, 10, 0.01f);
}

TEST_F(ButtonTest, ATabUnfoldsItsEntries) {
    // The tab has to unfold even while game time stands still.
    Time::timeScale = 0;
    auto& toggle = *MakeImage(canvas, {0, 0, 20, 20}).sceneObject->AddComponent<UI::Toggle>();
    toggle.SetIsOn(false);
    RectTransform &entry = MakeRect(canvas, {0, 0, 30, 20}), &part = MakeRect(entry, {0, 0, 30, 20});
    auto& group = *entry.sceneObject->AddComponent<CanvasGroup>();
    SceneObject &dot = *SceneObject::Make("Dot"), &row = *SceneObject::Make("Row");
    auto& button = *toggle.sceneObject->AddComponent<ShrinkButton>();
    button.normalWidth = 101;
    button.spaceing = 4;
    button.changeTime = 0.1f;
    button.redPoint = &row;
    // One complete row, then rows with gaps, with an object that has no CanvasGroup, and with
    // nothing in them. The tab must cope with each of them.
    button.transList = {
        {entry.sceneObject, part.sceneObject, &dot}, {nullptr, part.sceneObject, nullptr}, {&dot, part.sceneObject, nullptr}, {}};
    RunFrames(8);
    // Folded, the entry has a width of minus the spacing, -4. Its height is left alone.
    EXPECT_EQ(entry.GetSizeDelta(), Vector2(-4, 20));
    EXPECT_FALSE(part.sceneObject->IsActiveSelf());

    toggle.SetIsOn(true);
    EXPECT_TRUE(part.sceneObject->IsActiveSelf() && row.IsActiveSelf());
    RunFrames(8);
    EXPECT_EQ(entry.GetSizeDelta(), Vector2(101, 20));
    // Half of 101 is 50.5, and the part sits at the whole number, -50.
    EXPECT_EQ(part.GetAnchoredPosition().x, -50);
    EXPECT_EQ(group.alpha, 1);
    // The row's mark is shown while a dot in the list is active. Here the dot goes off and the
    // mark is brought up to date by an explicit call.
    dot.SetActive(false);
    button.CheckRedPoint();
    EXPECT_FALSE(row.IsActiveSelf());

    toggle.SetIsOn(false);
    // Two frames are 0.04 of 0.1 seconds. The folding that was cut short must not switch the part
    // off later, after the tab has opened again.
    RunFrames(2);
    toggle.SetIsOn(true); // on its way
    RunFrames(8);
    EXPECT_TRUE(part.sceneObject->IsActiveSelf());
    EXPECT_EQ(part.GetAnchoredPosition().x, -50);
    button.normalWidth = 1;
    // With no duration, closing and opening within one frame must still end fully open.
    button.changeTime = 0;
    toggle.SetIsOn(false);
    toggle.SetIsOn(true);
    Frame::Run();
    EXPECT_EQ(entry.GetSizeDelta(), Vector2(1, 20));
    EXPECT_EQ(group.alpha, 1);
}

TEST_F(ButtonTest, ATabLooksHalfOpenOnItsWay) {
    UseScreen(160, 40);
    auto& toggle = *MakeImage(canvas, {120, 0, 40, 40}, {0.9f, 0.7f, 0.2f, 1}).sceneObject->AddComponent<UI::Toggle>();
    toggle.SetIsOn(false);
    auto& button = *toggle.sceneObject->AddComponent<ShrinkButton>();
    button.normalWidth = 60;
    button.changeTime = 0.2f;
    for (const int x : {50, 110}) {
        RectTransform& entry = MakeRect(canvas, {static_cast<float>(x), 5, 0, 30});
        MakeImage(entry, {-4, 0, 2, 30}, Color::white);
        entry.sceneObject->AddComponent<CanvasGroup>();
        RectTransform& part = MakeRect(entry, {0, 0, 0, 30});
        MakeImage(part, {0, 5, 20, 20}, {0.3f, 0.6f, 1, 1});
        button.transList.push_back({entry.sceneObject, part.sceneObject, nullptr});
    }
    // 0.24 seconds, longer than the 0.2 of a change, so the tab is fully folded before it opens.
    // The picture is then taken about halfway.
    RunFrames(12);
    toggle.SetIsOn(true);
    RunFrames(6);
    ExpectPicture("HalfOpenTab");
}

} // namespace

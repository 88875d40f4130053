/*
 * Puts widgets on a canvas, moves them on with hand-run frames and checks the state or the pixels
 * they end in. Fades are tested by counting frames: at 0.02 seconds each, a transition of 0.1
 * seconds takes five. The toggle tests add companions to an inactive object, fill in their fields
 * and only then switch it on. Tests that rely on TweenSystem register its step themselves, since
 * the fixture adds nothing to UiTest.
 */
#include "support/pictures/UiTest.h"

#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "ui/widgets/ControlExtensions.h"
#include "ui/widgets/EventTriggerListener.h"
#include "ui/widgets/FloatTween.h"
#include "ui/widgets/RadarChart.h"
#include "ui/widgets/ToggleCompanions.h"
#include "ui/widgets/UIBlock.h"

using namespace Kestrom;

namespace {

struct WidgetTest : UiTest {};

TEST_F(WidgetTest, ARadarChartShowsItsValues) {
    UseScreen(200, 100);
    Canvas& canvas = MakeCanvas();
    auto& polygon = Make<RadarChartPolygon>(canvas, {5, 5, 90, 90});
    polygon.SetColor({0.2f, 0.5f, 0.9f, 1});
    for (int i = 0; i < 5; ++i) polygon.SetVolume(i, 0.3f + 0.2f * static_cast<float>(i));
    EXPECT_EQ(polygon.GetVolume(4), 1) << "no more than the frame holds";
    Make<RadarChartLine>(canvas, {5, 5, 90, 90});
    auto& triangle = Make<RadarChartLine>(canvas, {105, 5, 90, 90});
    triangle.verticesCount = 3;
    // A grid this fine would take ten million steps to cover a length of one, so the chart has to
    // bound its lines for the frame to end.
    triangle.majorGridInterval = 0.0000001f;
    Frame::Run();
    ExpectPicture("RadarChart");

    // Two corners enclose no area and zero corners leave nothing to divide a circle by; both must
    // draw nothing. The pixel below is the middle of the triangle's chart: 105 + 45 and 5 + 45.
    triangle.verticesCount = 2;
    polygon.verticesCount = 0;
    triangle.MarkVertices(), polygon.MarkVertices();
    Frame::Run();
    EXPECT_EQ(ScreenPixel(150, 50), Color32());
}

TEST_F(WidgetTest, PolygonsBlockOnlyWhatLiesInThem) {
    Canvas& canvas = MakeCanvas();
    auto& block = Make<UIBlockPolygon>(canvas, {10, 10, 40, 40});
    EXPECT_FALSE(block.Raycast({30, 30}, nullptr));
    // Points count from the middle of the rectangle, here (30, 30). The pointer at (12, 48) is
    // then at (-18, 18), where the triangle reaches only one unit to either side, so it misses
    // though it is inside the rectangle.
    block.sceneObject->AddComponent<PolygonCollider2D>()->points = {{-20, -20}, {0, 20}, {20, -20}};
    Frame::Run();
    EXPECT_TRUE(block.Raycast({30, 30}, nullptr));
    EXPECT_FALSE(block.Raycast({12, 48}, nullptr));
    EXPECT_EQ(ScreenPixel(30, 30), Color32()) << "nothing is seen of it";
}

TEST_F(WidgetTest, ThingsFollowTheToggleBesideThem) {
    Canvas& canvas = MakeCanvas();
    auto& toggle = Make<UI::Toggle>(canvas, {0, 0, 20, 20});
    UI::Image& own = *toggle.sceneObject->AddComponent<UI::Image>();
    UI::Image& mark = MakeImage(canvas, {20, 0, 20, 20}, Color::clear);
    SceneObject &page = *MakeRect(canvas, {}).sceneObject, &once = *MakeRect(canvas, {}).sceneObject;
    auto& group = *page.AddComponent<CanvasGroup>();
    auto& button = Make<UI::Button>(canvas, {});
    toggle.SetTargetGraphic(&own);
    toggle.sceneObject->SetActive(false); // while its author works on it

    auto& activator = *toggle.sceneObject->AddComponent<ToggleActivator>();
    activator.actives = {&page};
    activator.activesOnly = {&once};
    activator.transitionMode = TransitionModeEnum::Fade;
    activator.transitionTime = 0.1f; // five frames
    auto& color = *toggle.sceneObject->AddComponent<ToggleColor>();
    color.graphic = &mark;
    color.transitTime = 0.1f;
    toggle.sceneObject->AddComponent<ToggleInteractable>()->deactives = {&button};
    toggle.sceneObject->AddComponent<UIToggleSprite>()->toggledSprite = MakeSprite();
    once.SetActive(false);
    const auto run = [](int frames) {
        while (frames-- > 0) Frame::Run();
    };

    // Starts the companions with their fields already set. The toggle is off, and six frames
    // outlast the five of a fade.
    toggle.sceneObject->SetActive(true);
    run(6);
    EXPECT_FALSE(page.IsActiveSelf() || once.IsActiveSelf() || mark.GetEnabled());
    toggle.SetIsOn(true);
    // No frame has run since the toggle changed: only the fades take time, the rest switches at
    // once.
    EXPECT_TRUE(once.IsActiveSelf() && mark.GetEnabled());
    EXPECT_FALSE(button.GetInteractable());
    EXPECT_EQ(own.GetSprite(), MakeSprite());
    run(2);
    EXPECT_NEAR(group.alpha, 0.4f, 0.01f);
    EXPECT_NEAR(mark.GetColor().a, 0.4f, 0.01f);
    toggle.SetIsOn(false); // the way back takes over
    run(2);
    // The way back starts from the 0.4 reached so far. Starting from 1, it would still be at 0.6
    // after two frames.
    EXPECT_LT(group.alpha, 0.4f);
    run(4);
    EXPECT_FALSE(page.IsActiveSelf() || mark.GetEnabled());
    // What activesOnly lists is switched on with the toggle but not off again.
    EXPECT_TRUE(once.IsActiveSelf() && button.GetInteractable());
    EXPECT_EQ(own.GetSprite(), nullptr);
}

TEST_F(WidgetTest, TabsMayShareAPage) {
    Canvas& canvas = MakeCanvas();
    SceneObject& page = *MakeRect(canvas, {}).sceneObject;
    auto& group = *page.AddComponent<CanvasGroup>();
    std::vector<UI::Toggle*> tabs;
    for (int i = 0; i < 2; ++i) {
        tabs.push_back(&Make<UI::Toggle>(canvas, {}));
        SceneObject& tab = *tabs[i]->sceneObject;
        tab.SetActive(false);
        auto& activator = *tab.AddComponent<ToggleActivator>();
        activator.actives = {&page};
        activator.transitionMode = TransitionModeEnum::Fade;
        tab.SetActive(true);
    }
    const auto run = [](int frames) {
        while (frames-- > 0) Frame::Run();
    };
    run(6);
    EXPECT_FALSE(page.IsActiveSelf());
    tabs[0]->SetIsOn(true);
    run(6);
    EXPECT_EQ(group.alpha, 1);
    tabs[0]->SetIsOn(false);
    run(2);
    tabs[1]->SetIsOn(true); // the page turns back half-way
    // Six frames after the first tab went off, its own fade would have ended and closed the page,
    // were it still running.
    run(4);
    EXPECT_TRUE(page.IsActiveSelf());
    run(2);
    EXPECT_EQ(group.alpha, 1);
}

TEST_F(WidgetTest, AListenerHearsInsteadOfAuthoredTriggers) {
    // The handlers become plain function pointers and so can't capture, which is why they write to
    // a static string. It outlives the test, hence the clearing.
    static std::string heard;
    heard.clear();
    Canvas& canvas = MakeCanvas();
    auto& listener = *MakeImage(canvas, {0, 0, 50, 50}).sceneObject->AddComponent<EventTriggerListener>();
    const EventTriggerListener::PointerEventDelegate down =
        +[](EventSystems::PointerEventData* data) { heard += "down " + std::to_string(static_cast<int>(data->position.x)) + " "; };
    // A delegate added twice is heard twice per press, and -= takes away just one of the two.
    listener.PointerDownEvent += down;
    listener.PointerDownEvent += down;
    listener.SelectEvent += EventTriggerListener::BaseEventDelegate(+[](EventSystems::BaseEventData*) { heard += "select "; });
    for (const auto event : {EventSystems::EventTriggerType::PointerClick, EventSystems::EventTriggerType::Scroll}) {
        // The click of a tap finds no trigger answering, even though the listener has no click
        // handler. A scroll still reaches its authored trigger.
        listener.triggers.push_back({.eventID = event});
        listener.triggers.back().callback.AddListener(+[](EventSystems::BaseEventData*) { heard += "trigger "; });
    }
    Frame::Run();
    Tap({10, 10});
    EXPECT_EQ(heard, "down 10 down 10 ");
    listener.PointerDownEvent -= down;
    Tap({20, 10});
    EventSystems::EventSystem::SetSelected(listener.sceneObject);
    const Ref<EventSystems::PointerEventData> data = New<EventSystems::PointerEventData>();
    listener.OnScroll(*data);
    EXPECT_EQ(heard, "down 10 down 10 down 20 select trigger ");
}

TEST_F(WidgetTest, ShadowsMove) {
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    auto& shadow = *MakeImage(MakeCanvas(), {}).sceneObject->AddComponent<UI::Shadow>();
    Client::ShadowExtensions::DoEffectDistance(shadow, {0, 0}, {10, 20}, 0.1f, {});
    Client::ShadowExtensions::DoEffectColor(shadow, Color::black, Color::white, 0.1f, {});
    for (int i = 0; i < 3; ++i) Frame::Run();
    const Vector2 distance = shadow.GetEffectDistance();
    EXPECT_TRUE(distance.x > 0 && distance.x < 10) << distance.x;
    // Nine frames in all are past the end, so the values must have stopped exactly at the target.
    for (int i = 0; i < 6; ++i) Frame::Run();
    EXPECT_EQ(shadow.GetEffectDistance(), Vector2(10, 20));
    EXPECT_EQ(shadow.GetEffectColor(), Color::white);
}

TEST_F(WidgetTest, FloatingThingsBobInStep) {
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    std::vector<Transform*> things;
    const auto make = [&](float height) {
        SceneObject& object = *SceneObject::Make("thing");
        object.transform->SetLocalPosition({1, height, 0});
        object.AddComponent<Client::FloatTween>();
        things.push_back(object.transform);
    };
    make(100);
    // The second thing starts 0.52 seconds after the first and must still be at the same point of
    // its swing, so their heights stay 100 apart.
    for (int i = 0; i < 26; ++i) Frame::Run();
    make(200);
    float lowest = 1000, highest = 0;
    for (int i = 0; i < 100; ++i) {
        Frame::Run();
        const float height = things[0]->GetLocalPosition().y;
        EXPECT_FLOAT_EQ(things[1]->GetLocalPosition().y, height + 100);
        lowest = std::min(lowest, height), highest = std::max(highest, height);
    }
    EXPECT_NEAR(lowest, 90, 0.5f);
    EXPECT_NEAR(highest, 110, 0.5f);
    EXPECT_EQ(things[0]->GetLocalPosition().x, 1);
    // The bobbing is still going on, and the tween system is shared through static calls, so it is
    // emptied by hand.
    Tweening::TweenSystem::Clear();
}

} // namespace

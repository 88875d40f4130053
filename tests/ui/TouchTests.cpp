/*
 * Sends touches to a polygonal blocker, an event listener and a board that fingers wipe clean, and
 * checks hits, heard events and pixels. Callbacks without captures write to static variables,
 * which are reset at the start of a test because they outlive it.
 */
#include "support/pictures/UiTest.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Time.h"
#include "engine/ui/events/EventSystem.h"
#include "ui/touch/EventTriggerListener.h"
#include "ui/touch/UIBlock.h"
#include "ui/touch/UiDrawBoardBlit.h"

using namespace Kestrom;

namespace {

struct TouchTest : UiTest {};

TEST_F(TouchTest, PolygonsBlockOnlyWhatLiesInThem) {
    Canvas& canvas = MakeCanvas();
    auto& block = Make<UIBlockPolygon>(canvas, {10, 10, 40, 40});
    // Without a collider there is no shape to hit, even in the middle of the rect.
    EXPECT_FALSE(block.Raycast({30, 30}, nullptr));
    // The points count from the centre at {30, 30}, so the corners are at {10, 10}, {30, 50} and
    // {50, 10}. {12, 48} is inside the rect but outside the triangle.
    block.sceneObject->AddComponent<PolygonCollider2D>()->points = {{-20, -20}, {0, 20}, {20, -20}};
    Frame::Run();
    EXPECT_TRUE(block.Raycast({30, 30}, nullptr));
    EXPECT_FALSE(block.Raycast({12, 48}, nullptr));
    EXPECT_EQ(ScreenPixel(30, 30), Color32()) << "nothing is seen of it";
}

TEST_F(TouchTest, AListenerHearsInsteadOfAuthoredTriggers) {
    static std::string heard;
    heard.clear();
    Canvas& canvas = MakeCanvas();
    auto& listener = *MakeImage(canvas, {0, 0, 50, 50}).sceneObject->AddComponent<EventTriggerListener>();
    const EventTriggerListener::PointerEventDelegate down =
        +[](EventSystems::PointerEventData* data) { heard += "down " + std::to_string(static_cast<int>(data->position.x)) + " "; };
    listener.PointerDownEvent += down;
    // Added twice, it is heard twice, and one removal takes away only one of them.
    listener.PointerDownEvent += down;
    listener.SelectEvent += EventTriggerListener::BaseEventDelegate(+[](EventSystems::BaseEventData*) { heard += "select "; });
    for (const auto event : {EventSystems::EventTriggerType::PointerClick, EventSystems::EventTriggerType::Scroll}) {
        listener.triggers.push_back({.eventID = event});
        listener.triggers.back().callback.AddListener(+[](EventSystems::BaseEventData*) { heard += "trigger "; });
    }
    Frame::Run();
    Tap({10, 10});
    // The tap is a click as well, but the authored click trigger stays silent. Scrolling does
    // reach its trigger.
    EXPECT_EQ(heard, "down 10 down 10 ");
    listener.PointerDownEvent -= down;
    Tap({20, 10});
    EventSystems::EventSystem::SetSelected(listener.sceneObject);
    const Ref<EventSystems::PointerEventData> data = New<EventSystems::PointerEventData>();
    listener.OnScroll(*data);
    EXPECT_EQ(heard, "down 10 down 10 down 20 select trigger ");
}

TEST_F(TouchTest, AFingerWipesABoard) {
    UseScreen(100, 60);
    Canvas& canvas = MakeCanvas();
    auto& board = Make<UI::RawImage>(canvas, {10, 10, 80, 40});
    board.SetMaterial(New<Material>(*Shader::Find("ui/DrawBoard")).Get());
    // Hidden until the brush and its size are set, so that activation finds them.
    board.sceneObject->SetActive(false);
    auto& blit = *board.sceneObject->AddComponent<Client::UiDrawBoardBlit>();
    blit.blitTexture = New<Texture2D>(1, 1);
    blit.blitTexture->SetPixels(std::array{Color::white});
    blit.blitWidth = blit.blitHeight = 10;
    board.sceneObject->SetActive(true);
    static int releases;
    releases = 0;
    blit.SetReleaseCallback([] { ++releases; });
    Frame::Run();

    Touch(TouchPhase::Began, {30, 30});
    Touch(TouchPhase::Began, {70, 45}, 1);
    Touch(TouchPhase::Moved, {60, 30});
    Touch(TouchPhase::Moved, {80, 45}, 1);
    // The board starts at {10, 10} and its texture has half its size: {79, 39} on the board falls
    // into pixel {39, 19}, the last of 40 by 20.
    Touch(TouchPhase::Moved, {89, 49}); // the last pixel, too
    Touch(TouchPhase::Ended, {80, 45}, 1);
    // The first finger to lift reports the release. The other one goes on wiping, and its lifting
    // adds no second call.
    EXPECT_EQ(releases, 1);
    Touch(TouchPhase::Moved, {12, 12});
    Touch(TouchPhase::Ended, {12, 12});
    Frame::Run();
    ExpectPicture("WipedBoard");
    EXPECT_EQ(releases, 1);
    EXPECT_EQ(blit.GetTexture()->width, 40);
    EXPECT_EQ(blit.GetTexture()->GetPixels(39, 19, 1, 1)[0].a, 0);

    // Hooked in only now, as the dissolve is the first thing here that needs tweens.
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    blit.PlayDissolve(1);
    for (int i = 0; i < 80; ++i) Frame::Run();
    EXPECT_EQ(ScreenPixel(15, 15), Color32()) << "dissolved";
    blit.SetEnabled(false);
    blit.SetEnabled(true);
    Frame::Run();
    // The first finger had wiped this point on its way from x = 30 to 60.
    EXPECT_EQ(ScreenPixel(45, 30).r, 255) << "whole again";

    Touch(TouchPhase::Began, {30, 30});
    board.sceneObject->SetActive(false);
    EXPECT_EQ(releases, 2) << "the finger never lifts from a hidden board";
}

} // namespace

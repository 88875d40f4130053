#include "support/pictures/UiTest.h"

#include "engine/ui/events/EventSystem.h"
#include "ui/touch/EventTriggerListener.h"
#include "ui/touch/UIBlock.h"

using namespace Kestrom;

namespace {

struct TouchTest : UiTest {};

TEST_F(TouchTest, PolygonsBlockOnlyWhatLiesInThem) {
    Canvas& canvas = MakeCanvas();
    auto& block = Make<UIBlockPolygon>(canvas, {10, 10, 40, 40});
    EXPECT_FALSE(block.Raycast({30, 30}, nullptr));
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
    listener.PointerDownEvent += down;
    listener.SelectEvent += EventTriggerListener::BaseEventDelegate(+[](EventSystems::BaseEventData*) { heard += "select "; });
    for (const auto event : {EventSystems::EventTriggerType::PointerClick, EventSystems::EventTriggerType::Scroll}) {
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

} // namespace

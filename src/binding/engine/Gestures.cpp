#include "binding/Table.h"
#include "engine/gestures/GestureInput.h"
#include "engine/object/Actions.h"

namespace Client::GestureTables {

using namespace Touch;

static void Bind(ClassTable<BaseFinger>& type) {
    type.Constructor<>()
        .Variable("fingerIndex", &BaseFinger::fingerIndex)
        .Variable("touchCount", &BaseFinger::touchCount)
        .Variable("startPosition", &BaseFinger::startPosition)
        .Variable("position", &BaseFinger::position)
        .Variable("deltaPosition", &BaseFinger::deltaPosition)
        .Variable("actionTime", &BaseFinger::actionTime)
        .Variable("deltaTime", &BaseFinger::deltaTime)
        .Variable("radius", &BaseFinger::radius);
}
EXPOSE(ClassTable, BaseFinger)

static void Bind(ClassTable<Gesture>& type) {
    type.Function("Clone", &Gesture::Clone)
        .Constructor<>()
        .Variable("swipeVector", &Gesture::swipeVector)
        .Variable("deltaPinch", &Gesture::deltaPinch)
        .Variable("twoFingerDistance", &Gesture::twoFingerDistance)
        .Variable("type", &Gesture::type);
}
EXPOSE(ClassTable, Gesture)

static void Bind(ClassTable<GestureInput>& type) {
    type.Constructs<HandlerOf<EvtType::UIElementTouchUp>>("UIElementTouchUpHandler")
        .Constructs<HandlerOf<EvtType::OverUIElement>>("OverUIElementHandler")
        .Constructs<HandlerOf<EvtType::Pinch>>("PinchHandler")
        .Constructs<HandlerOf<EvtType::SwipeEnd>>("SwipeEndHandler")
        .Constructs<HandlerOf<EvtType::Swipe>>("SwipeHandler")
        .Constructs<HandlerOf<EvtType::SwipeStart>>("SwipeStartHandler")
        .Constructs<HandlerOf<EvtType::SimpleTap>>("SimpleTapHandler")
        .Variable("enable", &GestureInput::GetEnable, &GestureInput::SetEnable)
        .Static("instance", &GestureInput::Instance)
        .Static("current", [] { return GestureInput::current; })
        .StaticEvent("On_SimpleTap", &GestureInput::On_SimpleTap)
        .StaticEvent("On_SwipeStart", &GestureInput::On_SwipeStart)
        .StaticEvent("On_Swipe", &GestureInput::On_Swipe)
        .StaticEvent("On_SwipeEnd", &GestureInput::On_SwipeEnd)
        .StaticEvent("On_Pinch", &GestureInput::On_Pinch)
        .StaticEvent("On_OverUIElement", &GestureInput::On_OverUIElement)
        .StaticEvent("On_UIElementTouchUp", &GestureInput::On_UIElementTouchUp);
}
EXPOSE(ClassTable, GestureInput)

ENGINE_DELEGATE_FAMILY(GestureInputIsReadyHandler, void); // the only one without a gesture

enum class SwipeDirection { None = 0, Left = 1, Right = 2, Up = 3, Down = 4, Other = 9, All = 10 };
ENGINE_ENUM(SwipeDirection, None, Left, Right, Up, Down, Other, All)
EXPOSE_ENUM("Touch.GestureInput.SwipeDirection", SwipeDirection)
EXPOSE_ENUM("Touch.GestureInput.EvtType", EvtType)

EXPOSE_DELEGATE("Touch.GestureInput.TouchCancelHandler", Handler<1>)
EXPOSE_DELEGATE("Touch.GestureInput.Cancel2FingersHandler", Handler<2>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchStartHandler", Handler<3>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchDownHandler", Handler<4>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchUpHandler", Handler<5>)
EXPOSE_DELEGATE("Touch.GestureInput.SimpleTapHandler", Handler<6>)
EXPOSE_DELEGATE("Touch.GestureInput.DoubleTapHandler", Handler<7>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTapStartHandler", Handler<8>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTapHandler", Handler<9>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTapEndHandler", Handler<10>)
EXPOSE_DELEGATE("Touch.GestureInput.DragStartHandler", Handler<11>)
EXPOSE_DELEGATE("Touch.GestureInput.DragHandler", Handler<12>)
EXPOSE_DELEGATE("Touch.GestureInput.DragEndHandler", Handler<13>)
EXPOSE_DELEGATE("Touch.GestureInput.SwipeStartHandler", Handler<14>)
EXPOSE_DELEGATE("Touch.GestureInput.SwipeHandler", Handler<15>)
EXPOSE_DELEGATE("Touch.GestureInput.SwipeEndHandler", Handler<16>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchStart2FingersHandler", Handler<17>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchDown2FingersHandler", Handler<18>)
EXPOSE_DELEGATE("Touch.GestureInput.TouchUp2FingersHandler", Handler<19>)
EXPOSE_DELEGATE("Touch.GestureInput.SimpleTap2FingersHandler", Handler<20>)
EXPOSE_DELEGATE("Touch.GestureInput.DoubleTap2FingersHandler", Handler<21>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTapStart2FingersHandler", Handler<22>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTap2FingersHandler", Handler<23>)
EXPOSE_DELEGATE("Touch.GestureInput.LongTapEnd2FingersHandler", Handler<24>)
EXPOSE_DELEGATE("Touch.GestureInput.TwistHandler", Handler<25>)
EXPOSE_DELEGATE("Touch.GestureInput.TwistEndHandler", Handler<26>)
EXPOSE_DELEGATE("Touch.GestureInput.PinchHandler", Handler<27>)
EXPOSE_DELEGATE("Touch.GestureInput.PinchInHandler", Handler<28>)
EXPOSE_DELEGATE("Touch.GestureInput.PinchOutHandler", Handler<29>)
EXPOSE_DELEGATE("Touch.GestureInput.PinchEndHandler", Handler<30>)
EXPOSE_DELEGATE("Touch.GestureInput.DragStart2FingersHandler", Handler<31>)
EXPOSE_DELEGATE("Touch.GestureInput.Drag2FingersHandler", Handler<32>)
EXPOSE_DELEGATE("Touch.GestureInput.DragEnd2FingersHandler", Handler<33>)
EXPOSE_DELEGATE("Touch.GestureInput.SwipeStart2FingersHandler", Handler<34>)
EXPOSE_DELEGATE("Touch.GestureInput.Swipe2FingersHandler", Handler<35>)
EXPOSE_DELEGATE("Touch.GestureInput.SwipeEnd2FingersHandler", Handler<36>)
EXPOSE_DELEGATE("Touch.GestureInput.GestureInputIsReadyHandler", GestureInputIsReadyHandler)
EXPOSE_DELEGATE("Touch.GestureInput.OverUIElementHandler", Handler<38>)
EXPOSE_DELEGATE("Touch.GestureInput.UIElementTouchUpHandler", Handler<39>)

} // namespace Client::GestureTables

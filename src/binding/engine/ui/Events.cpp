/*
 * Exposes the event system to scripts in three layers: the events that controls raise, the data
 * objects that handlers receive, and the components that react to input or find what lies under
 * the pointer. EngineEventBase holds what does not depend on arguments, and one template adds
 * listening and invoking for each argument list. The event classes of single controls, bound in
 * Controls.cpp, build on these. Data objects can be created and filled by scripts too.
 */
#include "binding/Table.h"
#include "engine/object/Actions.h"
#include "engine/object/EngineEvent.h"
#include "engine/object/text/Format.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/GraphicRaycaster.h"

namespace Client {

using namespace Engine::EventSystems;
using Engine::Events::EngineAction;

// Events of controls. The type for each control only adds its name.

static void Bind(ClassTable<EngineEventBase>& type) {
    // RemoveAllListeners is bound to RemoveScriptListeners, the counterpart of the
    // AddScriptListener behind AddListener, so the script name and the C++ name differ on purpose.
    // ToString tells just whether there are listeners, not how many.
    type.Function("RemoveAllListeners", &EngineEventBase::RemoveScriptListeners).Function("ToString", [](EngineEventBase& event) {
        return Format(event.HasListeners() ? "event with listeners" : "event without listeners");
    });
}
EXPOSE(ClassTable, EngineEventBase, "Engine.Events.EngineEventBase")

template <class... A> static void Bind(ClassTable<EngineEvent<A...>>& type) {
    using Event = EngineEvent<A...>;
    // The word template is needed before Base and Constructor because the type depends on A.
    // Invoke takes exactly the arguments in A, so EngineEvent<int> is invoked with one int.
    type.template Base<EngineEventBase>()
        .Function("AddListener", &Event::AddScriptListener)
        .Function("RemoveListener", &Event::RemoveListener)
        .Function("Invoke", &Event::Invoke)
        .template Constructor<>();
}
// The template binds nothing until a concrete event is named, so each argument list needs its own
// line here. The script name is written by hand and says string for std::string.
EXPOSE(ClassTable, EngineEvent<>, "Engine.Events.EngineEvent")
EXPOSE(ClassTable, EngineEvent<bool>, "Engine.Events.EngineEvent<bool>")
EXPOSE(ClassTable, EngineEvent<Vector2>, "Engine.Events.EngineEvent<Vector2>")
EXPOSE(ClassTable, EngineEvent<std::string>, "Engine.Events.EngineEvent<string>")
EXPOSE(ClassTable, EngineEvent<int>, "Engine.Events.EngineEvent<int>")
EXPOSE(ClassTable, EngineEvent<float>, "Engine.Events.EngineEvent<float>")

// Data for handlers.

static void Bind(ClassTable<AbstractEventData>& type) {
    // No constructor is bound for this base. Scripts create BaseEventData, AxisEventData or
    // PointerEventData, each without arguments, and then set the members.
    type.Function("Reset", &AbstractEventData::Reset).Function("Use", &AbstractEventData::Use).ReadOnly("used", &AbstractEventData::IsUsed);
}
EXPOSE(ClassTable, AbstractEventData)

static void Bind(ClassTable<BaseEventData>& type) { type.Constructor<>(); }
EXPOSE(ClassTable, BaseEventData)

static void Bind(ClassTable<AxisEventData>& type) { type.Constructor<>().Variable("moveDir", &AxisEventData::moveDir); }
EXPOSE(ClassTable, AxisEventData)

static void Bind(ClassTable<PointerEventData>& type) {
    type.Function("ToString", &PointerEventData::ToString)
        .Constructor<>()
        .Variable("pointerId", &PointerEventData::pointerId)
        .Variable("position", &PointerEventData::position)
        .Variable("delta", &PointerEventData::delta)
        .Variable("button", &PointerEventData::button)
        .Variable("fingerId", &PointerEventData::fingerId)
        .ReadOnly("pressEventCamera", &PointerEventData::GetPressEventCamera);
}
EXPOSE(ClassTable, PointerEventData)
EXPOSE_DELEGATE("Engine.Events.EngineAction_EventSystems_PointerEventData", EngineAction<PointerEventData*>)

// Components.

static void Bind(ClassTable<UIBehaviour>& type) { type.Function("IsActive", &UIBehaviour::IsActive); }
EXPOSE(ClassTable, UIBehaviour)

static void Bind(ClassTable<EventTrigger>& type) {
    // These handlers are ordinary functions for scripts, which can call them directly. Writing
    // triggers sets the member without a setter.
    type.Function("OnDrag", &EventTrigger::OnDrag)
        .Function("OnPointerDown", &EventTrigger::OnPointerDown)
        .Function("OnPointerUp", &EventTrigger::OnPointerUp)
        .Function("OnPointerClick", &EventTrigger::OnPointerClick)
        .Function("OnSelect", &EventTrigger::OnSelect)
        .Function("OnScroll", &EventTrigger::OnScroll)
        .Function("OnBeginDrag", &EventTrigger::OnBeginDrag)
        .Function("OnEndDrag", &EventTrigger::OnEndDrag)
        .Function("OnCancel", &EventTrigger::OnCancel)
        .Variable("triggers", &EventTrigger::triggers);
}
EXPOSE(ClassTable, EventTrigger)

static void Bind(ClassTable<BaseRaycaster>& type) {
    // Raycast is bound here and again for GraphicRaycaster below, where the entry names that
    // class's own function.
    type.Function("Raycast", &BaseRaycaster::Raycast).Function("ToString", &BaseRaycaster::ToString);
}
EXPOSE(ClassTable, BaseRaycaster)

static void Bind(ClassTable<UI::GraphicRaycaster>& type) { type.Function("Raycast", &UI::GraphicRaycaster::Raycast); }
EXPOSE(ClassTable, UI::GraphicRaycaster)

} // namespace Client

/*
 * Moves components through their stages as their switch and their object change, and calls the
 * callbacks that their types override. `Refresh` decides on a change; `Enable` puts the component
 * into `waiting`, `Start` moves it from there to the group of its type, and the frame steps walk
 * these groups. `Disable` only nulls a slot, so that indices hold while a loop runs, and the next
 * `Start` closes the gaps. `Start` therefore must not run while a group is being walked.
 */
#include "engine/scene/Callbacks.h"

#include "engine/object/Delegate.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <memory>

namespace Engine {

namespace {

using Calls = Component::Calls;
constexpr uint64_t Bit(const Callback& callback) { return 1ull << callback.bit; }
constexpr uint64_t everyFrame = Bit(Calls::PhysicsStep) | Bit(Calls::Frame) | Bit(Calls::LateFrame) | Bit(Calls::Gui);

// The enabled components of a type, as far as the frame calls them.
struct Group {
    const Type& type;
    std::vector<Component*> members; // null where one was disabled
    size_t gaps = 0;
};
// Groups lie on the heap, as `groupOf` and running loops keep pointers into them while this list
// grows.
std::vector<std::unique_ptr<Group>> groups; // in the order in which the types first had an enabled component
std::vector<Group*> groupOf;                // by type number
std::vector<Component*> waiting;            // for the next start pass; null where one was disabled

Group& GroupOf(const Type& type) {
    if (groupOf.size() <= type.Number()) groupOf.resize(Type::All().size());
    Group*& group = groupOf[type.Number()];
    if (!group) group = groups.emplace_back(new Group{type}).get();
    return *group;
}

} // namespace

template <auto Method, class... A> void Callbacks::Call(Component& component, const Callback& callback, A... arguments) {
    if (!component.HasCallback(callback)) return;
    try {
        (component.*Method)(arguments...);
    } catch (const std::exception&) {
        CallbackErrors::Report(component, callback.name);
    }
}

void Callbacks::GetReady(Component& component) {
    auto* ready = Cast<ReadyFirst>(&component);
    if (!ready || !component.sceneObject->activeInHierarchy || !component.IsSwitchedOn()) return;
    try {
        ready->GetReady();
    } catch (const std::exception&) {
        CallbackErrors::Report(component, "GetReady");
    }
}

void Callbacks::Refresh(Component& component) {
    // Once its end has begun, nothing wakes the component or switches it on, whatever other callbacks do.
    if (ObjectHeader::Of(&component).state & (ObjectHeader::Ending | ObjectHeader::Destroyed)) return;
    // Asked anew at each step, since the callback before it may have deactivated the object or
    // changed the stage.
    const auto isActive = [&] { return component.sceneObject->activeInHierarchy; };
    if (component.stage == Component::Asleep && isActive()) {
        // While `OnCreate` runs, a nested `Refresh` finds `Waking` and does nothing; the lines
        // below then catch up with what changed. If `End` ran meanwhile, the stage is `Gone` and
        // stays so.
        component.stage = Component::Waking;
        Call<&Component::OnCreate>(component, Calls::Create);
        if (component.stage == Component::Waking) component.stage = Component::Created;
    }
    if (component.stage == Component::Created && isActive() && component.IsSwitchedOn())
        Enable(component);
    else if (component.stage == Component::Enabled && !(isActive() && component.IsSwitchedOn()))
        Disable(component);
    // Switching off alone leaves the object active and skips this. While the object is inactive,
    // each further `Refresh` of a created component comes here again, so `OnSuspend` must bear
    // repeats.
    if (component.stage == Component::Created && !isActive()) Call<&Component::OnSuspend>(component, Calls::Suspend);
}

void Callbacks::Enable(Component& component) {
    component.stage = Component::Enabled;
    if (component.GetType().callbacks & (everyFrame | Bit(Calls::Start))) {
        // Called for its side effect: the type takes its place in the running order now, not in
        // the start pass.
        GroupOf(component.GetType());
        component.isWaiting = true;
        component.indexInList = static_cast<uint32_t>(waiting.size());
        waiting.push_back(&component);
    }
    Call<&Component::OnEnable>(component, Calls::Enable);
}

void Callbacks::Disable(Component& component) {
    component.stage = Component::Created;
    if (component.isWaiting) {
        waiting[component.indexInList] = nullptr;
        component.isWaiting = false;
    } else if (component.GetType().callbacks & everyFrame) {
        Group& group = GroupOf(component.GetType());
        // Erasing would shift the slots behind it, whose components know their index, and would
        // upset a running `CallGroup`.
        group.members[component.indexInList] = nullptr;
        ++group.gaps;
    }
    Call<&Component::OnDisable>(component, Calls::Disable);
}

void Callbacks::End(Component& component) {
    if (component.stage == Component::Enabled) Disable(component);
    if (component.stage == Component::Asleep || component.stage == Component::Gone) return;
    component.stage = Component::Gone;
    Call<&Component::OnDestroy>(component, Calls::Destroy);
    Call<&Component::OnSuspend>(component, Calls::Suspend);
}

void Callbacks::ParentChanged(Component& component) {
    if (component.stage != Component::Asleep && component.stage != Component::Gone)
        Call<&Component::OnParentChanged>(component, Calls::ParentChanged);
}

void Callbacks::ChildrenChanged(Transform& transform) {
    Component& component = transform;
    if (component.stage != Component::Asleep && component.stage != Component::Gone)
        Call<&Component::OnChildrenChanged>(component, Calls::ChildrenChanged);
}

void Callbacks::ChildMoved(const SceneObject& parent) {
    // The climb ends at the root at the latest, where `Call` drops the message if the type lacks
    // the callback. A transform that has it but is still asleep ends the climb, too.
    const SceneObject* told = &parent;
    while (told->parent && !told->transform->HasCallback(Calls::ChildrenChanged)) told = told->parent;
    ChildrenChanged(*told->transform);
}

void Callbacks::Start() {
    for (const auto& group : groups) {
        if (!group->gaps) continue;
        std::erase(group->members, nullptr);
        // The order stays: A, null, C has become A, C, so the index of C goes from 2 to 1.
        for (size_t i = 0; i < group->members.size(); ++i) group->members[i]->indexInList = static_cast<uint32_t>(i);
        group->gaps = 0;
    }
    // By index, as `OnStart` may enable more components, which lengthens `waiting` and may move
    // its storage.
    for (size_t i = 0; i < waiting.size(); ++i) {
        if (!waiting[i]) continue;
        Component& component = *waiting[i];
        // From here on `indexInList` belongs to the group, so a `Disable` from within `OnStart`
        // clears the right slot.
        component.isWaiting = false;
        if (component.GetType().callbacks & everyFrame) {
            auto& members = GroupOf(component.GetType()).members;
            component.indexInList = static_cast<uint32_t>(members.size());
            members.push_back(&component);
        }
        // Set before the call, so that `OnStart` is not repeated after an exception or when the
        // component is enabled again.
        if (std::exchange(component.isStarted, true)) continue;
        Call<&Component::OnStart>(component, Calls::Start);
    }
    waiting.clear();
}

template <auto Method> void Callbacks::CallGroup(size_t index, const Callback& callback) {
    const auto& members = groups[index]->members;
    if (!(groups[index]->type.callbacks & Bit(callback))) return;
    // `next` moves on before the call, so after an exception the outer loop resumes behind the
    // failed component. With A, B, C and a throwing B, `next` is 2 when B is reported, and C
    // follows.
    for (size_t next = 0; next < members.size();) {
        Component* component = nullptr;
        try {
            while (next < members.size())
                if ((component = members[next++])) (component->*Method)();
        } catch (const std::exception&) {
            CallbackErrors::Report(*component, callback.name);
        }
    }
}

template <auto Method> void Callbacks::CallAll(const Callback& callback) {
    // By index, as a callback may enable the first component of a type and so add a group, which
    // stays empty until the next start pass.
    for (size_t i = 0; i < groups.size(); ++i) CallGroup<Method>(i, callback);
}

void Callbacks::PhysicsStep() { CallAll<&Component::OnPhysicsStep>(Calls::PhysicsStep); }
void Callbacks::Frame() { CallAll<&Component::OnFrame>(Calls::Frame); }
void Callbacks::Gui() { CallAll<&Component::OnGui>(Calls::Gui); }

void Callbacks::LateFrame() {
    // The first turn finds the highest `lateTurn`. With types of turns 0, 2, 0, turn 0 calls the
    // first and third, turn 1 none and turn 2 the second. Turns count from 0, so negative ones are
    // not reached.
    for (int turn = 0, last = 0; turn <= last; ++turn)
        for (size_t i = 0; i < groups.size(); ++i) {
            last = std::max(last, groups[i]->type.lateTurn);
            if (groups[i]->type.lateTurn == turn) CallGroup<&Component::OnLateFrame>(i, Calls::LateFrame);
        }
}

bool Callbacks::IsWanted(const Callback& callback) {
    return std::ranges::any_of(groups, [&](const auto& group) { //
        return (group->type.callbacks & Bit(callback)) && group->members.size() > group->gaps;
    });
}

template <auto Method, class... A> void Callbacks::CallInOrder(const Callback& callback, A... arguments) {
    // Collected first, as callbacks may create or end objects; the stage is looked up right before
    // each call, since an earlier callback may have disabled the component.
    std::vector<Component*> components;
    for (const Type* type : Component::StaticType().Derived())
        if (type->callbacks & Bit(callback))
            for (Object* object : type->objects) components.push_back(static_cast<Component*>(object));
    std::ranges::sort(components, {}, &Object::GetInstanceID);
    for (Component* component : components)
        if (component->stage == Component::Enabled) Call<Method>(*component, callback, arguments...);
}

void Callbacks::ApplicationFocus(bool hasFocus) { CallInOrder<&Component::OnApplicationFocus>(Calls::ApplicationFocus, hasFocus); }
void Callbacks::ApplicationPause(bool isPaused) { CallInOrder<&Component::OnApplicationPause>(Calls::ApplicationPause, isPaused); }
void Callbacks::ApplicationQuit() { CallInOrder<&Component::OnApplicationQuit>(Calls::ApplicationQuit); }

static CallbackErrors* innermost = nullptr;

// Collectors form a chain through `outer`, so they must end in the reverse order of their making,
// as local variables do.
CallbackErrors::CallbackErrors() : outer(std::exchange(innermost, this)) {}

CallbackErrors::~CallbackErrors() {
    innermost = outer;
    for (const Entry& entry : errors) Log(entry);
}

void CallbackErrors::Report(const Component& component, const char* callback) {
    Entry entry{&component.GetType(), callback, &component, std::current_exception()};
    if (innermost)
        innermost->errors.push_back(std::move(entry));
    else
        Log(entry);
}

void CallbackErrors::Log(const Entry& entry) {
    try {
        std::rethrow_exception(entry.error);
    } catch (const ListenerGone&) { // no fault, as with events
    } catch (const std::exception& error) {
        const std::string place = "[" + std::string(entry.type->name) + "]" + entry.callback;
        Debug::LogException(std::runtime_error(place + ", " + error.what()), entry.component.Get());
    }
}

} // namespace Engine

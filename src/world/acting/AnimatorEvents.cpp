/*
 * Carries named events from the states of an animator to their listeners. A state behaviour raises
 * an action on entry, on exit or at a point of its cycle; the action looks for the dispatcher
 * beside the animator, which calls the listeners in its table. Listening or waiting through the
 * extensions adds that dispatcher, while raising an event does not, so an event without a
 * dispatcher is dropped. `ActorTimelineEvent` writes its own times into the timeline behaviours
 * when it is enabled, and later updates go by them.
 */
#include "world/acting/AnimatorEvents.h"

#include "core/scene/SceneExtensions.h"
#include "engine/platform/Debug.h"

namespace Kestrom {

ENGINE_DESCRIBE(AnimatorEventDispatcher) {}

void AnimatorEventDispatcher::DispatchEvent(std::string_view eventName, const std::string& param, const AnimatorStateInfo& state) {
    const auto found = eventTable.find(eventName);
    if (found == eventTable.end()) return;
    // Counted before the listeners run, so that a wait begun by one of them can tell this event
    // from the next. If the count goes from 3 to 4 here, such a wait notes 4 and completes at 5,
    // while one begun earlier noted 3 and completes now.
    ++found->second.dispatches;
    found->second.listeners.ForEach([&](const Callback& callback) { callback(param, state); });
}

Ref<SignalHandle> AnimatorEventDispatcher::ListenEvent(const std::string& eventName, Callback callback) {
    if (!callback) {
        Debug::LogWarning("[Animator]" + GetName() + ": the function that listens to event " + eventName + " is nil", this);
        // Callers get a handle even here and need no test for null.
        return New<SignalHandle>();
    }
    // The first listener creates the entry. `DispatchEvent` only looks names up, so events that
    // nobody asked for leave no entries.
    return New<SignalHandle>(eventTable[eventName].listeners.Add(std::move(callback)));
}

void AnimatorEventDispatcher::WaitEvent(const std::string& eventName, Callback complete) {
    if (!complete) return Debug::Assert(false, GetName() + ": the function that waits for event " + eventName + " is nil", this);
    // The callback keeps this reference. It stays good when other names are added, because a
    // `std::map` does not move its entries, and nothing here erases one.
    Event& event = eventTable[eventName];
    // Made empty first: the callback has to hold its own handle, but `Add` returns that only once
    // the callback exists.
    const auto handle = std::make_shared<Listeners<Callback>::Handle>();
    *handle = event.listeners.Add([&event, handle, before = event.dispatches,
                                   complete = std::move(complete)](const std::string& param, const AnimatorStateInfo& state) {
        if (event.dispatches == before) return; // still the event during which the wait began
        // Removed before `complete` runs, so that an event raised from within it does not complete
        // this wait a second time.
        handle->Remove();
        complete(param, state);
    });
}

Ref<AsyncOperation> AnimatorEventDispatcher::WaitEvent(const std::string& eventName) {
    const auto wait = New<AsyncOperation>();
    // A `shared_ptr` calls its deleter even for a null pointer, once the last copy is gone. After
    // this method returns, the copy in the callback keeps the operation open, so dropping the
    // callback is what finishes it.
    const std::shared_ptr<void> end(nullptr, [wait](void*) { wait->isDone = true; }); // with the event, or with this figure
    // The body is empty because only the lifetime of the captured `end` matters.
    WaitEvent(eventName, [end](const std::string&, const AnimatorStateInfo&) {});
    return wait;
}

static AnimatorEventDispatcher& DispatcherOf(Animator& animator) {
    return *ComponentExtensions::GetOrAddComponentDontSave<AnimatorEventDispatcher>(animator);
}

Ref<SignalHandle> AnimatorExtensions::ListenEvent(Animator& animator, const std::string& eventName,
                                                  AnimatorEventDispatcher::Callback callback) {
    return DispatcherOf(animator).ListenEvent(eventName, std::move(callback));
}

void AnimatorExtensions::WaitEvent(Animator& animator, const std::string& eventName, AnimatorEventDispatcher::Callback complete) {
    DispatcherOf(animator).WaitEvent(eventName, std::move(complete));
}

Ref<AsyncOperation> AnimatorExtensions::WaitEvent(Animator& animator, const std::string& eventName) {
    return DispatcherOf(animator).WaitEvent(eventName);
}

AnimationClip* AnimatorExtensions::GetAnimationClip(const Animator& animator, std::string_view name) {
    RuntimeAnimatorController* controller = animator.GetController();
    if (!controller) return nullptr;
    // An override controller does its own lookup. The search by the clips' own names below is for
    // other controllers, and there the first of several clips with one name wins.
    if (const auto* changed = Cast<AnimatorOverrideController>(controller)) return changed->Find(name);
    const std::vector<Ref<AnimationClip>> clips = controller->GetAnimationClips();
    const auto found = std::ranges::find_if(clips, [name](const auto& clip) { return clip->name == name; });
    return found == clips.end() ? nullptr : found->Get();
}

void AnimatorAction::Describe(TypeBuilder<AnimatorAction>& type) {
    type.Field("eventName", &AnimatorAction::eventName).Field("eventParam", &AnimatorAction::eventParam);
}

void AnimatorAction::TriggerAction(const Animator& animator, const AnimatorStateInfo& state) const {
    if (auto* dispatcher = animator.GetComponent<AnimatorEventDispatcher>()) dispatcher->DispatchEvent(eventName, eventParam, state);
}

ENGINE_DESCRIBE(AnimatorStateBehaviour) {
    type.Field("enterActions", &AnimatorStateBehaviour::enterActions).Field("exitActions", &AnimatorStateBehaviour::exitActions);
}

void AnimatorStateBehaviour::OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int) {
    for (const AnimatorAction& action : enterActions) action.TriggerAction(animator, info);
}

void AnimatorStateBehaviour::OnStateExit(Animator& animator, const AnimatorStateInfo& info, int) {
    for (const AnimatorAction& action : exitActions) action.TriggerAction(animator, info);
}

ENGINE_DESCRIBE(AnimatorTimelineBehaviour) { type.Field("timelineEvents", &AnimatorTimelineBehaviour::timelineEvents); }

void AnimatorTimelineBehaviour::TimelineEvent::Describe(TypeBuilder<TimelineEvent>& type) {
    type.Field("normalizedTime", &TimelineEvent::normalizedTime).Field("action", &TimelineEvent::action);
}

// Each entry into the state counts its cycles from 0 again, so what was raised during the last
// visit has no effect on this one.
void AnimatorTimelineBehaviour::OnStateEnter(Animator&, const AnimatorStateInfo&, int) {
    for (TimelineEvent& event : timelineEvents) {
        event.loopCount = 0;
        event.hasTriggered = false;
    }
}

// The state of an event is changed first, so that it does not fire for ever if a listener fails.
void AnimatorTimelineBehaviour::OnStateUpdate(Animator& animator, const AnimatorStateInfo& info, int) {
    // The whole part counts cycles and the rest is the place within one: 2.3 is cycle 2 at 0.3.
    const int cycle = Maths::ToInt(std::floor(info.normalizedTime));
    for (TimelineEvent& event : timelineEvents) {
        const float time = event.normalizedTime;
        if (event.loopCount < cycle) {
            event.loopCount = cycle;
            // An event at 0.9 is missed when updates come at 0.8 and 1.1, and is made up for here.
            // The exchange stands first so that the flag is cleared for the new cycle whatever the
            // time is. A jump over several cycles makes up for one event, not for one per cycle.
            const bool wasMissed = !std::exchange(event.hasTriggered, false) && time >= 0 && time <= 1;
            if (wasMissed) event.action.TriggerAction(animator, info);
        }
        // At 2.3 an event at 0.25 is due, as 0.25 is not beyond 0.3. After a missed event the same
        // update can get here and raise it again for the new cycle: an event at 0.1 with updates
        // at 0.05 and 1.2 is raised twice. A time of exactly 1 is not reached here, since the rest
        // stays below 1; it is raised as missed when the next cycle begins.
        if (event.hasTriggered || time > info.normalizedTime - static_cast<float>(cycle)) continue;
        event.hasTriggered = true;
        event.action.TriggerAction(animator, info);
    }
}

} // namespace Kestrom

namespace Client {

ENGINE_DESCRIBE(ActorTimelineEvent) { type.Field("eventTimes", &ActorTimelineEvent::eventTimes); }

void ActorTimelineEvent::EventTime::Describe(TypeBuilder<EventTime>& type) {
    type.Field("EventName", &EventTime::EventName).Field("NormalizedTime", &EventTime::NormalizedTime);
}

void ActorTimelineEvent::RefreshEventTimeline() {
    auto* animator = GetComponent<Animator>();
    if (!animator || !animator->GetController()) return;
    // The keys are views of the strings in `eventTimes`, which must not change while this map is
    // in use. The map is filled before the first event is changed, so a duplicate name throws and
    // leaves the timeline as it was.
    std::map<std::string_view, float> times;
    for (const EventTime& event : eventTimes)
        if (!times.emplace(event.EventName, event.NormalizedTime).second)
            throw std::invalid_argument(GetName() + " has two times for the event \"" + event.EventName + "\"");
    // Events that share a name get the same time, and those without an entry keep theirs.
    for (auto* behaviour : animator->GetBehaviours<Kestrom::AnimatorTimelineBehaviour>())
        for (auto& event : behaviour->timelineEvents)
            if (const auto found = times.find(event.action.eventName); found != times.end()) event.normalizedTime = found->second;
}

} // namespace Client

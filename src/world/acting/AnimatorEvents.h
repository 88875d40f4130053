#pragma once

#include "core/Signal.h"
#include "engine/animation/Animator.h"
#include "engine/scene/ScriptBehaviour.h"

#include <map>

// Named events that the states of an animator raise, such as "hit" and "step". Listeners register with the dispatcher beside the animator.

namespace Kestrom {

class AnimatorEventDispatcher final : public ScriptBehaviour {
    ENGINE_TYPE(AnimatorEventDispatcher, ScriptBehaviour)

public:
    using Callback = std::function<void(const std::string& param, const AnimatorStateInfo& state)>;

    void DispatchEvent(std::string_view eventName, const std::string& param, const AnimatorStateInfo& state);
    Ref<SignalHandle> ListenEvent(const std::string& eventName, Callback callback);
    // These wait for the next event only.
    void WaitEvent(const std::string& eventName, Callback complete);
    Ref<AsyncOperation> WaitEvent(const std::string& eventName);

private:
    struct Event {
        Listeners<Callback> listeners;
        int dispatches = 0;
    };
    std::map<std::string, Event, std::less<>> eventTable;
};

// The functions for events add an `AnimatorEventDispatcher` if there is none.
namespace AnimatorExtensions {

Ref<SignalHandle> ListenEvent(Animator& animator, const std::string& eventName, AnimatorEventDispatcher::Callback callback);
void WaitEvent(Animator& animator, const std::string& eventName, AnimatorEventDispatcher::Callback complete);
Ref<AsyncOperation> WaitEvent(Animator& animator, const std::string& eventName);
AnimationClip* GetAnimationClip(const Animator& animator, std::string_view name); // that plays in the place of one with this name

} // namespace AnimatorExtensions

struct AnimatorAction {
    std::string eventName, eventParam;

    void TriggerAction(const Animator& animator, const AnimatorStateInfo& state) const;
    static void Describe(TypeBuilder<AnimatorAction>& type);
};

class AnimatorStateBehaviour final : public StateMachineBehaviour {
    ENGINE_TYPE(AnimatorStateBehaviour, StateMachineBehaviour)

    std::vector<AnimatorAction> enterActions, exitActions;

    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int layer) override;
    void OnStateExit(Animator& animator, const AnimatorStateInfo& info, int layer) override;
};

// Raises each of its events once in each cycle of the state, also while the state holds its last pose.
class AnimatorTimelineBehaviour final : public StateMachineBehaviour {
    ENGINE_TYPE(AnimatorTimelineBehaviour, StateMachineBehaviour)

public:
    struct TimelineEvent {
        float normalizedTime = 0; // beyond 1: never
        AnimatorAction action;

        int loopCount = 0; // the cycle that was seen last
        bool hasTriggered = false;

        static void Describe(TypeBuilder<TimelineEvent>& type);
    };
    std::vector<TimelineEvent> timelineEvents;

private:
    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int layer) override;
    void OnStateUpdate(Animator& animator, const AnimatorStateInfo& info, int layer) override;
};

} // namespace Kestrom

namespace Client {

// Gives the events of the animator beside it other times, so that figures may share a controller.
class ActorTimelineEvent final : public ScriptBehaviour {
    ENGINE_TYPE(ActorTimelineEvent, ScriptBehaviour)

public:
    struct EventTime {
        std::string EventName;
        float NormalizedTime = 0;

        static void Describe(TypeBuilder<EventTime>& type);
    };

    void RefreshEventTimeline();

private:
    std::vector<EventTime> eventTimes;

    void OnEnable() override { RefreshEventTimeline(); }
};

} // namespace Client

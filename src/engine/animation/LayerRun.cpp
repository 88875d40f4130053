/*
 * Moves one layer through its states and records moments: enter, exit, and the span that a state
 * has played. Unless a cut starts a state afresh, `Advance` first moves the clocks by the whole
 * step and then decides: a waiting command goes before a running fade, and the fade before the
 * search for a transition. A transition takes effect at its moment within the step, so the new
 * state gets the spare time. `told` marks how far updates are recorded, `tested` how far exit
 * times are checked.
 */
#include "engine/animation/LayerRun.h"

#include <algorithm>
#include <cmath>

namespace Engine {

double AnimatorValues::MultiplierOf(const AnimatorState& state) const {
    return state.speedIndex < 0 ? 1 : parameters[static_cast<size_t>(state.speedIndex)];
}

double AnimatorValues::SpeedOf(const AnimatorState& state) const { return Bounded(state.speed * MultiplierOf(state)); }

// Seconds for one cycle: a clip of 2 seconds at speed 4 gives 0.5. Without a clip the length is 1
// before the speed counts, and at speed 0 it is returned undivided.
double AnimatorValues::LengthOf(const AnimatorState& state) const {
    const AnimationClip* clip = controller->ClipFor(state.clip.Get());
    const double length = clip ? std::max<double>(clip->length, 1.0 / 60) : 1, speed = SpeedOf(state);
    return speed > 0 ? length / speed : length;
}

using Moment = LayerRun::Moment;

namespace {

// Each span starts where the last one ended, so nothing in between is recorded twice or left out.
void AddUpdate(LayerRun::Playing& playing, std::vector<Moment>& moments) {
    moments.push_back({Moment::Update, playing.state, playing.told, playing.time});
    playing.told = playing.time;
}
void AddMoment(Moment::Kind kind, const LayerRun::Playing& playing, std::vector<Moment>& moments) {
    moments.push_back({kind, playing.state, playing.time, playing.time});
}

// A state ends just before its cycle is complete, so that events at the start of the next cycle are not passed.
void End(LayerRun::Playing& playing, double time) {
    const double whole = std::round(time);
    // 1.0000001 becomes the largest float below 1. A double just below 1 would not do, as it could
    // round up to 1 when turned into a float.
    if (whole > 0 && std::abs(time - whole) < 1e-6) time = std::nextafter(static_cast<float>(whole), 0.0f);
    playing.time = std::max(time, playing.told);
}

} // namespace

LayerRun::Playing LayerRun::Begin(int state, double time) {
    if (!std::isfinite(time)) time = 0; // scripts have divided by 0
    // The third value lies just below the start, so that a span without its lower end still
    // contains the start.
    return {state, time, std::nextafter(time, time - 1), time};
}

// Playing "Run" in every frame without a time does not restart it, but an explicit time of 0 does.
bool LayerRun::IsCommanded() const {
    const int goal = IsFading() ? next.state : current.state;
    return waiting.state >= 0 && (waiting.time || waiting.state != goal);
}

// What one evaluation works with.
struct LayerRun::Step {
    double seconds;
    const AnimatorLayer& layer;
    const AnimatorValues& values;
    std::vector<Moment>& moments;

    double RateOf(const Playing& playing) const { return values.RateOf(layer.states[static_cast<size_t>(playing.state)]); }
};

void LayerRun::Advance(double seconds, const AnimatorLayer& layer, const AnimatorValues& values, std::vector<Moment>& moments) {
    started = nullptr;
    if (layer.states.empty()) return;
    // Has to be asked before `waiting` is emptied. A command that is ignored is used up too.
    const bool isCommanded = IsCommanded();
    const Command command = std::exchange(waiting, {});
    // With nothing to fade from, even a fade command cuts here. The seconds of this step are not
    // added to the new state.
    if (current.state < 0) return Cut(isCommanded ? command : Command{layer.defaultIndex}, moments);
    if (isCommanded && command.isCut) return Cut(command, moments);

    const Step step = {seconds, layer, values, moments};
    current.time += seconds * step.RateOf(current);
    if (IsFading()) next.time += seconds * step.RateOf(next);
    if (isCommanded) return FadeTo(command, step);
    Playing left;
    if (IsFading() && ContinueFade(step, left)) return;
    Finish(FindTransition(layer, values), left, step);
}

void LayerRun::Cut(const Command& command, std::vector<Moment>& moments) {
    for (const Playing& playing : {current, next})
        if (playing.state >= 0) AddMoment(Moment::Exit, playing, moments);
    current = Begin(command.state, command.time.value_or(0));
    next = {};
    frozen.reset();
    AddMoment(Moment::Enter, current, moments);
    AddUpdate(current, moments);
}

void LayerRun::FadeTo(const Command& command, const Step& step) {
    if (IsFading()) {
        AddMoment(Moment::Exit, current, step.moments);
        current = std::exchange(next, {});
    }
    Finish({command.state, command.time.value_or(0), command.seconds}, {}, step);
}

// Returns whether the fade lasts longer than this step. If not, `left` is the state that it has ended.
bool LayerRun::ContinueFade(const Step& step, Playing& left) {
    fade += step.seconds / fadeSeconds;
    if (fade < 1) {
        AddUpdate(current, step.moments);
        AddUpdate(next, step.moments);
        return true;
    }
    // A fade of 0.5 seconds that reaches 1.1 ended 0.05 seconds ago; at a rate of 2 the old state
    // goes back by 0.1 cycles.
    const double spare = (fade - 1) * fadeSeconds;
    End(current, current.time - spare * step.RateOf(current));
    AddUpdate(current, step.moments);
    left = std::exchange(current, std::exchange(next, {}));
    // Exit times passed during the fade count as tested. At 0.3 cycles, 0.05 of them after the
    // fade, 0.28 can still be the moment of a transition, but 0.2 cannot.
    current.tested = std::max(current.tested, current.time - spare * step.RateOf(current));
    frozen.reset();
    return false;
}

// Plays the current state until the change, if there is one, and the new state from then on.
void LayerRun::Finish(const Change& change, const Playing& left, const Step& step) {
    // A fade of 0.1 seconds that was due 0.25 seconds ago is over already, so the old state goes
    // back by 0.15 seconds.
    const bool isOver = change.state >= 0 && change.seconds <= change.spare;
    if (isOver) End(current, current.time - (change.spare - change.seconds) * step.RateOf(current));
    AddUpdate(current, step.moments);
    if (left.state >= 0) AddMoment(Moment::Exit, left, step.moments);
    if (change.state < 0) {
        current.tested = current.time;
        return;
    }
    if (isOver) AddMoment(Moment::Exit, current, step.moments);
    next = Begin(change.state, change.start);
    next.time += change.spare * step.RateOf(next);
    AddMoment(Moment::Enter, next, step.moments);
    AddUpdate(next, step.moments);
    fade = isOver ? 1 : change.spare / change.seconds;
    fadeSeconds = change.seconds;
    if (isOver) {
        current = std::exchange(next, {});
        frozen.reset();
    }
}

// Returns the first transition that is due. Those from any state go before the state's own.
LayerRun::Change LayerRun::FindTransition(const AnimatorLayer& layer, const AnimatorValues& values) {
    const AnimatorState& state = layer.states[static_cast<size_t>(current.state)];
    const AnimationClip* clip = values.controller->ClipFor(state.clip.Get());
    const bool isLooping = clip && clip->IsLooping();
    // The moment of the transition, in cycles of the state. If its conditions do not hold at its exit time, it waits until they do; in a
    // loop, until the exit time of the next cycle.
    const auto momentOf = [&](const AnimatorTransition& transition) -> std::optional<double> {
        double exit = transition.exitTime;
        if (exit < 0) return current.time;
        if (isLooping && exit < 1) {
            // Moves the exit time to the latest cycle in which it has passed: 0.75 becomes 2.75 at
            // time 2.9, but 1.75 at time 2.6.
            exit += std::floor(current.time - exit);
            return exit > current.tested ? std::optional(exit) : std::nullopt;
        }
        if (!(current.time >= exit)) return {};
        // An exit time passed since the last test counts itself. If it passed earlier, a
        // transition without conditions counts from that test, and one with conditions from now,
        // when they are first seen to hold.
        return exit > current.tested ? exit : transition.conditions.empty() ? current.tested : current.time;
    };
    const auto test = [&](const AnimatorTransition& transition) -> Change {
        const bool holds = std::ranges::all_of(transition.conditions, [&](const AnimatorCondition& condition) {
            return condition.Holds(values.parameters[condition.parameterIndex]);
        });
        const std::optional<double> moment = holds ? momentOf(transition) : std::nullopt;
        if (!moment) return {};
        started = &transition;
        const double rate = values.RateOf(state);
        return {transition.targetIndex, transition.targetStart, AnimatorValues::Bounded(transition.duration),
                rate > 0 ? (current.time - *moment) / rate : 0};
    };
    // Without the check for the current state, a condition that stays true would start that state
    // again and again.
    for (const AnimatorTransition& transition : layer.anyTransitions)
        if (transition.toSelf || transition.targetIndex != current.state)
            if (const Change change = test(transition); change.state >= 0) return change;
    for (const AnimatorTransition& transition : state.transitions)
        if (const Change change = test(transition); change.state >= 0) return change;
    return {};
}

} // namespace Engine

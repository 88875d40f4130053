#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/animation/Rig.h"

#include <optional>

namespace Engine {

// The parameters of one animator, and the speeds and lengths that its states have with them.
struct AnimatorValues {
    const RuntimeAnimatorController* controller = nullptr;
    std::vector<double> parameters;

    double MultiplierOf(const AnimatorState& state) const;
    double SpeedOf(const AnimatorState& state) const;  // with the multiplier; at least 0
    double LengthOf(const AnimatorState& state) const; // seconds a cycle, never 0
    double RateOf(const AnimatorState& state) const { return SpeedOf(state) > 0 ? 1 / LengthOf(state) : 0; }

    // Numbers of scripts and content may be anything.
    static double Bounded(double value) { return value > 0 ? std::min(value, 1e6) : 0; }
};

// Which states of a layer are on. Times are in cycles of their state unless they are in seconds.
class LayerRun {
public:
    struct Playing {
        int state = -1;
        double time = 0;
        double told = 0;   // up to which events and updates have been reported
        double tested = 0; // up to which it could not end by an exit time
    };
    // A state to switch to in the next evaluation. Without a time, nothing changes if that state is on or being faded in.
    struct Command {
        int state = -1;
        bool isCut = true;
        double seconds = 0; // of the fade
        std::optional<double> time;
    };
    struct Moment {
        enum Kind { Enter, Update, Exit };
        Kind kind;
        int state;
        double from, time; // an update reaches from one to the other
    };

    Playing current, next; // `next` during a fade
    double fade = 0;       // its weight
    float weight = 1;
    Command waiting;
    std::unique_ptr<Rig::Pose> frozen;           // what fades out in place of the current state, which was not wholly on yet
    const AnimatorTransition* started = nullptr; // in the last evaluation

    bool IsFading() const { return next.state >= 0; }
    bool IsInterrupted() const { return IsFading() && IsCommanded() && !waiting.isCut; } // by the next evaluation

    // Runs one evaluation, and adds all that is to be reported to `moments`.
    void Advance(double seconds, const AnimatorLayer& layer, const AnimatorValues& values, std::vector<Moment>& moments);

private:
    // A change to another state, at a moment that may lie within the step. The rest of the step belongs to the new state.
    struct Change {
        int state = -1;
        double start = 0, seconds = 0; // of the fade
        double spare = 0;              // seconds since its moment
    };
    double fadeSeconds = 0;

    struct Step;

    bool IsCommanded() const;
    void Cut(const Command& command, std::vector<Moment>& moments);
    void FadeTo(const Command& command, const Step& step);
    bool ContinueFade(const Step& step, Playing& left);
    void Finish(const Change& change, const Playing& left, const Step& step);
    Change FindTransition(const AnimatorLayer& layer, const AnimatorValues& values);
    static Playing Begin(int state, double time);
};

} // namespace Engine

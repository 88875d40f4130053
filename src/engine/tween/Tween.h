#pragma once

#include "engine/object/Type.h"
#include "engine/tween/Easing.h"
#include "engine/tween/TweenName.h"

namespace Tweening {

enum class LoopType { Restart = 0, Yoyo = 1 };
ENGINE_ENUM(LoopType, Restart, Yoyo)
enum class UpdateType { Normal = 0, Late = 1, Fixed = 2 }; // with the animations, behind `OnLateFrame`, in physics steps
ENGINE_ENUM(UpdateType, Normal, Late, Fixed)

template <class... A> ENGINE_DELEGATE_FAMILY(TweenCallback, void, A...);

// Something of a script, such as a table. It has the same number for as long as anybody holds it.
struct ScriptKey {
    int number = 0;
    std::shared_ptr<const void> thing;
    bool operator==(const ScriptKey& other) const { return number == other.number; }
};

// An id by which tweens are found, as they are by their target.
using TweenId = std::variant<std::monostate, bool, double, int64_t, uint64_t, std::string, Ref<Sys::Object>, ScriptKey>;

// A change over time. It plays at once, shows its start in the frame that made it, and is killed at its end. A killed tween does nothing
// any more, and references to it stay valid. Positions are times on its whole length, all loops included.
class Tween : public Sys::Object {
    ENGINE_TYPE(Tween, Sys::Object)

public:
    enum class Event : uint8_t { Start, Play, Pause, Rewind, Update, Complete, Kill, Count };

    float timeScale = 1;

    Sys::Object* GetTarget() const { return target.Get(); }
    void SetTarget(Sys::Object* object); // the tween ends with it
    const TweenId& GetId() const;
    void SetId(TweenId id);
    bool IsActive() const { return isActive; } // until it is killed
    bool IsPlaying() const { return isActive && isPlaying; }
    bool IsInitialized() const { return isActive && isStarted; } // the start value is read
    bool IsComplete() const { return isActive && !isOnItsWay && IsAt(Total(), true); }
    float Duration(bool withLoops = true) const; // infinite for endless ones
    float Delay() const { return isActive ? static_cast<float>(delay) : 0; }

    void Play();
    void PlayForward() { TurnTo(false); }
    void PlayBackwards() { TurnTo(true); }
    void Flip() { TurnTo(!isBackwards); } // turns round and plays
    void Pause();
    void Rewind(bool withDelay = true);                       // to the start, where it stays
    void Restart(bool withDelay = true, float newDelay = -1); // to the start, and plays; a negative delay keeps the old one
    void Goto(float seconds, bool play = false);
    void Complete(bool withCallbacks = false); // whether those inside of a sequence are called on the way. Nothing for endless ones
    void Kill(bool complete = false);          // completes it first, or leaves the value as it is

    void SetEase(Easing easing) { ease = std::move(easing); }
    void SetLoops(int count, LoopType type = LoopType::Restart); // -1: endless. This and the next only before the start
    void SetDelay(float seconds);
    void SetUpdate(UpdateType type, bool unscaled = false);
    void SetUnscaled(bool on) { isUnscaled = on; }           // by the real clock
    void SetAutoKill(bool on = true) { isKilledAtEnd = on; } // else it pauses at its end
    void On(Event event, TweenCallback<> callback);

protected:
    enum class Calls : uint8_t {
        None, // it is only put somewhere
        Own,  // but nothing of what is inside
        All,
    };
    struct Moment {
        int64_t cycle;
        double time; // in this cycle, as its content sees it: running backwards in every second one of a `Yoyo`
    };

    Easing ease;
    double length = 0; // of one cycle
    double position = 0;
    bool isForward = false; // the way it came to its position. Forwards it is behind what lies there, backwards before it
    uint32_t journey = 0;   // changes whenever something else takes over, so that what is under way stops

    explicit Tween(Easing ease) : ease(std::move(ease)) {}

    // A time that scripts give. Where they divide a way by a speed, it may be 0 / 0 or 1 / 0; positions need a finite one. It is rounded,
    // so that moments that are meant to be one are one: 0.1 + 0.2 and 0.3, as a float or not.
    static double Span(double seconds) { return std::round(static_cast<float>(std::min(std::max(0.0, seconds), 1e9)) * 1e5) / 1e5; }

    virtual void Begin() {}             // reads the start value
    virtual void Show(Calls calls) = 0; // the present position
    virtual void Renew() {}             // time was elsewhere: what was called where it is now is called again
    virtual bool EndWithTarget();       // whatever it does at the time. True if nothing is left that it could change
    virtual void OnKilled() {}
    virtual void Sweep();                        // between frames: releases what was killed
    virtual void Release();                      // lets go of all functions, which may hold this tween
    virtual int64_t Effort() const { return 1; } // how much is moved or called at most, if all of it is played at once
    void MoveTo(double to, bool forward, Calls calls);
    // Between its ends it makes no difference how it came there.
    bool IsAt(double at, bool forward) const { return position == at && (isForward == forward || (at > 0 && at < Total())); }
    double CycleLength() const { return loops == 1 ? length : std::max(length, 0.001); }
    double Total() const { return loops < 0 ? std::numeric_limits<double>::infinity() : CycleLength() * loops; }
    // The border of two cycles belongs to the one that it is reached from.
    Moment GetMoment() const { return loops == 1 ? Moment{0, position} : FindMoment(); }
    bool IsReversed(int64_t cycle) const { return loopType == LoopType::Yoyo && cycle % 2; }
    void Call(const TweenCallback<>& callback) const; // its error is logged
    bool CanChange(const char* what) const;           // before the start only; else a warning
    void LogError(const std::string& text) const;

private:
    friend class Sequence;
    friend struct TweenSystem;

    Ref<Sys::Object> target;
    double delay = 0, waited = 0; // how much of the delay is over
    int loops = 1;
    LoopType loopType = LoopType::Restart;
    UpdateType updateType = UpdateType::Normal;
    bool isActive = true, isPlaying = true, isBackwards = false, isStarted = false, isShown = false;
    bool isOnItsWay = false; // to its position, while others may be called
    bool hasArrived = false; // at an end, and has told so; until it moves or plays again
    bool isUnscaled = false, isKilledAtEnd = true;
    const Tween* outer = nullptr; // the sequence that it belongs to, which alone moves it

    // Apart from the rest, as many tweens need none of these and so lie closer together.
    struct Extras {
        TweenName byId;
        TweenId id;
        std::array<TweenCallback<>, static_cast<size_t>(Event::Count)> callbacks;
    };
    std::unique_ptr<Extras> extras;
    TweenName byTarget{*this};
    uint32_t number = 0; // rises from one to the next

    Moment FindMoment() const;
    void Step(double seconds);
    double WithoutRounds(double seconds) const;
    bool HasNoWayLeft() const { return IsAt(isBackwards ? 0 : Total(), !isBackwards); }
    void Start(Calls calls);
    void Arrive();
    void TurnTo(bool backwards);
    void Call(Event event) {
        if (extras) Call(extras->callbacks[static_cast<size_t>(event)]);
    }
    Extras& GetExtras();
};

// Changes one value.
class Tweener : public Tween {
    ENGINE_TYPE(Tweener, Tween)

public:
    // Jumps to the given end at once, and runs from there to where it was.
    virtual void From(bool relative = false) = 0;

protected:
    using Tween::Tween;
};

} // namespace Tweening

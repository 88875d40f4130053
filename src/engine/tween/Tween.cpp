/*
 * Carries one tween through its time. `Step` turns the seconds of a pass into a new position,
 * `MoveTo` starts the tween if needed and shows that position, and `Arrive` makes the calls due at
 * an end. Callbacks may move, turn or kill the tween in the midst of this, so `MoveTo` and `Kill`
 * raise `journey`, and code that has called out compares it with its own copy before it goes on. A
 * killed tween stays whole until `Sweep` releases its functions and its names.
 */
#include "engine/tween/Tween.h"

#include "engine/platform/Debug.h"
#include "engine/tween/TweenSystem.h"

namespace Tweening {

ENGINE_DESCRIBE(Tween) {}
ENGINE_DESCRIBE(Tweener) {}

void Tween::LogError(const std::string& text) const { Debug::LogError("[" + std::string(GetType().name) + "]" + text); }

Tween::Extras& Tween::GetExtras() {
    if (!extras) extras.reset(new Extras{TweenName(*this)});
    return *extras;
}
const TweenId& Tween::GetId() const {
    static const TweenId none;
    return extras ? extras->id : none;
}
void Tween::SetId(TweenId id) {
    if (!isActive) return;
    GetExtras().id = std::move(id);
    // Hashes the stored id, as the parameter has been moved from.
    extras->byId.Set(TweenSystem::HashOf(extras->id));
}
void Tween::SetTarget(Sys::Object* object) {
    target = object;
    byTarget.Set(TweenSystem::HashOf(target));
}
void Tween::On(Event event, TweenCallback<> callback) {
    if (isActive) GetExtras().callbacks[static_cast<size_t>(event)] = std::move(callback);
}

float Tween::Duration(bool withLoops) const {
    if (!isActive) return 0;
    return static_cast<float>(withLoops ? Total() : CycleLength());
}

bool Tween::CanChange(const char* what) const {
    if (!isActive) return false;
    if (!isStarted && !outer) return true;
    Debug::LogWarning("[" + std::string(GetType().name) + "]" + what + " can be set only before the start");
    return false;
}

void Tween::SetLoops(int count, LoopType type) {
    if (!CanChange("loops")) return;
    // Any negative count means endless, and 0 plays once: -5 becomes -1, 0 becomes 1.
    loops = count < 0 ? -1 : std::max(count, 1);
    loopType = type;
}

void Tween::SetDelay(float seconds) {
    if (CanChange("the delay")) delay = Span(seconds);
}

void Tween::SetUpdate(UpdateType type, bool unscaled) {
    isUnscaled = unscaled;
    // The type is used as an index into the lists of `TweenSystem`, so unknown values from scripts
    // become `Normal`.
    updateType = type == UpdateType::Late || type == UpdateType::Fixed ? type : UpdateType::Normal;
    // Lets the next `TweenSystem::Sweep` put the tween into the list of its new type.
    TweenSystem::hasLeavers = true;
}

void Tween::Call(const TweenCallback<>& callback) const {
    if (!callback) return;
    try {
        callback();
    } catch (const std::exception& error) {
        LogError("callback, " + std::string(error.what()));
    }
}

// Moves on by the time since the last pass, by the clock that this tween follows.
void Tween::Step(double seconds) {
    // The first step counts no time, so the start is shown however long the frame took.
    if (!std::exchange(isShown, true)) seconds = 0;
    seconds = std::max(0.0, seconds * timeScale); // scripts may set any scale
    if (waited < delay) {
        waited += seconds;
        if (waited < delay) return;
        // Only what exceeds the delay moves it: with a delay of 0.5, 0.4 waited and a step of 0.2,
        // 0.1 remains.
        seconds = waited - delay;
    }
    const double to = isBackwards ? std::max(position - seconds, 0.0) : std::min(position + WithoutRounds(seconds), Total());
    const bool hasTurned = HasNoWayLeft(); // before it could move
    // A tween that already stands at the end it runs to is still moved, so that `Arrive` can stop
    // it and make its calls. Otherwise a step that changes nothing, as with a scale of 0, makes no
    // `Update` call.
    if (hasTurned || !IsAt(to, !isBackwards)) MoveTo(to, !isBackwards, Calls::All);
}

// An endless tween leaves out rounds of a step that has very many, as it may be infinite. With `Yoyo` only pairs of them begin alike.
double Tween::WithoutRounds(double seconds) const {
    // With cycles of 2 seconds a pair takes 4 and `most` is 200, so a step of 1001 becomes 200 + 1
    // = 201, which ends at the same point of a pair.
    const double pair = 2 * CycleLength(), most = 50 * pair;
    if (loops >= 0 || seconds <= most) return seconds;
    return std::isfinite(seconds) ? most + std::fmod(seconds, pair) : most;
}

bool Tween::EndWithTarget() {
    // An address without a living object means that the target is gone. A tween that never had one
    // goes on.
    if (target.Address() && !target) Kill();
    return !isActive;
}

void Tween::MoveTo(double to, bool forward, Calls calls) {
    if (!isActive) return;
    const uint32_t mine = ++journey;
    // The calls of an end are due if it really moves, if an earlier move was broken off, or if a
    // tween outside of sequences has not told of its end yet.
    const bool arrives = !IsAt(to, forward) || isOnItsWay || (!outer && !hasArrived), wasBackwards = isBackwards;
    isOnItsWay = true;
    hasArrived = !arrives;
    // Any move ends the waiting, so callers that want the delay again set `waited` afterwards.
    waited = delay;
    if (Tween::EndWithTarget()) return;
    try {
        if (!isStarted) Start(calls);
        if (journey != mine) return;
        position = to;
        isForward = forward;
        Show(calls);
    } catch (const std::exception& error) {
        LogError(error.what());
        // If reading or showing the value throws, the tween ends, instead of failing again in each
        // frame.
        return Kill();
    }
    if (journey != mine) return;
    isOnItsWay = false;
    if (calls == Calls::None || position != to) return;
    Call(Event::Update);
    if (journey == mine && arrives && isBackwards == wasBackwards) Arrive(); // unless a call has turned it round
}

void Tween::Start(Calls calls) {
    // Set before anything is called, so that a callback that moves the tween does not start it
    // again.
    isStarted = true;
    Begin();
    if (calls == Calls::None) return;
    Call(Event::Start);
    Call(Event::Play);
}

// Makes the calls that are due at either end.
void Tween::Arrive() {
    // The direction counts too: the first step shows position 0 forwards, which is no `Rewind`.
    // With a length of 0 it alone tells the start from the end.
    const bool isAtStart = position == 0 && !isForward, isAtEnd = position == Total() && isForward;
    if ((!isAtStart && !isAtEnd) || std::exchange(hasArrived, true)) return; // `Update` may have called `Complete` or `Rewind`
    const uint32_t mine = journey;
    if (isAtEnd) {
        // Cleared before the call, so that a `Complete` callback can play the tween again and
        // thereby keep it from being killed.
        if (!outer) isPlaying = false;
        Call(Event::Complete);
        if (journey == mine && isKilledAtEnd && !isPlaying && !outer) Kill(); // unless it plays again
    } else {
        // After `Goto(0, true)` a tween that runs forwards gets here as well, and has to go on
        // playing.
        if (isBackwards) isPlaying = false;
        Call(Event::Rewind);
    }
}

Tween::Moment Tween::FindMoment() const {
    const double at = position;
    const double cycleLength = CycleLength();
    auto cycle = static_cast<int64_t>(at / cycleLength);
    // Borders are always computed as this product, whatever the quotient was rounded to.
    const auto border = [&](int64_t number) { return static_cast<double>(number) * cycleLength; };
    if (border(cycle + 1) <= at) ++cycle;
    if (border(cycle) > at) --cycle;
    // With cycles of 2 seconds, position 2 reached forwards is time 2 of cycle 0, and reached
    // backwards time 0 of cycle 1. The very end always belongs to the last cycle.
    if (cycle > 0 && border(cycle) == at && (isForward || at == Total())) --cycle;
    // At a border the exact length is taken and not a difference, so that the part becomes exactly
    // 1 there.
    const double time = border(cycle + 1) == at ? cycleLength : at - border(cycle);
    return {cycle, IsReversed(cycle) ? cycleLength - time : time};
}

void Tween::Play() {
    if (!isActive || outer || isPlaying || (isStarted && HasNoWayLeft())) return;
    isPlaying = true;
    hasArrived = false;
    // Before the start this call is left to `Start`.
    if (isStarted) Call(Event::Play);
}

void Tween::TurnTo(bool backwards) {
    // `Play` does nothing for a tween that plays already, so a turn has to make the calls of the
    // ends due again here.
    if (!outer && std::exchange(isBackwards, backwards) != backwards && isPlaying) hasArrived = false;
    Play();
}

void Tween::Pause() {
    if (!isActive || outer || !std::exchange(isPlaying, false)) return;
    Call(Event::Pause);
}

void Tween::Rewind(bool withDelay) {
    if (!isActive || outer) return;
    isPlaying = false;
    // If it stands at the start and has not told so, only the `Rewind` call is missing. Otherwise
    // the move shows the value again.
    if (isStarted) hasArrived || isOnItsWay || !IsAt(0, false) ? MoveTo(0, false, Calls::Own) : Arrive();
    waited = withDelay ? 0 : delay;
}

void Tween::Restart(bool withDelay, float newDelay) {
    if (!isActive || outer) return;
    // Goes back without any calls, so a restart causes neither `Rewind` nor `Update`.
    if (isStarted) MoveTo(0, false, Calls::None);
    if (!isActive) return; // its target is gone
    if (newDelay >= 0) delay = Span(newDelay);
    waited = withDelay ? 0 : delay;
    // With `isShown` cleared, the next step again counts no time.
    isShown = isBackwards = hasArrived = false;
    if (!std::exchange(isPlaying, true) && isStarted) Call(Event::Play);
}

void Tween::Goto(float seconds, bool play) {
    if (!isActive || outer) return;
    isPlaying = play;
    const double to = std::min(Span(seconds), Total());
    // Reaching the end with `isForward` false keeps `Arrive` from completing and killing a tween
    // that is about to run backwards.
    MoveTo(to, to >= position && !(play && isBackwards), Calls::Own); // from its end it can still run backwards
    if (HasNoWayLeft()) isPlaying = false;
}

void Tween::Complete(bool withCallbacks) {
    if (!isActive || outer || loops < 0) return;
    // Makes only the calls that are still due, without another `Update`.
    if (IsComplete()) return Arrive(); // called by the last step's `Update`, or turned since
    MoveTo(Total(), true, withCallbacks ? Calls::All : Calls::Own);
}

void Tween::Kill(bool complete) {
    if (complete) Complete();
    // Makes the `Kill` call happen once, even if `OnKilled` or a callback kills the tween again.
    if (!std::exchange(isActive, false)) return;
    ++journey;
    // The functions are not released here, as the kill may come from inside one of them. That
    // waits for `Sweep`.
    TweenSystem::hasLeavers = true;
    OnKilled();
    Call(Event::Kill);
}

void Tween::Sweep() {
    if (!isActive) Release();
}

void Tween::Release() {
    ease = Ease::Linear;
    // Also takes the id out of its chain, through the destructor of `TweenName`.
    extras = nullptr;
    target = nullptr;
    byTarget.Clear();
}

} // namespace Tweening

/*
 * Holds the running tweens and moves them once per pass. `Add` puts new ones into `fresh`; `Step`
 * and `StepLate` first move the list of their type, then `ShowStarts` shows the new ones and files
 * them by type. Killed tweens, and those that changed their type or joined a sequence, keep their
 * places until `Sweep`, so indices stay valid while callbacks run. `hasLeavers` tells whether a
 * sweep has anything to do.
 */
#include "engine/tween/TweenSystem.h"

#include "engine/platform/Time.h"

namespace Tweening {

namespace {

using List = std::vector<Ref<Tween>>;

List fresh;                // until they have shown their start
std::array<List, 3> lists; // by update type, in order of creation

List& ListOf(UpdateType type) { return lists[static_cast<size_t>(type)]; }

// The alpha of a colour, whose other parts anybody may change meanwhile.
class Alpha final : public Sys::Object {
    ENGINE_TYPE(Alpha, Sys::Object)

public:
    Alpha(Core::DOGetter<Color> getter, Core::DOSetter<Color> setter) : getter(std::move(getter)), setter(std::move(setter)) {}
    float Get() const { return getter().a; }
    void Set(float alpha) {
        Color color = getter();
        color.a = alpha;
        setter(color);
    }

private:
    Core::DOGetter<Color> getter;
    Core::DOSetter<Color> setter;
};
ENGINE_DESCRIBE(Alpha) {}

} // namespace

ENGINE_DESCRIBE(FloatTweener) {}

void TweenSystem::Add(const Ref<Tween>& tween) {
    static uint32_t lastNumber = 0;
    // Rises with each tween, so that `ForEach` can sort by age.
    tween->number = ++lastNumber;
    fresh.push_back(tween);
}

Ref<FloatTweener> TweenSystem::To(Core::DOSetter<float> setter, float start, float end, float seconds) {
    // The getter may be empty, as `SetStart` keeps `Begin` from calling it.
    const Ref<FloatTweener> tween = To<float>({}, std::move(setter), end, seconds);
    tween->SetStart(start);
    return tween;
}

Ref<Tweener> TweenSystem::ToAlpha(Core::DOGetter<Color> getter, Core::DOSetter<Color> setter, float alpha, float seconds) {
    const Ref<Alpha> part = New<Alpha>(std::move(getter), std::move(setter));
    return To<float>(Bind<&Alpha::Get>(*part), Bind<&Alpha::Set>(*part), alpha, seconds);
}

Ref<Tweener> TweenSystem::Shake(const Core::DOGetter<Vector3>& getter, const Core::DOSetter<Vector3>& setter, float seconds,
                                const ShakeSettings& settings) {
    const auto tween = To<Vector3>(getter, setter, {}, seconds);
    // Replaces the `OutQuad` that a tweener begins with, which would bend the time that the shape
    // gets.
    tween->SetEase(Ease::Linear);
    tween->shape = Shapes::Shake(settings, seconds);
    return tween;
}

Ref<Sequence> TweenSystem::MakeSequence() {
    const Ref<Sequence> sequence = New<Sequence>();
    Add(sequence);
    return sequence;
}

// Ids that compare equal must get the same hash. Objects therefore count by address and script
// things by their number, just as `ScriptKey` compares them.
size_t TweenSystem::HashOf(const TweenId& id) {
    return std::visit(
        [](const auto& value) -> size_t {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<T, Ref<Sys::Object>>)
                return std::hash<const void*>()(value.Address());
            else if constexpr (std::is_same_v<T, ScriptKey>)
                return std::hash<int>()(value.number);
            else
                return std::hash<T>()(value);
        },
        id);
}

int TweenSystem::ForEach(const TweenId& idOrTarget, const std::function<void(Tween&)>& call) {
    const auto* target = std::get_if<Ref<Sys::Object>>(&idOrTarget);
    // No object and no id mean nobody. Without this, an empty id would equal that of tweens that
    // have none.
    if (target ? !*target : idOrTarget.index() == 0) return 0;
    const auto isMeant = [&](const Tween& tween) {
        // The hash alone is not enough, as different ids may share it. An object finds tweens that
        // have it as their target or as their id.
        return tween.isActive && !tween.outer && (tween.GetId() == idOrTarget || (target && tween.target == *target));
    };
    // Holds references, so the tweens outlive the calls, and the chains may change meanwhile.
    List found; // calls may make and end others
    TweenName::ForEach(HashOf(idOrTarget), [&](Tween& tween) {
        if (isMeant(tween)) found.push_back(&tween);
    });
    std::ranges::sort(found, {}, [](const Ref<Tween>& tween) { return tween->number; });
    // A tween with the same object as id and target stands in the chain twice. Sorting has put
    // both entries side by side, as `unique` needs.
    found.erase(std::ranges::unique(found).begin(), found.end()); // those of that id and target
    for (const auto& tween : found) call(*tween);
    return static_cast<int>(found.size());
}

void TweenSystem::Clear() {
    // What a `Kill` callback makes is not in the copies and lives on. The killed ones leave the
    // lists with the next `Sweep`.
    for (const List& list : {lists[0], lists[1], lists[2], fresh}) // copies, as callbacks may make others
        for (const auto& tween : list) tween->Kill();
}

void TweenSystem::Pass(UpdateType type, double seconds, double real) {
    const List& list = ListOf(type);
    seconds *= timeScale;
    // Unscaled tweens ignore the scale of the game, but still follow that of the tween system.
    real *= timeScale;
    for (size_t i = 0, count = list.size(); i < count; ++i) {
        Tween& tween = *list[i];
        // A tween that has changed its type waits here for `Sweep` to move it, and one in a
        // sequence is moved by that alone.
        if (tween.updateType != type || tween.outer) continue;
        // Asked before `isPlaying`, so that paused tweens end with their target, too.
        tween.EndWithTarget();
        if (tween.isActive && tween.isPlaying) tween.Step(tween.isUnscaled ? real : seconds);
    }
}

void TweenSystem::ShowStarts(size_t count) {
    for (size_t i = 0; i < count; ++i) {
        // A copy, as callbacks may add to `fresh` and so move its elements.
        const Ref<Tween> tween = fresh[i];
        // It is dropped from `fresh` without entering a list, as its sequence moves it.
        if (tween->outer) continue;
        // A paused tween is filed without being shown. Its first step comes once it plays.
        if (tween->isActive && tween->isPlaying) tween->Step(0);
        ListOf(tween->updateType).push_back(tween);
        hasLeavers |= !tween->isActive;
    }
    fresh.erase(fresh.begin(), fresh.begin() + static_cast<ptrdiff_t>(count));
}

// Shows no starts: new tweens of this type get theirs in `Step` or `StepLate`, and move from the
// next physics step on.
void TweenSystem::StepFixed() { Pass(UpdateType::Fixed, Time::fixedDeltaTime, Time::fixedDeltaTime); }
void TweenSystem::Step() {
    const size_t starting = fresh.size(); // what callbacks make waits for the next pass
    // Runs before `ShowStarts`, as otherwise a new tween would show its start and move on in the
    // same pass.
    Pass(UpdateType::Normal, Time::GetDeltaTime(), Time::GetUnscaledDeltaTime());
    ShowStarts(starting);
}
void TweenSystem::StepLate() {
    const size_t starting = fresh.size();
    Pass(UpdateType::Late, Time::GetDeltaTime(), Time::GetUnscaledDeltaTime());
    ShowStarts(starting);
}

void TweenSystem::Sweep() {
    // Cleared at the beginning, so that a kill during the sweep counts for the next one.
    if (!std::exchange(hasLeavers, false)) return;
    const auto isOver = [](const Ref<Tween>& tween) {
        if (tween->outer) return true; // a sequence holds it now
        tween->Sweep();
        return !tween->isActive;
    };
    std::erase_if(fresh, isOver);
    for (List& list : lists)
        std::erase_if(list, [&](const Ref<Tween>& tween) {
            List& own = ListOf(tween->updateType);
            if (isOver(tween)) return true;
            // Appends to a different list than the one being erased from. If that one is swept
            // later in this loop, the tween simply stays there.
            if (&own != &list) own.push_back(tween);
            return &own != &list;
        });
}

} // namespace Tweening

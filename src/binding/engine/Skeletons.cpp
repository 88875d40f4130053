/*
 * Makes skeleton animation usable from scripts: the graphic, its animation state, the entries on
 * its tracks and the delegates they use. A script normally starts from a SkeletonGraphic, reads
 * its AnimationState, and listens to events there or on a single TrackEntry. The tables sit in a
 * namespace of their own because Client has another AnimationState, and the using lines make the
 * short name mean the skeleton one here.
 */
#include "binding/Table.h"
#include "engine/skeleton/SkeletonGraphic.h"

namespace Client::SkeletonTables {

using ::Skeleton::AnimationState;
using ::Skeleton::TrackEntry;
using ::Skeleton::Engine::SkeletonGraphic;

// Shared by AnimationState and TrackEntry, which raise the same five events. T must have members
// with exactly these names, so an event added here has to exist in both classes.
template <class T> static void BindEvents(ClassTable<T>& type) {
    type.Event("Start", &T::Start)
        .Event("End", &T::End)
        .Event("Dispose", &T::Dispose)
        .Event("Complete", &T::Complete)
        .Event("Event", &T::Event);
}

// The constructor takes the data asset by reference and passes its address on. The two Constructs
// entries let scripts build the delegates through names inside this class, besides the full names
// exposed at the end.
static void Bind(ClassTable<AnimationState>& type) {
    type.Function("Update", &AnimationState::Update)
        .Function("Apply", &AnimationState::Apply)
        .Function("SetAnimation", &AnimationState::SetAnimation)
        .Function("SetEmptyAnimation", &AnimationState::SetEmptyAnimation)
        .Function("ToString", &AnimationState::ToString)
        .Constructor([](::Skeleton::SkeletonDataAsset& data) { return New<AnimationState>(&data); })
        .ReadOnly("Data", &AnimationState::GetData)
        .Variable("TimeScale", &AnimationState::TimeScale)
        .Constructs<::Skeleton::TrackEntryDelegate>("TrackEntryDelegate")
        .Constructs<::Skeleton::TrackEntryEventDelegate>("TrackEntryEventDelegate");
    // Adds the events to the same table that the chain above has filled.
    BindEvents(type);
}
EXPOSE(ClassTable, AnimationState)

static void Bind(ClassTable<TrackEntry>& type) {
    // `Next` gives null for every entry, so a script that walks along it stops after the first
    // one.
    type.Function("Reset", &TrackEntry::Reset)
        .Function("ToString", &TrackEntry::ToString)
        .Constructor<>()
        .ReadOnly("Animation", &TrackEntry::GetAnimation)
        .Variable("Loop", &TrackEntry::Loop)
        .Variable("Delay", &TrackEntry::Delay)
        .Variable("TrackTime", &TrackEntry::GetTrackTime, &TrackEntry::SetTrackTime)
        .Variable("TimeScale", &TrackEntry::TimeScale)
        .ReadOnly("Next", [](TrackEntry&) -> TrackEntry* { return nullptr; }) // a track has no queue
        .ReadOnly("IsComplete", &TrackEntry::IsComplete);
    BindEvents(type);
}
EXPOSE(ClassTable, TrackEntry)

static void Bind(ClassTable<SkeletonGraphic>& type) {
    // Update exists with and without a time step. The signature in angle brackets selects the
    // overload, and both are reachable under one script name.
    type.Function("Rebuild", &SkeletonGraphic::Rebuild)
        .Function<void()>("Update", &SkeletonGraphic::Update)
        .Function<void(float)>("Update", &SkeletonGraphic::Update)
        .Function("LateUpdate", &SkeletonGraphic::LateUpdate)
        .Function("Clear", &SkeletonGraphic::Clear)
        .Function("Initialize", &SkeletonGraphic::Initialize)
        .Fields("timeScale unscaledTime")
        .ReadOnly("IsValid", &SkeletonGraphic::IsValid)
        .ReadOnly("AnimationState", &SkeletonGraphic::GetAnimationState);
}
EXPOSE(ClassTable, SkeletonGraphic)

EXPOSE_DELEGATE("Skeleton.AnimationState.TrackEntryDelegate", ::Skeleton::TrackEntryDelegate)
EXPOSE_DELEGATE("Skeleton.AnimationState.TrackEntryEventDelegate", ::Skeleton::TrackEntryEventDelegate)
EXPOSE_DELEGATE("Skeleton.Engine.UpdateBonesDelegate", ::Skeleton::Engine::UpdateBonesDelegate)
EXPOSE_DELEGATE("Skeleton.Engine.MeshGeneratorDelegate", ::Skeleton::Engine::MeshGeneratorDelegate)

} // namespace Client::SkeletonTables

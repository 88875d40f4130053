/*
 * Binds actors to the tracks of a timeline and releases them again. `BindActor` notes in
 * `rebindList` what the track drove before and which parent the actor's root had, and
 * `RemoveFromTrack` uses that note to restore both. Actors that are bound before creation wait in
 * `awaited`. `Play` takes a callback for the end, which `CallEnd` raises at most once.
 */
#include "world/cutscenes/PlayableDirectorRebind.h"

#include "core/files/PathUtilities.h"
#include "core/host/GameRoot.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Game::Scripts::CG {

using Client::PathUtilities;

ENGINE_DESCRIBE(PlayableDirectorRebind) {}

void PlayableDirectorRebind::OnCreate() {
    if (director)
        director->stopped += Engine::Bind<&PlayableDirectorRebind::OnStopped>(*this);
    else
        Debug::LogError("[PlayableDirectorRebind] Failed to get PlayableDirector under root " +
                            PathUtilities::GetHierarchyName(*transform) + "!",
                        this);
    // The list must be emptied first. Otherwise `BindActor` would find the same pair in `awaited`,
    // take it for done and bind nothing.
    for (const RebindActorData& one : std::exchange(awaited, {}))
        if (one.actor) BindActor(one.actorRoot.Get(), one.actor.Get(), one.streamName);
}

void PlayableDirectorRebind::OnDisable() {
    CleanMutes();
    // When the application quits, the actors stay where they are and no callback is raised.
    if (Client::GameRoot::IsAppQuit()) return;
    CleanBinds(true);
    // The actors are released before this, so the callback no longer finds them bound.
    CallEnd(false);
}

void PlayableDirectorRebind::OnDestroy() {
    CleanBinds(!Client::GameRoot::IsAppQuit()); // what was bound while it was off
    if (director) director->stopped -= Engine::Bind<&PlayableDirectorRebind::OnStopped>(*this);
}

// Actors.

static Transform* TransformOf(Object* object) {
    if (const auto* component = Cast<Component>(object)) return component->transform;
    const auto* sceneObject = Cast<SceneObject>(object);
    return sceneObject ? sceneObject->transform : nullptr;
}

bool PlayableDirectorRebind::BindActor(Transform* root, Object* actor, const std::string& streamName) {
    if (!director) return false;
    if (!actor) {
        Debug::LogError("[PlayableDirectorRebind] Try to bind empty character!", this);
        return false;
    }
    for (const auto* list : {&rebindList, &awaited})
        for (const RebindActorData& bind : *list)
            if (bind.actor == actor || bind.streamName == streamName) return bind.actor == actor && bind.streamName == streamName;
    if (!director->playableAsset)
        Debug::LogError("[PlayableDirectorRebind] Failed to get playableAsset in " + PathUtilities::GetHierarchyName(*transform), this);
    auto* track = Client::FindFigureTrack(*director, streamName);
    // The type must be exactly `Animator`: a scene object or a derived type is refused.
    if (!track || &actor->GetType() != &Animator::StaticType()) return false;
    if (!IsCreated()) return awaited.push_back({actor, nullptr, root, nullptr, streamName, track}), true;

    // Read before `Bind` overwrites it, as the removal needs it.
    Object* source = director->GetGenericBinding(*track);
    Transform* place = TransformOf(source);
    // Without a root, or a place to take it to, the actor is only bound. The note then has no
    // root, so its removal leaves the parent alone.
    const bool isMoved = root && place;
    rebindList.push_back({actor, source, isMoved ? root : nullptr, isMoved ? root->GetParent() : nullptr, streamName, track});
    binds.Add(rebindList.back());
    if (isMoved) {
        // The parent comes first, because the local values that follow are relative to it.
        root->SetParent(place->GetParent(), false);
        root->SetLocalPosition(place->GetLocalPosition());
        root->SetLocalRotation(place->GetLocalRotation());
        root->SetLocalScale(place->GetLocalScale());
    }
    Bind(*track, actor);
    return true;
}

void PlayableDirectorRebind::Bind(const Playables::AnimationTrack& track, Object* actor) {
    director->SetGenericBinding(track, actor);
    director->RebuildGraph(); // otherwise it would go on moving the old one
}

template <class F> bool PlayableDirectorRebind::RemoveFirst(F&& isWanted, bool resetParent) {
    // Nothing has been bound or moved for a waiting actor, so dropping the entry is enough.
    if (std::erase_if(awaited, isWanted)) return true;
    const auto found = std::ranges::find_if(rebindList, isWanted);
    if (found == rebindList.end()) return false;
    std::list<RebindActorData> removed;
    // Splicing moves the entry without copying it, so it keeps the address that `binds` was given.
    removed.splice(removed.begin(), rebindList, found);
    RemoveFromTrack(removed.front(), resetParent);
    return true;
}

bool PlayableDirectorRebind::RemoveBind(const std::string& streamName, bool resetParent) {
    return RemoveFirst([&](const RebindActorData& bind) { return bind.streamName == streamName; }, resetParent);
}

bool PlayableDirectorRebind::RemoveBind(Object* actor, bool resetParent) {
    return RemoveFirst([&](const RebindActorData& bind) { return bind.actor == actor; }, resetParent);
}

void PlayableDirectorRebind::CleanBinds(bool resetParent) {
    // Exchanging a list leaves its entries at their addresses too, so `binds` still knows them.
    for (RebindActorData& bind : std::exchange(rebindList, {})) RemoveFromTrack(bind, resetParent);
}

void PlayableDirectorRebind::RemoveFromTrack(RebindActorData& bind, bool resetParent) {
    if (director && bind.track) Bind(*bind.track, bind.source.Get());
    // This comes before the return below, because the entry is about to be destroyed and must
    // leave `binds` even if the parent isn't reset.
    RebindActorData* heir = binds.Remove(bind, [&](const RebindActorData& other) { return other.actorRoot == bind.actorRoot; });
    if (!resetParent || !bind.actorRoot) return;
    // A null parent without an address means that the root had none, so it goes back to the top
    // level. An address without an object means that the parent has been destroyed.
    const bool hasHome = bind.actorParent || !bind.actorParent.Address(); // otherwise the actor stays below its present parent
    // A later binding still uses this root. If the root came from H and was moved to P and then to
    // Q, the later note says P, and gets H here.
    if (heir)
        heir->actorParent = bind.actorParent;
    else if (hasHome)
        bind.actorRoot->SetParent(bind.actorParent.Get(), false);
}

// Playing.

void PlayableDirectorRebind::MuteTrack(const std::string& streamName, bool isMute) {
    // `insert` and `erase` tell whether anything changed, so a repeated call ends here.
    if (!director || !(isMute ? mute.insert(streamName).second : mute.erase(streamName) > 0) || !director->playableAsset) return;
    for (const auto& track : director->playableAsset->rootTracks)
        if (track && track->name == streamName && Cast<Playables::AnimationTrack>(track.Get())) director->SetMuted(*track, isMute);
}

void PlayableDirectorRebind::CleanMutes() {
    mute.clear();
    if (director) director->ForgetMutes();
}

void PlayableDirectorRebind::Play(const Sys::Action<bool>& callback) {
    if (!director) return;
    endCallback = callback;
    director->Play();
}

void PlayableDirectorRebind::Stop() {
    if (!director) return;
    // This only logs: the callback is still raised below.
    if (endCallback && director->IsStopped())
        Debug::LogError("[PlayableDirectorRebind] Try to skip before even Played for " + PathUtilities::GetHierarchyName(*transform) + "!",
                        this);
    // The callback is told here that the end wasn't reached, and is used up before the director
    // stops.
    CallEnd(false);
    // The callback may have destroyed the director, so it is checked again.
    if (director) director->Stop();
}

void PlayableDirectorRebind::Shutdown() {
    if (!director) return;
    // Dropped first, so that the stop ends the play without a report.
    endCallback = {};
    director->Stop();
}

// The member is emptied before the call, so the callback may start a new play with another
// callback.
void PlayableDirectorRebind::CallEnd(bool isAtEnd) { Raise(std::exchange(endCallback, {}), isAtEnd); }

} // namespace Game::Scripts::CG

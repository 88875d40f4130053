#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "world/cutscenes/Borrowers.h"
#include "world/cutscenes/ScenePlayer.h"

#include <list>
#include <set>

namespace Game::Scripts::CG {

using namespace Engine;
using Playables::PlayableDirector;

// Lets figures of the game play in the timeline at or below its object until it is disabled. They stand where the authored figures stand,
// which scripts must hide. Scripts also decide where the figures stand afterwards, below their old parents.
class PlayableDirectorRebind final : public ScriptBehaviour {
    ENGINE_TYPE(PlayableDirectorRebind, ScriptBehaviour)

public:
    // `actor` is an `Animator`, at or below `root` if there is one. Returns false if the track is missing, or if it or the actor is taken.
    bool BindActor(Transform* root, Object* actor, const std::string& streamName);
    bool RemoveBind(const std::string& streamName, bool resetParent);
    bool RemoveBind(Object* actor, bool resetParent);
    void CleanBinds(bool resetParent);
    void MuteTrack(const std::string& streamName, bool isMute); // from the next play on

    void Play(const Sys::Action<bool>& callback); // true: it came to its end, false: it was stopped, or this switched off
    void Stop();
    void Shutdown(); // without a callback

private:
    struct RebindActorData {
        WeakRef<Object> actor, source; // the figures that the track moves now, and moved before
        WeakRef<Transform> actorRoot, actorParent;
        std::string streamName;
        WeakRef<Playables::AnimationTrack> track;
    };
    const Client::ScenePlayer director{*this};
    std::list<RebindActorData> awaited; // who come when this is switched on for the first time
    std::list<RebindActorData> rebindList;
    static inline Client::Borrowers<RebindActorData> binds; // of all scenes
    std::set<std::string> mute;
    Sys::Action<bool> endCallback;

    template <class F> bool RemoveFirst(F&& isWanted, bool resetParent);
    void Bind(const Playables::AnimationTrack& track, Object* actor);
    void RemoveFromTrack(RebindActorData& bind, bool resetParent);
    void CleanMutes();
    // If it plays again, this is still about the play before, which was switched off.
    void OnStopped(PlayableDirector*) {
        if (director->IsStopped()) CallEnd(true);
    }
    void CallEnd(bool isAtEnd);

    void OnCreate() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Game::Scripts::CG

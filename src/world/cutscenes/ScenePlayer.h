#pragma once

#include "engine/animation/timeline/PlayableDirector.h"

namespace Client {

// The player of a cut-scene, at its object or below. It is found when it is first needed: scripts may cast a scene that has never been on.
class ScenePlayer {
public:
    explicit ScenePlayer(const Component& scene) : scene(scene) {}

    Playables::PlayableDirector* Get() const {
        using Playables::PlayableDirector;
        if (std::exchange(isKnown, true)) return player.Get();
        PlayableDirector* active = scene.GetComponentInChildren<PlayableDirector>();
        player = active ? active : scene.GetComponentInChildren<PlayableDirector>(true);
        return player.Get();
    }
    Playables::PlayableDirector* operator->() const { return Get(); }
    Playables::PlayableDirector& operator*() const { return *Get(); }
    explicit operator bool() const { return Get(); }

private:
    const Component& scene;
    mutable WeakRef<Playables::PlayableDirector> player;
    mutable bool isKnown = false;
};

// Returns the first track of that name that moves a figure.
inline Playables::AnimationTrack* FindFigureTrack(const Playables::PlayableDirector& director, std::string_view name) {
    if (!director.playableAsset) return nullptr;
    for (const auto& track : director.playableAsset->rootTracks)
        if (track && track->name == name)
            if (auto* found = Cast<Playables::AnimationTrack>(track.Get())) return found;
    return nullptr;
}

} // namespace Client

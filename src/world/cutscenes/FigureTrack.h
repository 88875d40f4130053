#pragma once

#include "engine/animation/timeline/PlayableDirector.h"

namespace Client {

// Returns the first track of that name that moves a figure.
inline Playables::AnimationTrack* FindFigureTrack(const Playables::PlayableDirector& director, std::string_view name) {
    if (!director.playableAsset) return nullptr;
    for (const auto& track : director.playableAsset->rootTracks)
        if (track && track->name == name)
            if (auto* found = Cast<Playables::AnimationTrack>(track.Get())) return found;
    return nullptr;
}

} // namespace Client

/*
 * Compares names written in the JSON of directors and signal receivers with those in the timeline
 * they play. Note collects the lists while objects are read, and Check later loads each timeline
 * and reports strange names at the place where they are written.
 */
#include "builder/textassets/TimelineNames.h"

#include "engine/animation/timeline/PlayableDirector.h"

#include <set>

namespace Builder {

using namespace Engine::Playables;

void TimelineNames::Note(Component& component, const Authored& fields) {
    const char* key = Cast<PlayableDirector>(&component) ? "bindings" : Cast<SignalReceiver>(&component) ? "reactions" : nullptr;
    if (!key || !fields->contains(key)) return;
    // One list is kept for each component. Fields without the key returned above, so they leave an
    // earlier list in force.
    std::erase_if(lists, [&](const auto& list) { return list.first == &component; });
    lists.emplace_back(&component, fields[key]);
}

static void FindSignals(const std::vector<Ref<TrackAsset>>& tracks, std::set<std::string>& found) {
    for (const Ref<TrackAsset>& track : tracks) {
        if (!track) continue;
        if (const auto* signals = Cast<SignalTrack>(track.Get()))
            for (const SignalTrack::Marker& marker : signals->markers) found.insert(marker.signal);
        FindSignals(track->children, found);
    }
}

void TimelineNames::Check(const std::function<Ref<Object>(Object&)>& load) const {
    for (const auto& [component, list] : lists) {
        const bool isReceiver = Cast<SignalReceiver>(component);
        // A receiver has no timeline of its own; it is checked against that of the director on the
        // same object.
        const auto* director = isReceiver ? component->GetComponent<PlayableDirector>() : Cast<PlayableDirector>(component);
        const auto timeline = director && director->playableAsset ? Cast<TimelineAsset>(load(*director->playableAsset)) : nullptr;
        if (!timeline) continue;
        std::set<std::string> names;
        if (isReceiver)
            FindSignals(timeline->rootTracks, names);
        else
            for (const Ref<TrackAsset>& track : timeline->rootTracks)
                if (Cast<AnimationTrack>(track.Get())) names.insert(track->name);
        // Signals were gathered from nested tracks too, but track names only from animation tracks
        // at the root. Names that aren't strings are skipped.
        for (size_t i = 0; i < list->size(); ++i) {
            const Authored name = list[i][isReceiver ? "signal" : "track"];
            if (name->is_string() && !names.contains(name->get<std::string>()))
                name.Error("the timeline has no such " + std::string(isReceiver ? "signal" : "track that moves a figure"));
        }
    }
}

} // namespace Builder

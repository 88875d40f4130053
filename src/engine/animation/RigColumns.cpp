#include "engine/animation/RigColumns.h"

#include <algorithm>

namespace Engine {

RigColumns::RigColumns(std::span<const Ref<AnimationClip>> given) {
    for (const Ref<AnimationClip>& clip : given)
        if (clip) paths.insert(paths.end(), clip->paths.begin(), clip->paths.end());
    std::ranges::sort(paths);
    const auto repeated = std::ranges::unique(paths);
    paths.erase(repeated.begin(), repeated.end());

    for (const Ref<AnimationClip>& clip : given) {
        if (!clip || Of(*clip)) continue;
        const auto columnsOf = [&](const std::vector<uint16_t>& bones) {
            std::vector<uint32_t> columns;
            for (const uint16_t bone : bones)
                columns.push_back(static_cast<uint32_t>(std::ranges::lower_bound(paths, clip->paths[bone]) - paths.begin()));
            return columns;
        };
        clips.push_back({clip, columnsOf(clip->rotations.bones), columnsOf(clip->positions.bones), columnsOf(clip->scales.bones)});
    }
}

const RigColumns::Places* RigColumns::Of(const AnimationClip& clip) const {
    const auto found = std::ranges::find(clips, &clip, [](const Places& places) { return places.clip.Address(); });
    return found == clips.end() ? nullptr : &*found;
}

} // namespace Engine

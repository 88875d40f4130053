/*
 * Gives the bones of several clips one common order of columns, and notes for each clip which
 * stretches of its values go to which columns. The constructor does all the searching by path, so
 * that sampling only has to copy runs.
 */
#include "engine/animation/RigColumns.h"

#include <algorithm>

namespace Engine {

RigColumns::RigColumns(std::span<const Ref<AnimationClip>> given, bool withObject) : paths(withObject ? 1 : 0) {
    for (const Ref<AnimationClip>& clip : given)
        if (clip) paths.insert(paths.end(), clip->paths.begin(), clip->paths.end());
    // Sorting puts a parent before its children, as its path is the beginning of theirs, and the
    // binary search below relies on it.
    std::ranges::sort(paths);
    const auto repeated = std::ranges::unique(paths);
    paths.erase(repeated.begin(), repeated.end());

    for (const Ref<AnimationClip>& clip : given) {
        // A clip given twice gets its runs once.
        if (!clip || Of(*clip)) continue;
        const auto runsOf = [&](const std::vector<uint16_t>& bones) {
            std::vector<Run> runs;
            for (size_t i = 0; i < bones.size(); ++i) {
                const auto column = static_cast<size_t>(std::ranges::lower_bound(paths, clip->paths[bones[i]]) - paths.begin());
                // A run grows while the columns follow each other. Bones in columns 3, 4, 5 and 9
                // give {0, 3, 3} and {3, 9, 1}.
                if (!runs.empty() && column == runs.back().column + runs.back().count)
                    ++runs.back().count;
                else
                    runs.push_back({i, column, 1});
            }
            return runs;
        };
        clips.push_back({clip, runsOf(clip->rotations.bones), runsOf(clip->positions.bones), runsOf(clip->scales.bones)});
    }
}

const RigColumns::ClipRuns* RigColumns::Of(const AnimationClip& clip) const {
    const auto found = std::ranges::find(clips, &clip, [](const ClipRuns& one) { return one.clip.Address(); });
    return found == clips.end() ? nullptr : &*found;
}

std::vector<uint8_t> RigColumns::MaskOf(std::span<const std::string> tops) const {
    std::vector<uint8_t> mask;
    if (tops.empty()) return mask;
    for (const std::string& path : paths)
        mask.push_back(std::ranges::any_of(tops, [&](const std::string& top) {
            // The next character must be a slash, so that "Arm" takes "Arm/Hand" but not "Armor".
            return path.starts_with(top) && (path.size() == top.size() || top.empty() || path[top.size()] == '/');
        }));
    return mask;
}

} // namespace Engine

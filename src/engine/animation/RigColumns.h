#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine {

// The bones that some clips move, each a column of `Rig::Pose`. Made once for all figures that play these clips.
class RigColumns {
public:
    // Values of a clip that lie side by side in both.
    struct Run {
        size_t first, column, count;
    };
    struct ClipRuns {
        WeakRef<const AnimationClip> clip;
        std::vector<Run> rotations, positions, scales;
    };

    // Null clips are left out. `withObject` adds a column for the object itself even if no clip moves it.
    explicit RigColumns(std::span<const Ref<AnimationClip>> clips, bool withObject = false);

    std::span<const std::string> Paths() const { return paths; } // parents before their children
    const ClipRuns* Of(const AnimationClip& clip) const;         // null for other clips
    // 1 for the bones of these paths and all below them. Without a path the mask is empty, which means all bones.
    std::vector<uint8_t> MaskOf(std::span<const std::string> tops) const;

private:
    std::vector<std::string> paths;
    std::vector<ClipRuns> clips;
};

} // namespace Engine

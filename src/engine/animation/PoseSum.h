#pragma once

#include "engine/animation/Rig.h"

namespace Engine {

// Poses of one figure, added up by their weights. Together they weigh 1 at most; where it is less, what lies below them shows, too.
class PoseSum {
public:
    void Clear() { weight = 0; }
    void Add(const Rig::Pose& pose, float part) {
        if (!(part > 0)) return;
        part = std::min(part, 1e6f);
        weight += part;
        if (weight == part)
            sum = pose;
        else
            Rig::Mix(sum, pose, part / weight);
    }
    float GetWeight() const { return std::min(weight, 1.0f); }
    void PutOver(Rig::Pose& below, std::span<const uint8_t> mask = {}) const {
        if (weight >= 1 && mask.empty())
            below = sum;
        else if (weight > 0)
            Rig::Mix(below, sum, GetWeight(), mask);
    }

private:
    Rig::Pose sum;
    float weight = 0;
};

} // namespace Engine

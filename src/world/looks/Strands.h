#pragma once

#include "engine/animation/Rig.h"
#include "world/looks/SwayChainCollider.h"

#include <array>

namespace Client {

// Chains of bones that swing like strings of beads: each bead falls, is drawn back to where the animation has its bone, and keeps its
// distance from the one above. Their values lie in lists, so that four are moved at once, and all bones are written in one go.
class Strands {
public:
    struct Values {
        float damping = 0;    // of its speed that a bead loses in a step
        float elasticity = 0; // the part of the way back to the animated pose covered in a step
        float stiffness = 0;  // 1: it never leaves that pose
        float inert = 0;      // the part of the figure's movement that it follows at once
        float radius = 0;
    };
    struct Bead {
        Transform* bone = nullptr; // null for the end piece behind a last bone,
        Vector3 place;             // which lies here, seen from that bone
        int above = -1;            // the number of the bead above, which is smaller than its own; roots stay where their bones are
        float distance = 0;        // from the root
        Values values;
    };
    // Values that hold for all beads in a step.
    struct Step {
        Vector3 force, move;                             // `move` is the figure's in this step
        float weight = 1;                                // of the swing against the animated pose
        float scale = 1;                                 // of radiuses
        Vector3 flatAxis;                                // of the bone above, along which beads don't leave it; zero: none
        std::vector<SwayChainCollider::Shape> colliders; // their positions count from the figure's
    };

    void Hang(std::span<const Bead> beads);
    void Restore(); // the bones' first pose
    void RestoreIn(const Copies& copies) const;
    void Read(const Transform& figure); // the animated pose
    void Rest();                        // in it
    void Swing(const Step& step);
    void GoAlong(const Step& step);      // the figure has moved, but no step is due
    void Write(const Transform& figure); // the bones, as the beads lie

private:
    enum List {
        Position = 0, // from the figure's, along the axes of the world
        LastPosition = 3,
        Reach = 6,      // from the one above to here, as animated; of roots: where they are
        ParentTurn = 9, // of the bone's parent, seen from the figure
        Damping = 13,   // from here as `Values`
        Elasticity,
        Stiffness,
        Inert,
        Radius,
        Hangs, // 0: a root, or nothing
        Turns, // 0: the one above does not turn towards this one, as it carries others, too
        Count
    };
    // One element for each bead. Some stay unused, so that no bead is in the same group of four as the one above it.
    std::array<std::vector<float>, Count> lists;
    std::vector<uint32_t> above; // a bead that hangs on none has its own number
    std::vector<WeakRef<Transform>> bones;
    std::vector<uint32_t> slots;
    Engine::Rig::Pose first, pose;

    void ForgetLost();
    void Settle(size_t i, FourVectors& position, const Step& step, bool isSwinging) const;

    const Four& At(int list, size_t i) const { return reinterpret_cast<const Four&>(lists[static_cast<size_t>(list)][i]); }
    FourVectors Get(int list, size_t i) const { return {At(list, i), At(list + 1, i), At(list + 2, i)}; }
    void Set(int list, size_t i, const FourVectors& values);
    Four OfAbove(const float* values, size_t i) const;
    FourVectors OfAbove(int list, size_t i) const;
};

} // namespace Client

#pragma once

#include "engine/scene/Component.h"

namespace Engine {

enum class AnimatorUpdateMode { Normal = 0, AnimatePhysics = 1 };
ENGINE_ENUM(AnimatorUpdateMode, Normal, AnimatePhysics)

// The interface of components that move bones.
struct AnimationPlayer {
    // Moves the bones for a frame or a physics step, and runs no foreign code. Returns whether `MakeCalls` has calls to make.
    virtual bool Pose(AnimatorUpdateMode step) = 0;
    // Makes the calls that follow from the pose. They may end or deactivate anything. This component, too, may be inactive by now.
    virtual void MakeCalls() = 0;
};

// Moves all players. First all pose, then all make their calls, the oldest first and timelines last: so every call sees every pose.
struct AnimationSystem {
    enum class Order { Timelines, Animators, Clips }; // in which they pose: the last one to move a bone wins

    static void Add(Behaviour& component, AnimationPlayer& player, Order order);
    static void Remove(const AnimationPlayer& player);

    // Steps of a frame.
    static void StepFixed(); // in physics steps, behind `OnPhysicsStep`
    static void Step();      // in `Animation`
};

} // namespace Engine

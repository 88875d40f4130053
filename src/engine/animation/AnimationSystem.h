#pragma once

#include "engine/scene/Component.h"

namespace Engine {

enum class AnimatorUpdateMode { Normal = 0, AnimatePhysics = 1 };
ENGINE_ENUM(AnimatorUpdateMode, Normal, AnimatePhysics)

// What a component that moves bones is besides its base.
struct AnimationPlayer {
    // For a frame, or for a physics step. No foreign code runs inside. True: there is something to tell.
    virtual bool Pose(AnimatorUpdateMode step) = 0;
    // Makes the calls that follow from it. They may end or deactivate anything, this component too, which may be inactive by now.
    virtual void Tell() = 0;
};

// Moves all players. First all pose, then all tell, the oldest first and timelines last: so every call sees every pose.
struct AnimationSystem {
    enum class Order { Timelines, Animators, Clips }; // in which they pose: the last one to move a bone wins

    static void Add(Behaviour& component, AnimationPlayer& player, Order order);
    static void Remove(const AnimationPlayer& player);

    // Steps of a frame.
    static void StepFixed(); // in physics steps, behind `OnPhysicsStep`
    static void Step();      // in `Animation`
};

} // namespace Engine

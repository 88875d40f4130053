#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Engine {

enum class PhysicsMaterialCombine { Average = 0, Multiply = 1, Minimum = 2, Maximum = 3 };
ENGINE_ENUM(PhysicsMaterialCombine, Average, Multiply, Minimum, Maximum)

// How a surface slows down what slides on it and throws back what falls onto it.
class PhysicsMaterial final : public ScriptableObject {
    ENGINE_TYPE(PhysicsMaterial, ScriptableObject)

public:
    float dynamicFriction = 0.6f, staticFriction = 0.6f; // the second is only stored
    float bounciness = 0;                                // 1: as high as it fell
    // How the values of two surfaces become one. If their modes differ, the first of these counts: maximum, multiply, minimum, average.
    PhysicsMaterialCombine frictionCombine = PhysicsMaterialCombine::Average;
    PhysicsMaterialCombine bounceCombine = PhysicsMaterialCombine::Average;

    // For two surfaces that touch each other. Null acts as a new material.
    static float CombineFriction(const PhysicsMaterial* a, const PhysicsMaterial* b);
    static float CombineBounciness(const PhysicsMaterial* a, const PhysicsMaterial* b);
};

} // namespace Engine

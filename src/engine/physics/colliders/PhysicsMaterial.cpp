/*
 * Works out one friction and one bounciness for two touching surfaces, both through Combine, which
 * is told by member pointers which value and which mode to use.
 */
#include "engine/physics/colliders/PhysicsMaterial.h"

namespace Engine {

ENGINE_DESCRIBE(PhysicsMaterial) {
    type.Field("dynamicFriction", &PhysicsMaterial::dynamicFriction)
        .Field("staticFriction", &PhysicsMaterial::staticFriction)
        .Field("bounciness", &PhysicsMaterial::bounciness)
        .Field("frictionCombine", &PhysicsMaterial::frictionCombine)
        .Field("bounceCombine", &PhysicsMaterial::bounceCombine);
}

template <auto Value, auto Mode> static float Combine(const PhysicsMaterial* a, const PhysicsMaterial* b, float otherwise) {
    using enum PhysicsMaterialCombine;
    const float x = a ? a->*Value : otherwise, y = b ? b->*Value : otherwise;
    // A missing material has no say in the mode, though its value still counts. Friction 0.6 with
    // Average against 0.2 with Multiply gives 0.12, as one wish is enough; bounciness 1 with
    // Average against null gives (1 + 0) / 2 = 0.5.
    const auto isWanted = [&](PhysicsMaterialCombine mode) { return (a && a->*Mode == mode) || (b && b->*Mode == mode); };
    return isWanted(Maximum) ? std::max(x, y) : isWanted(Multiply) ? x * y : isWanted(Minimum) ? std::min(x, y) : (x + y) / 2;
}

float PhysicsMaterial::CombineFriction(const PhysicsMaterial* a, const PhysicsMaterial* b) {
    return Combine<&PhysicsMaterial::dynamicFriction, &PhysicsMaterial::frictionCombine>(a, b, 0.6f);
}

float PhysicsMaterial::CombineBounciness(const PhysicsMaterial* a, const PhysicsMaterial* b) {
    return Combine<&PhysicsMaterial::bounciness, &PhysicsMaterial::bounceCombine>(a, b, 0);
}

} // namespace Engine

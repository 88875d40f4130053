#pragma once

#include "engine/scene/Transform.h"

namespace Engine {

class Texture;

enum class LightType { Directional = 0, Spot = 1, Point = 2 };
ENGINE_ENUM(LightType, Directional, Spot, Point)

enum class LightShape { Cone = 0, Pyramid = 1, Box = 2 };
ENGINE_ENUM(LightShape, Cone, Pyramid, Box)

enum class LightShadows { None = 0, Hard = 1, Soft = 2 };
ENGINE_ENUM(LightShadows, None, Hard, Soft)

// How the light takes part in baked light.
struct LightBaking {
    bool isMixed = false;       // it also shines at run time
    bool isSubtractive = false; // its shadows darken baked light

    static void Describe(TypeBuilder<LightBaking>& type);
};

// Shines along its object's z.
class Light : public Behaviour {
    ENGINE_TYPE(Light, Behaviour)

public:
    LightType type = LightType::Directional;
    LightShape shape = LightShape::Cone; // kept, as is the cookie
    Ref<Texture> cookie;
    Color color = Color::white;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30; // degrees, from side to side
    LightShadows shadows = LightShadows::None;
    float shadowStrength = 1;
    float shadowNearPlane = 0.2f;
    int cullingMask = -1;            // layers that it lights
    uint32_t renderingLayerMask = 1; // whose shadows it throws
    LightBaking bakingOutput;

    void Reset(); // all to their defaults

    static std::span<Light* const> All(); // enabled ones on active objects, in order of enabling

private:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine

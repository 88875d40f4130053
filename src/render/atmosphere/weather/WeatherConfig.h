#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Gradient.h"
#include "engine/scene/ScriptableObject.h"
#include "render/atmosphere/shafts/SunRays.h"

namespace SRPWeatherSystem {

enum class WeatherType { sunny = 0, rain = 1, rainStorm = 2, snow = 3, Blizzard = 4 };
ENGINE_ENUM(WeatherType, sunny, rain, rainStorm, snow, Blizzard)

enum class LightmapCount { _One = 0, _Two = 1, _Four = 2 };
ENGINE_ENUM(LightmapCount, _One, _Two, _Four)

// One kind of weather. Its curves and gradients run over its time, those of forced values over the blend from the previous weather. Values
// that it does not force follow the hour.
struct WeatherInfo {
    int weatherID = 0;
    WeatherType weatherType = WeatherType::sunny;
    Gradient skyColorGradient;
    bool forceMainLightIntensity = false;
    AnimationCurve mainLightIntensity;
    bool forceMainLightShadowIntensity = false;
    AnimationCurve mainLightShadowIntensity;
    AnimationCurve cloudThickness, cloudSpeed;
    Gradient cloudColor, cloudBottomColor;
    AnimationCurve starIntensity; // while the next weather takes over; empty: as on the whole day

    Color rainColor = Color::white;
    Vector4 rainSpeed = {0.6f, 1, 0.32f, 1}; // one component a layer, here and below
    Vector4 rainIntensity;
    Vector4 rainTexScale = {4, 1, 5, 1};
    Vector4 rainDepth = {0.4f, 0.2f, 0.9f, 1};
    float stormIntensity = 0;
    Color stormColor = Color::white;

    float timeLength = 15, gradientTime = 2; // seconds; the second: of the blend
    bool forceGrassColor = false;
    Gradient grassColor;
    bool forceFog = false;
    Gradient fogColor, heightFog;

    static void Describe(TypeBuilder<WeatherInfo>& type);
};

struct WeatherQueue {
    std::vector<int> weatherQueueID; // of weathers, one after the other

    static void Describe(TypeBuilder<WeatherQueue>& type);
};

// Shows where rain is kept off: the highest things in a box, seen from above, as heights from its floor (0) to its top (1).
class WeatherHeightMask : public ScriptableObject {
    ENGINE_TYPE(WeatherHeightMask, ScriptableObject)

public:
    Vector4 cameraPosHeight; // middle of the box's top, and its depth
    Vector4 heightmapInfo;   // its width and length
    Ref<Texture2D> terrainHeightMap;

    Vector3 GetMin() const;
    Vector3 GetMax() const;
};

// The weathers of a scene, the order in which they come, and its day. Curves and gradients run over the day.
class WeatherConfig : public ScriptableObject, public SunRays {
    ENGINE_TYPE(WeatherConfig, ScriptableObject)

public:
    bool autoTime = true; // off: all stands still
    float updateSpeed = 1;
    std::vector<WeatherInfo> weatherInfos;
    std::vector<WeatherQueue> weatherQueues;
    float dayLength = 30;    // seconds
    AnimationCurve dayNight; // above 0 it is day
    AnimationCurve mainLightIntensity, mainLightShadowIntensity;
    Gradient sunColor;
    bool mainLightAngleMove = false;                                       // the sun is turned
    AnimationCurve mainLightAngle = AnimationCurve::EaseInOut(0, 0, 1, 1); // above the horizon, in half turns
    float mainLightAngleY = -224.792f;
    Gradient fogColor, heightFog, grassColor;
    AnimationCurve lightmapGradient = AnimationCurve::EaseInOut(0, 0, 1, 1);

    Vector4 cloudFlow = {0.2f, 0.1f, 0.1f, 0.1f};
    Vector4 cloudShapParams = {0.1f, 0, 1, 0.1f};        // flow of the normals, softness
    Vector4 cloudThicknessParams = {2, 2, 1.19f, 0.41f}; // far and near clouds, thickness (the weather's), shading
    Vector4 cloudUVScale = {0.0002f, 0.0002f, 1.8f, 2};
    Ref<Texture2D> cloudShap, cloudNoise, cloudNormal1, cloudNormal2;
    Ref<Texture2D> rainTex;
    Vector4 starScale = {0.45f, 0.45f, 0, 0};
    float starIntensity = 1;
    Ref<Texture2D> starTex;
    Ref<WeatherHeightMask> heightMask;

    // Notes for authors.
    AnimationCurve sunShaftIntensity;
    LightmapCount lightmapCount = LightmapCount::_One;
    Ref<Texture2D> rainWindTex;
    bool refreshEditor = false;

    bool HasNights() const; // between its days
};

} // namespace SRPWeatherSystem

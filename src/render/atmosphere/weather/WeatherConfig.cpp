/*
 * Registers the weather data with the engine's type description and derives a few facts from it. A
 * WeatherConfig holds the weathers and the queues that name them by ID, and points to a height
 * mask for the rain. The small getters are worked out afresh at every call and store nothing, so
 * edited values count at once.
 */
#include "render/atmosphere/weather/WeatherConfig.h"

#include <algorithm>

namespace SRPWeatherSystem {

// The registered name "WeatherID" starts with a capital while the member does not. The string is
// what gets registered, so renaming a member leaves the name unchanged, and the two have to be
// edited separately.
void WeatherInfo::Describe(TypeBuilder<WeatherInfo>& type) {
    type.Field("WeatherID", &WeatherInfo::weatherID)
        .Field("weatherType", &WeatherInfo::weatherType)
        .Field("skyColorGradient", &WeatherInfo::skyColorGradient)
        .Field("forceMainLightIntensity", &WeatherInfo::forceMainLightIntensity)
        .Field("mainLightIntensity", &WeatherInfo::mainLightIntensity)
        .Field("forceMainLightShadowIntensity", &WeatherInfo::forceMainLightShadowIntensity)
        .Field("mainLightShadowIntensity", &WeatherInfo::mainLightShadowIntensity)
        .Field("cloudThickness", &WeatherInfo::cloudThickness)
        .Field("cloudSpeed", &WeatherInfo::cloudSpeed)
        .Field("cloudColor", &WeatherInfo::cloudColor)
        .Field("cloudBottomColor", &WeatherInfo::cloudBottomColor)
        .Field("starIntensity", &WeatherInfo::starIntensity)
        .Field("rainColor", &WeatherInfo::rainColor)
        .Field("rainSpeed", &WeatherInfo::rainSpeed)
        .Field("rainIntensity", &WeatherInfo::rainIntensity)
        .Field("rainTexScale", &WeatherInfo::rainTexScale)
        .Field("rainDepth", &WeatherInfo::rainDepth)
        .Field("stormIntensity", &WeatherInfo::stormIntensity)
        .Field("stormColor", &WeatherInfo::stormColor)
        .Field("timeLength", &WeatherInfo::timeLength)
        .Field("gradientTime", &WeatherInfo::gradientTime)
        .Field("forceGrassColor", &WeatherInfo::forceGrassColor)
        .Field("grassColor", &WeatherInfo::grassColor)
        .Field("forceFog", &WeatherInfo::forceFog)
        .Field("fogColor", &WeatherInfo::fogColor)
        .Field("heightFog", &WeatherInfo::heightFog);
}

// The queue holds plain numbers; `WeatherSystem::ReadQueues` turns them into weathers and
// complains about those it does not find.
void WeatherQueue::Describe(TypeBuilder<WeatherQueue>& type) { type.Field("weatherQueueID", &WeatherQueue::weatherQueueID); }

ENGINE_DESCRIBE(WeatherHeightMask) {
    type.Field("cameraPosHeight", &WeatherHeightMask::cameraPosHeight)
        .Field("heightmapInfo", &WeatherHeightMask::heightmapInfo)
        .Field("terrainHeightMap", &WeatherHeightMask::terrainHeightMap);
}

ENGINE_DESCRIBE(WeatherConfig) {
    // `ENGINE_TYPE` names ScriptableObject alone as the base, so the fields of the second base,
    // SunRays, are added by hand here. Without this call they would be missing from the
    // description.
    SunRays::Describe(type);
    type.Field("autoTime", &WeatherConfig::autoTime)
        .Field("updateSpeed", &WeatherConfig::updateSpeed)
        .Field("weatherInfos", &WeatherConfig::weatherInfos)
        .Field("weatherQueues", &WeatherConfig::weatherQueues)
        .Field("dayLength", &WeatherConfig::dayLength)
        .Field("dayNight", &WeatherConfig::dayNight)
        .Field("mainLightIntensity", &WeatherConfig::mainLightIntensity)
        .Field("mainLightShadowIntensity", &WeatherConfig::mainLightShadowIntensity)
        .Field("sunColor", &WeatherConfig::sunColor)
        .Field("mainLightAngleMove", &WeatherConfig::mainLightAngleMove)
        .Field("mainLightAngle", &WeatherConfig::mainLightAngle)
        .Field("mainLightAngleY", &WeatherConfig::mainLightAngleY)
        .Field("fogColor", &WeatherConfig::fogColor)
        .Field("heightFog", &WeatherConfig::heightFog)
        .Field("grassColor", &WeatherConfig::grassColor)
        .Field("lightmapGradient", &WeatherConfig::lightmapGradient)
        .Field("cloudFlow", &WeatherConfig::cloudFlow)
        .Field("cloudShapParams", &WeatherConfig::cloudShapParams)
        .Field("cloudThicknessParams", &WeatherConfig::cloudThicknessParams)
        .Field("cloudUVScale", &WeatherConfig::cloudUVScale)
        .Field("cloudShap", &WeatherConfig::cloudShap)
        .Field("cloudNoise", &WeatherConfig::cloudNoise)
        .Field("cloudNormal1", &WeatherConfig::cloudNormal1)
        .Field("cloudNormal2", &WeatherConfig::cloudNormal2)
        .Field("rainTex", &WeatherConfig::rainTex)
        .Field("starScale", &WeatherConfig::starScale)
        .Field("starIntensity", &WeatherConfig::starIntensity)
        .Field("starTex", &WeatherConfig::starTex)
        .Field("heightMask", &WeatherConfig::heightMask)
        .Field("sunShaftIntensity", &WeatherConfig::sunShaftIntensity)
        .Field("lightmapCount", &WeatherConfig::lightmapCount)
        .Field("rainWindTex", &WeatherConfig::rainWindTex)
        .Field("refreshEditor", &WeatherConfig::refreshEditor);
}

// Looks at the keys alone, not at the curve between them. Keys of 1, 0 and 1 give true; keys that
// are all above 0, or all at 0 or below, give false. A curve without keys gives false as well,
// because `any_of` finds nothing in an empty list. `WeatherSetting::Begin` uses the answer to
// choose whose night darkens the scene.
bool WeatherConfig::HasNights() const {
    const auto isDay = [](const Keyframe& key) { return key.value > 0; };
    return std::ranges::any_of(dayNight.keys, isDay) && !std::ranges::all_of(dayNight.keys, isDay);
}

// The position is the middle in x and z but the top in y, so the floor is found by taking off the
// whole depth `w`, not half of it. With a position of (100, 50, 200), a depth of 80 and a size of
// 60 by 40, the least corner is (70, -30, 180). Note that `heightmapInfo.y` runs along z.
Vector3 WeatherHeightMask::GetMin() const {
    return {cameraPosHeight.x - heightmapInfo.x / 2, cameraPosHeight.y - cameraPosHeight.w, cameraPosHeight.z - heightmapInfo.y / 2};
}

// The opposite corner: in the same example (130, 50, 220). Here y is taken as it stands, since it
// is the top already.
Vector3 WeatherHeightMask::GetMax() const {
    return {cameraPosHeight.x + heightmapInfo.x / 2, cameraPosHeight.y, cameraPosHeight.z + heightmapInfo.y / 2};
}

} // namespace SRPWeatherSystem

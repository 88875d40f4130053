#include "render/atmosphere/weather/WeatherSystem.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <cmath>

namespace SRPWeatherSystem {

// Something without a length counts as over.
static float ShareOf(float passed, float length) { return length > 0 ? passed / length : 1; }

static bool Rains(const WeatherInfo& weather) {
    return weather.weatherType == WeatherType::rain || weather.weatherType == WeatherType::rainStorm;
}

bool WeatherSystem::InitWeatherCycle(Ref<const WeatherConfig> weatherConfig, float time) {
    config = std::move(weatherConfig);
    for (const WeatherInfo& weather : config->weatherInfos)
        if (!weathers.emplace(weather.weatherID, &weather).second) Debug::LogError(Format("包含了天气: {0}", weather.weatherType));
    if (weathers.empty()) return false;
    if (!config->rainTex && std::ranges::any_of(config->weatherInfos, &Rains))
        Debug::LogWarning("[WeatherSystem] Its rain cannot be seen without the config's `rainTex`, a picture of drops");
    ReadQueues();
    lastWeather = queues[0][0];
    curWeather = TakeFromQueue();
    GetWeather(curWeather->weatherType).Init(curWeather->timeLength);
    dayPassTime = time;
    return true;
}

void WeatherSystem::ReadQueues() {
    const auto complain = [](size_t queue, std::string_view text) {
        Debug::LogError(Format("[WeatherSystem] Weather queue {0} {1}", queue, text));
    };
    for (size_t i = 0; i < config->weatherQueues.size(); ++i) {
        const std::vector<int>& ids = config->weatherQueues[i].weatherQueueID;
        Queue queue;
        for (const int id : ids)
            if (const WeatherInfo* weather = GetWeatherInfo(id))
                queue.push_back(weather);
            else
                complain(i, Format("names the unknown weather {0}", id));
        if (ids.empty()) complain(i, "is empty");
        if (i == 0 && ids.size() == 1 && !queue.empty()) complain(i, "needs two weathers: the first one blends into the second");
        if (!queue.empty()) queues.push_back(std::move(queue));
    }
    if (!queues.empty()) return;
    if (config->weatherQueues.empty()) Debug::LogError("[WeatherSystem] There is no weather queue");
    queues.push_back({&config->weatherInfos.front()});
}

const WeatherInfo* WeatherSystem::GetWeatherInfo(int weatherID) const {
    const auto found = weathers.find(weatherID);
    return found == weathers.end() ? nullptr : found->second;
}

void WeatherSystem::SetNextWeather(int weatherID) {
    const WeatherInfo* weather = GetWeatherInfo(weatherID);
    if (!weather) return Debug::LogError(Format("[WeatherSystem] There is no weather {0}", weatherID));
    if (nextWeather) return;
    nextWeather = weather;
    isQueueEnd = true;
}

// Areas.

void WeatherSystem::AddWeatherSpecialArea(const WeatherSpecialAreaAgent& agent) {
    const WeatherSpecialArea& area = agent.weatherSpecialArea;
    const auto isSame = [&](const Area& other) {
        return other.agent && other.agent->weatherSpecialArea.weatherSpecialAreaID == area.weatherSpecialAreaID;
    };
    if (std::ranges::any_of(areas, isSame)) return;
    const WeatherInfo *ring = GetWeatherInfo(area.gradientWeatherID), *inside = GetWeatherInfo(area.loopWeatherID);
    if (!ring || !inside)
        return Debug::LogError(Format("[WeatherSystem] Special area {0} names the unknown weather {1}", area.weatherSpecialAreaID,
                                      ring ? area.loopWeatherID : area.gradientWeatherID));
    areas.push_back({&agent, ring, inside});
    Debug::Log("加入了特殊区域");
}

void WeatherSystem::RemoveWeatherSpecialArea(const WeatherSpecialArea& area) {
    std::erase_if(areas, [&](const Area& other) {
        return !other.agent || other.agent->weatherSpecialArea.weatherSpecialAreaID == area.weatherSpecialAreaID;
    });
}

const WeatherSystem::Area* WeatherSystem::GetActiveSpecialArea(const Vector3& eye) const {
    const auto found = std::ranges::find_if(areas, [&](const Area& area) {
        return area.agent && Maths::Distance(eye, area.agent->weatherSpecialArea.worldPos) < area.agent->weatherSpecialArea.rangeRadius;
    });
    return found == areas.end() ? nullptr : &*found;
}

// Time.

void WeatherSystem::FollowTime(float deltaTime) {
    weatherSystemTime += deltaTime;
    weatherPassTime += deltaTime;
    dayPassTime += deltaTime;
    if (dayPassTime >= config->dayLength) dayPassTime = 0;
    if (deltaTime > 0 && weatherPassTime >= curWeather->timeLength) {
        // The time left over counts for the next weather, so that the same weathers come at any frame rate.
        weatherPassTime = std::min(weatherPassTime - curWeather->timeLength, deltaTime);
        ChangeWeather();
    }
    GetWeather(curWeather->weatherType).Update(deltaTime);
}

void WeatherSystem::ChangeWeather() {
    lastWeather = curWeather;
    const bool isForced = nextWeather;
    curWeather = isForced ? std::exchange(nextWeather, nullptr) : TakeFromQueue();
    GetWeather(curWeather->weatherType).Init(curWeather->timeLength);
    if (!isForced) Debug::Log(Format("更换天气 : {0}", curWeather->weatherType));
}

const WeatherInfo* WeatherSystem::TakeFromQueue() {
    if (std::exchange(isQueueEnd, false) || ++queuePosition >= queues[queueIndex].size()) {
        queuePosition = 0;
        queueIndex = (queueIndex + 1) % queues.size();
    }
    return queues[queueIndex][queuePosition];
}

// Sets all that a weather may force to the values of the hour.
void WeatherSystem::FollowDay() {
    dayNightTime = ShareOf(dayPassTime, config->dayLength);
    const auto light = [&](const AnimationCurve& ofWeather, const AnimationCurve& ofDay) {
        return (ofWeather.keys.empty() ? ofDay : ofWeather).Evaluate(dayNightTime);
    };
    sunColor = config->sunColor.Evaluate(dayNightTime);
    fogColor = config->fogColor.Evaluate(dayNightTime);
    heightFog = config->heightFog.Evaluate(dayNightTime);
    grassColor = config->grassColor.Evaluate(dayNightTime);
    mainLightIntensity = light(curWeather->mainLightIntensity, config->mainLightIntensity);
    mainLightShadowIntensity = light(curWeather->mainLightShadowIntensity, config->mainLightShadowIntensity);
    lightmapGradient = config->lightmapGradient.Evaluate(dayNightTime);
    starIntensity = config->starIntensity;
    if (config->mainLightAngleMove) mainLightAngle = config->mainLightAngle.Evaluate(dayNightTime);
}

// Looks.

void WeatherSystem::Update(const Vector3& eye, float deltaTime) {
    FollowTime(deltaTime);
    FollowDay();
    const float progress = ShareOf(weatherPassTime, curWeather->timeLength),
                blend = std::min(ShareOf(weatherPassTime, curWeather->gradientTime), 1.0f);
    const Area* place = GetActiveSpecialArea(eye);
    const auto showCurrent = [&] {
        Show(*curWeather, progress, blend);
        if (place || weatherPassTime <= curWeather->gradientTime) BlendFrom(*lastWeather, blend);
    };
    if (place) {
        const WeatherSpecialArea& area = place->agent->weatherSpecialArea;
        const float half = (area.rangeRadius - area.rangeLoop) / 2, inRing = Maths::Distance(eye, area.worldPos) - area.rangeLoop;
        if (inRing <= 0)
            Show(*place->inside, 1, blend);
        else if (inRing <= half) {
            Show(*place->inside, 1, 1 - inRing / half);
            BlendFrom(*place->ring, 1 - inRing / half);
        } else {
            showCurrent();
            BlendTo(*place->ring, 2 - inRing / half);
        }
    } else
        showCurrent();
    rainTime += rainSpeed * deltaTime;
    for (float* layer : {&rainTime.x, &rainTime.y, &rainTime.z, &rainTime.w}) *layer -= std::floor(*layer);
}

WeatherSystem::Sky WeatherSystem::SkyOf(const WeatherInfo& weather, float progress) {
    return {weather.skyColorGradient.Evaluate(progress), weather.cloudColor.Evaluate(progress), weather.cloudBottomColor.Evaluate(progress),
            weather.cloudSpeed.Evaluate(progress), weather.cloudThickness.Evaluate(progress)};
}

void WeatherSystem::SetSky(const Sky& sky) {
    skyColor = sky.color, cloudColor = sky.cloudColor, cloudBottomColor = sky.cloudBottomColor;
    cloudSpeed = sky.cloudSpeed, cloudThickness = sky.cloudThickness;
}

void WeatherSystem::Switch(const WeatherInfo& weather) {
    const bool isDay = config->dayNight.Evaluate(dayNightTime) > 0;
    enableRainStorm = weather.weatherType == WeatherType::rainStorm;
    enableRain = Rains(weather);
    enableSunShaft = isDay && !enableRainStorm && !(enableRain && weatherPassTime > weather.gradientTime);
    enableNight = !isDay;
}

void WeatherSystem::SetDrops(const WeatherInfo& weather) {
    rainColor = weather.rainColor, rainDepth = weather.rainDepth, rainTexScale = weather.rainTexScale;
}

void WeatherSystem::Show(const WeatherInfo& weather, float progress, float blend) {
    SetSky(SkyOf(weather, progress));
    stormColor = weather.stormColor, stormIntensity = weather.stormIntensity;
    rainIntensity = weather.rainIntensity, rainSpeed = weather.rainSpeed;
    SetDrops(weather);
    if (weather.forceMainLightIntensity) mainLightIntensity = weather.mainLightIntensity.Evaluate(blend);
    if (weather.forceMainLightShadowIntensity) mainLightShadowIntensity = weather.mainLightShadowIntensity.Evaluate(blend);
    if (weather.forceGrassColor) grassColor = weather.grassColor.Evaluate(blend);
    if (weather.forceFog) fogColor = weather.fogColor.Evaluate(blend), heightFog = weather.heightFog.Evaluate(blend);
    Switch(weather);
}

// Blends from the end of the previous weather to what is shown now.
void WeatherSystem::BlendFrom(const WeatherInfo& before, float blend) {
    const auto from = [&](const auto& start, auto& value) { value = Maths::Lerp(start, value, blend); };
    const auto end = [&](bool isForced, const auto& own, const auto& ofHour) {
        return isForced ? own.Evaluate(1) : ofHour.Evaluate(dayNightTime);
    };
    const Sky sky = SkyOf(before, 1);
    from(sky.color, skyColor), from(sky.cloudColor, cloudColor), from(sky.cloudBottomColor, cloudBottomColor);
    from(sky.cloudSpeed, cloudSpeed), from(sky.cloudThickness, cloudThickness);
    from(before.starIntensity.Evaluate(1), starIntensity);
    from(before.rainIntensity, rainIntensity), from(before.rainSpeed, rainSpeed), from(before.stormIntensity, stormIntensity);
    from(end(before.forceMainLightIntensity, before.mainLightIntensity, config->mainLightIntensity), mainLightIntensity);
    from(end(before.forceMainLightShadowIntensity, before.mainLightShadowIntensity, config->mainLightShadowIntensity),
         mainLightShadowIntensity);
    from(end(before.forceGrassColor, before.grassColor, config->grassColor), grassColor);
    from(end(before.forceFog, before.fogColor, config->fogColor), fogColor);
    from(end(before.forceFog, before.heightFog, config->heightFog), heightFog);
    if (enableRain || !Rains(before) || blend >= 1) return;
    enableRain = true; // the last drops, weaker until the blend is over
    SetDrops(before);
}

// Blends from what is shown now to the weather of a ring.
void WeatherSystem::BlendTo(const WeatherInfo& weather, float blend) {
    const auto to = [&](auto& value, const auto& end) { value = Maths::Lerp(value, end, blend); };
    const Sky sky = SkyOf(weather, 1);
    to(skyColor, sky.color), to(cloudColor, sky.cloudColor), to(cloudBottomColor, sky.cloudBottomColor);
    to(cloudSpeed, sky.cloudSpeed), to(cloudThickness, sky.cloudThickness);
    to(rainIntensity, weather.rainIntensity), to(rainSpeed, weather.rainSpeed);
    stormColor = weather.stormColor, stormIntensity = weather.stormIntensity;
    const bool rainsStill = enableRain && blend < 1;
    if (Rains(weather) || !rainsStill) SetDrops(weather);
    if (weather.forceMainLightIntensity) to(mainLightIntensity, weather.mainLightIntensity.Evaluate(blend));
    if (weather.forceMainLightShadowIntensity) to(mainLightShadowIntensity, weather.mainLightShadowIntensity.Evaluate(blend));
    if (weather.forceGrassColor) to(grassColor, weather.grassColor.Evaluate(blend));
    if (weather.forceFog) to(fogColor, weather.fogColor.Evaluate(blend)), to(heightFog, weather.heightFog.Evaluate(blend));
    Switch(weather);
    enableRain |= rainsStill;
}

} // namespace SRPWeatherSystem

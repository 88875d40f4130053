/*
 * Keeps the clocks of weather and day, picks the weathers from their queues and blends their
 * looks. `Update` moves the time on, reads the day's values, shows the end state of one weather
 * and blends others over it; a special area near the eye can add to the blend or replace it. The
 * results lie in the object's own look fields and flags, where WeatherSetting reads them.
 * `InitWeatherCycle` must have returned true before `Update` is called.
 */
#include "render/atmosphere/weather/WeatherSystem.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/atmosphere/day/DayNightStartup.h"

#include <algorithm>
#include <cmath>

namespace SRPWeatherSystem {

// Something without a length counts as over.
static float ShareOf(float passed, float length) { return length > 0 ? passed / length : 1; }

// Snow and Blizzard do not count, so they show no drops.
static bool Rains(const WeatherInfo& weather) {
    return weather.weatherType == WeatherType::rain || weather.weatherType == WeatherType::rainStorm;
}

bool WeatherSystem::InitWeatherCycle(Ref<const WeatherConfig> weatherConfig, float time) {
    config = std::move(weatherConfig);
    // The map and the queues point into the config's own list, so it must not grow or shrink while
    // the system lives. Of two weathers with the same ID the first is kept.
    for (const WeatherInfo& weather : config->weatherInfos)
        if (!weathers.emplace(weather.weatherID, &weather).second) Debug::LogError(Format("包含了天气: {0}", weather.weatherType));
    // `ReadQueues` falls back on the first weather and so needs at least one.
    if (weathers.empty()) return false;
    if (!config->rainTex && std::ranges::any_of(config->weatherInfos, &Rains))
        Debug::LogWarning("[WeatherSystem] Its rain cannot be seen without the config's `rainTex`, a picture of drops");
    ReadQueues();
    // The cycle opens as a blend: with a first queue of A, B, C it starts at B, coming from A.
    lastWeather = queues[0][0];
    curWeather = TakeFromQueue();
    GetWeather(curWeather->weatherType).Init(curWeather->timeLength);
    dayPassTime = time;
    return true;
}

// Afterwards there is at least one queue and none is empty, which `TakeFromQueue` needs for its
// remainder and its indices. Messages count queues as the config does, since dropped ones shift
// the positions in `queues`.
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
        // Just the first queue is checked for this, because the opening blend takes its first two
        // entries.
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
    // A request waits until the current weather's time is up. Until then it holds its place, and
    // further ones are ignored.
    if (nextWeather) return;
    nextWeather = weather;
    // After the forced weather the rest of the running queue is skipped. With queues A, B, C and
    // D, forcing X during B gives X and then D.
    isQueueEnd = true;
}

// Areas.

void WeatherSystem::AddWeatherSpecialArea(const WeatherSpecialAreaAgent& agent) {
    const WeatherSpecialArea& area = agent.weatherSpecialArea;
    const auto isSame = [&](const Area& other) {
        return other.agent && other.agent->weatherSpecialArea.weatherSpecialAreaID == area.weatherSpecialAreaID;
    };
    if (std::ranges::any_of(areas, isSame)) return;
    // Looked up once, so changing the IDs of an area that has been added has no effect.
    const WeatherInfo *ring = GetWeatherInfo(area.gradientWeatherID), *inside = GetWeatherInfo(area.loopWeatherID);
    if (!ring || !inside)
        return Debug::LogError(Format("[WeatherSystem] Special area {0} names the unknown weather {1}", area.weatherSpecialAreaID,
                                      ring ? area.loopWeatherID : area.gradientWeatherID));
    areas.push_back({&agent, ring, inside});
    Debug::Log("加入了特殊区域");
}

void WeatherSystem::RemoveWeatherSpecialArea(const WeatherSpecialArea& area) {
    std::erase_if(areas, [&](const Area& other) {
        // Entries whose agent has gone are cleared out on the way.
        return !other.agent || other.agent->weatherSpecialArea.weatherSpecialAreaID == area.weatherSpecialAreaID;
    });
}

// Where areas overlap, the one added first wins. An agent that is off lies at infinity, which is
// not below any radius.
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
    // Without the test for a step above 0, a weather of length 0 would change in every frame even
    // while time stands still. The time carried over is capped at one step, so a surplus cannot
    // pile up over very short weathers.
    if (deltaTime > 0 && weatherPassTime >= curWeather->timeLength) {
        // The time left over counts for the next weather, so that the same weathers come at any frame rate.
        weatherPassTime = std::min(weatherPassTime - curWeather->timeLength, deltaTime);
        ChangeWeather();
    }
    GetWeather(curWeather->weatherType).Update(deltaTime);
}

void WeatherSystem::ChangeWeather() {
    // Has to be noted before `curWeather` is replaced, as the blend starts from it.
    lastWeather = curWeather;
    const bool isForced = nextWeather;
    curWeather = isForced ? std::exchange(nextWeather, nullptr) : TakeFromQueue();
    GetWeather(curWeather->weatherType).Init(curWeather->timeLength);
    if (!isForced) Debug::Log(Format("更换天气 : {0}", curWeather->weatherType));
}

const WeatherInfo* WeatherSystem::TakeFromQueue() {
    // The position moves on before it is compared. Queues A, B and C, starting at B, go on with C,
    // A, B. A finished or cut-off queue hands over to the next one, and the last to the first.
    if (std::exchange(isQueueEnd, false) || ++queuePosition >= queues[queueIndex].size()) {
        queuePosition = 0;
        queueIndex = (queueIndex + 1) % queues.size();
    }
    return queues[queueIndex][queuePosition];
}

// Runs before any look is made, because `LookOf` reads `dayNightTime` and the shafts depend on
// `enableNight`.
void WeatherSystem::FollowDay() {
    // After 7.5 of 30 seconds this is 0.25; a day without a length gives 1.
    dayNightTime = ShareOf(dayPassTime, config->dayLength);
    enableNight = config->dayNight.Evaluate(dayNightTime) <= 0;
    sunColor = config->sunColor.Evaluate(dayNightTime);
    lightmapGradient = config->lightmapGradient.Evaluate(dayNightTime);
    if (config->mainLightAngleMove) mainLightAngle = config->mainLightAngle.Evaluate(dayNightTime);
}

// Looks.

// Moves a picture that repeats itself.
static void Move(Vector4& way, const Vector4& step) {
    // Whole steps are dropped, which a repeating picture does not show: 1.25 becomes 0.25 and
    // -0.25 becomes 0.75. The numbers stay small and keep their precision however long the weather
    // runs.
    way = Vector4::Each([](float at) { return at - std::floor(at); }, way + step);
}

void WeatherSystem::Update(const Vector3& eye, float deltaTime) {
    FollowTime(deltaTime);
    FollowDay();
    const Area* place = GetActiveSpecialArea(eye);
    float away = 2; // from the inside of the area; 1 in the middle of its ring
    if (place) {
        const WeatherSpecialArea& area = place->agent->weatherSpecialArea;
        const float inRing = Maths::Distance(eye, area.worldPos) - area.rangeLoop;
        // With ranges of 100 and 80, a distance of 70 gives 0, 85 gives 0.5, 90 gives 1 and 95
        // gives 1.5. The divisor is above 0 here, since the distance lies beyond `rangeLoop` and
        // below `rangeRadius`.
        away = inRing > 0 ? 2 * inRing / (area.rangeRadius - area.rangeLoop) : 0;
    }
    // The inner half of the ring blends from the ring's weather to the inside one, the outer half
    // from the scene's weather to the ring's. At 1 both give the ring's weather alone, so crossing
    // the middle shows no jump.
    if (away <= 1) {
        ShowEndOf(*place->ring);
        BlendTo(*place->inside, 1, 1 - away);
    } else {
        ShowEndOf(*lastWeather);
        BlendTo(*curWeather, ShareOf(weatherPassTime, curWeather->timeLength), ShareOf(weatherPassTime, curWeather->gradientTime));
        if (place) BlendTo(*place->ring, 1, 2 - away);
    }
    // Comes after the blending, so the drops and clouds move at the speeds just mixed.
    Move(rainTime, rainSpeed * deltaTime);
    Move(cloudWay, config->cloudFlow * (0.01f * cloudSpeed * deltaTime));
}

// `progress` drives the curves that span the weather, `blend` those of forced values, and the rest
// follows the hour of the day.
WeatherLook WeatherSystem::LookOf(const WeatherInfo& weather, float progress, float blend) const {
    const auto choose = [&](bool isForced, const auto& own, const auto& ofDay) {
        return isForced ? own.Evaluate(blend) : ofDay.Evaluate(dayNightTime);
    };
    const auto light = [&](bool isForced, const AnimationCurve& own, const AnimationCurve& ofDay) {
        // A weather's own curve counts even when it is not forced: it then runs over the day in
        // place of the config's. An empty one leaves the config's.
        return choose(isForced, own, own.keys.empty() ? ofDay : own);
    };
    // Darkens a weather's own colours by the hour. The config's fog gradients do not pass through
    // here, as they already run over the day.
    const auto dim = [&](const Gradient& own, float time) { return SrpEngine::Lightmap::Dimmed(own.Evaluate(time), hour); };
    return {.skyColor = dim(weather.skyColorGradient, progress),
            .cloudColor = dim(weather.cloudColor, progress),
            .cloudBottomColor = dim(weather.cloudBottomColor, progress),
            .grassColor = choose(weather.forceGrassColor, weather.grassColor, config->grassColor),
            .heightFog = weather.forceFog ? dim(weather.heightFog, blend) : config->heightFog.Evaluate(dayNightTime),
            .fogColor = weather.forceFog ? dim(weather.fogColor, blend) : config->fogColor.Evaluate(dayNightTime),
            .cloudSpeed = weather.cloudSpeed.Evaluate(progress),
            .cloudThickness = weather.cloudThickness.Evaluate(progress),
            .starIntensity = config->starIntensity,
            .stormIntensity = weather.stormIntensity,
            .mainLightIntensity = light(weather.forceMainLightIntensity, weather.mainLightIntensity, config->mainLightIntensity),
            .mainLightShadowIntensity =
                light(weather.forceMainLightShadowIntensity, weather.mainLightShadowIntensity, config->mainLightShadowIntensity),
            .rainSpeed = weather.rainSpeed,
            .rainIntensity = weather.rainIntensity};
}

void WeatherSystem::SetDrops(const WeatherInfo& weather) {
    rainColor = weather.rainColor, rainDepth = weather.rainDepth, rainTexScale = weather.rainTexScale;
}

void WeatherSystem::ShowEndOf(const WeatherInfo& weather) {
    static_cast<WeatherLook&>(*this) = LookOf(weather, 1, 1);
    // Replaces the config's stars with the end of the weather's curve. `LookOf` gives the config's
    // value again, so a following `BlendTo` leads back to it: from 0 towards 1, half a blend shows
    // 0.5.
    if (!weather.starIntensity.keys.empty()) starIntensity = weather.starIntensity.Evaluate(1);
    SetDrops(weather);
    enableRain = Rains(weather);
    // Needs `enableRain` from the line above.
    enableSunShaft = !enableNight && !enableRain;
}

// Blends from what is shown now.
void WeatherSystem::BlendTo(const WeatherInfo& weather, float progress, float blend) {
    const WeatherLook look = LookOf(weather, progress, std::min(blend, 1.0f));
    const auto mix = [&](auto... values) { ((this->*values = Maths::Lerp(this->*values, look.*values, blend)), ...); };
    using L = WeatherLook;
    // A field added to WeatherLook must be listed here too, or it would stay at the value that
    // `ShowEndOf` gave it.
    mix(&L::skyColor, &L::cloudColor, &L::cloudBottomColor, &L::grassColor, &L::heightFog, &L::fogColor, &L::cloudSpeed, &L::cloudThickness,
        &L::starIntensity, &L::stormIntensity, &L::mainLightIntensity, &L::mainLightShadowIntensity, &L::rainSpeed, &L::rainIntensity);
    const bool rains = Rains(weather), isOver = blend >= 1;
    // Colour, depth and scale of the drops switch at once and are not mixed. This line needs the
    // old `enableRain`, so it stands before the next one changes it. From rain to sunny, half a
    // blend keeps the old drops falling; at 1 the rain goes off.
    if (rains || !enableRain || isOver) SetDrops(weather); // else the last drops fall, weaker until the blend is over
    enableRain = rains || (enableRain && !isOver);
    enableRainStorm = weather.weatherType == WeatherType::rainStorm;
    stormColor = weather.stormColor;
    // Under coming rain, shafts that were there last until the blend is over, but a rainStorm ends
    // them at once. Under other weathers they show whenever it is day.
    enableSunShaft = rains ? enableSunShaft && !enableRainStorm && !isOver : !enableNight;
}

} // namespace SRPWeatherSystem

#pragma once

#include "render/atmosphere/weather/WeatherConfig.h"
#include "render/atmosphere/weather/WeatherRainStorm.h"
#include "render/atmosphere/weather/WeatherSpecialArea.h"

#include <map>

namespace SRPWeatherSystem {

// All that blends from weather to weather.
struct WeatherLook {
    Color skyColor, cloudColor, cloudBottomColor, grassColor, heightFog, fogColor;
    float cloudSpeed = 0, cloudThickness = 0, starIntensity = 0, stormIntensity = 0;
    float mainLightIntensity = 0, mainLightShadowIntensity = 0;
    Vector4 rainSpeed, rainIntensity;
};

// Plays the weathers of a configuration one after the other, and works out what the sky looks like meanwhile.
class WeatherSystem : public WeatherLook {
public:
    Color hour = Color::white; // of a day that passes outside: it dims the colours that weathers have by themselves

    // Values for this frame, as those above.
    bool enableSunShaft = false, enableNight = false, enableRain = false, enableRainStorm = false, enableSnow = false;
    Color stormColor, sunColor, rainColor;
    Vector4 rainTexScale, rainDepth;
    Vector4 rainTime, cloudWay; // how far their pictures have moved, less whole pictures
    float weatherSystemTime = 0, dayNightTime = 0, lightmapGradient = 0, mainLightAngle = 0;
    Vector4 lightmapUVs = {0, 0, 0.5f, 0};

    // Logs mistakes in the table and works without the wrong entries. Returns false if there are no weathers at all.
    bool InitWeatherCycle(Ref<const WeatherConfig> weatherConfig, float time);
    void Update(const Vector3& eye, float deltaTime); // what the camera sees depends on where it is

    void SetNextWeather(int weatherID); // once the current one is over; then the next queue goes on. The first of several calls counts
    void SetTime(float time) { dayPassTime = time; }
    float GetTime() const { return dayPassTime; }
    const WeatherInfo* GetWeatherInfo(int weatherID) const; // null if there is none
    IWeather& GetWeather(WeatherType type) { return type == WeatherType::rainStorm ? rainStorm : calm; }
    const WeatherRainStorm& GetRainStorm() const { return rainStorm; }

    void AddWeatherSpecialArea(const WeatherSpecialAreaAgent& agent);
    void RemoveWeatherSpecialArea(const WeatherSpecialArea& area);

private:
    struct Area {
        WeakRef<const WeatherSpecialAreaAgent> agent;
        const WeatherInfo *ring, *inside;
    };
    using Queue = std::vector<const WeatherInfo*>;

    Ref<const WeatherConfig> config; // whose weathers these point to
    std::map<int, const WeatherInfo*> weathers;
    std::vector<Queue> queues;
    std::vector<Area> areas;
    const WeatherInfo *curWeather = nullptr, *lastWeather = nullptr, *nextWeather = nullptr;
    size_t queueIndex = 0, queuePosition = 0;
    bool isQueueEnd = false;
    float dayPassTime = 0, weatherPassTime = 0;
    IWeather calm;
    WeatherRainStorm rainStorm;

    void ReadQueues();
    const WeatherInfo* TakeFromQueue();
    void FollowTime(float deltaTime);
    void ChangeWeather();
    void FollowDay();
    const Area* GetActiveSpecialArea(const Vector3& eye) const;

    WeatherLook LookOf(const WeatherInfo& weather, float progress, float blend) const;
    void SetDrops(const WeatherInfo& weather);
    void ShowEndOf(const WeatherInfo& weather);
    void BlendTo(const WeatherInfo& weather, float progress, float blend);
};

} // namespace SRPWeatherSystem

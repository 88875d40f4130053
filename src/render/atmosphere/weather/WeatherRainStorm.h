#pragma once

#include "engine/object/maths/Maths.h"

#include <array>

namespace SRPWeatherSystem {

using namespace Engine;

// What a type of weather does while it lasts. Most do nothing.
class IWeather {
public:
    virtual ~IWeather() = default;
    virtual void Init(float /*weatherEndTime*/) {} // when it begins, with its length
    virtual void Update(float /*deltaTime*/) {}
};

// Lightning: four places strike one after the other, each with some short flashes and a long one.
class WeatherRainStorm : public IWeather {
public:
    static constexpr size_t maxCount = 4;

    void Init(float weatherEndTime) override;
    void Update(float deltaTime) override;

    std::array<Vector4, maxCount> GetStormPosArrary() const; // with the ranges of their light
    std::array<float, maxCount> GetStormBrightnessArrary() const;

private:
    struct StormInfo {
        int smallCount = 0; // flashes to come
        float passTime = 0, waitTime = 0, flashEnd = 0;
        Vector3 pos;
        float lightRange = 0, brightness = 0;
    };
    std::array<StormInfo, maxCount> stormInfos;
    float endTime = 0, passTime = 0;
    float strength = 0; // grows when the weather begins and falls before it ends

    static void Flash(StormInfo& storm);
    static void Strike(StormInfo& storm);
    static Vector3 GetRangeCameraPos();
};

} // namespace SRPWeatherSystem

#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

#include <limits>

namespace SRPWeatherSystem {

using namespace Engine;

// A place with a weather of its own. In the ring round it lies a second weather, into which both sides blend.
struct WeatherSpecialArea {
    static constexpr Vector3 outOfReach = Vector3::one * std::numeric_limits<float>::infinity();

    int weatherSpecialAreaID = 0; // two with the same one count as one
    std::string tips;             // these two: notes for authors
    int defaultWeatherID = 0;
    int gradientWeatherID = 0, loopWeatherID = 0; // in the ring, and within it
    float rangeRadius = 100, rangeLoop = 80;      // of the ring, outside and inside
    Vector3 worldPos = outOfReach;

    static void Describe(TypeBuilder<WeatherSpecialArea>& type);
};

// Places an area where its object stands when it is enabled. While it is off, the area has no weather.
class WeatherSpecialAreaAgent : public ScriptBehaviour {
    ENGINE_TYPE(WeatherSpecialAreaAgent, ScriptBehaviour)

public:
    WeatherSpecialArea weatherSpecialArea;
    bool drawRange = true; // for authors

private:
    void OnEnable() override { weatherSpecialArea.worldPos = transform->GetPosition(); }
    void OnDisable() override { weatherSpecialArea.worldPos = WeatherSpecialArea::outOfReach; }
};

} // namespace SRPWeatherSystem

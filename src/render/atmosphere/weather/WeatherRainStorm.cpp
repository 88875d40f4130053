/*
 * Runs the lightning of a storm as four independent places, each with its own wait, clock and
 * brightness. `Update` lets a place wait, then hands it to `Flash`, which shapes the brightness
 * and calls `Strike` to draw a new place and wait when the series is over. A common strength fades
 * the whole storm in and out and is applied when the brightnesses are read. `Init` has to come
 * first, as it supplies the length for the fade.
 */
#include "render/atmosphere/weather/WeatherRainStorm.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/object/maths/Random.h"

#include <algorithm>
#include <cmath>

namespace SRPWeatherSystem {

static constexpr float flashSmallTime = 0.22f, flashBigTime = 0.82f, fadeTime = 2; // seconds

// The waits of 0, 1, 2 and 3 seconds keep the four places from starting together.
void WeatherRainStorm::Init(float weatherEndTime) {
    endTime = weatherEndTime;
    passTime = strength = 0;
    for (size_t i = 0; i < maxCount; ++i) stormInfos[i].waitTime = static_cast<float>(i);
}

void WeatherRainStorm::Update(float deltaTime) {
    passTime += deltaTime;
    // Counts from the nearer edge of the storm. With a length of 15, both 1 and 14 seconds give 1
    // / 2 = 0.5; past the end the value turns negative and is clamped to 0.
    const float sinceEdge = passTime <= fadeTime ? passTime : endTime - passTime;
    strength = std::clamp(sinceEdge / fadeTime, 0.0f, 1.0f);
    for (StormInfo& storm : stormInfos) {
        if (storm.waitTime > 0) {
            storm.waitTime -= deltaTime;
            continue;
        }
        storm.passTime += deltaTime;
        Flash(storm);
    }
}

// The flashes of a series share one clock.
void WeatherRainStorm::Flash(StormInfo& storm) {
    // A fresh place has `flashEnd` and `smallCount` at 0, so it counts as over and goes straight
    // to `Strike`. That also keeps `half` below from being 0.
    const bool isOver = storm.passTime >= storm.flashEnd;
    if (isOver && storm.smallCount < 1) return Strike(storm);
    const float half = storm.flashEnd / 2;
    // A triangle: for an end of 0.22 it is 0.5 at 0.055, 1 at 0.11 and 0 at 0.22. Later times
    // would be negative and are cut to 0.
    storm.brightness = std::max(1 - std::abs(half - storm.passTime) / half, 0.0f);
    // The end is measured from the start of the series, as `passTime` is reset in `Strike` and not
    // here.
    if (isOver) storm.flashEnd = --storm.smallCount == 0 ? flashBigTime : flashSmallTime;
}

void WeatherRainStorm::Strike(StormInfo& storm) {
    storm.waitTime = Random::Range(0.1f, 0.5f);
    storm.smallCount = Random::Range(3, 7);
    storm.lightRange = Random::Range(4000.0f, 20000.0f);
    storm.pos = GetRangeCameraPos();
    storm.passTime = storm.brightness = 0;
    storm.flashEnd = flashSmallTime;
}

// Returns a random place in view, far away.
Vector3 WeatherRainStorm::GetRangeCameraPos() {
    const Camera* camera = Camera::Main();
    // Without a main camera the place is a default vector, and the flashes keep their rhythm.
    if (!camera) return {};
    const Vector3 eye = camera->transform->GetPosition();
    const float x = Random::Value(), y = Random::Value();
    // Normalising removes the depth of 1, so the distance from the eye is 10000 wherever in view
    // the point lies.
    return eye + Maths::Normalize(camera->ViewportToWorldPoint({x, y, 1}) - eye) * 10000;
}

std::array<Vector4, WeatherRainStorm::maxCount> WeatherRainStorm::GetStormPosArrary() const {
    std::array<Vector4, maxCount> list;
    std::ranges::transform(stormInfos, list.begin(), [](const StormInfo& storm) {
        return Vector4{storm.pos.x, storm.pos.y, storm.pos.z, storm.lightRange};
    });
    return list;
}

std::array<float, WeatherRainStorm::maxCount> WeatherRainStorm::GetStormBrightnessArrary() const {
    std::array<float, maxCount> list;
    // The fade is multiplied in here, so `Flash` need not know about it.
    std::ranges::transform(stormInfos, list.begin(), [&](const StormInfo& storm) { return storm.brightness * strength; });
    return list;
}

} // namespace SRPWeatherSystem

#pragma once

#include "engine/graphics/scene/Camera.h"
#include "render/atmosphere/weather/WeatherConfig.h"

namespace SRPWeatherSystem {

struct WeatherUtil {
    static Vector3 GetPlayerPos() { return Camera::Main() ? Camera::Main()->transform->GetPosition() : Vector3(); }
    static WeatherInfo CreateSunnyWeatherInfo() { return {}; }
    static Ref<WeatherConfig> CeateWeatherConfig() { return ScriptableObject::CreateInstance<WeatherConfig>(); }

    // Return a copy with one value more or less. The index is that of an element, or the end when adding.
    template <class T> static std::vector<T> ArrayAdd(std::vector<T> list, T value, int index) {
        list.insert(list.begin() + index, std::move(value));
        return list;
    }
    template <class T> static std::vector<T> ArrayRemove(std::vector<T> list, int index) {
        list.erase(list.begin() + index);
        return list;
    }
};

} // namespace SRPWeatherSystem

/*
 * Registers the fields that authors set for special areas and their agents.
 */
#include "render/atmosphere/weather/WeatherSpecialArea.h"

namespace SRPWeatherSystem {

// `worldPos` is left out on purpose of this list: the agent sets it from its transform when
// enabled and moves it out of reach when disabled.
void WeatherSpecialArea::Describe(TypeBuilder<WeatherSpecialArea>& type) {
    type.Field("weatherSpecialAreaID", &WeatherSpecialArea::weatherSpecialAreaID)
        .Field("tips", &WeatherSpecialArea::tips)
        .Field("defaultWeatherID", &WeatherSpecialArea::defaultWeatherID)
        .Field("gradientWeatherID", &WeatherSpecialArea::gradientWeatherID)
        .Field("loopWeatherID", &WeatherSpecialArea::loopWeatherID)
        .Field("rangeRadius", &WeatherSpecialArea::rangeRadius)
        .Field("rangeLoop", &WeatherSpecialArea::rangeLoop);
}

ENGINE_DESCRIBE(WeatherSpecialAreaAgent) {
    type.Field("weatherSpecialArea", &WeatherSpecialAreaAgent::weatherSpecialArea).Field("drawRange", &WeatherSpecialAreaAgent::drawRange);
}

} // namespace SRPWeatherSystem

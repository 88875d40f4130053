/*
 * Carries a scene through a day of light: a clock turns seconds into a progress from 0 to 1, and
 * at that progress curves and gradients are read for the sun, the fog, the shaders' global colours
 * and the blend of baked lightmaps. `DayNightStartup` keeps the clock and the settings.
 * `DayNight`, a pipeline feature that lives from enabling to disabling, reads them through a
 * reference and writes the wrapped time back. It keeps the fog colour that it overwrites, to put
 * it back when other settings become active or the feature ends.
 */
#include "render/atmosphere/day/DayNightStartup.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/Light.h"
#include "engine/platform/Time.h"
#include "engine/scene/LoadedScene.h"

#include <cmath>

namespace SrpEngine::Lightmap {

ENGINE_DESCRIBE(DayNight) {}
ENGINE_DESCRIBE(DayNightSettings) {}

ENGINE_DESCRIBE(DayNightStartup) {
    type.Field("isUpdate", &DayNightStartup::isUpdate)
        .Field("isFeatureUpdate", &DayNightStartup::isFeatureUpdate)
        .Field("dayNightProg", &DayNightStartup::dayNightProg)
        .Field("dayNightTimeSpeed", &DayNightStartup::dayNightTimeSpeed)
        .Field("dayNightTime", &DayNightStartup::dayNightTime)
        .Field("timeLength", &DayNightStartup::timeLength)
        .Field("sunMove", &DayNightStartup::sunMove)
        .Field("sunLight", &DayNightStartup::sunLight)
        .Field("mainLightAngle", &DayNightStartup::mainLightAngle)
        .Field("mainLightAngleY", &DayNightStartup::mainLightAngleY)
        .Field("mainLightColor", &DayNightStartup::mainLightColor)
        .Field("mainLightStrength", &DayNightStartup::mainLightStrength)
        .Field("mainLightIntensity", &DayNightStartup::mainLightIntensity)
        .Field("nfFog", &DayNightStartup::nfFog)
        .Field("heightFogNear", &DayNightStartup::heightFogNear)
        .Field("heightFogFar", &DayNightStartup::heightFogFar)
        .Field("grassColor", &DayNightStartup::grassColor)
        .Field("skyColor", &DayNightStartup::skyColor)
        .Field("lightmapLerp", &DayNightStartup::lightmapLerp)
        .Field("dayNightTexCount", &DayNightStartup::dayNightTexCount);
}

void DayNightStartup::OnEnable() {
    // The feature refers to this object, so it must leave the list before this object goes;
    // OnDisable sees to that.
    feature = New<DayNight>(*this);
    Features::Instance().AddFeature(*feature, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass);
}

void DayNightStartup::OnFrame() {
    if (!isUpdate) {
        dayNightTime = dayNightProg * timeLength;
        return;
    }
    // Time may run past the end of the day here; Execute wraps it. At a speed of 10, a day of 1800
    // seconds lasts 180.
    dayNightTime += Time::GetDeltaTime() * dayNightTimeSpeed;
    dayNightProg = timeLength > 0 ? dayNightTime / timeLength : 1;
}

void DayNightStartup::OnDisable() {
    // Taken out before GiveBack, so that no later Execute overwrites what that restores.
    Features::Instance().RemoveFeature(*feature);
    feature->GiveBack();
    feature = nullptr;
}

static const PropertyName blendName("_DayNightTime"), skyName("_DayNightColor"), grassName("_DayNightGrassColor"),
    nearFogName("_DayNightHeightFogNear"), farFogName("_DayNightHeightFogFar"), placesName("_DayNightLightmapUVs");

// A gradient that equals a new one counts as not set.
static bool IsAuthored(const Gradient& gradient) { return gradient != Gradient(); }

void DayNight::Execute(PassEvent, PipelineContext&) {
    if (!setting.isFeatureUpdate) return;
    const bool hasLength = setting.timeLength > 0; // a day without one is over
    // In a day of 1800 a time of 1810 goes on at 10, and a progress set to exactly 1 looks like 0.
    // A length of 0 must not reach fmod or the division, which would give NaN.
    setting.dayNightTime = hasLength ? std::fmod(setting.dayNightTime, setting.timeLength) : 0;
    const float progress = hasLength ? setting.dayNightTime / setting.timeLength : 1;
    LightScene(progress);
    BlendLightmaps(progress);
    ShaderProperties& globals = Shader::Globals();
    globals.SetColor(skyName, setting.skyColor.Evaluate(progress));
    globals.SetColor(grassName, setting.grassColor.Evaluate(progress));
    for (const auto& [name, mist] : {std::pair(nearFogName, &setting.heightFogNear), {farFogName, &setting.heightFogFar}})
        globals.SetColor(name, IsAuthored(*mist) ? mist->Evaluate(progress) : Color::clear); // clear: it has a colour of its own
}

void DayNight::LightScene(float progress) {
    if (Light* sun = setting.sunLight.Get()) {
        // The curve counts half turns: 0.5 puts the light at 90 degrees, and 1 falls back to 0.
        const float angle = std::fmod(setting.mainLightAngle.Evaluate(progress), 1.0f);
        if (setting.sunMove) sun->transform->SetRotation(Quaternion::Euler(angle * 180, setting.mainLightAngleY, 0));
        sun->color = setting.mainLightColor.Evaluate(progress);
        sun->shadowStrength = setting.mainLightStrength.Evaluate(progress);
        sun->intensity = setting.mainLightIntensity.Evaluate(progress);
    }
    RenderSettings& settings = RenderSettings::Active();
    // The fog's own colour is read once for each change of settings, before the first write. Read
    // in every frame, it would be the dimmed one, dimmed again and again.
    if (!(changed == &settings)) {
        GiveBackFog();
        changed = &settings;
        oldFogColor = settings.GetOwnFogColor();
    }
    settings.GetOwnFogColor() =
        IsAuthored(setting.nfFog) ? setting.nfFog.Evaluate(progress) : Dimmed(oldFogColor, setting.skyColor.Evaluate(progress));
}

// Where a scene has fewer hours than others beside it, all do with those: what lies behind the last one is black.
int DayNight::GetBakedHours() const {
    int count = setting.dayNightTexCount;
    for (const auto& scene : LoadedScene::All()) {
        const auto* settings = Cast<RenderSettings>(scene->settings.Get());
        // The first lightmap speaks for its scene. A scene without any gives 0 and is passed over:
        // with 4 set and scenes of 4, 0 and 2 hours, the count is 2.
        const int baked = settings && !settings->lightmaps.empty() ? settings->lightmaps.front().hours : 0;
        if (baked > 0) count = std::min(count, baked);
    }
    return count;
}

// The lightmaps hold two baked hours side by side, or four in two rows, beginning at the lower left.
void DayNight::BlendLightmaps(float progress) const {
    ShaderProperties& globals = Shader::Globals();
    const auto show = [&](float share, const Vector4& places) {
        globals.SetFloat(blendName, setting.lightmapLerp.Evaluate(std::fmod(share, 1.0f)));
        globals.SetVector(placesName, places);
    };
    const int count = GetBakedHours();
    // With two hours the curve runs once over the whole day, from the left half to the right one.
    if (count == 2) return show(progress, {0, 0, 0.5f, 0});
    if (count != 4) return show(0, {});
    // A progress of 0.6 gives 2.4: hour 2 at (0, 0.5) goes over into hour 3 at (0.5, 0.5), with
    // the curve read at 0.4. Hour 3 leads back to hour 0.
    const float hours = progress * 4;
    const int now = static_cast<int>(hours) % 4, next = (now + 1) % 4;
    const auto half = [](int count) { return static_cast<float>(count) * 0.5f; };
    show(hours, {half(now % 2), half(now / 2), half(next % 2), half(next / 2)});
}

// A second call does nothing, since `changed` is empty by then. It is empty, too, if the settings
// have gone.
void DayNight::GiveBackFog() {
    if (changed) changed->GetOwnFogColor() = oldFogColor;
    changed = nullptr;
}

void DayNight::GiveBack() {
    GiveBackFog();
    // Globals outlast the feature; left alone, they would keep the last hour.
    ShaderProperties& globals = Shader::Globals();
    for (const PropertyName name : {skyName, grassName, nearFogName, farFogName, placesName}) globals.SetVector(name, {});
    globals.SetFloat(blendName, 0);
}

} // namespace SrpEngine::Lightmap

/*
 * Describes the fields of the post-processing settings to the engine by name, samples curves so
 * that they can blend, and gives a volume a profile of its own. A curve goes from its keys through
 * Sample into 128 numbers, and Blend moves those numbers towards another curve. A volume begins
 * with the profile that its description filled in, and the first GetProfile replaces that with a
 * copy unless SetProfile came before. From then on, isOwn keeps the volume from copying again.
 */
#include "render/builtin/QxPostProcessing.h"

namespace QxPostProcessing {

ENGINE_DESCRIBE(QxPostProcessEffectSettings) { type.Field("enabled", &QxPostProcessEffectSettings::enabled); }
ENGINE_DESCRIBE(QxBloom) {
    type.Field("intensity", &QxBloom::intensity)
        .Field("threshold", &QxBloom::threshold)
        .Field("softKnee", &QxBloom::softKnee)
        .Field("anamorphicRatio", &QxBloom::anamorphicRatio)
        .Field("diffusion", &QxBloom::diffusion)
        .Field("dirtTexture", &QxBloom::dirtTexture)
        .Field("dirtIntensity", &QxBloom::dirtIntensity)
        .Field("boolSmaller", &QxBloom::boolSmaller);
}
ENGINE_DESCRIBE(QxDepthOfField) {
    type.Field("focusDistance", &QxDepthOfField::focusDistance)
        .Field("aperture", &QxDepthOfField::aperture)
        .Field("focalLength", &QxDepthOfField::focalLength)
        .Field("kernelSize", &QxDepthOfField::kernelSize);
}
ENGINE_DESCRIBE(QxColorGrading) {
    type.Field("gradingMode", &QxColorGrading::gradingMode)
        .Field("externalLut", &QxColorGrading::externalLut)
        .Field("tonemapper", &QxColorGrading::tonemapper)
        .Field("toneCurveToeStrength", &QxColorGrading::toneCurveToeStrength)
        .Field("toneCurveToeLength", &QxColorGrading::toneCurveToeLength)
        .Field("toneCurveShoulderStrength", &QxColorGrading::toneCurveShoulderStrength)
        .Field("toneCurveShoulderLength", &QxColorGrading::toneCurveShoulderLength)
        .Field("toneCurveShoulderAngle", &QxColorGrading::toneCurveShoulderAngle)
        .Field("toneCurveGamma", &QxColorGrading::toneCurveGamma)
        .Field("postExposure", &QxColorGrading::postExposure)
        .Field("temperature", &QxColorGrading::temperature)
        .Field("tint", &QxColorGrading::tint)
        .Field("colorFilter", &QxColorGrading::colorFilter)
        .Field("hueShift", &QxColorGrading::hueShift)
        .Field("saturation", &QxColorGrading::saturation)
        .Field("contrast", &QxColorGrading::contrast)
        .Field("mixerRedOutRedIn", &QxColorGrading::mixerRedOutRedIn)
        .Field("mixerRedOutGreenIn", &QxColorGrading::mixerRedOutGreenIn)
        .Field("mixerRedOutBlueIn", &QxColorGrading::mixerRedOutBlueIn)
        .Field("mixerGreenOutRedIn", &QxColorGrading::mixerGreenOutRedIn)
        .Field("mixerGreenOutGreenIn", &QxColorGrading::mixerGreenOutGreenIn)
        .Field("mixerGreenOutBlueIn", &QxColorGrading::mixerGreenOutBlueIn)
        .Field("mixerBlueOutRedIn", &QxColorGrading::mixerBlueOutRedIn)
        .Field("mixerBlueOutGreenIn", &QxColorGrading::mixerBlueOutGreenIn)
        .Field("mixerBlueOutBlueIn", &QxColorGrading::mixerBlueOutBlueIn)
        .Field("lift", &QxColorGrading::lift)
        .Field("gamma", &QxColorGrading::gamma)
        .Field("gain", &QxColorGrading::gain)
        .Field("brightness", &QxColorGrading::brightness)
        .Field("ldrLut", &QxColorGrading::ldrLut)
        .Field("ldrLutContribution", &QxColorGrading::ldrLutContribution)
        .Field("hueVsHueCurve", &QxColorGrading::hueVsHueCurve)
        .Field("hueVsSatCurve", &QxColorGrading::hueVsSatCurve)
        .Field("satVsSatCurve", &QxColorGrading::satVsSatCurve)
        .Field("lumVsSatCurve", &QxColorGrading::lumVsSatCurve)
        .Field("masterCurve", &QxColorGrading::masterCurve)
        .Field("redCurve", &QxColorGrading::redCurve)
        .Field("greenCurve", &QxColorGrading::greenCurve)
        .Field("blueCurve", &QxColorGrading::blueCurve);
}
ENGINE_DESCRIBE(QxWave) {
    type.Field("waveStrength", &QxWave::waveStrength).Field("totalFactor", &QxWave::totalFactor).Field("waveWith", &QxWave::waveWith);
}
// The described name differs from the member here and in the volume below: "settings" fills
// components, and "sharedProfile" fills profile. Data is found by the described name, so renaming
// the member is harmless but changing the string is not.
ENGINE_DESCRIBE(QxPostProcessProfile) { type.Field("settings", &QxPostProcessProfile::components); }
ENGINE_DESCRIBE(QxPostProcessVolume) { type.Field("sharedProfile", &QxPostProcessVolume::profile); }
ENGINE_DESCRIBE(QxPostProcessResources) { type.Field("shaders", &QxPostProcessResources::shaders); }

void QxPostProcessResources::Shaders::Describe(TypeBuilder<Shaders>& type) {
    type.Field("bloom", &Shaders::bloom)
        .Field("copyStd", &Shaders::copyStd)
        .Field("uber", &Shaders::uber)
        .Field("lut2DBaker", &Shaders::lut2DBaker)
        .Field("wave", &Shaders::wave)
        .Field("finalPass", &Shaders::finalPass)
        .Field("depthOfField", &Shaders::depthOfField);
}

// The range only matters for a curve that loops, and the zero value only for one without keys.
// Sampling covers 0 to 1 whatever the range is.
void QxSpline::Describe(TypeBuilder<QxSpline>& type) {
    type.Field("curve", &QxSpline::curve)
        .Field("m_Loop", &QxSpline::m_Loop)
        .Field("m_ZeroValue", &QxSpline::m_ZeroValue)
        .Field("m_Range", &QxSpline::m_Range);
}
// The samples are not described, so filling in value leaves them as the constructor made them.
// That is why Blend samples the other parameter's value anew instead of reading its samples.
void QxSplineParameter::Describe(TypeBuilder<QxSplineParameter>& type) {
    type.Field("value", &QxSplineParameter::value).Field("overrideState", &QxSplineParameter::overrideState);
}

// The samples are taken from the member and not from the argument, which has been moved from by
// then. This relies on value being declared before samples, as members are initialised in the
// order of their declaration.
QxSplineParameter::QxSplineParameter(QxSpline spline) : value(std::move(spline)), samples(Sample(value)) {}

// Moves each sample by a share of its distance to the other curve, starting from the result of
// earlier blends. A sample of 0.5 with an end of 1 and a share of 0.25 becomes 0.625. The other
// parameter must be a QxSplineParameter too, as the cast does not check it.
void QxSplineParameter::Blend(const VolumeParameterBase& towards, float share) {
    const Samples end = Sample(static_cast<const QxSplineParameter&>(towards).value);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] += (end[i] - samples[i]) * share;
}

// Turns a curve into evenly spaced values. Without keys, all of them are the zero value. Otherwise
// sample i is taken at i / 128, so the last one lies at 127 / 128 and the point 1 itself is left
// out; on a loop with a range of 1 that point is the same as 0.
QxSplineParameter::Samples QxSplineParameter::Sample(const QxSpline& spline) {
    // It is shared by all calls, so two threads must not sample looping curves at the same time.
    static AnimationCurve looping; // keeps its memory
    const AnimationCurve* curve = &spline.curve;
    Samples samples;
    samples.fill(spline.m_ZeroValue);
    if (curve->keys.empty()) return samples;
    // The last key is repeated one range earlier and the first one range later, so the curve also
    // runs smoothly across the seam. With keys at 0.25 and 0.75 and a range of 1, the added keys
    // lie at -0.25 and 1.25. The spline's own keys stay as they are, because the additions go into
    // the static copy.
    if (spline.m_Loop && curve->keys.size() > 1) {
        Keyframe before = curve->keys.back(), after = curve->keys.front();
        before.time -= spline.m_Range, after.time += spline.m_Range;
        looping.keys.assign(1, before);
        looping.keys.insert(looping.keys.end(), curve->keys.begin(), curve->keys.end());
        looping.keys.push_back(after);
        curve = &looping;
    }
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = curve->Evaluate(static_cast<float>(i) / samples.size());
    return samples;
}

// Compares the exact type, so a component of a derived type does not count, whereas GetSetting
// finds components by casting. Empty entries are skipped.
bool QxPostProcessProfile::HasSettings(const Type& type) const {
    return std::ranges::any_of(components, [&](const auto& one) { return one && &one->GetType() == &type; });
}

// Writes active and leaves the author's enabled alone, so going back to a lower number switches
// the effects on again. Only the first component of each type is changed, and a missing one is
// passed over.
void QxPostProcessProfile::SetQualityChange(int quality) const {
    if (QxBloom* bloom = GetQxBloom()) bloom->active = quality < 2;
    if (QxColorGrading* grading = GetClorGrading()) grading->active = quality < 1;
}

// Changes to the returned profile must not reach other volumes with the same shared one, so each
// component is created anew with its own type and takes over the values. Without a shared profile
// the copy starts out empty.
QxPostProcessProfile* QxPostProcessVolume::GetProfile() {
    if (!isOwn) {
        const Ref<QxPostProcessProfile> own = ScriptableObject::CreateInstance<QxPostProcessProfile>();
        if (profile)
            for (const Ref<Rendering::VolumeComponent>& one : profile->components)
                if (one)
                    own->components.emplace_back(static_cast<Rendering::VolumeComponent*>(one->GetType().Create().Get()))->TakeAll(*one);
        // This has to follow the loop, as it replaces the very profile that the loop reads from.
        SetProfile(own.Get());
    }
    return Cast<QxPostProcessProfile>(profile.Get());
}

// Takes the profile as it is, without a copy, so volumes that are given the same one share its
// changes. Null counts as its own too: GetProfile then makes no copy of the former profile.
void QxPostProcessVolume::SetProfile(QxPostProcessProfile* own) {
    profile = own;
    isOwn = true;
}

} // namespace QxPostProcessing

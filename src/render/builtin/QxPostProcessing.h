#pragma once

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/volume/Volume.h"
#include "engine/object/maths/AnimationCurve.h"
#include "render/pipeline/post/DepthOfField.h"

// Volumes for pictures that are drawn without a pipeline asset. A `QxPostProcessLayer` applies them.

namespace QxPostProcessing {

using namespace Engine;
using Rendering::VolumeParameter;

// Scripts know it by this name.
struct QxFloatParameter : VolumeParameter<float> {
    using VolumeParameter::VolumeParameter;
};

struct QxSpline {
    AnimationCurve curve;
    float m_ZeroValue = 0; // without any key
    bool m_Loop = false;   // begins again after the range
    float m_Range = 1;

    static void Describe(TypeBuilder<QxSpline>& type);
};

// A curve that is kept as samples, so that curves with any keys can blend.
class QxSplineParameter : public Rendering::VolumeParameterBase {
public:
    using Samples = std::array<float, 128>; // from 0 to 1

    explicit QxSplineParameter(QxSpline spline);

    const Samples& GetSamples() const { return samples; }
    void Blend(const VolumeParameterBase& towards, float share) override;
    static void Describe(TypeBuilder<QxSplineParameter>& type);

private:
    QxSpline value;
    Samples samples; // of the blend; a profile's own curve is sampled when it takes part

    static Samples Sample(const QxSpline& spline);
};

class QxPostProcessEffectSettings : public Rendering::VolumeComponent {
    ENGINE_TYPE(QxPostProcessEffectSettings, VolumeComponent)

public:
    VolumeParameter<bool> enabled{false, true};

    virtual bool IsEnabledAndSupported() const { return enabled.GetValue(); }
};

class QxBloom final : public QxPostProcessEffectSettings {
    ENGINE_TYPE(QxBloom, QxPostProcessEffectSettings)

public:
    QxFloatParameter intensity{1.0f};
    QxFloatParameter threshold{1.0f}, softKnee{0.5f}; // darker things don't glow
    VolumeParameter<int> anamorphicRatio{2, 1};       // how many times smaller than the picture the glow is
    VolumeParameter<int> diffusion{1, 0, 7};          // further steps, each of which spreads it more
    VolumeParameter<Ref<Texture>> dirtTexture;        // on the lens
    QxFloatParameter dirtIntensity{1.0f};
    VolumeParameter<bool> boolSmaller{true}; // each step has half the size

    bool IsEnabledAndSupported() const override { return enabled.GetValue() && intensity.GetValue() > 0; }
};

class QxDepthOfField final : public QxPostProcessEffectSettings {
    ENGINE_TYPE(QxDepthOfField, QxPostProcessEffectSettings)

public:
    QxFloatParameter focusDistance{10.0f};
    QxFloatParameter aperture{5.6f, 0.05f, 32.0f}; // the smaller, the more blur
    QxFloatParameter focalLength{50.0f};           // millimetres
    VolumeParameter<SrpEngine::KernelSize> kernelSize{SrpEngine::KernelSize::Medium};
};

enum class GradingMode { LowDefinitionRange = 0, HighDefinitionRange = 1, External = 2 };
ENGINE_ENUM(GradingMode, LowDefinitionRange, HighDefinitionRange, External)
enum class Tonemapper { None = 0, Neutral = 1, ACES = 2, Custom = 3 };
ENGINE_ENUM(Tonemapper, None, Neutral, ACES, Custom)

class QxColorGrading final : public QxPostProcessEffectSettings {
    ENGINE_TYPE(QxColorGrading, QxPostProcessEffectSettings)

public:
    // These settings have no effect.
    VolumeParameter<GradingMode> gradingMode{GradingMode::HighDefinitionRange};
    VolumeParameter<Ref<Texture>> externalLut;
    VolumeParameter<Tonemapper> tonemapper{Tonemapper::None};
    QxFloatParameter toneCurveToeStrength{0.0f}, toneCurveToeLength{0.5f}, toneCurveShoulderStrength{0.0f}, toneCurveShoulderLength{0.5f},
        toneCurveShoulderAngle{0.0f}, toneCurveGamma{1.0f}, postExposure{0.0f};

    QxFloatParameter temperature{0.0f}, tint{0.0f}; // -100 to 100
    VolumeParameter<Color> colorFilter{Color::white};
    QxFloatParameter hueShift{0.0f};                                     // degrees
    QxFloatParameter saturation{0.0f}, contrast{0.0f}, brightness{0.0f}; // -100 to 100
    // Percent.
    QxFloatParameter mixerRedOutRedIn{100.0f}, mixerRedOutGreenIn{0.0f}, mixerRedOutBlueIn{0.0f};
    QxFloatParameter mixerGreenOutRedIn{0.0f}, mixerGreenOutGreenIn{100.0f}, mixerGreenOutBlueIn{0.0f};
    QxFloatParameter mixerBlueOutRedIn{0.0f}, mixerBlueOutGreenIn{0.0f}, mixerBlueOutBlueIn{100.0f};
    VolumeParameter<Vector4> lift{Vector4{1, 1, 1, 0}}, gamma{Vector4{1, 1, 1, 0}},
        gain{Vector4{1, 1, 1, 0}};        // a tone, and how much of all
    VolumeParameter<Ref<Texture>> ldrLut; // an author's strip of colours, before all this
    QxFloatParameter ldrLutContribution{1.0f};
    QxSplineParameter hueVsHueCurve{QxSpline{{}, 0.5f, true}}, hueVsSatCurve{QxSpline{{}, 0.5f, true}}, satVsSatCurve{QxSpline{{}, 0.5f}},
        lumVsSatCurve{QxSpline{{}, 0.5f}};
    QxSplineParameter masterCurve{Straight()}, redCurve{Straight()}, greenCurve{Straight()}, blueCurve{Straight()};

private:
    static QxSpline Straight() { return {AnimationCurve::Linear(0, 0, 1, 1)}; }
};

class QxWave final : public QxPostProcessEffectSettings {
    ENGINE_TYPE(QxWave, QxPostProcessEffectSettings)

public:
    QxFloatParameter waveStrength{0.0f}, totalFactor{20.0f}, waveWith{0.25f};

    bool IsEnabledAndSupported() const override {
        return enabled.GetValue() && waveStrength.GetValue() > 0.01f && waveStrength.GetValue() < 0.9f;
    }
};

class QxPostProcessProfile final : public Rendering::VolumeProfile {
    ENGINE_TYPE(QxPostProcessProfile, VolumeProfile)

public:
    template <class T> T* GetSetting() const {
        for (const Ref<Rendering::VolumeComponent>& one : components)
            if (T* setting = Cast<T>(one.Get())) return setting;
        return nullptr;
    }
    bool HasSettings(const Type& type) const;
    QxWave* GetWaveSetting() const { return GetSetting<QxWave>(); }
    QxDepthOfField* GetDepthOfField() const { return GetSetting<QxDepthOfField>(); }
    QxBloom* GetQxBloom() const { return GetSetting<QxBloom>(); }
    QxColorGrading* GetClorGrading() const { return GetSetting<QxColorGrading>(); }

    void SetQualityChange(int quality) const; // 1 switches off the colours, 2 also the glow
};

// A volume for `QxPostProcessLayer`, which only follows global ones.
class QxPostProcessVolume final : public Rendering::Volume {
    ENGINE_TYPE(QxPostProcessVolume, Volume)

public:
    QxPostProcessVolume() { isGlobal = false; }

    Rendering::VolumeProfile* GetProfileRef() const { return profile.Get(); } // the one in force
    QxPostProcessProfile* GetProfile();                                       // its own: at first a copy of the shared one
    void SetProfile(QxPostProcessProfile* own);
    bool HasInstantiatedProfile() const { return isOwn; }

private:
    bool isOwn = false;
};

// The shaders of the layer.
class QxPostProcessResources final : public ScriptableObject {
    ENGINE_TYPE(QxPostProcessResources, ScriptableObject)

public:
    struct Shaders {
        Ref<Shader> bloom, copyStd, uber, lut2DBaker, wave, finalPass, depthOfField;

        static void Describe(TypeBuilder<Shaders>& type);
    } shaders;
};

} // namespace QxPostProcessing

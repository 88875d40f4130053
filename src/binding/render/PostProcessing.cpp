/*
 * Exposes the post-processing profile, its effects and their parameters to scripts. Float
 * parameters are bound with AddNumber, which hands out the parameter inside the effect. The other
 * kinds are bound with AddOther, which hands out an opaque QxParameterOverride that can be
 * assigned to a matching parameter. Effects and profiles are created through ScriptableObject.
 */
#include "binding/Table.h"
#include "render/builtin/QxPostProcessing.h"

#include <typeinfo>

// Scripts change numbers in place: bloom.intensity.value = 2. All other parameters can only be passed from one effect to another.

namespace QxPostProcessing {

using Rendering::VolumeParameterBase;
using Script::ClassTable;

namespace {

// Points to a parameter inside an effect. The pointer doesn't own anything: owner is held beside
// it so that the effect, and with it the parameter, outlives the script's use of it.
struct QxParameterOverride {
    Ref<Sys::Object> owner;
    VolumeParameterBase* parameter;
};

// Binds a float parameter for reading and writing under the given name.
template <auto Member, class T> void AddNumber(ClassTable<T>& type, const char* name) {
    type.Variable(
        name,
        [](T& settings) {
            // Refers to the member itself, not to a copy, so setting value on the result changes
            // the effect. The setter below copies a whole parameter into the member instead.
            return Script::PartOf<QxFloatParameter>{settings, settings.*Member};
        },
        [](T& settings, const QxFloatParameter& value) { settings.*Member = value; });
}

// Binds a parameter that scripts can pass on but not look into. The setter checks at run time that
// both sides have the same type.
template <auto Member, class T> void AddOther(ClassTable<T>& type, const char* name) {
    type.Variable(
        name,
        [](T& settings) {
            return QxParameterOverride{&settings, &(settings.*Member)};
        },
        [](T& settings, const QxParameterOverride& value) {
            auto& own = settings.*Member;
            // Without an owner the pointer may never have been set, so it is read only after this
            // test.
            const VolumeParameterBase* other = value.owner ? value.parameter : nullptr;
            // The null test must come first, as typeid would throw std::bad_typeid for a null
            // pointer. The types must be identical: a derived one is refused too. Assigning the
            // gamma of one QxColorGrading to the gamma of another passes, as both are the same
            // member.
            if (!other || typeid(*other) != typeid(own)) throw std::invalid_argument("this parameter has another kind of value");
            // The cast is valid only because of the type check above. It copies the whole
            // parameter, so the two effects stay independent afterwards.
            own = static_cast<const std::remove_reference_t<decltype(own)>&>(*other);
        });
}

template <class T> void AddConstructor(ClassTable<T>& type) {
    type.Constructor([] { return ScriptableObject::CreateInstance<T>(); });
}

} // namespace

// Nothing is bound, so scripts can only hold such a value and assign it.
static void Bind(ClassTable<QxParameterOverride>&) {}
EXPOSE(ClassTable, QxParameterOverride, "QxPostProcessing.QxParameterOverride")

static void Bind(ClassTable<VolumeParameter<float>>& type) {
    // This Interp doesn't blend, it switches: from 2 to 10, a t of 0 gives 2, and a t of 0.25
    // already gives 10.
    type.Function("Interp", [](VolumeParameter<float>& own, float from, float to, float t) { own.SetValue(t > 0 ? to : from); })
        .Function("Override", [](VolumeParameter<float>& own, float value) { own.Override(value); })
        .Constructor([] { return VolumeParameter<float>(0.0f); })
        .Constructor([](float value) { return VolumeParameter<float>(value); })
        .Constructor([](float value, bool isOverridden) { return VolumeParameter<float>(value, isOverridden); })
        .Variable(
            "value", [](VolumeParameter<float>& own) { return own.GetValue(); },
            [](VolumeParameter<float>& own, float value) { own.SetValue(value); });
}
EXPOSE(ClassTable, VolumeParameter<float>, "QxPostProcessing.QxParameterOverride<float>")

static void Bind(ClassTable<QxFloatParameter>& type) {
    // Interp is bound anew here because floats do blend: from 2 to 10 with a t of 0.25 gives 4. t
    // isn't clamped, so 1.5 gives 14.
    type.Base<VolumeParameter<float>>()
        .Function("Interp", [](QxFloatParameter& own, float from, float to, float t) { own.SetValue(from + (to - from) * t); })
        .Constructor([] { return QxFloatParameter(0.0f); })
        .Constructor([](float value) { return QxFloatParameter(value); })
        .Constructor([](float value, bool isOverridden) { return QxFloatParameter(value, isOverridden); });
}
EXPOSE(ClassTable, QxFloatParameter, "QxPostProcessing.QxFloatParameter")

static void Bind(ClassTable<QxPostProcessEffectSettings>& type) {
    AddConstructor(type);
    // active is a plain member, while enabled is a parameter and therefore needs AddOther.
    type.Variable("active", &QxPostProcessEffectSettings::active);
    AddOther<&QxPostProcessEffectSettings::enabled>(type, "enabled");
}
EXPOSE(ClassTable, QxPostProcessEffectSettings)

static void Bind(ClassTable<QxBloom>& type) {
    AddConstructor(type);
    AddNumber<&QxBloom::intensity>(type, "intensity");
}
EXPOSE(ClassTable, QxBloom)

static void Bind(ClassTable<QxDepthOfField>& type) { AddConstructor(type); }
EXPOSE(ClassTable, QxDepthOfField)

static void Bind(ClassTable<QxWave>& type) {
    AddConstructor(type);
    AddNumber<&QxWave::waveStrength>(type, "waveStrength");
}
EXPOSE(ClassTable, QxWave)

static void Bind(ClassTable<QxColorGrading>& type) {
    AddConstructor(type);
    AddNumber<&QxColorGrading::postExposure>(type, "postExposure");
    AddNumber<&QxColorGrading::hueShift>(type, "hueShift");
    AddNumber<&QxColorGrading::saturation>(type, "saturation");
    AddNumber<&QxColorGrading::contrast>(type, "contrast");
    AddNumber<&QxColorGrading::brightness>(type, "brightness");
    AddOther<&QxColorGrading::colorFilter>(type, "colorFilter");
    AddOther<&QxColorGrading::gamma>(type, "gamma");
    AddOther<&QxColorGrading::gain>(type, "gain");
}
EXPOSE(ClassTable, QxColorGrading)

static void Bind(ClassTable<QxPostProcessProfile>& type) {
    AddConstructor(type);
    // Scripts look these functions up by the names given here, so GetClorGrading has to keep its
    // spelling.
    type.Function("GetDepthOfField", &QxPostProcessProfile::GetDepthOfField)
        .Function("GetQxBloom", &QxPostProcessProfile::GetQxBloom)
        .Function("GetClorGrading", &QxPostProcessProfile::GetClorGrading);
}
EXPOSE(ClassTable, QxPostProcessProfile)

} // namespace QxPostProcessing

#include "engine/object/Type.h"

namespace Engine {

ENGINE_ENUM(WrapMode, Default, Clamp, Loop, PingPong, ClampForever)

void Keyframe::Describe(TypeBuilder<Keyframe>& type) {
    type.Field("time", &Keyframe::time)
        .Field("value", &Keyframe::value)
        .Field("inTangent", &Keyframe::inTangent)
        .Field("outTangent", &Keyframe::outTangent)
        .Field("tangentMode", &Keyframe::tangentMode);
}

void AnimationCurve::Describe(TypeBuilder<AnimationCurve>& type) {
    type.Field("keys", &AnimationCurve::keys)
        .Field("preWrapMode", &AnimationCurve::preWrapMode)
        .Field("postWrapMode", &AnimationCurve::postWrapMode);
}

void GradientColorKey::Describe(TypeBuilder<GradientColorKey>& type) {
    type.Field("color", &GradientColorKey::color).Field("time", &GradientColorKey::time);
}

void GradientAlphaKey::Describe(TypeBuilder<GradientAlphaKey>& type) {
    type.Field("alpha", &GradientAlphaKey::alpha).Field("time", &GradientAlphaKey::time);
}

void Gradient::Describe(TypeBuilder<Gradient>& type) {
    type.Field("colorKeys", &Gradient::colorKeys).Field("alphaKeys", &Gradient::alphaKeys);
}

}  // namespace Engine

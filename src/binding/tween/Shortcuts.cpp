#include "binding/Defaults.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/renderers/LineRenderer.h"
#include "engine/graphics/renderers/TrailRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tween/MaterialTweens.h"
#include "engine/tween/Property.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/Image.h"

// The members that tween an object. Their names begin with DO.

namespace Client::TweenTables {

using namespace Tweening;

enum class PathMode { Ignore = 0, TopDown2D = 2 }; // makes no difference

// Kills the tweens of this target.
template <class T> static int DoKill(T& target, bool complete) {
    return TweenSystem::ForEach(Ref<Sys::Object>(&target), [&](Tween& tween) { tween.Kill(complete); });
}
template <class T> static void BindControl(ClassTable<T>& type) {
    WithDefaults<&DoKill<T>, false>::Add(type, "DOKill");
    type.Function("DOPlayForward", [](T& target) { return TweenSystem::ForEach(Ref<Sys::Object>(&target), &Tween::PlayForward); })
        .Function("DOPlayBackwards", [](T& target) { return TweenSystem::ForEach(Ref<Sys::Object>(&target), &Tween::PlayBackwards); });
}

// A property of an object, and the ways to change it. All except the first are for vectors.
template <class T, auto Get, auto Set> struct Has {
    using V = PropertyType<Get, T>;

    static Ref<Tweener> To(T& owner, const V& to, float seconds, bool snap) { return TweenProperty<Get, Set>(owner, to, seconds, snap); }
    template <auto Part> static Ref<Tweener> PartTo(T& owner, float to, float seconds, bool snap) {
        return TweenPart<Get, Set, Part>(owner, to, seconds, snap);
    }
    static Ref<Sequence> Jump(T& owner, const Vector3& to, float height, int jumps, float seconds, bool snap) {
        return TweenJump<Get, Set>(owner, to, height, jumps, seconds, snap);
    }
    static Ref<Tweener> Path(T& owner, const std::vector<Vector3>& points, float seconds, PathType type, PathMode, int resolution) {
        return TweenAlong<Get, Set>(owner, Shapes::Path(points, type, resolution), seconds);
    }
    static Ref<Tweener> Punch(T& owner, const Vector3& punch, float seconds, int vibrato, float elasticity) {
        const auto tween = TweenAlong<Get, Set>(owner, Shapes::Punch(punch, seconds, vibrato, elasticity), seconds);
        tween->SetEase(Ease::Linear);
        return tween;
    }
    template <class Strength, bool KeepsZ = false>
    static Ref<Tweener> Shake(T& owner, float seconds, Strength strength, int vibrato, float randomness, bool snap, bool fadeOut) {
        ShakeSettings settings{{}, vibrato, randomness, KeepsZ, fadeOut};
        if constexpr (std::is_same_v<Strength, float>)
            settings.strength = Vector3::one * strength;
        else
            settings.strength = strength;
        const auto tween = TweenAlong<Get, Set>(owner, Shapes::Shake(settings, seconds), seconds, snap);
        tween->SetEase(Ease::Linear);
        return tween;
    }
    template <class Strength>
    static Ref<Tweener> ShakeWhole(T& owner, float seconds, Strength strength, int vibrato, float randomness, bool fadeOut) {
        return Shake(owner, seconds, strength, vibrato, randomness, false, fadeOut);
    }
};

template <class T, class Position, class Angles> static void BindShakes(ClassTable<T>& type) {
    WithDefaults<&Position::template Shake<float>, 1.0f, 10, 90.0f, false, true>::Add(type, "DOShakePosition");
    WithDefaults<&Position::template Shake<const Vector3&>, 10, 90.0f, false, true>::Add(type, "DOShakePosition");
    WithDefaults<&Angles::template ShakeWhole<float>, 90.0f, 10, 90.0f, true>::Add(type, "DOShakeRotation");
    WithDefaults<&Angles::template ShakeWhole<const Vector3&>, 10, 90.0f, true>::Add(type, "DOShakeRotation");
}

static void Bind(ClassTable<Component>& type) { BindControl(type); }
EXPOSE(ClassTable, Component)

static void Bind(ClassTable<Transform>& type) {
    using Position = Has<Transform, &Transform::GetPosition, &Transform::SetPosition>;
    using LocalPosition = Has<Transform, &Transform::GetLocalPosition, &Transform::SetLocalPosition>;
    using Angles = Has<Transform, &Transform::GetLocalEulerAngles, &Transform::SetLocalEulerAngles>;
    using Size = Has<Transform, &Transform::GetLocalScale, &Transform::SetLocalScale>;

    BindControl(type);
    WithDefaults<&Position::To, false>::Add(type, "DOMove");
    WithDefaults<&Position::PartTo<&Vector3::x>, false>::Add(type, "DOMoveX");
    WithDefaults<&Position::PartTo<&Vector3::y>, false>::Add(type, "DOMoveY");
    WithDefaults<&LocalPosition::To, false>::Add(type, "DOLocalMove");
    WithDefaults<&LocalPosition::PartTo<&Vector3::x>, false>::Add(type, "DOLocalMoveX");
    WithDefaults<&LocalPosition::PartTo<&Vector3::y>, false>::Add(type, "DOLocalMoveY");
    WithDefaults<&LocalPosition::PartTo<&Vector3::z>, false>::Add(type, "DOLocalMoveZ");
    WithDefaults<&Position::Jump, false>::Add(type, "DOJump");
    WithDefaults<&LocalPosition::Jump, false>::Add(type, "DOLocalJump");
    WithDefaults<&Position::Path, PathType::Linear, PathMode::Ignore, 10>::Add(type, "DOPath");
    WithDefaults<&LocalPosition::Path, PathType::Linear, PathMode::Ignore, 10>::Add(type, "DOLocalPath");
    WithDefaults<&TweenRotation<&Transform::GetRotation, &Transform::SetRotation, Transform>, RotateMode::Fast>::Add(type, "DORotate");
    WithDefaults<&TweenRotation<&Transform::GetLocalRotation, &Transform::SetLocalRotation, Transform>, RotateMode::Fast>::Add(
        type, "DOLocalRotate");
    WithDefaults<&Size::Punch, 10, 1.0f>::Add(type, "DOPunchScale");
    WithDefaults<&Angles::Punch, 10, 1.0f>::Add(type, "DOPunchRotation");
    BindShakes<Transform, LocalPosition, Angles>(type);
    type.Function("DOLookAt", &TweenLookAt<&Transform::GetPosition, &Transform::GetRotation, &Transform::SetRotation, Transform>)
        .Function("DOScale", [](Transform& t, const Vector3& to, float seconds) { return Size::To(t, to, seconds, false); })
        .Function("DOScale", [](Transform& t, float to, float seconds) { return Size::To(t, Vector3::one * to, seconds, false); })
        .Function("DOScaleX", [](Transform& t, float to, float seconds) { return Size::PartTo<&Vector3::x>(t, to, seconds, false); })
        .Function("DOScaleY", [](Transform& t, float to, float seconds) { return Size::PartTo<&Vector3::y>(t, to, seconds, false); });
}
EXPOSE(ClassTable, Transform)

// Tweens bodies in the steps of the simulation, so that they push what is in their way.
template <auto Make> struct InSteps;
template <class R, class... A, R (*Make)(A...)> struct InSteps<Make> {
    static R Start(A... arguments) {
        const R tween = Make(static_cast<A&&>(arguments)...);
        tween->SetUpdate(UpdateType::Fixed);
        return tween;
    }
};

static Vector3 GetLocalPosition(Rigidbody& body) {
    const Transform* parent = body.transform->GetParent();
    return parent ? parent->InverseTransformPoint(body.GetNextPosition()) : body.GetNextPosition();
}
static void MoveLocalPosition(Rigidbody& body, const Vector3& position) {
    const Transform* parent = body.transform->GetParent();
    body.MovePosition(parent ? parent->TransformPoint(position) : position);
}

static void Bind(ClassTable<Rigidbody>& type) {
    using Position = Has<Rigidbody, &Rigidbody::GetNextPosition, &Rigidbody::MovePosition>;
    using LocalPosition = Has<Rigidbody, &GetLocalPosition, &MoveLocalPosition>;
    constexpr auto turn = &TweenRotation<&Rigidbody::GetNextRotation, &Rigidbody::MoveRotation, Rigidbody>;
    constexpr auto look = &TweenLookAt<&Rigidbody::GetNextPosition, &Rigidbody::GetNextRotation, &Rigidbody::MoveRotation, Rigidbody>;

    BindControl(type);
    WithDefaults<&InSteps<&Position::To>::Start, false>::Add(type, "DOMove");
    WithDefaults<&InSteps<&Position::PartTo<&Vector3::x>>::Start, false>::Add(type, "DOMoveX");
    WithDefaults<&InSteps<&Position::PartTo<&Vector3::y>>::Start, false>::Add(type, "DOMoveY");
    WithDefaults<&InSteps<&Position::Jump>::Start, false>::Add(type, "DOJump");
    WithDefaults<&InSteps<&Position::Path>::Start, PathType::Linear, PathMode::Ignore, 10>::Add(type, "DOPath");
    WithDefaults<&InSteps<&LocalPosition::Path>::Start, PathType::Linear, PathMode::Ignore, 10>::Add(type, "DOLocalPath");
    WithDefaults<&InSteps<turn>::Start, RotateMode::Fast>::Add(type, "DORotate");
    type.Function("DOLookAt", &InSteps<look>::Start);
}
EXPOSE(ClassTable, Rigidbody)

static void Bind(ClassTable<RectTransform>& type) {
    using AnchoredPosition = Has<RectTransform, &RectTransform::GetAnchoredPosition, &RectTransform::SetAnchoredPosition>;
    using AnchoredPosition3D = Has<RectTransform, &RectTransform::GetAnchoredPosition3D, &RectTransform::SetAnchoredPosition3D>;
    using Size = Has<RectTransform, &RectTransform::GetSizeDelta, &RectTransform::SetSizeDelta>;

    WithDefaults<&AnchoredPosition::To, false>::Add(type, "DOAnchorPos");
    WithDefaults<&AnchoredPosition::PartTo<&Vector2::x>, false>::Add(type, "DOAnchorPosX");
    WithDefaults<&AnchoredPosition::PartTo<&Vector2::y>, false>::Add(type, "DOAnchorPosY");
    WithDefaults<&Size::To, false>::Add(type, "DOSizeDelta");
    WithDefaults<&AnchoredPosition3D::Shake<float, true>, 100.0f, 10, 90.0f, false, true>::Add(type, "DOShakeAnchorPos");
}
EXPOSE(ClassTable, RectTransform)

static void Bind(ClassTable<CanvasGroup>& type) {
    type.Function("DoAlpha", [](CanvasGroup& group, float from, float to, float seconds) {
        const auto tween = TweenProperty<&CanvasGroup::alpha>(group, to, seconds);
        tween->SetStart(from);
        return tween;
    });
}
EXPOSE(ClassTable, CanvasGroup)

static void Bind(ClassTable<UI::Image>& type) {
    using UI::Image;
    type.Function("DOFillAmount",
                  [](Image& image, float to, float s) { return TweenProperty<&Image::GetFillAmount, &Image::SetFillAmount>(image, to, s); })
        .Function("DOFade",
                  [](Image& image, float to, float s) { return TweenPart<&Image::GetColor, &Image::SetColor, &Color::a>(image, to, s); })
        .Function("DOColor", [](Image& image, const Color& to, float s) -> Ref<Tweener> {
            return TweenProperty<&Image::GetColor, &Image::SetColor>(image, to, s);
        });
}
EXPOSE(ClassTable, UI::Image)

static void Bind(ClassTable<UI::Slider>& type) {
    WithDefaults<&Has<UI::Slider, &UI::Slider::GetValue, &UI::Slider::SetValue>::To, false>::Add(type, "DOValue");
}
EXPOSE(ClassTable, UI::Slider)

// Shaking a camera moves its object.
static Vector3 GetPosition(Camera& camera) { return camera.transform->GetLocalPosition(); }
static void SetPosition(Camera& camera, const Vector3& position) { camera.transform->SetLocalPosition(position); }
static Vector3 GetAngles(Camera& camera) { return camera.transform->GetLocalEulerAngles(); }
static void SetAngles(Camera& camera, const Vector3& degrees) { camera.transform->SetLocalEulerAngles(degrees); }

static void Bind(ClassTable<Camera>& type) {
    BindControl(type);
    BindShakes<Camera, Has<Camera, &GetPosition, &SetPosition>, Has<Camera, &GetAngles, &SetAngles>>(type);
    type.Function("DOFieldOfView", [](Camera& camera, float to, float s) { return TweenProperty<&Camera::fieldOfView>(camera, to, s); })
        .Function("DOColor", [](Camera& camera, const Color& to, float s) -> Ref<Tweener> {
            return TweenProperty<&Camera::backgroundColor>(camera, to, s);
        });
}
EXPOSE(ClassTable, Camera)

static void Bind(ClassTable<Light>& type) {
    BindControl(type);
    type.Function("DOColor",
                  [](Light& light, const Color& to, float s) -> Ref<Tweener> { return TweenProperty<&Light::color>(light, to, s); });
}
EXPOSE(ClassTable, Light)

static void SetBothEnds(LineRenderer& line, const Color& color) { line.startColor = line.endColor = color; }
static void Bind(ClassTable<LineRenderer>& type) {
    BindControl(type);
    type.Function("DOColor", [](LineRenderer& line, const Color& to, float s) -> Ref<Tweener> {
        return TweenProperty<&LineRenderer::startColor, &SetBothEnds>(line, to, s);
    });
}
EXPOSE(ClassTable, LineRenderer)

static void Bind(ClassTable<TrailRenderer>& type) { BindControl(type); }
EXPOSE(ClassTable, TrailRenderer)

static void Bind(ClassTable<Material>& type) {
    BindControl(type);
    type.Function("DOColor", [](Material& material, const Color& to, float s) { return MaterialTweens::Color(material, to, "_Color", s); })
        .Function("DOColor", &MaterialTweens::Color)
        .Function("DOFade", [](Material& material, float to, float s) { return MaterialTweens::Fade(material, to, "_Color", s); })
        .Function("DOFade", &MaterialTweens::Fade);
}
EXPOSE(ClassTable, Material)

static void Bind(ClassTable<AudioSource>& type) {
    BindControl(type);
    type.Function("DOFade", [](AudioSource& source, float to, float s) {
        return TweenProperty<&AudioSource::GetVolume, &AudioSource::SetVolume>(source, to, s);
    });
}
EXPOSE(ClassTable, AudioSource)

EXPOSE_ENUM("Tweening.PathType", PathType)

ENGINE_ENUM(PathMode, Ignore, TopDown2D)
EXPOSE_ENUM("Tweening.PathMode", PathMode)

EXPOSE_ENUM("Tweening.RotateMode", RotateMode)

} // namespace Client::TweenTables

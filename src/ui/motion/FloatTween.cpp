/*
 * Moves objects up and down around their first place by one shared value. A single endless tween
 * writes `floatValue`, and each component turns it into its own height in `OnFrame`. The tween
 * starts when the count of enabled components leaves 0.
 */
#include "ui/motion/FloatTween.h"

#include "engine/scene/AfterCopy.h"
#include "engine/scene/Transform.h"
#include "engine/tween/TweenSystem.h"

namespace Client {

ENGINE_DESCRIBE(FloatTween) {
    type.Field("distance", &FloatTween::distance);
    CopyNotes(&FloatTween::originalPos, &FloatTween::shown);
}

void FloatTween::StartOscillation() {
    static Ref<Tweening::Tween> oscillation;
    // Otherwise the old tween and the new one would both write `floatValue`.
    if (oscillation) oscillation->Kill();
    if (speed == 0) speed = 1;
    const auto set = +[](float value) { floatValue = value; };
    // One way takes 1 / |speed| seconds, so 2 and -2 both give half a second. A speed of 0 was
    // replaced above, as it cannot divide.
    oscillation = Tweening::TweenSystem::To(Tweening::Core::DOSetter<float>(set), -1, 1, 1 / std::abs(static_cast<float>(speed)));
    oscillation->SetEase(Tweening::Ease::Linear);
    oscillation->SetLoops(-1, Tweening::LoopType::Yoyo);
}

void FloatTween::OnEnable() {
    if (behaviourCount++ == 0) StartOscillation();
}

void FloatTween::OnStart() {
    const Vector3 place = transform->GetLocalPosition();
    if (place != shown) originalPos = place; // else it is a copy of one that had bobbed there
}

void FloatTween::OnFrame() {
    transform->SetLocalPosition(originalPos + Vector3(0, floatValue * distance, 0));
    // Read back rather than computed, so that `OnStart` in a copy compares with what the transform
    // really returns.
    shown = transform->GetLocalPosition();
}

} // namespace Client

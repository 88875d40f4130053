/*
 * Fits a circle to a wanted size, direction and duration. OnCreate notes the animator's own speed
 * and length, from which Play works out how fast it must run; without an animator, Play adjusts
 * the clips below instead.
 */
#include "world/effects/Fazhen.h"

#include "engine/animation/Animation.h"

namespace Client {

ENGINE_DESCRIBE(Fazhen) { type.Field("originalSize", &Fazhen::originalSize).Field("animator", &Fazhen::animator); }

void Fazhen::OnCreate() {
    if (!animator) return;
    const AnimatorStateInfo state = animator->GetCurrentAnimatorStateInfo(0);
    originalSpeed = state.speed;
    originalTime = state.length;
}

void Fazhen::SetSize(const Vector2& size) {
    const auto isNothing = [](const Vector2& v) { return v.x == 0 && v.y == 0; };
    if (isNothing(size) || isNothing(originalSize)) return;
    // Depth sets the height too: an original size of (2, 2) and a wanted one of (6, 4) give the
    // scale (3, 2, 2).
    const float across = size.y / originalSize.y;
    transform->SetLocalScale({size.x / originalSize.x, across, across});
}

void Fazhen::SetRotateY(float degrees) {
    const Vector3 angles = transform->GetEulerAngles();
    transform->SetEulerAngles({angles.x, degrees, angles.z});
}

void Fazhen::Play(float elapsed, float total) {
    if (animator && total > 0) {
        // A state of 2 seconds at speed 1 that should last 4 runs at 0.5; with 1 second elapsed it
        // begins at a quarter.
        animator->speed = originalSpeed * originalTime / total;
        animator->Play(animator->GetCurrentAnimatorStateInfo(0).fullPathHash, 0, std::max(elapsed, 0.0f) / total);
    } else if (!animator && total != 0) {
        for (Animation* clips : GetComponentsInChildren<Animation>()) {
            for (const Ref<AnimationState>& state : clips->GetStates()) {
                // Kept from the first state found, since the next line overwrites the speeds:
                // reading them again would multiply the factors.
                if (initSpeed < 0) initSpeed = state->speed;
                state->speed = state->GetLength() / total * initSpeed;
            }
            clips->Play();
        }
    }
}

} // namespace Client

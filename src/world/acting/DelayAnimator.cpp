/*
 * Switches the animator off at the start and adds up fixed steps until the delay is reached: with
 * steps of 0.02, a delay of 5 takes about 250 frames.
 */
#include "world/acting/DelayAnimator.h"

#include "engine/platform/Time.h"

namespace Client {

ENGINE_DESCRIBE(DelayAnimator) { type.Field("delayTime", &DelayAnimator::delayTime); }

void DelayAnimator::OnStart() {
    ani = GetComponent<Animator>();
    if (ani) ani->SetEnabled(false);
}

void DelayAnimator::OnFrame() {
    if (!needDelay || !ani) return;
    startTime += static_cast<float>(Time::fixedDeltaTime);
    if (startTime < delayTime) return;
    needDelay = false;
    ani->SetEnabled(true);
}

} // namespace Client

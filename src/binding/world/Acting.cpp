/*
 * Opens effects, projectiles and the actor controller to scripts, so that they can start, stop and
 * time what an actor shows during an action. Calls go straight to the classes, apart from two on
 * the controller that are adapted to the argument lists scripts use.
 */
#include "binding/Table.h"
#include "world/acting/ActorController.h"
#include "world/effects/Projectile.h"

namespace Client {

static void Bind(ClassTable<EffectControl>& type) {
    // Duration is the stored member itself, while PlaybackSpeed goes through its getter and
    // setter, so assigning it runs code in the effect.
    type.Function("WaitFinsh", &EffectControl::WaitFinsh)
        .Function("Play", &EffectControl::Play)
        .Function("Stop", &EffectControl::Stop)
        .Variable("Duration", &EffectControl::duration)
        .Plain()
        .Function("Pause", &EffectControl::Pause)
        .Function("Resume", &EffectControl::Resume)
        .Function("Reset", &EffectControl::Reset)
        .Variable("PlaybackSpeed", &EffectControl::GetPlaybackSpeed, &EffectControl::SetPlaybackSpeed);
}
EXPOSE(ClassTable, EffectControl)

static void Bind(ClassTable<Projectile>& type) { type.Function("Play", &Projectile::Play); }
EXPOSE(ClassTable, Projectile)

static void Bind(ClassTable<ProjectileSingle>& type) {
    type.Function("Play", &ProjectileSingle::Play).Function("Update", &ProjectileSingle::Update);
}
EXPOSE(ClassTable, ProjectileSingle)

static void Bind(ClassTable<ActorController>& type) {
    // Blink accepts the call and does nothing. PlayProjectile takes four arguments from the script
    // but ignores the second, root, and passes on the action, the hurt point and the callback. The
    // unused parameter has to stay, since removing it would shift the positions of hurtPoint and
    // hited in script calls.
    type.Function("EnableEffect", &ActorController::EnableEffect)
        .Function("EnableCameraShake", &ActorController::EnableCameraShake)
        .Function("StopEffects", &ActorController::StopEffects)
        .Function("Blink", [](ActorController&) {})
        .Function("PlayProjectile", [](ActorController& actor, const std::string& action, Transform* /*root*/, Transform* hurtPoint,
                                       const Sys::Action<>& hited) { actor.PlayProjectile(action, hurtPoint, hited); })
        .Function("PlayHurtShow", &ActorController::PlayHurtShow)
        .Function("PlayHurt", &ActorController::PlayHurt)
        .Function("PlayBeHurt", &ActorController::PlayBeHurt)
        .Variable("beHurtEffecct", &ActorController::beHurtEffecct)
        .Fields("beHurtPosition beHurtAttach")
        .Variable("Target", &ActorController::GetTarget, &ActorController::SetTarget)
        .Variable("IsMainRole", &ActorController::isMainRole);
}
EXPOSE(ClassTable, ActorController)

} // namespace Client

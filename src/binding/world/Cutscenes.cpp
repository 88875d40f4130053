/*
 * Describes to scripts the two classes that play cutscenes, CGController and
 * PlayableDirectorRebind. Both offer a short form of a call that takes a callback, and so register
 * one name twice with different argument lists.
 */
#include "binding/Defaults.h"
#include "world/cutscenes/CGController.h"
#include "world/cutscenes/PlayableDirectorRebind.h"

namespace Client {

using Game::Scripts::CG::PlayableDirectorRebind;

static void Bind(ClassTable<CGController>& type) {
    // The short SetPlayEndCallback passes {}, a default-made callback, so a script can replace an
    // earlier one without supplying its own.
    type.Function("AddActor", &CGController::AddActor)
        .Function("SetTrackMute", &CGController::SetTrackMute)
        .Function("SetPlayEndCallback", [](CGController& scene) { scene.SetPlayEndCallback({}); })
        .Function("SetPlayEndCallback", &CGController::SetPlayEndCallback)
        .Function("Play", &CGController::Play)
        .Function("Stop", &CGController::Stop)
        .Function("Pause", &CGController::Pause)
        .Function("Resume", &CGController::Resume)
        .Function("Skip", &CGController::Skip)
        .Function("GetPlayableDirector", &CGController::GetPlayableDirector)
        .Function("Clear", &CGController::Clear)
        .Function("SetCameraActive", &CGController::SetCameraActive)
        .Fields("Camera");
}
EXPOSE(ClassTable, CGController)

static void Bind(ClassTable<PlayableDirectorRebind>& type) {
    using Rebind = PlayableDirectorRebind;
    // RemoveBind is overloaded, so its bare address would be ambiguous; the signature in angle
    // brackets picks one overload for a string and one for an Object.
    type.Function("Play", [](Rebind& scene) { scene.Play({}); })
        .Function("Play", &Rebind::Play)
        .Function("Stop", &Rebind::Stop)
        .Function("MuteTrack", &Rebind::MuteTrack)
        .Function<bool(const std::string&, bool)>("RemoveBind", &Rebind::RemoveBind)
        .Function<bool(Object*, bool)>("RemoveBind", &Rebind::RemoveBind)
        .Function("BindActor", &Rebind::BindActor);
}
EXPOSE(ClassTable, PlayableDirectorRebind)

} // namespace Client

#include "engine/graphics/scene/CameraShake.h"
#include "binding/Defaults.h"

namespace Client {

static void Bind(ClassTable<CameraShake>& type) {
    using Full = void(int, const Vector3&, const Vector3&, float, float, float, float, bool, const Sys::Action<>&);
    type.Function("Shake", [] { CameraShake::Shake(); })
        .Function<void(const Sys::Action<>&)>("Shake", &CameraShake::Shake)
        .Function("Shake",
                  [](int numberOfShakes, const Vector3& shakeAmount, const Vector3& rotationAmount, float distance, float speed,
                     float decay, float guiShakeModifier, bool multiplyByTimeScale) {
                      CameraShake::Shake(numberOfShakes, shakeAmount, rotationAmount, distance, speed, decay, guiShakeModifier,
                                         multiplyByTimeScale);
                  })
        .Function<Full>("Shake", &CameraShake::Shake)
        .Function("CancelShake", [] { CameraShake::CancelShake(); })
        .Function("CancelShake", &CameraShake::CancelShake)
        .Fields("numberOfShakes distance speed decay")
        .Static("instance", &CameraShake::GetInstance, &CameraShake::SetInstance);
}
EXPOSE(ClassTable, CameraShake)

} // namespace Client

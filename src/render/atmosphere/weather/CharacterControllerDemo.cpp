/*
 * Moves and turns the object by keys, once per frame. The step uses the heading from before this
 * frame's turn, since the angles are written back last.
 */
#include "render/atmosphere/weather/CharacterControllerDemo.h"

#include "engine/input/Input.h"
#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"

namespace SRPWeatherSystem {

ENGINE_DESCRIBE(CharacterControllerDemo) { type.Field("speed", &CharacterControllerDemo::speed); }

void CharacterControllerDemo::OnFrame() {
    // Both keys held don't cancel out: A wins over D and S over W, but L over J and K over I.
    const auto choose = [](KeyCode negative, KeyCode positive, bool isPositiveFirst) { // while both are held
        const bool isNegative = Input::GetKey(negative), isPositive = Input::GetKey(positive);
        if (isNegative && isPositive) return isPositiveFirst ? 1.0f : -1.0f;
        return static_cast<float>(isPositive - isNegative);
    };
    Vector3 angles = transform->GetEulerAngles();
    const Vector3 way = {choose(KeyCode::A, KeyCode::D, false), 0, choose(KeyCode::S, KeyCode::W, false)};
    // Just the heading turns the step, so looking up or down doesn't lift or sink the walker.
    transform->Translate(Quaternion::Euler(0, angles.y, 0) * way * (speed * Time::GetDeltaTime()), Space::World);
    angles.y += choose(KeyCode::J, KeyCode::L, true);
    angles.x += choose(KeyCode::I, KeyCode::K, true);
    transform->SetEulerAngles(angles);
}

} // namespace SRPWeatherSystem

/*
 * Joins a target, a light and a ShadowProjector for a figure on a screen. The projector is known
 * only from OnStart on, so a target set earlier is kept and passed on there.
 */
#include "render/features/projectors/UI3DShadow.h"

#include "engine/graphics/scene/Light.h"
#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(UI3DShadow) {}

void UI3DShadow::SetTarget(Transform* followed) {
    target = followed;
    if (projector) projector->SetTarget(followed);
}

void UI3DShadow::OnStart() {
    projector = GetComponentInChildren<ShadowProjector>();
    const auto* light = GetComponentInChildren<Light>(true);
    if (!projector) Debug::LogError("[UI3DShadow] No ShadowProjector component!");
    if (!light) Debug::LogError("[UI3DShadow] No Light component!");
    // Both checks come before this exit, so one run reports everything that is absent.
    if (!projector || !light) return;
    // The direction is read once; turning the light later doesn't move the shadow.
    projector->SetLightForward(light->transform->GetForward());
    projector->isReplaceShadow = true;
    if (target) projector->SetTarget(target.Get());
}

} // namespace Client

/*
 * Shows the listed effects while the object is on the UIScene layer or below a UI3DDisplay,
 * checking again when its layer or parent changes.
 */
#include "ui/windows/LimitSceneEffects.h"

#include "core/scene/GameLayers.h"
#include "ui/windows/UI3DDisplay.h"

namespace Client {

ENGINE_DESCRIBE(LimitSceneEffects) { type.Field("effects", &LimitSceneEffects::effects); }

void LimitSceneEffects::Check() {
    curLayer = sceneObject->layer;
    const bool isShown = curLayer == GameLayers::UIScene || GetComponentInParent<Kestrom::UI3DDisplay>(true);
    for (const Ref<SceneObject>& effect : effects)
        if (effect) effect->SetActive(isShown);
}

void LimitSceneEffects::OnFrame() {
    if (sceneObject->layer != curLayer) Check();
}

} // namespace Client

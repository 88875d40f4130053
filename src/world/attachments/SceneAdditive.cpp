/*
 * Takes hold of the shared level when enabled, then shows it until the object is disabled.
 */
#include "world/attachments/SceneAdditive.h"

namespace Game {

ENGINE_DESCRIBE(SceneAdditive) { type.Field("sceneAsset", &SceneAdditive::sceneAsset); }

void SceneAdditive::OnEnable() {
    level = Kestrom::SharedLevel::Hold(sceneAsset);
    level->Show();
}

} // namespace Game

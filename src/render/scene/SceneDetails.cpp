/*
 * Takes a shared hold on the detail scene when created and drops it when destroyed, so several
 * components can name the same scene.
 */
#include "render/scene/SceneDetails.h"

#include "assets/AssetManager.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

using Kestrom::AssetManager;

ENGINE_DESCRIBE(SceneDetails) { type.Field("detailScene", &SceneDetails::detailScene); }

bool SceneDetails::IsLoaded(const Kestrom::AssetID& asset) {
    const bool isLoaded = AssetManager::FindLevel(asset).IsValid();
    Debug::Log(Format("{0}, {0}", isLoaded));
    return isLoaded;
}

void SceneDetails::LoadScene(const Kestrom::AssetID& asset) {
    if (asset.IsEmpty()) return;
    // A level that is loaded but has no SharedLevel came by another way, so no hold is taken on
    // it.
    if (IsLoaded(asset) && !Kestrom::SharedLevel::Find(asset)) return;
    details = Kestrom::SharedLevel::Hold(asset);
}

} // namespace Client

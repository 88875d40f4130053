/*
 * Describes a scene's settings and root objects as fields, under their stored names.
 */
#include "engine/content/SceneAsset.h"

#include "engine/graphics/scene/RenderSettings.h"

namespace Engine {

ENGINE_DESCRIBE(SceneAsset) { type.Field("settings", &SceneAsset::settings).Field("objects", &SceneAsset::objects); }

} // namespace Engine

/*
 * Names `SetBytes` as the receiver of the asset's raw data.
 */
#include "engine/content/TextAsset.h"

namespace Engine {

ENGINE_DESCRIBE(TextAsset) { type.Data<&TextAsset::SetBytes>(); }

} // namespace Engine

/*
 * Registers `cellType` by name in the engine's description of the component.
 */
#include "world/navigation/NavColliderType.h"

namespace Client {

ENGINE_DESCRIBE(NavColliderType) { type.Field("cellType", &NavColliderType::cellType); }

} // namespace Client

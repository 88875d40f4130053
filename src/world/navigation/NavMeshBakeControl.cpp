/*
 * Registers `areaType` by name in the engine's description of the component.
 */
#include "world/navigation/NavMeshBakeControl.h"

namespace Client {

ENGINE_DESCRIBE(NavMeshBakeControl) { type.Field("areaType", &NavMeshBakeControl::areaType); }

} // namespace Client

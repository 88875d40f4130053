/*
 * Makes the three settings of the fur component known to the engine by name.
 */
#include "render/features/projectors/QxFurStartup.h"

namespace Client {

ENGINE_DESCRIBE(QxFurStartup) {
    type.Field("cullingMask", &QxFurStartup::cullingMask)
        .Field("cameraTag", &QxFurStartup::cameraTag)
        .Field("passEvent", &QxFurStartup::passEvent);
}

} // namespace Client

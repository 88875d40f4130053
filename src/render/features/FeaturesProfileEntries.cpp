#include "render/features/FeaturesProfileEntries.h"

namespace Client {

ENGINE_DESCRIBE(BlurSettings) {}
ENGINE_DESCRIBE(GrabSettings) {}
ENGINE_DESCRIBE(UnderWaterSettings) {}
ENGINE_DESCRIBE(QxFovHackSettings) {}
ENGINE_DESCRIBE(QxRenderObjSetting) {}

} // namespace Client

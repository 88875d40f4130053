/*
 * Describes the profile entries with empty bodies, so that each class has its own type description
 * but lists no fields beyond those of its base.
 */
#include "render/features/FeaturesProfileEntries.h"

namespace Client {

ENGINE_DESCRIBE(BlurSettings) {}
ENGINE_DESCRIBE(GrabSettings) {}
ENGINE_DESCRIBE(UnderWaterSettings) {}
ENGINE_DESCRIBE(QxFovHackSettings) {}
ENGINE_DESCRIBE(QxRenderObjSetting) {}
ENGINE_DESCRIBE(SrpHightFogSetting) {}
ENGINE_DESCRIBE(SrpMatHeightFogSetting) {}
ENGINE_DESCRIBE(SRPLensFlareSetting) {}
ENGINE_DESCRIBE(CameraSettingPassSetting) {}
ENGINE_DESCRIBE(SrpSceneEffectGradientSetting) {}
ENGINE_DESCRIBE(SrpUIBlurSetting) {}
ENGINE_DESCRIBE(PVSEditorViewSetting) {}

} // namespace Client

/*
 * Declares a row of classes that differ from `SrpFeaturesComponent` and from each other only in
 * their type. What an entry holds and does comes from that base, so a change there reaches all of
 * them.
 */
#pragma once

#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace Client {

using SrpEngine::Components::Control::SrpFeaturesComponent;

// Entries of the features' profile under names of their own, so that authors find them. They add nothing.
class BlurSettings : public SrpFeaturesComponent {
    // Each entry pairs this declaration with an `ENGINE_DESCRIBE` in the source file. A new entry
    // needs both, and a field added to one has to be listed there to be described.
    ENGINE_TYPE(BlurSettings, SrpFeaturesComponent)
};
class GrabSettings : public SrpFeaturesComponent {
    ENGINE_TYPE(GrabSettings, SrpFeaturesComponent)
};
class UnderWaterSettings : public SrpFeaturesComponent {
    ENGINE_TYPE(UnderWaterSettings, SrpFeaturesComponent)
};
class QxFovHackSettings : public SrpFeaturesComponent {
    ENGINE_TYPE(QxFovHackSettings, SrpFeaturesComponent)
};
class QxRenderObjSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(QxRenderObjSetting, SrpFeaturesComponent)
};
class SrpHightFogSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(SrpHightFogSetting, SrpFeaturesComponent)
};
class SrpMatHeightFogSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(SrpMatHeightFogSetting, SrpFeaturesComponent)
};
class SRPLensFlareSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(SRPLensFlareSetting, SrpFeaturesComponent)
};
class CameraSettingPassSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(CameraSettingPassSetting, SrpFeaturesComponent)
};
class SrpSceneEffectGradientSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(SrpSceneEffectGradientSetting, SrpFeaturesComponent)
};
class SrpUIBlurSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(SrpUIBlurSetting, SrpFeaturesComponent)
};
class PVSEditorViewSetting : public SrpFeaturesComponent {
    ENGINE_TYPE(PVSEditorViewSetting, SrpFeaturesComponent)
};

} // namespace Client

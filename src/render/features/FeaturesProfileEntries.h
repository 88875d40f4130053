#pragma once

#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace Client {

using SrpEngine::Components::Control::SrpFeaturesComponent;

// Entries of the features' profile under names of their own, so that authors find them. They add nothing.
class BlurSettings : public SrpFeaturesComponent {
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

} // namespace Client

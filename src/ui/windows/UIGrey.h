#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "ui/effects/LentMaterials.h"

namespace Client {

// Greys all graphics below with a material that the caller brings. Sparks and figures keep their colours.
class UIGrey : public ScriptBehaviour {
    ENGINE_TYPE(UIGrey, ScriptBehaviour)

public:
    bool GetIsGrey() const { return isGrey; }
    void SetIsGrey(bool isGrey, Material* greyMaterial);

private:
    bool isGrey = false;
    std::vector<WeakRef<UI::Graphic>> greyed;

    void OnDestroy() override { SetIsGrey(false, nullptr); } // cells of lists may be in a pool by now
};

// Marks things in content. Does nothing.
class UIReAdjustLocalPosToInt : public ScriptBehaviour {
    ENGINE_TYPE(UIReAdjustLocalPosToInt, ScriptBehaviour)
};

} // namespace Client

#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace SrpEngine::Modules {

// Shows developers what lies in the recycle bin, and for how long.
class RecycleBinWindow : public ScriptBehaviour {
    ENGINE_TYPE(RecycleBinWindow, ScriptBehaviour)

private:
    int order = 0;
    Vector2 position;
    bool isOpen = false;

    void OnGui() override;
};

} // namespace SrpEngine::Modules

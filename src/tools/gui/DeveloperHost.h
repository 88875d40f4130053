#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "tools/gui/RuntimeGUIMgr.h"

namespace Client {

// Draws the developer windows. It is on the client root's object while they are active.
class DeveloperHost : public ScriptBehaviour {
    ENGINE_TYPE(DeveloperHost, ScriptBehaviour)

private:
    void OnGui() override { RuntimeGUIMgr::Instance().OnGUI(); }
    void OnApplicationQuit() override { RuntimeGUIMgr::Instance().OnApplicationQuit(); }
};

} // namespace Client

#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "tools/gui/RuntimeGUIMgr.h"

namespace Client {

// Sits on the client root's object while the developer windows are active, and lets them draw.
class DeveloperHost : public ScriptBehaviour {
    ENGINE_TYPE(DeveloperHost, ScriptBehaviour)

private:
    void OnGui() override { RuntimeGUIMgr::Instance().OnGUI(); }
    void OnApplicationQuit() override { RuntimeGUIMgr::Instance().OnApplicationQuit(); }
};

} // namespace Client

#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Logs the callbacks of its object, so that authors see what happens in which order. Callbacks that come in every frame are logged only
// once.
class LifeLog : public ScriptBehaviour {
    ENGINE_TYPE(LifeLog, ScriptBehaviour)

private:
    bool hadPhysicsStep = false, hadFrame = false, hadLateFrame = false;

    void Tell(std::string_view callback) const;
    void TellFirst(std::string_view callback, bool& isTold) const;

    void OnCreate() override { Tell("OnCreate"); }
    void OnEnable() override { Tell("OnEnable"); }
    void OnStart() override { Tell("OnStart"); }
    void OnPhysicsStep() override { TellFirst("OnPhysicsStep", hadPhysicsStep); }
    void OnFrame() override { TellFirst("OnFrame", hadFrame); }
    void OnLateFrame() override { TellFirst("OnLateFrame", hadLateFrame); }
    void OnApplicationQuit() override { Tell("OnApplicationQuit"); }
    void OnDisable() override { Tell("OnDisable"); }
    void OnDestroy() override { Tell("OnDestroy"); }
};

} // namespace Client

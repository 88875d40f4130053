#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Logs the callbacks of its object, so that authors see what happens in which order. Callbacks that come in every frame are logged only
// once.
class LifeLog : public ScriptBehaviour {
    ENGINE_TYPE(LifeLog, ScriptBehaviour)

private:
    bool hadPhysicsStep = false, hadFrame = false, hadLateFrame = false;

    void Log(std::string_view callback) const;
    void LogFirst(std::string_view callback, bool& isTold) const;

    void OnCreate() override { Log("OnCreate"); }
    void OnEnable() override { Log("OnEnable"); }
    void OnStart() override { Log("OnStart"); }
    void OnPhysicsStep() override { LogFirst("OnPhysicsStep", hadPhysicsStep); }
    void OnFrame() override { LogFirst("OnFrame", hadFrame); }
    void OnLateFrame() override { LogFirst("OnLateFrame", hadLateFrame); }
    void OnApplicationQuit() override { Log("OnApplicationQuit"); }
    void OnDisable() override { Log("OnDisable"); }
    void OnDestroy() override { Log("OnDestroy"); }
};

} // namespace Client

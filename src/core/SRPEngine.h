#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "engine/scene/ScriptBehaviour.h"

#include <map>

namespace SrpEngine {

class VukRenderPipelineAsset;

// A module that starts and stops with the engine. Both may be called repeatedly.
class EngineModule {
public:
    virtual void Initialize() {}
    virtual void Step() {} // once a frame while the engine runs
    virtual void Dispose() = 0;

protected:
    ~EngineModule() = default;
};

// Starts, steps and stops the engine modules. Its one component, on the scene object "SRPEngine" that survives scene loads, hosts their
// routines.
class SRPEngine : public ScriptBehaviour {
    ENGINE_TYPE(SRPEngine, ScriptBehaviour)

public:
    // `M` is a singleton, made when the engine starts. `client/` adds all modules, in the order of their start. They stop in reverse.
    template <class M> static void AddModule() {
        modules.push_back([]() -> EngineModule& { return M::Instance(); });
    }

    static void StepModules();   // in their order
    static void StartUpEngine(); // does nothing if it runs
    static void DisposeEngine();
    static bool IsEngineRunning() { return isEngineRunning; }

    // Returns the settings of the client's pipeline, or null if another one is installed. Defined beside them, in a folder above.
    static VukRenderPipelineAsset* GetPipelineAsset();
    static void ClearColor(); // the screen, to black

    static void CheckRuntimeInstance(); // makes the component if it is missing
    static SRPEngine* RuntimeInstance() { return instance.Get(); }

    // Assets that are unloaded when the client restarts, or already before the scene changes.
    static void AddAsset(Object& asset, bool unloadWhenSceneChange);
    static void RemoveAsset(const Object& asset);
    static void UnloadAllAssets();
    static void OnPrepareChangeScene();

private:
    void OnCreate() override;

    using Assets = std::map<int, WeakRef<Object>>; // by instance id
    static inline Assets unloadedOnRestart, unloadedOnSceneChange;
    static inline std::vector<EngineModule& (*)()> modules;
    static inline bool isEngineRunning = false;
    static inline WeakRef<SRPEngine> instance;
    static Ref<RenderPipelineAsset>& defaultPipelineAsset; // the one at the client's start, whatever is chosen later
};

} // namespace SrpEngine

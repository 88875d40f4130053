#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "core/SRPEngine.h"
#include "core/Singleton.h"

#include <deque>

namespace SrpEngine::Modules {

// Chooses the loader that level of detail and actors use. Scripts supply those that read bundles.
class Loaders : public Singleton<Loaders>, public EngineModule {
    ENGINE_TYPE(Loaders, Singleton<Loaders>)

public:
    Loaders();
    void Step() override;    // makes the calls that wait, and steps all loaders that read bundles
    void Dispose() override; // forgets the loaders of scripts, which end with these

    void SetABLoader(IAssetLoader* loader) { Set(abLoader, loader); } // used in place of a missing one
    void SetLodLoader(IAssetLoader* loader) { Set(lodLoader, loader); }
    void SetEditorLoader(IAssetLoader* loader) { Set(editorLoader, loader); }
    void SetIsABMode(bool on); // off: no bundles are read, and the editor's loader is used
    bool IsABMode() const { return isAbMode; }

    // Loaders call scripts, which may end the scene, the game or the loader itself. So who is in the midst of something, or may be, leaves
    // his calls of a loader to the next step.
    void CallLater(std::function<void()> call) { waiting.push_back(std::move(call)); }
    void MakeCalls(); // now

    // Calls `user` now and whenever another loader is chosen.
    void AddUser(std::function<void(IAssetLoader*)> user);

private:
    bool isAbMode = true;
    Ref<IAssetLoader> abLoader, lodLoader, editorLoader;
    std::vector<std::function<void(IAssetLoader*)>> users;
    std::deque<std::function<void()>> waiting;

    IAssetLoader* Choose() const;
    void Set(Ref<IAssetLoader>& which, IAssetLoader* loader);
    void TellUsers() const;
};

} // namespace SrpEngine::Modules

#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "core/SRPEngine.h"
#include "core/Singleton.h"

namespace SrpEngine::Modules {

// Chooses the loader that level of detail and actors use. Scripts supply those that read bundles.
class Loaders : public Singleton<Loaders>, public EngineModule {
    ENGINE_TYPE(Loaders, Singleton<Loaders>)

public:
    Loaders();
    void Step() override;    // steps all loaders that read bundles
    void Dispose() override; // forgets the loaders of scripts, which end with these

    void SetABLoader(IAssetLoader* loader) { Set(abLoader, loader); } // used in place of a missing one
    void SetLodLoader(IAssetLoader* loader) { Set(lodLoader, loader); }
    void SetEditorLoader(IAssetLoader* loader) { Set(editorLoader, loader); }
    void SetIsABMode(bool on); // off: no bundles are read, and the editor's loader is used
    bool IsABMode() const { return isAbMode; }

    // Calls `user` now and whenever another loader is chosen.
    void AddUser(std::function<void(IAssetLoader*)> user);

private:
    bool isAbMode = true;
    Ref<IAssetLoader> abLoader, lodLoader, editorLoader;
    std::vector<std::function<void(IAssetLoader*)>> users;

    IAssetLoader* Choose() const;
    void Set(Ref<IAssetLoader>& which, IAssetLoader* loader);
    void TellUsers() const;
};

} // namespace SrpEngine::Modules

/*
 * Users register with AddUser and are told which loader to use whenever a setter or Dispose may
 * have changed the choice. Calls put off with CallLater run in order at the next Step, before the
 * bundle loaders are stepped, or earlier through MakeCalls.
 */
#include "assets/loaders/Loaders.h"

#include "assets/loaders/AssetABDelegateLoader.h"
#include "engine/platform/Debug.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(Loaders) {}

// Stands in while no bundles are read. It has nothing to load from.
class AssetEditorLoader : public IAssetLoader {
    ENGINE_TYPE(AssetEditorLoader, IAssetLoader)

private:
    int Load(const Wanted&, Complete complete) override {
        // Answers within the call. The 0 returned is no session, as those that Await gives start
        // at 1.
        complete(nullptr);
        return 0;
    }
    void ReleaseObject(Engine::Object*) override {}
};
ENGINE_DESCRIBE(AssetEditorLoader) {}

Loaders::Loaders() : editorLoader(New<AssetEditorLoader>()) {}

void Loaders::Step() {
    MakeCalls();
    AssetABDelegateLoader::StepAll();
}

void Loaders::MakeCalls() {
    while (!waiting.empty()) { // a call may lead back here
        // Taken out of the queue before it runs, so that a nested MakeCalls goes on with the next
        // call instead of repeating this one.
        const auto call = std::move(waiting.front());
        waiting.pop_front();
        Debug::Guard("Loaders", "MakeCalls", call);
    }
}

void Loaders::Dispose() {
    abLoader = nullptr;
    lodLoader = nullptr;
    TellUsers();
    MakeCalls(); // the scripts get everything back before they close
}

// Falls back to abLoader if the preferred loader is missing, and yields null if that is missing
// too.
IAssetLoader* Loaders::Choose() const {
    const Ref<IAssetLoader>& chosen = isAbMode ? lodLoader : editorLoader;
    return chosen ? chosen.Get() : abLoader.Get();
}

void Loaders::TellUsers() const {
    for (const auto& user : users) user(Choose());
}

void Loaders::Set(Ref<IAssetLoader>& which, IAssetLoader* loader) {
    which = loader;
    TellUsers();
}

void Loaders::SetIsABMode(bool on) {
    isAbMode = on;
    TellUsers();
}

void Loaders::AddUser(std::function<void(IAssetLoader*)> user) {
    users.push_back(std::move(user));
    users.back()(Choose());
}

} // namespace SrpEngine::Modules

/*
 * Gives a request a session number, raises it to the scripts, and passes their answer with the
 * same number to whoever waits for it.
 */
#include "assets/loaders/AssetDelegateLoader.h"

#include "assets/loaders/Loaders.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(AssetDelegateLoader) {}

int AssetDelegateLoader::Load(const Wanted& wanted, Complete complete) {
    // Registered before Raise, so that scripts can answer within the call.
    const int session = Await(std::move(complete));
    Raise(loadObjectDel, wanted.bundleName, wanted.assetName, wanted.subAssetName, *wanted.type, session, wanted.async);
    return session;
}

void AssetDelegateLoader::ReleaseObject(Engine::Object* object) { Raise(releaseObjectDel, object); }

void AssetDelegateLoader::OnObjectLoaded(int session, Engine::Object* object) {
    if (!Answer(session, object) && object) ReleaseObject(object);
}

void AssetDelegateLoader::Dispose() {
    Loaders::Instance().MakeCalls(); // some may give back what came from here
    // Cleared after the calls above, whose releases still need releaseObjectDel.
    loadObjectDel = {};
    releaseObjectDel = {};
    AnswerAll();
}

} // namespace SrpEngine::Modules

#include "assets/loaders/AssetDelegateLoader.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(AssetDelegateLoader) {}

int AssetDelegateLoader::Load(const Wanted& wanted, Complete complete) {
    const int session = Await(std::move(complete));
    if (loadObjectDel) loadObjectDel(wanted.bundleName, wanted.assetName, wanted.subAssetName, *wanted.type, session, wanted.async);
    return session;
}

void AssetDelegateLoader::ReleaseObject(Engine::Object* object) {
    if (releaseObjectDel) releaseObjectDel(object);
}

void AssetDelegateLoader::OnObjectLoaded(int session, Engine::Object* object) {
    if (!Answer(session, object)) ReleaseObject(object);
}

void AssetDelegateLoader::Dispose() {
    AnswerAll();
    loadObjectDel = {};
    releaseObjectDel = {};
}

} // namespace SrpEngine::Modules

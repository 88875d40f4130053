#include "assets/loaders/IAssetLoader.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(IAssetLoader) {}

int IAssetLoader::Await(Complete complete) {
    static int lastSession = 0;
    waiting.emplace(++lastSession, std::move(complete));
    return lastSession;
}

bool IAssetLoader::Answer(int session, Engine::Object* object) {
    const auto awaited = waiting.extract(session);
    if (awaited) awaited.mapped()(object);
    return !awaited.empty();
}

void IAssetLoader::AnswerAll() {
    for (const auto& [session, complete] : std::exchange(waiting, {})) complete(nullptr);
}

} // namespace SrpEngine::Modules

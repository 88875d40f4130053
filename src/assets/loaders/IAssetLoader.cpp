#include "assets/loaders/IAssetLoader.h"

#include "engine/platform/Debug.h"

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

// One by one, as whoever gets an answer may end others who wait, or ask again.
void IAssetLoader::AnswerAll() {
    const int last = waiting.empty() ? 0 : waiting.rbegin()->first;
    while (!waiting.empty() && waiting.begin()->first <= last)
        Debug::Guard(GetType().name, "AnswerAll", [this] { Answer(waiting.begin()->first, nullptr); });
}

} // namespace SrpEngine::Modules

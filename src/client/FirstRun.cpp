#include "client/FirstRun.h"

#include "core/host/GameRoot.h"

namespace Client {

ENGINE_DESCRIBE(FirstRun) { type.Requires<GameRoot>().OnePerObject(); }

void FirstRun::LetRootStart(bool isReady) const { GetComponent<GameRoot>()->SetEnabled(isReady); }

void FirstRun::OnStart() {
    unzip.Start([this] { LetRootStart(true); });
}

} // namespace Client

/*
 * Keeps the client root disabled from its creation until the unpacking calls back, which then
 * enables it through a held reference.
 */
#include "client/FirstRun.h"

#include "core/host/GameRoot.h"
#include "engine/scene/NeedComponent.h"

namespace Client {

ENGINE_DESCRIBE(FirstRun) { type.Requires<GameRoot>().OnePerObject(); }

void FirstRun::OnCreate() { NeedComponent<GameRoot>(*this).SetEnabled(false); }

void FirstRun::OnStart() {
    unzip.Start([root = Ref<GameRoot>(&NeedComponent<GameRoot>(*this))] { root->SetEnabled(true); });
}

} // namespace Client

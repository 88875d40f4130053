#pragma once

#include "core/host/GameRoot.h"
#include "script/State.h"

namespace Client {

template <class T> Routine RunUntilDone(Ref<T> work) {
    co_await Until([&] { return work->IsDone(); });
    Script::State::Main()->Weigh(*work); // with what it has brought
}

// What a script has started goes on until it is done, even if no variable names it any more. It ends with the game at the latest.
template <class T> void KeepUnderWay(T& work) {
    if (GameRoot* root = GameRoot::Instance()) root->StartRoutine(RunUntilDone<T>(&work));
}

} // namespace Client

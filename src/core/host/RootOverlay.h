#pragma once

#include "core/host/GameRoot.h"

namespace Client {

// A component that sits on the client root's object while a switch is on; after a restart on the next one's.
template <class T> class RootOverlay {
public:
    // In each frame; gives it while it is on.
    T* Follow(bool isOn) {
        if (isOn && !component && GameRoot::Instance()) component = GameRoot::Instance()->sceneObject->AddComponent<T>();
        if (component && component->GetEnabled() != isOn) component->SetEnabled(isOn);
        return isOn ? component.Get() : nullptr;
    }

private:
    WeakRef<T> component;
};

} // namespace Client

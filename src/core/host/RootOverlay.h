#pragma once

#include "core/host/GameRoot.h"

namespace Client {

// A component on the client root's object that is there while a switch is on. After a restart it is added to the next root.
template <class T> class RootOverlay {
public:
    // Call this in each frame. Returns the component while the switch is on, else null.
    T* Follow(bool isOn) {
        if (isOn && !component && GameRoot::Instance()) component = GameRoot::Instance()->sceneObject->AddComponent<T>();
        if (component && component->GetEnabled() != isOn) component->SetEnabled(isOn);
        return isOn ? component.Get() : nullptr;
    }

private:
    WeakRef<T> component;
};

} // namespace Client

#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Fades and blocks all that is below it. Alphas of nested groups multiply; the other two settings must be on in all of them.
class CanvasGroup : public Behaviour {
    ENGINE_TYPE(CanvasGroup, Behaviour)

public:
    float alpha = 1;

    bool GetInteractable() const { return interactable; }
    void SetInteractable(bool is) { Set(interactable, is); }
    bool GetBlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool does) { Set(blocksRaycasts, does); }

    // What all groups at the component and above say together.
    static bool IsInteractable(const Component& component);
    static bool BlocksRaycasts(const Component& component);

    static void TellChanged(); // everything below those that were changed or switched

private:
    bool interactable = true, blocksRaycasts = true;

    void Set(bool& flag, bool value);
    void MarkChanged();
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine

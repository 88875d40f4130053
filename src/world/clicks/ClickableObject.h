#pragma once

#include "engine/object/Actions.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

class Clickable;

// Something that players can tap. It consists of all `Clickable` parts that it owns.
class ClickableObject final : public ScriptBehaviour {
    ENGINE_TYPE(ClickableObject, ScriptBehaviour)

public:
    void SetClickListener(const Sys::Action<>& listener) { clickListener = listener; }
    void SetClickable(bool enabled); // if off, taps reach the things behind it
    void TriggerClick() {
        if (clickListener) clickListener();
    }

    void AddClickable(Clickable& part);
    void RemoveClickable(Clickable& part) { std::erase(clickables, &part); }

private:
    std::vector<Clickable*> clickables;
    bool clickable = true;
    Sys::Action<> clickListener;
};

// Makes the colliders of its object parts of the owner.
class Clickable final : public ScriptBehaviour {
    ENGINE_TYPE(Clickable, ScriptBehaviour)

public:
    ClickableObject* GetOwner() const { return owner.Get(); }
    void SetOwner(ClickableObject* next) { owner = next; } // a later owner gets the taps, but can't switch them off
    void SetClickable(bool enabled);

private:
    Ref<ClickableObject> owner;
    WeakRef<ClickableObject> joined;
    std::vector<Ref<Collider>> colliders;

    void OnCreate() override;
    void OnDestroy() override;
};

} // namespace Client

/*
 * Creates data assets by type and pairs their two callbacks through one flag, so that `OnDisable`
 * runs only after an `OnEnable`.
 */
#include "engine/scene/ScriptableObject.h"

#include "engine/platform/Debug.h"

namespace Engine {

ENGINE_DESCRIBE(ScriptableObject) {}

Ref<ScriptableObject> ScriptableObject::CreateInstance(const Type& type) {
    // A type of another kind is not even created; it ends in the error and a null result.
    const Ref<ScriptableObject> made = type.Is(StaticType()) ? Cast<ScriptableObject>(type.Create()) : nullptr;
    if (made)
        made->Enable();
    else
        Debug::LogError("[ScriptableObject]CreateInstance, " + std::string(type.fullName) + " cannot be made");
    return made;
}

void ScriptableObject::Call(void (ScriptableObject::*callback)(), const char* name) {
    Debug::Guard(*this, name, [&] { (this->*callback)(); });
}

void ScriptableObject::Enable() {
    // The flag is set before the callback, so calling `Enable` again from `OnEnable` does nothing.
    if (!std::exchange(isEnabled, true)) Call(&ScriptableObject::OnEnable, "OnEnable");
}

void ScriptableObject::OnEnding() {
    if (std::exchange(isEnabled, false)) Call(&ScriptableObject::OnDisable, "OnDisable");
}

} // namespace Engine

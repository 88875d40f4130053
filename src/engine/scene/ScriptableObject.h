#pragma once

#include "engine/object/Type.h"

namespace Engine {

// A data asset. Made by content, or by `CreateInstance`.
class ScriptableObject : public Object {
    ENGINE_TYPE(ScriptableObject, Object)

public:
    static Ref<ScriptableObject> CreateInstance(const Type& type);
    template <class T> static Ref<T> CreateInstance() { return static_cast<T*>(CreateInstance(T::StaticType()).Get()); }

    // Content calls it once all objects of a load are filled.
    void Enable();

protected:
    virtual void OnEnable() {}
    virtual void OnDisable() {} // before it goes, if it was enabled

private:
    void OnEnding() override;
    void Call(void (ScriptableObject::*callback)(), const char* name);
    bool isEnabled = false;
};

} // namespace Engine

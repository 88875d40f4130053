#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// Base of components that exist once. The first call of `Instance` makes the component, on a scene object named like the class that
// survives scene loads. `OnCreate` must not call `Instance`.
template <class T> class BehaviourSingleton : public ScriptBehaviour {
public:
    static T& Instance() {
        CheckInstance();
        return *instance;
    }
    static bool InstanceExisted() { return static_cast<bool>(instance); }
    static void CheckInstance() {
        if (instance) return;
        const Ref<SceneObject> object = SceneObject::Make(T::ObjectName());
        SurviveSceneLoads(*object);
        instance = object->template AddComponent<T>();
    }
    static std::string ObjectName() { return std::string(T::StaticType().name); }

protected:
    void OnApplicationQuit() override {
        if (instance) DestroyNow(instance->sceneObject);
    }

private:
    static inline WeakRef<T> instance;
};

} // namespace Kestrom

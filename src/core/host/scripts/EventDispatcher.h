#pragma once

#include "engine/object/List.h"
#include "engine/scene/ScriptBehaviour.h"
#include "script/Function.h"

namespace Script {
class State;
}

namespace Client {

// Reports to the scripts when attached effects and raw images switch on or off, as scripts load their content. There are many, and they
// switch often, so reports are delivered once a frame, with one call for each kind. The component lies in the first scene.
class EventDispatcher : public ScriptBehaviour {
    ENGINE_TYPE(EventDispatcher, ScriptBehaviour)

public:
    static EventDispatcher* Instance() { return instance.Get(); }

    void OnSceneObjAttachEnable(Component& attachment) { enabledSceneObjAttach.list->Add(&attachment); }
    void OnSceneObjAttachDisable(Component& attachment) { Disable(attachment, disabledSceneObjAttach, enabledSceneObjAttach); }
    void OnSceneObjAttachDestroyed(const Component& attachment) { destroyedSceneObjAttach.list->Add(attachment.GetInstanceID()); }
    void OnLoadRawImageEnable(Component& loader) { enabledLoadRawImage.list->Add(&loader); }
    void OnLoadRawImageDisable(Component& loader) { Disable(loader, disabledLoadRawImage, enabledLoadRawImage); }
    void OnLoadRawImageDestroy(const Component& loader) { destroyedLoadRawImage.list->Add(loader.GetInstanceID()); }

    // These two call the scripts at once. They raise an error if the scripts lack the function.
    void OnProjectileSingleEffect(Component* effect, const Vector3& position, const Quaternion& rotation, bool hitEffectWithRotation,
                                  const Vector3& sourceScale, int layer) const;
    void OnUIMouseClickEffect(SceneObject* effect, const std::vector<SceneObject*>& effects, Component* canvas, Transform* click) const;

    void FindFunctions(Script::State& state); // once the start-up script has run; until then all reports wait

private:
    // Reports of one kind: "EnableSceneObjAttach" calls the script function "EnableSceneObjAttachEvent".
    template <class T> struct Reports {
        std::string kind, section = "c:" + kind + "Func"; // the name for the profiler
        Ref<Sys::List<T>> list = MakeList(), delivered = MakeList();
        Script::Function function = {};

        static Ref<Sys::List<T>> MakeList();
        void Deliver();
    };
    using Components = Reports<Ref<Component>>;
    using InstanceIds = Reports<int>;

    static inline WeakRef<EventDispatcher> instance;
    Components enabledSceneObjAttach{"EnableSceneObjAttach"}, disabledSceneObjAttach{"DisableSceneObjAttach"};
    InstanceIds destroyedSceneObjAttach{"DestroySceneObjAttach"};
    Components enabledLoadRawImage{"EnableLoadRawImage"}, disabledLoadRawImage{"DisableLoadRawImage"};
    InstanceIds destroyedLoadRawImage{"DestroyLoadRawImage"};
    Script::Function projectileSingleEffect, uiMouseClickEffect;
    bool hasFunctions = false;

    // What was switched on and off in one frame needs nothing: its first report would come last.
    static void Disable(Component& one, const Components& disabled, const Components& enabled) {
        std::erase(enabled.list->items, &one);
        disabled.list->Add(&one);
    }
    template <class F> void ForEachKind(F visit); // in the order of delivery
    void OnCreate() override { instance = this; }
    void OnFrame() override;
};

} // namespace Client

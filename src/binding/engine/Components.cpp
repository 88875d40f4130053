#include "binding/LayerArgument.h"
#include "binding/Table.h"
#include "core/scene/SceneExtensions.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/ScriptBehaviour.h"
#include "script/Any.h"

namespace Client {

// If a script fails in a callback of the new component, the error reaches the script that adds it.
static Component* AddComponent(SceneObject& object, const Type& type) {
    CallbackErrors errors;
    Component* added = object.AddComponent(type);
    errors.Raise<Script::ScriptError>();
    return added;
}
static Component* GetOrAddComponent(SceneObject& object, const Type& type) {
    Component* found = object.GetComponent(type);
    return found ? found : AddComponent(object, type);
}

static void Bind(ClassTable<SceneObject>& type) {
    type.Sealed()
        .Function<Component*(const Type&)>("GetComponent", &SceneObject::GetComponent)
        .Function<Component*(const Type&, bool)>("GetComponentInChildren", &SceneObject::GetComponentInChildren)
        .Function("GetComponentInChildren", [](SceneObject& o, const Type& wanted) { return o.GetComponentInChildren(wanted); })
        .Function<Component*(const Type&, bool)>("GetComponentInParent", &SceneObject::GetComponentInParent)
        .Function("GetComponentInParent", [](SceneObject& o, const Type& wanted) { return o.GetComponentInParent(wanted); })
        .Function<std::vector<Component*>(const Type&, bool)>("GetComponentsInChildren", &SceneObject::GetComponentsInChildren)
        .Function("GetComponentsInChildren", [](SceneObject& o, const Type& wanted) { return o.GetComponentsInChildren(wanted); })
        .Function("SetActive", &SceneObject::SetActive)
        .Function("Find", &SceneObject::Find)
        .Function("AddComponent", &AddComponent)
        .Function("SetLayerRecursively",
                  [](SceneObject& object, int layer) { SceneObjectExtensions::SetLayerRecursively(object, CheckLayer(layer)); })
        .Function("GetOrAddComponent", &GetOrAddComponent)
        .Function("CreatePrimitive", &SceneObject::CreatePrimitive)
        .Constructor([] { return SceneObject::Make(); })
        .Constructor([](const std::string& name) { return SceneObject::Make(name); })
        .ReadOnly("transform", &SceneObject::transform)
        .Variable(
            "layer", [](SceneObject& object) { return object.layer; },
            [](SceneObject& object, int layer) { object.layer = CheckLayer(layer); })
        .Fields("tag")
        .ReadOnly("scene", &SceneObject::GetScene)
        .ReadOnly("sceneObject", [](SceneObject& object) { return &object; })
        .Plain()
        .ReadOnly("activeSelf", &SceneObject::IsActiveSelf)
        .ReadOnly("activeInHierarchy", &SceneObject::IsActiveInHierarchy);
}
EXPOSE(ClassTable, SceneObject)

static void Bind(ClassTable<Component>& type) {
    type.Function("GetComponent", [](Component& c, const Type& wanted) { return c.sceneObject->GetComponent(wanted); })
        .Function("GetComponentInChildren", [](Component& c, const Type& wanted) { return c.sceneObject->GetComponentInChildren(wanted); })
        .Function("GetComponentInChildren",
                  [](Component& c, const Type& wanted, bool inactive) { return c.sceneObject->GetComponentInChildren(wanted, inactive); })
        .Function("GetComponentsInChildren",
                  [](Component& c, const Type& wanted) { return c.sceneObject->GetComponentsInChildren(wanted); })
        .Function("GetComponentsInChildren",
                  [](Component& c, const Type& wanted, bool inactive) { return c.sceneObject->GetComponentsInChildren(wanted, inactive); })
        .Function("GetComponentInParent", [](Component& c, const Type& wanted) { return c.sceneObject->GetComponentInParent(wanted); })
        .Function("GetOrAddComponent", [](Component& c, const Type& wanted) { return GetOrAddComponent(*c.sceneObject, wanted); })
        .NoConstructor()
        .ReadOnly("transform", &Component::transform)
        .ReadOnly("sceneObject", &Component::sceneObject)
        .Variable(
            "tag", [](Component& c) { return c.sceneObject->tag; }, [](Component& c, const std::string& tag) { c.sceneObject->tag = tag; });
}
EXPOSE(ClassTable, Component)

static void Bind(ClassTable<Behaviour>& type) {
    type.NoConstructor()
        .Variable("enabled", &Behaviour::GetEnabled, &Behaviour::SetEnabled)
        .ReadOnly("isActiveAndEnabled", &Behaviour::IsActiveAndEnabled);
}
EXPOSE(ClassTable, Behaviour)

static void Bind(ClassTable<ScriptBehaviour>& type) {
    type.Function("Invoke", &ScriptBehaviour::Invoke)
        .Function("InvokeRepeating", &ScriptBehaviour::InvokeRepeating)
        .Function("print", [](const Script::Printed& message) { Debug::Log(message.text); });
}
EXPOSE(ClassTable, ScriptBehaviour)

} // namespace Client

#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SiblingList.h"

namespace Engine {

// What a look-up asks for: a described type, or a plain interface that components implement besides their base.
struct Wanted {
    const Type* type;                    // null for an interface
    InterfaceOffsets* offsets = nullptr; // for an interface

    // The component as the wanted thing, else null.
    void* Match(Component& component) const {
        if (!type) return offsets->In(component);
        return component.GetType().Is(*type) ? &component : nullptr;
    }

    template <class T> static Wanted Of() {
        if constexpr (std::is_base_of_v<Sys::Object, T>)
            return {&T::StaticType()};
        else
            return {nullptr, &offsetsOf<T>};
    }
};

class ComponentList;

enum class PrimitiveType { Capsule = 1, Cube = 3, Plane = 4 };
ENGINE_ENUM(PrimitiveType, Capsule, Cube, Plane)

// A named thing in a scene or, outside of any scene, a template. Owns its components and its children.
class SceneObject final : public Object {
    ENGINE_TYPE(SceneObject, Object)

public:
    int layer = 0;
    std::string tag = "Untagged";
    Transform* transform = nullptr; // the first component, never missing

    explicit SceneObject(std::string name = "SceneObject"); // in no scene: see `Make`
    // Makes an awake object, in its parent's scene or else in the active one.
    static Ref<SceneObject> Make(std::string name = "SceneObject", Transform* parent = nullptr);

    // Makes an object that can be seen and touched, named like its type. Defined by physics.
    static Ref<SceneObject> CreatePrimitive(PrimitiveType type);

    void SetActive(bool on);
    bool IsActiveSelf() const { return activeSelf; }
    bool IsActiveInHierarchy() const { return activeInHierarchy; }
    int GetActivations() const { return activations; }         // how often it became active
    Scene GetScene() const;                                    // none for templates
    bool IsBefore(const SceneObject& other) const;             // in the hierarchy: parents first, scenes in load order
    static uint32_t GetOrderVersion() { return orderVersion; } // rises when that changes without `OnParentChanged`

    // Returns after the new component's `OnCreate` and `OnEnable`. Null for types that can't be made, or not beside the present components.
    template <class T> T* AddComponent() { return static_cast<T*>(AddComponent(T::StaticType())); }
    template <class T> T* GetOrAddComponent() {
        T* found = GetComponent<T>();
        return found ? found : AddComponent<T>();
    }
    Component* AddComponent(const Type& type);

    // `InChildren` searches this object and then all below in child order, `InParent` this one and then all above; inactive ones only if
    // asked. Disabled components count, those marked by `Destroy` do not. T may be a base class or a plain interface.
    template <class T> T* GetComponent() const { return static_cast<T*>(First(Wanted::Of<T>())); }
    template <class T> std::vector<T*> GetComponents() const { return Typed<T>(&SceneObject::Here, false); }
    template <class T> T* GetComponentInChildren(bool inactive = false) const {
        return static_cast<T*>(FirstBelow(Wanted::Of<T>(), inactive));
    }
    template <class T> std::vector<T*> GetComponentsInChildren(bool inactive = false) const {
        return Typed<T>(&SceneObject::Below, inactive);
    }
    template <class T> T* GetComponentInParent(bool inactive = false) const {
        return static_cast<T*>(FirstAbove(Wanted::Of<T>(), inactive));
    }
    template <class T> std::vector<T*> GetComponentsInParent(bool inactive = false) const {
        return Typed<T>(&SceneObject::Above, inactive);
    }
    // The same look-ups, for a type that is known only at run time.
    Component* GetComponent(const Type& type) const { return static_cast<Component*>(First({&type})); }
    std::vector<Component*> GetComponents(const Type& type) const { return Typed<Component>(&SceneObject::Here, false, {&type}); }
    Component* GetComponentInChildren(const Type& type, bool inactive = false) const {
        return static_cast<Component*>(FirstBelow({&type}, inactive));
    }
    std::vector<Component*> GetComponentsInChildren(const Type& type, bool inactive = false) const {
        return Typed<Component>(&SceneObject::Below, inactive, {&type});
    }
    Component* GetComponentInParent(const Type& type, bool inactive = false) const {
        return static_cast<Component*>(FirstAbove({&type}, inactive));
    }
    std::vector<Component*> GetComponentsInParent(const Type& type, bool inactive = false) const {
        return Typed<Component>(&SceneObject::Above, inactive, {&type});
    }
    std::span<const Ref<Component>> Components() const { return components; } // the transform first
    std::span<const Ref<SceneObject>> Children() const { return children.All(); }

    // An active object by path: the first part at any depth, scenes in load order, then direct children. "Main/Models", or "/Main/Models"
    // if `Main` has no parent.
    static SceneObject* Find(std::string_view path);
    static SceneObject* FindWithTag(std::string_view tag);

private:
    friend class Component;
    friend class Transform;
    friend struct Callbacks;
    friend struct LoadedScene;
    friend struct TemplateCopy;
    friend class RecordPass;
    friend class SiblingList;
    using Collect = void (SceneObject::*)(const Wanted&, bool inactive, std::vector<void*>& found) const;

    void* First(const Wanted& wanted) const;
    void* FirstBelow(const Wanted& wanted, bool inactive) const;
    void* FirstAbove(const Wanted& wanted, bool inactive) const;
    void Here(const Wanted& wanted, bool inactive, std::vector<void*>& found) const;
    void Below(const Wanted& wanted, bool inactive, std::vector<void*>& found) const;
    void Above(const Wanted& wanted, bool inactive, std::vector<void*>& found) const;
    template <class T> std::vector<T*> Typed(Collect collect, bool inactive, const Wanted& wanted = Wanted::Of<T>()) const {
        std::vector<void*> found;
        (this->*collect)(wanted, inactive, found);
        std::vector<T*> typed;
        typed.reserve(found.size());
        for (void* one : found) typed.push_back(static_cast<T*>(one));
        return typed;
    }

    struct Bare {};
    explicit SceneObject(Bare) {} // for whoever fills `components` and `children` at once, and then calls `LinkParts`

    // The list that owns this object; null for the root of a template.
    SiblingList* Siblings() const;
    void Join(SceneObject* newParent, Scene newScene);
    void Leave();
    void ParentChanged(SceneObject* from);
    void TellChildrenChanged();
    bool IsEnding() const; // its own end has begun; what merely stands below such a one may still leave

    // Must be called when `activeSelf`, a parent or the scene has changed. Sets all flags first, then calls the components concerned.
    void ApplyActivity();
    static void Wake(std::span<const Ref<SceneObject>> objects); // all of them find each other from the first callback on
    void Switch(ComponentList& concerned);
    void SwitchBelow(bool active, ComponentList& concerned);

    void Add(Ref<Component> component);
    void Remove(Component& component);
    void ReplaceTransform(const Ref<Component>& component);
    void LinkParts(); // once content has filled `components` and `children`
    void OnEnding() override;
    void EndBelow();
    void Gather(ComponentList& found) const; // all components here and below, object before its children

    static inline uint32_t orderVersion = 0;
    std::vector<Ref<Component>> components;
    SiblingList children;
    size_t siblingSlot = 0;
    SceneObject* parent = nullptr;
    Scene scene; // of a root; those below have none of their own
    int activations = 0;
    bool activeSelf = true;
    bool activeInHierarchy = false;
    bool isGone = false;
};

// All objects of a type in loaded scenes, the oldest first, disabled ones too; on inactive objects only if asked.
std::vector<Object*> FindObjectsOfType(const Type& type, bool inactive = false);
template <class T> std::vector<T*> FindObjectsOfType(bool inactive = false) {
    std::vector<T*> typed;
    for (Object* object : FindObjectsOfType(T::StaticType(), inactive)) typed.push_back(static_cast<T*>(object));
    return typed;
}
Object* FindObjectOfType(const Type& type, bool inactive = false);
template <class T> T* FindObjectOfType(bool inactive = false) { return static_cast<T*>(FindObjectOfType(T::StaticType(), inactive)); }

// Destroys the object at the end of the frame, or after some seconds of game time. Until then it works, unless another takes its place.
void Destroy(Object* object, float seconds = 0);
// Destroys inside the call: a scene object with all below it, a component or an asset alone. Memory stays valid for this frame.
void DestroyNow(Object* object);
// The step that ends a frame: all that `Destroy` was called for, in order of the calls, until none is left.
void DestroyRequested();
// Moves its topmost parent, with all below, to the scene "Kept".
void SurviveSceneLoads(Object& object);

template <class T> T* Component::GetComponent() const { return sceneObject->GetComponent<T>(); }
template <class T> std::vector<T*> Component::GetComponents() const { return sceneObject->GetComponents<T>(); }
template <class T> T* Component::GetComponentInChildren(bool inactive) const { return sceneObject->GetComponentInChildren<T>(inactive); }
template <class T> std::vector<T*> Component::GetComponentsInChildren(bool inactive) const {
    return sceneObject->GetComponentsInChildren<T>(inactive);
}
template <class T> T* Component::GetComponentInParent(bool inactive) const { return sceneObject->GetComponentInParent<T>(inactive); }
template <class T> std::vector<T*> Component::GetComponentsInParent(bool inactive) const {
    return sceneObject->GetComponentsInParent<T>(inactive);
}

} // namespace Engine

#pragma once

#include "engine/object/Type.h"

namespace Engine {

class SceneObject;
class Transform;

// A virtual callback that a class may override: its name and its bit in `Type::callbacks`. Only classes that have the bit are called. Areas
// list their callbacks as `Calls` of a base class, with a `NoteCallbacks` that calls the one it hides. One component may have callbacks of
// several areas: all components use the bits up to 15, graphics those from 16 on, screens those from 32 on.
struct Callback {
    int bit;
    const char* name;

    bool IsIn(const Type& type) const { return type.callbacks >> bit & 1; }
};

// Notes the callback if T or a class between it and Base overrides it. A private override does not compile here, which shows it, too.
#define ENGINE_NOTE_CALLBACK(Base, Name, ...)                                                                                              \
    if (!requires { requires std::same_as<decltype(&T::On##Name), void (Base::*)(__VA_ARGS__)>; })                                         \
    type.callbacks |= 1ull << Base::Calls::Name.bit

// A part of a scene object, which owns it. Whoever holds a `Ref` to a component of a template must hold the template, too.
class Component : public Object {
    ENGINE_TYPE(Component, Object)

public:
    SceneObject* sceneObject = nullptr; // both are set before any callback and stay to the end
    Transform* transform = nullptr;

    const std::string& GetName() const override; // that of the scene object
    void SetName(std::string text) override;

    // The look-ups of `SceneObject`, from the object that this sits on.
    template <class T> T* GetComponent() const;
    template <class T> std::vector<T*> GetComponents() const;
    template <class T> T* GetComponentInChildren(bool inactive = false) const;
    template <class T> std::vector<T*> GetComponentsInChildren(bool inactive = false) const;
    template <class T> T* GetComponentInParent(bool inactive = false) const;
    template <class T> std::vector<T*> GetComponentsInParent(bool inactive = false) const;

    virtual bool IsSwitchedOn() const { return true; } // of those that have a switch
    // What is active may still be asleep, and end so, while others of its tree wake.
    bool IsCreated() const { return stage != Asleep && stage != Gone; } // `OnCreate` has run, `OnDestroy` will
    bool IsAwake() const { return stage == Enabled; }                   // `OnEnable` has run, `OnDisable` will
    bool HasCallback(const Callback& callback) const { return callback.IsIn(GetType()); }

    struct Calls {
        static constexpr Callback Create{0, "OnCreate"}, Enable{1, "OnEnable"}, Start{2, "OnStart"}, PhysicsStep{3, "OnPhysicsStep"},
            Frame{4, "OnFrame"}, LateFrame{5, "OnLateFrame"}, Disable{6, "OnDisable"}, Destroy{7, "OnDestroy"}, Suspend{8, "OnSuspend"},
            ParentChanged{9, "OnParentChanged"}, ChildrenChanged{10, "OnChildrenChanged"}, Gui{11, "OnGui"},
            ApplicationFocus{12, "OnApplicationFocus"}, ApplicationPause{13, "OnApplicationPause"},
            ApplicationQuit{14, "OnApplicationQuit"};
    };

    template <class T> static void NoteCallbacks(Type& type) {
        ENGINE_NOTE_CALLBACK(Component, Create);
        ENGINE_NOTE_CALLBACK(Component, Enable);
        ENGINE_NOTE_CALLBACK(Component, Start);
        ENGINE_NOTE_CALLBACK(Component, PhysicsStep);
        ENGINE_NOTE_CALLBACK(Component, Frame);
        ENGINE_NOTE_CALLBACK(Component, LateFrame);
        ENGINE_NOTE_CALLBACK(Component, Disable);
        ENGINE_NOTE_CALLBACK(Component, Destroy);
        ENGINE_NOTE_CALLBACK(Component, Suspend);
        ENGINE_NOTE_CALLBACK(Component, ParentChanged);
        ENGINE_NOTE_CALLBACK(Component, ChildrenChanged);
        ENGINE_NOTE_CALLBACK(Component, Gui);
        ENGINE_NOTE_CALLBACK(Component, ApplicationFocus, bool);
        ENGINE_NOTE_CALLBACK(Component, ApplicationPause, bool);
        ENGINE_NOTE_CALLBACK(Component, ApplicationQuit);
        if constexpr (requires { T::lateTurn; }) type.lateTurn = T::lateTurn;
    }

protected:
    // Must be called when the result of `IsSwitchedOn` has changed.
    void ApplySwitch();

    // In the order of an object's life. Constructors only set defaults: what lies in templates never wakes.
    virtual void OnCreate() {}      // once, when the object is active for the first time
    virtual void OnEnable() {}      // whenever "switched on and active" begins
    virtual void OnStart() {}       // once, before the first of the next three
    virtual void OnPhysicsStep() {} // these three while switched on and active
    virtual void OnFrame() {}
    virtual void OnLateFrame() {} // by turns, if classes state one: `static constexpr int lateTurn = 2;`, public
    virtual void OnDisable() {}
    virtual void OnDestroy() {} // only if `OnCreate` ran; name, id and siblings can still be read

    virtual void OnSuspend() {}         // the object was deactivated or this is gone: after the two above, on disabled ones, too
    virtual void OnParentChanged() {}   // this object or one above it has a new parent
    virtual void OnChildrenChanged() {} // on a transform: a child was added, removed, moved or switched
    virtual void OnGui() {}             // once a frame, for the developer GUI
    virtual void OnApplicationFocus(bool /*hasFocus*/) {}
    virtual void OnApplicationPause(bool /*isPaused*/) {}
    virtual void OnApplicationQuit() {}

private:
    friend class SceneObject;
    friend struct Callbacks;
    using Object::name; // see `GetName`
    enum Stage : uint8_t { Asleep, Waking, Created, Enabled, Gone };
    Stage stage = Asleep;
    bool isStarted = false;
    bool isWaiting = false; // for the next start pass; says which list `indexInList` belongs to
    uint32_t indexInList = 0;

    void OnEnding() override;
};

// A component with a switch of its own.
class Behaviour : public Component {
    ENGINE_TYPE(Behaviour, Component)

public:
    bool GetEnabled() const { return enabled; }
    void SetEnabled(bool on);
    bool IsActiveAndEnabled() const;
    bool IsSwitchedOn() const override { return enabled; }

private:
    bool enabled = true;
};

} // namespace Engine

#include "engine/scene/SceneObject.h"

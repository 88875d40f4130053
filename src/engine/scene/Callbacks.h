#pragma once

#include "engine/scene/Component.h"

#include <exception>

namespace Engine {

// A second base for components that must get ready before any component wakes that becomes active with them, as those may use them from
// `OnCreate` on. Makes no calls to others.
struct ReadyFirst {
    virtual void GetReady() = 0;

protected:
    ~ReadyFirst() = default;
};

// Wakes components and calls them. What runs every frame lies in one list a type, so that the processor knows where each call leads. Types
// run in the order in which they first had an enabled component, components of a type in the order of enabling. Only `OnLateFrame` goes by
// turns, see `Component`.
struct Callbacks {
    // Steps of a frame. Components that are enabled join them in the next start pass; disabled ones are left out at once.
    static void Start(); // `OnStart` of all that wait, those joining meanwhile included
    static void PhysicsStep();
    static void Frame();
    static void LateFrame();
    static void Gui();
    static bool IsWanted(const Callback& callback); // does any enabled component have it?

    // These call all enabled components, the oldest first.
    static void ApplicationFocus(bool hasFocus);
    static void ApplicationPause(bool isPaused);
    static void ApplicationQuit();

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;

    static void GetReady(Component& component);
    // Brings the component up to date with its switch and its object: creates, enables or disables it.
    static void Refresh(Component& component);
    static void End(Component& component);
    // These reach only components that have been created.
    static void ParentChanged(Component& component);
    static void ChildrenChanged(Transform& transform);
    // For children that came, left or got another place. Above plain transforms it tells the next one that is not: a canvas there still has
    // the old picture, as what moves is not switched off.
    static void ChildMoved(const SceneObject& parent);

    template <auto Method, class... A> static void Call(Component& component, const Callback& callback, A... arguments);

    static void Enable(Component& component);
    static void Disable(Component& component);
    template <auto Method> static void CallAll(const Callback& callback);
    template <auto Method> static void CallGroup(size_t index, const Callback& callback);
    template <auto Method, class... A> static void CallInOrder(const Callback& callback, A... arguments);
};

// While one exists, it collects the errors of callbacks, which are logged otherwise. Its destructor logs those that are left.
class CallbackErrors {
public:
    CallbackErrors();
    ~CallbackErrors();
    CallbackErrors(const CallbackErrors&) = delete;
    CallbackErrors& operator=(const CallbackErrors&) = delete;

    // Raises the first error of this kind, if there is one.
    template <class E> void Raise() {
        for (size_t i = 0; i < errors.size(); ++i) {
            try {
                std::rethrow_exception(errors[i].error);
            } catch (const E&) {
                errors.erase(errors.begin() + static_cast<ptrdiff_t>(i));
                throw;
            } catch (...) {
            }
        }
    }

    // Must be called in an exception handler around a callback. The current exception becomes the error of that callback.
    static void Report(const Component& component, const char* callback);

private:
    struct Entry {
        const Type* type;
        const char* callback; // its name
        WeakRef<const Component> component;
        std::exception_ptr error;
    };
    std::vector<Entry> errors;
    CallbackErrors* outer;

    static void Log(const Entry& entry);
};

} // namespace Engine

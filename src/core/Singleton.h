#pragma once

#include "core/Scheduler.h"

namespace Kestrom {

// Base of classes of which there is one object, made when it is first asked for. It lives as long as the process.
//     class SpritePool : public Singleton<SpritePool> { ENGINE_TYPE(SpritePool, Singleton<SpritePool>) ... };
// Who overrides `OnFrame` is called by the scheduler once a frame. A client restart clears the scheduler; the next use of `Instance` joins
// it again.
template <class T> class Singleton : public Sys::Object {
    ENGINE_TYPE(Singleton, Sys::Object)

public:
    static T& Instance() {
        static T* const instance = Make();
        if constexpr (HasOnFrame()) {
            static Scheduler::Handle frames;
            if (!frames) frames = Scheduler::AddFrameListener([] { static_cast<Singleton*>(instance)->OnFrame(); });
        }
        return *instance;
    }

protected:
    virtual void OnFrame() {}

private:
    static T* Make() {
        const Ref<T> made = New<T>();
        ObjectHeader::Hold(made.Get()); // for good, as others may use it until the very end
        return made.Get();
    }
    // A private override cannot be asked for its type, which tells it, too.
    static constexpr bool HasOnFrame() {
        return !requires { requires std::same_as<decltype(&T::OnFrame), void (Singleton::*)()>; };
    }
};

template <class T>
Type Singleton<T>::staticType(TypeNames::CppName<Singleton<T>>(), &Sys::Object::StaticType(), nullptr, &TypeSetup<Singleton<T>>::Describe);
template <class T> void Singleton<T>::Describe(TypeBuilder<Singleton<T>>&) {}

} // namespace Kestrom

namespace SrpEngine {
using Kestrom::Singleton;
}

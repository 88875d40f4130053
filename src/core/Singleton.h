#pragma once

#include "engine/object/Type.h"

namespace Kestrom {

// Base of classes with a single object. The first use makes it, and it exists as long as the process.
//     class SpritePool : public Singleton<SpritePool> { ENGINE_TYPE(SpritePool, Singleton<SpritePool>) ... };
template <class T> class Singleton : public Sys::Object {
    ENGINE_TYPE(Singleton, Sys::Object)

public:
    static T& Instance() {
        static T* const instance = Make();
        return *instance;
    }

private:
    static T* Make() {
        const Ref<T> made = New<T>();
        ObjectHeader::Hold(made.Get()); // never released, as others may use it until the very end
        return made.Get();
    }
};

template <class T>
Type Singleton<T>::staticType(TypeNames::CppName<Singleton<T>>(), &Sys::Object::StaticType(), nullptr, &TypeSetup<Singleton<T>>::Describe);
template <class T> void Singleton<T>::Describe(TypeBuilder<Singleton<T>>&) {}

} // namespace Kestrom

namespace SrpEngine {
using Kestrom::Singleton;
}

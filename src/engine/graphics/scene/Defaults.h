#pragma once

#include "engine/object/Type.h"

namespace Engine {

// Resets a component's authored fields to the values of a new one, except `enabled`.
inline void RestoreDefaults(Object& component) {
    const Ref<Sys::Object> fresh = component.GetType().Create();
    for (const Field& field : component.GetType().fields)
        if (field.name != "enabled") field.type->assign(field.In(&component), field.In(fresh.Get()));
}

} // namespace Engine

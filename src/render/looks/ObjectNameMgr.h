#pragma once

#include "engine/object/Object.h"

namespace Client {

// An object's name. It is the object that keeps it.
struct ObjectNameMgr {
    static const std::string& GetObjectName(const Object& object) { return object.GetName(); }
    static void SetObjectName(Object& object, std::string name) { object.SetName(std::move(name)); }
};

} // namespace Client

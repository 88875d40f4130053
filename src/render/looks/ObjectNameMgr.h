#pragma once

#include "engine/object/Object.h"

namespace Client {

// Reads and changes an object's name, which the object itself keeps.
struct ObjectNameMgr {
    static const std::string& GetObjectName(const Object& object) { return object.GetName(); }
    static void SetObjectName(Object& object, std::string name) { object.SetName(std::move(name)); }
};

} // namespace Client

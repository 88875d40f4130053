#pragma once

#include "engine/object/Type.h"

namespace Engine {

class SceneObject;

// The handle of a loaded scene; 0 = none.
struct Scene {
    int handle = 0;

    const std::string& GetName() const;
    void SetName(const std::string& name); // of a loaded one
    const std::string& GetPath() const;
    bool IsValid() const;
    std::vector<Ref<SceneObject>> GetRootSceneObjects() const;
    SceneObject* Find(std::string_view path) const; // as `SceneObject::Find`, but no other scene's
    bool operator==(const Scene&) const = default;
};

} // namespace Engine

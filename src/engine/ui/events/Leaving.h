#pragma once

#include "engine/scene/Component.h"

namespace Engine::EventSystems {

// As long as it exists, an object is on its way out, though still seen. It and all below it keep their looks, and take neither new touches
// nor keys. Touches don't reach what lies behind it either: nobody has aimed at that.
class Leaving {
public:
    explicit Leaving(const SceneObject& object);
    ~Leaving();
    Leaving(const Leaving&) = delete;
    Leaving& operator=(const Leaving&) = delete;

    static bool Includes(const SceneObject& object);

private:
    const WeakRef<const SceneObject> object;
};

} // namespace Engine::EventSystems

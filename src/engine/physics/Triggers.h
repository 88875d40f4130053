#pragma once

namespace Engine {

class Collider;
class SceneObject;

// Which visitors are in which triggers: see `TriggerReceiver`.
struct Triggers {
    static void AddVisitor(Collider& collider);
    static void RemoveVisitor(Collider& collider);
    static void Forget(Collider& collider);              // which ends: it leaves at once, as nobody could be notified later
    static int CountVisitors(const SceneObject& object); // in the triggers beside it, or of triggers in which it is
    static void Step();
};

} // namespace Engine

#include "binding/Table.h"
#include "engine/object/maths/Quaternion.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/Transform.h"

namespace Client {

// The script runtime itself provides the rest of this class.
static void Bind(ClassTable<Object>& type) {
    type.Function("Instantiate", [](Object* source) { return Instantiate(source); })
        .Function("Instantiate", [](Object* source, Transform* parent) { return Instantiate(source, parent); })
        .Function("Instantiate", [](Object* source, const Vector3& position,
                                    const Quaternion& rotation) { return Instantiate(source, position, rotation); })
        .Function<Ref<Object>(Object*, const Vector3&, const Quaternion&, Transform*)>("Instantiate", &Instantiate)
        .Function("Destroy", [](Object* object) { Destroy(object); })
        .Function("Destroy", &Destroy)
        .Function("DestroyNow", &DestroyNow)
        .Function("SurviveSceneLoads", [](Object* object) { SceneManager::Keep(*Ref<Object>(object)); })
        .Function("FindObjectOfType",
                  [](const Type& wanted) {
                      const auto found = FindObjectsOfType(wanted);
                      return found.empty() ? nullptr : found.front();
                  })
        .Function("FindObjectsOfType", [](const Type& wanted) { return FindObjectsOfType(wanted); });
}
EXPOSE(ClassTable, Engine::Object)

} // namespace Client

/*
 * Builds a ready scene object for a primitive type: a built-in mesh, a renderer with a material of
 * its own, and a collider that fits the mesh.
 */
#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CapsuleCollider.h"
#include "engine/physics/colliders/MeshCollider.h"

namespace Engine {

Ref<SceneObject> SceneObject::CreatePrimitive(PrimitiveType type) {
    // An enum can hold any number, so the value is looked up before anything is made; the name
    // found also becomes the object's name.
    const Enumeration::Value* known = EnumerationOf(&type).Find(static_cast<int64_t>(type));
    if (!known) throw std::invalid_argument("there is no such primitive");
    const Ref<SceneObject> object = Make(std::string(known->name));
    // Every known type but cube and plane ends as a capsule, here and in the choice of collider
    // below, so a new type needs a branch in both.
    const std::string_view asset = type == PrimitiveType::Cube    ? "builtin/cube"
                                   : type == PrimitiveType::Plane ? "builtin/plane"
                                                                  : "builtin/capsule";
    auto* mesh = Cast<Mesh>(BuiltinAssets::Find(asset).Get());
    object->AddComponent<MeshFilter>()->SetSharedMesh(mesh);
    auto* renderer = object->AddComponent<MeshRenderer>();
    if (Shader* shader = Shader::Find("VukStandard")) renderer->SetSharedMaterial(New<Material>(*shader).Get());
    if (type == PrimitiveType::Cube)
        object->AddComponent<BoxCollider>();
    else if (type == PrimitiveType::Plane)
        object->AddComponent<MeshCollider>()->SetSharedMesh(mesh);
    else
        object->AddComponent<CapsuleCollider>();
    return object;
}

} // namespace Engine

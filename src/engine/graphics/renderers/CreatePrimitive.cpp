/*
 * Builds an object for a primitive type: it bears the name of the enumerator and gets a filter
 * with a built-in mesh and a renderer.
 */
#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

Ref<SceneObject> SceneObject::CreatePrimitive(PrimitiveType type) {
    const std::string_view name = EnumerationOf(&type).Find(static_cast<int64_t>(type))->name;
    const Ref<SceneObject> object = Make(std::string(name));
    // Whatever is neither cube nor plane becomes a capsule.
    const std::string_view mesh = type == PrimitiveType::Cube    ? "builtin/cube"
                                  : type == PrimitiveType::Plane ? "builtin/plane"
                                                                 : "builtin/capsule";
    object->AddComponent<MeshFilter>()->SetSharedMesh(Cast<Mesh>(BuiltinAssets::Find(mesh).Get()));
    // The filter has its mesh by now, and the renderer fetches it when it is enabled.
    auto* renderer = object->AddComponent<MeshRenderer>();
    if (Shader* shader = Shader::Find("VukStandard")) renderer->SetSharedMaterial(New<Material>(*shader).Get());
    return object;
}

} // namespace Engine

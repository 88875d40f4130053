#include "engine/graphics/Material.h"

namespace Engine {

void MaterialValue::Describe(TypeBuilder<MaterialValue>& type) {
    type.Field("name", &MaterialValue::name).Field("numbers", &MaterialValue::numbers).Field("texture", &MaterialValue::texture);
}

ENGINE_DESCRIBE(Material) {
    type.Field("shader", &Material::shader)
        .Field("renderQueue", &Material::renderQueue)
        .Field("keywords", &Material::keywords)
        .Field("values", &Material::values);
}

} // namespace Engine

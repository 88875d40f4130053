#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

using namespace Engine;

// Gives a renderer one of several sets of materials.
class MaterialSwitcher : public ScriptBehaviour {
    ENGINE_TYPE(MaterialSwitcher, ScriptBehaviour)

public:
    struct MaterialRecord {
        std::string name;
        std::vector<Ref<Material>> materials;

        static void Describe(TypeBuilder<MaterialRecord>& type);
    };

    Ref<Renderer> renderer;
    std::vector<MaterialRecord> materials;

    // An unknown index or name changes nothing.
    void Switch(int index);
    void Switch(const std::string& name); // the first of that name; events of scenes call this one
};

} // namespace Client

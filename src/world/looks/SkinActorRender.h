/*
 * Holds a list of material sets, each with high, mid, low and UI variants. Code outside can only
 * read it; the list is exposed for filling through its described field `renderList`.
 */
#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Notes which materials a skin has at each quality.
class SkinActorRender final : public ScriptBehaviour {
    ENGINE_TYPE(SkinActorRender, ScriptBehaviour)

public:
    struct RenderItem {
        Ref<Material> highMaterial, midMaterial, lowMaterial, uiMaterial;
        bool notCastShadow = false;

        static void Describe(TypeBuilder<RenderItem>& type);
    };

    const std::vector<RenderItem>& GetRenderList() const { return renderList; }

private:
    std::vector<RenderItem> renderList;
};

} // namespace Client

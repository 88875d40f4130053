#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// Gives the renderer beside it a material of its own: a template with another picture.
class BatchRenderer : public ScriptBehaviour {
    ENGINE_TYPE(BatchRenderer, ScriptBehaviour)

public:
    Material* GetTemplateMaterial() const { return templateMaterial.Get(); }
    Texture* GetMainTexture() const { return mainTexture.Get(); }

private:
    Ref<Material> templateMaterial;
    Ref<Texture> mainTexture;

    void OnCreate() override;
};

} // namespace Kestrom

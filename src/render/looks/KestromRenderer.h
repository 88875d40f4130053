#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/looks/ShaderKeywords.h"

namespace Kestrom {

// Tells the renderer beside it before each draw with which materials it is drawn: with the listed ones, or with variants of them in another
// queue or with further keywords. All that want the same share these, so that a crowd changes its looks without a copy each.
class KestromRenderer : public CameraBehaviour {
    ENGINE_TYPE(KestromRenderer, CameraBehaviour)

public:
    std::vector<Ref<Material>> materials; // by slot; without any the renderer is left alone
    int renderQueue = -1;                 // of all of them; -1: each its own
    bool isStatic = false;                // which static effects apply to it is found out once

    ~KestromRenderer() override;

    Renderer* GetEngineRenderer(); // none if there is none

    void SetKeyword(int index) { keywords.SetKeyword(index); } // see `ShaderKeywords`
    void UnsetKeyword(int index) { keywords.UnsetKeyword(index); }

    // Values that go over those of the materials.
    PropertyBlock& GetPropertyBlock() { return propertyBlock ? *propertyBlock : propertyBlock.emplace(); }
    void ClearPropertyBlock() { propertyBlock.reset(); } // the renderer keeps what it was told until there are others

    // Boxes in the world. A `CullingCamera` that sees none of them does not see the renderer.
    const std::vector<Bounds>& GetCustomBounds() const { return customBounds; }
    void SetCustomBounds(std::vector<Bounds> boxes);
    void ClearCustomBounds();

private:
    friend struct CullingManager;

    ShaderKeywords keywords;
    std::optional<PropertyBlock> propertyBlock;
    std::vector<Ref<Material>> appliedMaterials; // variants
    Ref<Renderer> engineRenderer;
    std::vector<Bounds> customBounds;
    int cullingIndex = -1; // in the manager's list

    void Apply();

    void OnCreate() override { Apply(); }
    void OnEnable() override;
    void OnWillDraw(Camera&) override { Apply(); }
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Kestrom

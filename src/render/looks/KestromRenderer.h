#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/looks/ShaderKeywords.h"

namespace Kestrom {

// Sets the materials of the renderer beside it before each draw: the listed ones, or variants of them in another queue or with further
// keywords. Equal variants are shared, so that a crowd can change its looks without a copy for each figure.
class KestromRenderer : public CameraBehaviour {
    ENGINE_TYPE(KestromRenderer, CameraBehaviour)

public:
    std::vector<Ref<Material>> materials; // by slot; if there are none, the renderer is left alone
    int renderQueue = -1;                 // of all of them; -1: each its own
    bool isStatic = false;                // which static effects apply to it is found out once

    ~KestromRenderer() override;

    Renderer* GetEngineRenderer(); // null if there is none

    void SetKeyword(int index) { keywords.SetKeyword(index); } // see `ShaderKeywords`
    void UnsetKeyword(int index) { keywords.UnsetKeyword(index); }

    // Values that override those of the materials.
    PropertyBlock& GetPropertyBlock() { return propertyBlock ? *propertyBlock : propertyBlock.emplace(); }
    void ClearPropertyBlock() { propertyBlock.reset(); } // the renderer keeps its values until there are others

    // Boxes in the world. A `CullingCamera` leaves the renderer out if it sees none of them.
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

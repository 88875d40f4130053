#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

class SimpleShadowMesh;

// A dark spot on the ground below its object, where there are no real shadows. It shrinks as the object rises, and is seen by the cameras
// that see the object.
class SimpleShadow final : public ScriptBehaviour {
    ENGINE_TYPE(SimpleShadow, ScriptBehaviour)

public:
    static constexpr int lateTurn = Client::LateTurn::Shades;

    Vector2 ShadowSize = {0.5f, 0.5f}; // to the right, forward
    int GroundMask = -1;               // layers on which it lies
    float Offset = 0.01f;              // above the ground
    float ScaleDistance = 1;           // how much it shrinks with the height

    Material* GetShadowMaterial() const { return shadowMaterial.Get(); }
    void SetShadowMaterial(Material* material);
    void RawSetShadowMaterial(Material* material) { shadowMaterial = material; } // for the next time that the spot comes

private:
    friend class SimpleShadowMesh;

    // Authored.
    Ref<Material> shadowMaterial;
    bool staticEnvironment = false;  // the ground changes only where the object moves
    bool checkRealtimeShadow = true; // only show it while the next one casts no real shadow
    Ref<Renderer> relativeRenderer;

    WeakRef<SimpleShadowMesh> mesh; // that draws this, while there is something to see
    Vector3 groundPos, lastPosition;
    Quaternion lastRotation = {0, 0, 0, 0};
    bool hasGround = false, isVisible = false;

    bool IsReplaced() const;
    void FindGround();
    void Join(int layer);
    void Leave();
    void WriteQuad(Vector3* corners) const;

    void OnLateFrame() override;
    void OnDisable() override { Leave(); }
};

// Draws all spots of one material and layer as one mesh. It is made when first needed, and destroyed with the material.
class SimpleShadowMesh final : public ScriptBehaviour {
    ENGINE_TYPE(SimpleShadowMesh, ScriptBehaviour)

public:
    static constexpr int lateTurn = SimpleShadow::lateTurn + 1;

    static SimpleShadowMesh& Of(Material& material, int layer);

    std::vector<SimpleShadow*> shadows;
    bool isChanged = false; // a spot has changed, or the list

private:
    WeakRef<Material> material;
    Ref<Mesh> mesh;
    std::vector<Vector3> vertices;

    void SetQuadCount(size_t count);
    void OnLateFrame() override;
};

} // namespace Kestrom

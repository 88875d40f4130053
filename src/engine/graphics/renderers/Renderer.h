#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/Draw.h"
#include "engine/graphics/scene/LightProbes.h"
#include "engine/scene/Transform.h"

#include <optional>

namespace Engine {

class Camera;
class Material;
class Mesh;
class ReflectionProbe;

namespace Rendering {

enum class ShadowCastingMode { Off = 0, On = 1 };
ENGINE_ENUM(ShadowCastingMode, Off, On)

enum class LightProbeUsage { Off = 0, BlendProbes = 1 };
ENGINE_ENUM(LightProbeUsage, Off, BlendProbes)

enum class ReflectionProbeUsage { Off = 0, BlendProbes = 1, Simple = 3 }; // two probes; the nearest one
ENGINE_ENUM(ReflectionProbeUsage, Off, BlendProbes, Simple)

} // namespace Rendering

// What is seen of a scene object: geometry, each part of it drawn with the material in its slot. Slots beyond the parts draw the last part
// again, empty ones draw nothing.
class Renderer : public Component {
    ENGINE_TYPE(Renderer, Component)

public:
    bool forceRenderingOff = false; // in no picture and no shadow, but all else goes on
    int sortingOrder = 0;
    uint32_t renderingLayerMask = 1; // 0: drawn by no pass
    uint32_t replacedLayers = 0;     // layers in which something else is drawn in its place, in every view. Neither stored nor copied
    Rendering::ShadowCastingMode shadowCastingMode = Rendering::ShadowCastingMode::On;
    bool receiveShadows = true; // for shaders
    Rendering::LightProbeUsage lightProbeUsage = Rendering::LightProbeUsage::BlendProbes;
    Rendering::ReflectionProbeUsage reflectionProbeUsage = Rendering::ReflectionProbeUsage::BlendProbes;
    int lightmapIndex = -1;
    Vector4 lightmapScaleOffset = {1, 1, 0, 0};

    bool GetEnabled() const { return enabled; }
    void SetEnabled(bool on);
    bool IsSwitchedOn() const override { return enabled; }

    const std::vector<Ref<Material>>& GetSharedMaterials() const { return sharedMaterials; }
    void SetSharedMaterials(std::vector<Ref<Material>> materials);
    Material* GetSharedMaterial() const { return sharedMaterials.empty() ? nullptr : sharedMaterials[0].Get(); } // of the first slot
    void SetSharedMaterial(Material* material);
    // The same slots, for materials of this renderer alone. Reading replaces those that it does not own yet with copies. Those that are
    // assigned become its own.
    const std::vector<Ref<Material>>& GetMaterials();
    void SetMaterials(std::vector<Ref<Material>> materials);
    Material* GetMaterial();
    void SetMaterial(Material* material);

    // Copies the block, which replaces the last one. Null removes it.
    void SetPropertyBlock(const PropertyBlock* block);

    // In world space. A box that was set stays until `ResetBounds`.
    Bounds GetBounds() const { return ownBounds ? *ownBounds : ComputeBounds(); }
    void SetBounds(const Bounds& box);
    void ResetBounds();

    int GetLayer() const { return sceneObject ? sceneObject->layer : layer; }
    uint32_t GetDrawnLayers() const { return renderingLayerMask & ~replacedLayers; }
    bool CastsShadows() const {
        return shadowCastingMode != Rendering::ShadowCastingMode::Off && GetDrawnLayers() && !forceRenderingOff && !isHiddenByLevel;
    }
    bool IsVisible() const; // some camera saw it in the last frame
    bool WasFoundBy(int cull) const { return lastCull == cull; }

    struct ProbeWeight {
        ReflectionProbe* probe;
        float weight;
    };
    void GetReflectionProbes(std::vector<ProbeWeight>& out) const; // that it mirrors, the strongest first

protected:
    // For kinds of renderers that build their geometry just before they are drawn.
    struct View {
        Vector3 eye, forward, up; // `forward` counts if orthographic
        bool isOrthographic;
    };
    const bool isBuilt = false;

    explicit Renderer(bool isBuilt = false) : isBuilt(isBuilt) {}

    virtual Bounds ComputeBounds() const = 0;
    virtual void Build(const View&) {}
    virtual int GetPartCount() const { return 1; }
    virtual Geometry GetGeometry(int part) = 0; // nothing to draw without one
    virtual bool FollowsBones() const { return false; }
    virtual std::span<const Matrix4x4> GetDrawMatrices() const { return {&transform->LocalToWorld(), 1}; } // several: as many instances
    virtual void FillRecord(ObjectRecord&) const {} // what shaders need to know of this kind alone
    void BoundsChanged();                           // by something else than the object's own pose
    void BoundsFollow(const Mesh* mesh);

    int layer = 0;                // without an object
    Camera* onlyCamera = nullptr; // that sees it; null: all do
    ShaderValues own;             // goes before the block: the picture of a sprite

private:
    friend struct RendererTable;
    friend class CullingResults;
    friend class DrawList;
    friend class ObjectData;
    friend class LODGroup;
    friend class ViewChoices;

    bool enabled = true;
    bool isHiddenByLevel = false;
    std::vector<Ref<Material>> sharedMaterials;
    std::vector<int> ownMaterials; // their ids by slot; 0 where the material is shared
    std::optional<Bounds> ownBounds;
    ShaderValues block;
    int32_t slot = -1;     // in the table, while enabled
    int visibleFrame = -1; // when a camera's own view had it last
    int lastCull = 0;

    // Light of the probes around it, worked out again only after it has moved.
    struct ProbeLight {
        const LightProbe* probes = nullptr;
        Vector3 position;
        float packed[28];
    };
    mutable std::unique_ptr<ProbeLight> probeLight;

    bool Owns(size_t index) const;
    void Own(size_t index);
    const float* FindProbeLight(const LightProbes& probes, const Vector3& position) const; // null if there are no probes

protected:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine

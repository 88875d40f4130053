#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/geometry/Mesh.h"
#include "render/pipeline/Lack.h"

namespace SrpEngine {
struct PipelineContext;
}
namespace Engine {
class CommandBuffer;
struct PassTags;
class RenderSettings;
class Texture2D;
} // namespace Engine

namespace SrpEngine::Modules {

// Equal things that stand in many places. `Instances` in the builder makes it of renderers.
struct InstancingDrawItem {
    Ref<Mesh> mesh; // its first part
    Ref<Material> material;
    bool oddNegativeScaling = false; // all are mirrored
    std::vector<Matrix4x4> matrices;
    int lightmapIndex = -1;
    std::vector<Vector4> lightmapScaleOffsets; // one each
    int layer = 0;
    uint32_t renderingLayerMask = 1; // which quality levels show them

    static void Describe(TypeBuilder<InstancingDrawItem>& type);
};

// Draws such things for each camera of the scene, and in its mirrors. Their places and their light stay on the card, so any number costs
// the same in a frame. They are in no shadow map and no pond.
class GPUInstances final : public Singleton<GPUInstances>, public EngineModule {
    ENGINE_TYPE(GPUInstances, Singleton<GPUInstances>)

public:
    int AddInstancing(InstancingDrawItem item, const SceneObject& owner); // returns a key, from 1 on
    void RemoveInstancing(int key) { batches.erase(key); }
    // Draws these passes, or the first one of `material`.
    void Draw(PipelineContext& pipelineContext, PassTags tags, int layerMask = -1, Material* material = nullptr);

    void Step() override;
    void Dispose() override { scene = nullptr; } // scenes remove their own batches

private:
    struct Batch {
        InstancingDrawItem item;
        WeakRef<const SceneObject> owner; // in whose scene they are
        WeakRef<Texture2D> lightmap;
        Ref<GraphicsBuffer> objects; // null: its light must be worked out again
        PropertyBlock surroundings;

        Texture2D* FindLightmap() const;
        void Light();
        void Draw(CommandBuffer& buffer, const PassTags& tags) const;
        void Draw(CommandBuffer& buffer, Material& material, int pass) const;
    };
    Lack pipeline{&Debug::LogWarning};
    std::map<int, Batch> batches;
    int lastKey = 0;

    // The light that the batches were made with.
    WeakRef<RenderSettings> scene;
    std::array<float, 28> ambient{};

    void FollowLight();
};

} // namespace SrpEngine::Modules

#pragma once

#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/scene/ViewChoices.h"

namespace Engine {

struct CanvasBatch;
class Shader;
class ShaderPass;

// Gathers things to draw, puts them in order and joins equal neighbours. Only one list may be in use at a time.
class DrawList {
public:
    DrawList(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering,
             const RenderStateBlock& state);

    void Add(std::span<Renderer* const> renderers);
    void AddCanvases();
    void Submit();

    // Passes for shadows move things a little away from the light, or they would lie in their own shadow. Other passes are moved by this.
    Vector3 shadowBias;

private:
    // One pass over one part of a renderer, or over a batch of a canvas.
    struct Item {
        Renderer* renderer;
        const ViewChoice* choice; // of this view about the renderer
        const CanvasBatch* batch;
        Material* material;
        ShaderPass* pass;
        Geometry geometry;
    };
    // Items are sorted by this, the most important number first. The last number leads to the item.
    struct Key {
        uint64_t first, second, state;
        uint32_t distance, slot, item;
        auto operator<=>(const Key&) const = default;
    };
    // The passes of a shader that are to be drawn: a run in `passes`.
    struct ListedShader {
        Shader* shader;
        bool hasOnlyPreferred;
        uint32_t first, end;
    };
    struct ListedPass {
        ShaderPass* pass;
        uint32_t tagIndex; // of its tag in the settings' list
    };
    // All lists share this memory, as they are made in every frame.
    struct Memory {
        std::vector<Item> items;
        std::vector<Key> keys;
        std::vector<Key> builds; // of renderers that build their geometry; `item` is the index in the list of renderers
        std::vector<ListedShader> shaders;
        std::vector<ListedPass> passes;
        std::vector<ObjectRecord> records;
        std::vector<Draw> draws;
        size_t objects; // of all items
    };
    static Memory memory;

    const DrawingSettings& drawing;
    const FilteringSettings& filtering;
    const RenderStateBlock& state;
    const ObjectData data;
    const CullingParameters& seen;
    const Vector3 eye, forward;

    const ViewChoice* FindChoice(const Renderer& renderer) const { return seen.choices ? seen.choices->Find(renderer) : nullptr; }
    bool IsWanted(const Renderer& renderer) const;
    void Build(std::span<Renderer* const> renderers);
    void Add(Renderer& renderer, const ViewChoice* choice, Material& material, int part);
    std::span<const ListedPass> PassesOf(Material& material, int queue);
    std::span<const ListedPass> WantedPasses(Material& material); // empty if it is drawn in another queue
    float DistanceTo(const Vector3& position) const;
    void Add(const CanvasBatch& batch);
    Key MakeKey(int sortingOrder, int queue, const Bounds& box, uint32_t tagIndex) const;
    Key MakeKey(const Renderer& renderer, const Material& material, uint32_t tagIndex) const;
    uint64_t StateOf(const Item& item) const;
    Draw Describe(const Item& item, ObjectRecord*& record) const;
    Draw Describe(const CanvasBatch& batch, ShaderPass* pass, ObjectRecord*& record) const;
};

} // namespace Engine

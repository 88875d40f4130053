#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/graphics/pipeline/Drawing.h"

namespace Engine {

class RenderSettings;

// Which lightmap, and where in it.
struct LightmapPlace {
    int index;
    Vector4 scaleOffset;
};

// What shaders receive for each object besides its material: its place, the light that reaches it, what it mirrors.
class ObjectData {
public:
    ObjectData(const CullingResults& results, int wanted);

    void Fill(const Renderer& renderer, const LightmapPlace& lightmap, const Bounds& box, std::span<const Matrix4x4> matrices,
              ObjectRecord* records) const;
    // Returns lightmap and reflections; objects with the same ones share a set. Null if the object has nothing of its own.
    const ShaderValues* FindBaked(const Renderer& renderer, int lightmapIndex, const Bounds& box) const;

    static bool HasBlock(const Renderer& renderer); // of properties, which makes it look other than its material

    // For draws without a renderer: the scene's ambient light, no lamps.
    static void FillAlone(std::span<const Matrix4x4> matrices, std::span<ObjectRecord> records);
    // Puts the records of objects that stay as they are on the card. What the values say about the objects overrides the ambient light.
    static Ref<GraphicsBuffer> Keep(std::span<const Matrix4x4> matrices, const ShaderValues& values);

    static void EndFrame();

private:
    const CullingResults& results;
    const int wanted;
    const RenderSettings& settings;
    const bool isBakedBeside; // another scene has light maps, too
    int sunLayers = -1;       // that the main light lights
    float ambient[28];
};

} // namespace Engine

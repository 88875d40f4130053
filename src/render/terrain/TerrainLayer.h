#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/scene/SceneObject.h"
#include "render/terrain/TerrainCore.h"

namespace SrpEngine::Terrain {

class SRPTerrainData;
class TerrainLayerRenderer;

// Sits on each object that shows a layer of a terrain, and keeps the path by which the layer knows it.
class TerrainLayerObjectProxy final : public Component {
    ENGINE_TYPE(TerrainLayerObjectProxy, Component)

public:
    std::string orignalLayerPath;

    static SceneObject* SearchLayerObject(Scene scene, std::string_view layerPath);
};

// A part of a terrain that belongs to an object of the scene. It finds the object by its path.
class TerrainObjectLayer : public Sys::Object {
    ENGINE_TYPE(TerrainObjectLayer, Sys::Object)

public:
    std::string layerPath;

    SceneObject* GetLayerObject(); // null while there is no such active object
    void SetLayerObject(SceneObject* object);
    void SetScene(Scene newScene); // where the terrain is

protected:
    TerrainObjectLayer() = default;

private:
    WeakRef<SceneObject> layerObject;
    Scene scene;
};

// Lets authors' tools paint on a copy of a texture, whose changes they then copy back.
class PaintedTexture {
public:
    ~PaintedTexture() { Release(); }
    RenderTexture& GetTarget(Texture2D& texture); // the copy, made when first asked for
    void TakeOver(Texture2D& texture, int x, int y, int width, int height) const;
    void Release();

private:
    Ref<RenderTexture> target;
};

// A surface of a terrain.
class TerrainLayer final : public TerrainObjectLayer {
    ENGINE_TYPE(TerrainLayer, TerrainObjectLayer)

public:
    Ref<Texture2D> splatIdTexture, splatControlTexture, maskTexture; // which materials, how much of each; where it is wet or missing
    float terrainTransition = 0.5f;                                  // how wide materials mix
    TerrainDrawDrivenType drawDrivenType = TerrainDrawDrivenType::None;

    TerrainLayer();
    ~TerrainLayer() override;
    TerrainLayerRenderer* GetRenderer() const { return terrainRenderer.get(); }
    void TryCreateTerrainRenderer(SRPTerrainData& terrainData);
    void DeleteTerrainRenderer();

    // Returns which of `cells` x `cells` cells a mask leaves out, row by row. Empty if there are none or only the card can read it.
    static std::vector<bool> FindHoles(Texture2D* mask, int cells);

    PaintedTexture splatControlRT, splatIDRT, maskRT;

private:
    std::unique_ptr<TerrainLayerRenderer> terrainRenderer;
};

} // namespace SrpEngine::Terrain

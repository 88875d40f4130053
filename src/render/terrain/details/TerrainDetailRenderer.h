#pragma once

#include "render/terrain/Terrains.h"
#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

// Draws all things of one kind, from its birth to its end.
class TerrainDetailRenderer : public ITerrainDrawPass {
public:
    ~TerrainDetailRenderer() override;

    void BeginCollect(int count) { beginCollect = true, tileCount = count; } // with the next picture
    virtual std::span<const int> GetScreenTriangles() const { return {}; } // by parts of the screen, row by row; none if it does not count

protected:
    TerrainDetailObj& detailObject;
    SRPTerrainData& terrainData;
    bool beginCollect = false;
    int tileCount = 0;

    TerrainDetailRenderer(TerrainDetailObj& object, SRPTerrainData& data);

    bool CheckValid() const; // there is something to draw
};

} // namespace SrpEngine::Terrain

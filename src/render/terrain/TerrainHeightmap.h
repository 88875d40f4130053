#pragma once

#include "engine/graphics/Texture2D.h"

namespace SrpEngine::Terrain {

// The heights of a square, as shares (0 to 1) of the terrain's height, row by row along z.
class TerrainHeightmap {
public:
    Ref<Texture2D> normalmap; // the directions of the ground, as colours

    // If nothing was baked, the land is flat. So it is if the data are damaged, which is logged.
    int GetResolution() const; // heights a side
    const std::vector<float>& GetHeights() const;
    void SetData(std::vector<float> data, int resolution);    // removes the old normals
    void SetHeights(std::vector<float> data, int resolution); // keeps them

    Texture2D& GetNormalmap(const Vector3& terrainSize); // the baked one, else one made from the heights
    Ref<Texture2D> MakeNormalmap(const Vector3& terrainSize) const;
    Texture2D& GetHeightmap() const;                                    // made when first asked for
    std::vector<std::vector<float>> GetHeightsForEngineTerrain() const; // by row
    void DestoryAllTextures();

    // Places outside have the height of the nearest one inside.
    float GetHeightInPixels(int x, int y) const;
    float GetHeightInUV(float u, float v) const;
    static float SampleHeightByFormula(const Vector3& p1, const Vector3& p2, const Vector3& p3, float x, float z); // in their plane

    static void Describe(TypeBuilder<TerrainHeightmap>& type);

private:
    mutable int heightmapResolution = 1025;
    mutable std::vector<float> heights;
    std::vector<Color> normals; // for the authors' tools
    mutable bool isValid = false;
    mutable Ref<Texture2D> heightmap;
    Ref<Texture2D> madeNormalmap;

    void TryValidData() const;
};

} // namespace SrpEngine::Terrain

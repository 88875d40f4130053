/*
 * Keeps the heights of a square piece of land and makes textures of them on demand. Reads pass
 * through `TryValidData`, which once after each change makes sure that there are resolution x
 * resolution heights from 0 to 1, so the rest can index without further checks. New heights drop
 * the textures made from the old ones.
 */
#include "render/terrain/TerrainHeightmap.h"

#include "engine/platform/Debug.h"
#include "engine/scene/SceneObject.h"

namespace SrpEngine::Terrain {

void TerrainHeightmap::Describe(TypeBuilder<TerrainHeightmap>& type) {
    type.Field("heightmapResolution", &TerrainHeightmap::heightmapResolution)
        .Field("heights", &TerrainHeightmap::heights)
        .Field("normals", &TerrainHeightmap::normals)
        .Field("normalmap", &TerrainHeightmap::normalmap);
}

// The first read may rewrite the mutable members, so make one before jobs share the object.
void TerrainHeightmap::TryValidData() const {
    if (isValid) return; // writes nothing more, as jobs read heights, too
    isValid = true;
    // A resolution of 0 or less means that nothing was baked; one that no texture can hold means
    // damage.
    const bool isSound = heightmapResolution <= 0 || Texture::CanHold(heightmapResolution, heightmapResolution);
    if (!isSound || heightmapResolution <= 0) heightmapResolution = 1025;
    const size_t count = static_cast<size_t>(heightmapResolution) * static_cast<size_t>(heightmapResolution);
    if (isSound && heights.size() == count && std::ranges::all_of(heights, [](float height) { return height >= 0 && height <= 1; })) return;
    // Stays silent if there are simply no heights, as flat land is then intended.
    if (!isSound || !heights.empty()) Debug::LogError("[TerrainHeightmap]the heights are damaged, the land will be flat");
    heights.assign(count, 0);
}

int TerrainHeightmap::GetResolution() const {
    TryValidData();
    return heightmapResolution;
}

const std::vector<float>& TerrainHeightmap::GetHeights() const {
    TryValidData();
    return heights;
}

void TerrainHeightmap::SetData(std::vector<float> data, int resolution) {
    // Without baked normals, `GetNormalmap` makes them from the new heights.
    normalmap = nullptr;
    SetHeights(std::move(data), resolution);
}

void TerrainHeightmap::SetHeights(std::vector<float> data, int resolution) {
    heights = std::move(data);
    heightmapResolution = resolution;
    isValid = false;
    TryValidData();
    DestoryAllTextures();
}

Texture2D& TerrainHeightmap::GetHeightmap() const {
    // This call also checks `heights`, so they fill the texture exactly.
    const int side = GetResolution();
    if (!heightmap) {
        heightmap = New<Texture2D>(side, side, TextureFormat::RFloat, false);
        heightmap->linear = true;
        heightmap->filterMode = FilterMode::Point;
        heightmap->wrapMode = TextureWrapMode::Clamp;
        heightmap->SetRawTextureData(std::span<const float>(heights));
        heightmap->Apply(false, true);
    }
    return *heightmap;
}

Texture2D& TerrainHeightmap::GetNormalmap(const Vector3& terrainSize) {
    if (normalmap) return *normalmap;
    // The size counts only when the map is made; after a change of it, `DestoryAllTextures` has to
    // run first.
    if (!madeNormalmap) madeNormalmap = MakeNormalmap(terrainSize);
    return *madeNormalmap;
}

Ref<Texture2D> TerrainHeightmap::MakeNormalmap(const Vector3& terrainSize) const {
    const int side = GetResolution();
    const auto cells = static_cast<float>(std::max(side - 1, 1));
    // Turns a difference of shares into a slope: 600 units of height, 1024 cells and 1000 units of
    // width give 614.4 a cell.
    const Vector3 rise = {terrainSize.y * cells / terrainSize.x, 1, terrainSize.y * cells / terrainSize.z};
    std::vector<Color> colors;
    colors.reserve(heights.size());
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x) {
            const float right = GetHeightInPixels(x + 1, z) - GetHeightInPixels(x - 1, z);
            const float forward = GetHeightInPixels(x, z + 1) - GetHeightInPixels(x, z - 1);
            // The difference spans two cells, hence the half. A difference of 0.002 to the right
            // gives a slope of 0.614; halving and adding 0.5 moves directions from -1..1 to 0..1,
            // so flat ground becomes (0.5, 1, 0.5).
            const Vector3 normal = Vector3{-right * rise.x / 2, 1, -forward * rise.z / 2}.Normalized() / 2;
            colors.push_back({normal.x + 0.5f, normal.y + 0.5f, normal.z + 0.5f, 1});
        }
    const Ref<Texture2D> made = New<Texture2D>(side, side);
    made->linear = true;
    made->wrapMode = TextureWrapMode::Clamp;
    made->SetPixels(colors);
    made->Apply();
    return made;
}

std::vector<std::vector<float>> TerrainHeightmap::GetHeightsForEngineTerrain() const {
    const auto side = static_cast<ptrdiff_t>(GetResolution());
    std::vector<std::vector<float>> rows;
    // The check leaves a side of at least 1 and whole rows, so the steps land exactly on the end.
    for (auto row = heights.begin(); row != heights.end(); row += side) rows.emplace_back(row, row + side);
    return rows;
}

// Spares the baked `normalmap`, which couldn't be made again from here.
void TerrainHeightmap::DestoryAllTextures() {
    for (Ref<Texture2D>* texture : {&heightmap, &madeNormalmap}) {
        DestroyNow(texture->Get());
        *texture = nullptr;
    }
}

float TerrainHeightmap::GetHeightInPixels(int x, int y) const {
    const int last = GetResolution() - 1;
    // With 1025 heights a side, (-1, 2) is moved to (0, 2) and reads element 0 + 2 x 1025 = 2050.
    return heights[static_cast<size_t>(std::clamp(x, 0, last)) +
                   static_cast<size_t>(std::clamp(y, 0, last)) * static_cast<size_t>(heightmapResolution)];
}

float TerrainHeightmap::GetHeightInUV(float u, float v) const {
    const auto side = static_cast<float>(GetResolution());
    // At u = 1 this asks for one sample past the last, which `GetHeightInPixels` moves back
    // inside.
    return GetHeightInPixels(Maths::RoundToInt(side * u), Maths::RoundToInt(side * v));
}

float TerrainHeightmap::SampleHeightByFormula(const Vector3& p1, const Vector3& p2, const Vector3& p3, float x, float z) {
    const Vector3 n = Maths::Cross(p2 - p1, p3 - p1);
    // Solves the plane's equation for the height. The points must not lie in one line as seen from
    // above, or `n.y` is 0. For (0, 0, 0), (1, 2, 1) and (1, 1, 0), n is (-1, 1, -1), so the place
    // (0.5, 0.25) has height 0.75.
    return p1.y - (n.x * (x - p1.x) + n.z * (z - p1.z)) / n.y;
}

} // namespace SrpEngine::Terrain

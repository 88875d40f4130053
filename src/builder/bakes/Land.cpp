/*
 * Turns grey pictures into what land is made of: heights, textures that mix ground materials, and
 * scattered things. Each bake reads its pictures through `GreyPicture`, gives up if one of them is
 * empty, and writes its result through `field`. For heights and scattered things, the address of
 * this field also tells which land is meant, so it must point into the data of a land in the scene
 * and not to a copy.
 */
#include "builder/bakes/Bake.h"
#include "engine/graphics/Texture2D.h"
#include "engine/object/maths/Random.h"
#include "render/terrain/SRPTerrain.h"

#include <stb/stb_image.h>

#include <bit>
#include <cmath>
#include <memory>
#include <numeric>

namespace Builder {

namespace {

using SrpEngine::Terrain::SRPTerrain, SrpEngine::Terrain::SRPTerrainData, SrpEngine::Terrain::TerrainDetailLayer,
    SrpEngine::Terrain::TerrainDetailObj, SrpEngine::Terrain::TerrainHeightmap;

// A grey picture with 8 or 16 bits, as numbers from 0 to 1. Its lower left corner lies on that of the land.
struct GreyPicture {
    int width = 0, height = 0;
    std::vector<float> values;

    static GreyPicture Read(const Authored& name, const FinishedScene& scene) {
        const std::filesystem::path path = FindPicture(name);
        if (path.empty()) return {};
        const std::string file = scene.read(path);
        GreyPicture picture;
        int channels;
        // stb_image widens 8 bits to 16, so one divisor serves both: 128 becomes 32896, and 32896
        // / 65535 equals 128 / 255. The pointer frees the pixels on every way out.
        const std::unique_ptr<stbi_us, decltype(&stbi_image_free)> decoded(
            stbi_load_16_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), static_cast<int>(file.size()), &picture.width,
                                     &picture.height, &channels, 1),
            stbi_image_free);
        if (!decoded) return name.Error("this is not a picture"), GreyPicture();
        // The decoder delivers the top row first. Starting from the last row makes `values[0]` the
        // lower left corner.
        for (int y = picture.height; y-- > 0;)
            for (int x = 0; x < picture.width; ++x)
                picture.values.push_back(static_cast<float>(decoded.get()[y * picture.width + x]) / 65535);
        return picture;
    }
    // Places outside get the nearest edge pixel, which `Sample` needs at its right and upper ends.
    // The picture must not be empty.
    float At(int x, int y) const { return values[static_cast<size_t>(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1))]; }
    // Interpolates between the centres of the pixels.
    float Sample(float u, float v) const {
        // With a width of 5, a `u` of 0.3 becomes 1.2, which mixes 0.8 of pixel 1 with 0.2 of
        // pixel 2. At 1 the right neighbour lies outside and has the weight 0.
        const float x = u * static_cast<float>(width - 1), y = v * static_cast<float>(height - 1);
        const int left = static_cast<int>(x), low = static_cast<int>(y);
        const float right = x - static_cast<float>(left), up = y - static_cast<float>(low);
        return std::lerp(std::lerp(At(left, low), At(left + 1, low), right), std::lerp(At(left, low + 1), At(left + 1, low + 1), right),
                         up);
    }
};

} // namespace

// Gives the land with this field the heights of a picture, one for each corner of a square unit unless `resolution` says otherwise.
void BakeHeights(const Authored& parameters, const FinishedScene& scene, void* field) {
    const std::vector<SRPTerrain*> lands = scene.FindLand();
    const auto land = std::ranges::find(lands, field, [](const SRPTerrain* one) -> void* { return &one->terrainData->heightmap; });
    if (land == lands.end()) return parameters.Error("heights belong to the data of an active `SRPTerrain`");
    SRPTerrainData& data = *(*land)->terrainData;
    const GreyPicture picture = GreyPicture::Read(parameters["picture"], scene);
    if (picture.values.empty()) return;
    const Authored wanted = parameters["resolution"];
    // A land 256 units wide gets 257 heights a side, as both ends have one. At least 2 are needed,
    // since positions are divided by `side - 1`.
    const int side = wanted->is_number_integer() ? wanted->get<int>() : static_cast<int>(std::lround(data.terrainSize.x)) + 1;
    if (side < 2 || side > 4097) return parameters.Error("`resolution` is not from 2 to 4097");
    const auto patch = static_cast<float>(data.patchSize[0]);
    if (data.patchSize[0] != data.patchSize[1] || data.patchSize[0] < 1 || !std::has_single_bit(static_cast<unsigned>(data.patchSize[0])))
        return parameters.Error("`patchSize` is not twice the same power of two: feet would not stand on what is drawn");
    if (static_cast<float>(side) < std::max(data.terrainSize.x, data.terrainSize.z) + 1)
        return parameters.Error("`resolution` is below the land's size + 1: feet would not stand on what is drawn");
    const auto [columns, rows] = data.GetPatchCounts();
    if (static_cast<float>(columns) * patch != data.terrainSize.x || static_cast<float>(rows) * patch != data.terrainSize.z)
        parameters.Error("`terrainSize` is no whole number of patches: the rest would have no ground");

    // The first and last samples lie on the picture's edges, so it is stretched over the whole
    // land, whatever its own size.
    std::vector<float> heights;
    for (int z = 0; z < side; ++z)
        for (int x = 0; x < side; ++x)
            heights.push_back(
                picture.Sample(static_cast<float>(x) / static_cast<float>(side - 1), static_cast<float>(z) / static_cast<float>(side - 1)));
    data.heightmap.SetData(std::move(heights), side);
    // Emptied first, so that baking again doesn't append to old entries. The patches follow row by
    // row: with 4 columns, column 1 of row 2 is entry 9. Their heights are asked for only after
    // the new ones are set.
    data.patchBakeInfos.clear();
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) data.patchBakeInfos.push_back({-1, data.GetPatchHeights(column, row)});
}

// The pictures that matter most around a texel: at most four, as many as a texel holds. Neighbours count, so that the card can blend them.
std::vector<size_t> FindStrongest(const std::vector<GreyPicture>& pictures, int x, int y) {
    // Up to four pictures keep their order, so a channel then means the same material in each
    // texel.
    std::vector<size_t> found(pictures.size());
    std::iota(found.begin(), found.end(), 0u);
    if (found.size() <= 4) return found;
    std::vector<float> sums(pictures.size());
    for (size_t i = 0; i < pictures.size(); ++i)
        for (int row = y - 1; row <= y + 1; ++row)
            for (int column = x - 1; column <= x + 1; ++column) sums[i] += pictures[i].At(column, row);
    // Equal sums keep the order of the list. Given the same pictures, the bake of the ids and that
    // of the amounts therefore put the same material into the same channel.
    std::ranges::stable_sort(found, std::greater(), [&](size_t i) { return sums[i]; });
    found.resize(4);
    return found;
}

// Turns grey pictures of up to 16 materials into a texture with the amount of each material, or with the ids of the strongest ones.
void BakeSplats(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Authored names = parameters["pictures"], give = parameters["give"];
    const bool givesIds = *give == "id";
    if (!givesIds && *give != "control") return parameters.Error("`give` is neither \"control\" nor \"id\"");
    if (!names->is_array() || names->empty() || names->size() > 16) return parameters.Error("`pictures` are not from 1 to 16");
    std::vector<GreyPicture> pictures;
    for (size_t i = 0; i < names->size(); ++i) {
        pictures.push_back(GreyPicture::Read(names[i], scene));
        if (pictures[i].values.empty()) return;
        // Both comparisons are needed: 2 by 6 and 3 by 4 pixels have equally many values.
        if (pictures[i].values.size() != pictures[0].values.size() || pictures[i].width != pictures[0].width)
            return names[i].Error("this picture has another size than the first one");
    }
    const int width = pictures[0].width, height = pictures[0].height;
    std::string texels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const std::vector<size_t> strongest = FindStrongest(pictures, x, y);
            // Only the chosen pictures count, so their shares add up to 1 even where weaker ones
            // were left out.
            float all = 0;
            for (const size_t i : strongest) all += pictures[i].At(x, y);
            // Amounts of 0.6 and 0.2 become shares of 0.75 and 0.25, stored as 191 and 64. A black
            // texel gets only zeros as shares. With two pictures, the spare channels hold the last
            // id, 1, and the share 0, so that each id names a picture.
            for (size_t channel = 0; channel < 4; ++channel) {
                const size_t i = channel < strongest.size() ? strongest[channel] : pictures.size() - 1;
                const float share = channel < strongest.size() && all > 0 ? pictures[i].At(x, y) / all : 0;
                texels += static_cast<char>(givesIds ? i : static_cast<size_t>(std::lround(share * 255)));
            }
        }
    const Ref<Texture2D> texture = New<Texture2D>();
    texture->width = width, texture->height = height;
    // Ids and amounts are numbers, not colours, so they must stay linear. Mipmaps would average
    // ids: 2 and 6 would give 4, which is another material.
    texture->mipmaps = false, texture->linear = true;
    texture->wrapMode = TextureWrapMode::Clamp;
    scene.notes.data[texture.Get()] = std::move(texels);
    *static_cast<Ref<Texture2D>*>(field) = texture;
}

// Scatters things of one kind over the land whose list has this field, more densely where the picture is lighter.
void BakeScatter(const Authored& parameters, const FinishedScene& scene, void* field) {
    Ref<TerrainDetailObj>& place = *static_cast<Ref<TerrainDetailObj>*>(field);
    const auto holds = [&](const SRPTerrain* land) {
        return std::ranges::any_of(land->terrainData->detailLayers, [&](const Ref<TerrainDetailLayer>& layer) {
            return layer && std::ranges::any_of(layer->detailObjs, [&](const auto& one) { return &one == &place; });
        });
    };
    const std::vector<SRPTerrain*> lands = scene.FindLand();
    const auto land = std::ranges::find_if(lands, holds);
    if (land == lands.end()) return parameters.Error("this stands in no detail layer of an active `SRPTerrain`");
    const GreyPicture picture = GreyPicture::Read(parameters["picture"], scene);
    if (picture.values.empty()) return;
    // Missing, negative or fractional numbers become 0. That is an error for `count`, but a valid
    // start for `seed`.
    const auto number = [&](const std::string& name) {
        return parameters[name]->is_number_unsigned() ? parameters[name]->get<size_t>() : 0;
    };
    const size_t count = number("count");
    if (count == 0 || count > 1000000) return parameters.Error("`count` is not from 1 to 1,000,000");
    const auto refer = [&](const std::string& name, const Type& type) -> Ref<Object> {
        const Authored path = parameters[name];
        if (path->is_string()) return scene.refer(path->get<std::string>(), path, type);
        if (!path->is_null()) path.Error("expected the path of an asset");
        return nullptr;
    };

    const Ref<TerrainDetailObj> things = New<TerrainDetailObj>();
    things->prefab = Cast<SceneObject>(refer("prefab", SceneObject::StaticType()));
    things->meshLod1 = Cast<Mesh>(refer("meshLod1", Mesh::StaticType()));
    things->meshLod2 = Cast<Mesh>(refer("meshLod2", Mesh::StaticType()));
    things->needNormal = *parameters["needNormal"] == true;
    const Vector3 size = (*land)->terrainData->terrainSize;
    // The same seed gives the same things only while the random values below are drawn in the same
    // order and number.
    RandomGenerator random(number("seed"));
    // The limit ends the search in a dark picture: for 10 things, it gives up after 10,000 tries.
    for (size_t tries = 0; things->positions.size() < count && tries < 1000 * count; ++tries) {
        const float u = random.Value(), v = random.Value();
        // Where the picture has 0.25, about one try in four stays.
        if (random.Value() >= picture.Sample(u, v)) continue;
        things->positions.push_back({u * size.x, 0, v * size.z}); // the ground is found when it is drawn
        things->rotaionsOffsetY.push_back(random.Range(0.0f, 360.0f));
        things->scales.push_back(random.Range(0.8f, 1.2f));
    }
    if (things->positions.size() < count) parameters["picture"].Error("this picture is nearly black: there is no room");
    place = things;
}

} // namespace Builder

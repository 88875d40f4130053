/*
 * Turns the still objects below "Main/Models" into a square height map whose texels tell how high
 * the topmost surface lies. BakeRainMask gathers the corners of their triangles in world space,
 * fits a box, moves the corners into grid units and lets Recast rasterize them. The top of each
 * column then becomes one grey value. On an error it returns before the field is written.
 */
#include "builder/bakes/Bake.h"
#include "builder/textassets/ValueReader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/maths/Bounds.h"
#include "render/atmosphere/weather/WeatherConfig.h"

#include <Recast.h>

#include <algorithm>

namespace Builder {

using SRPWeatherSystem::WeatherHeightMask;

static constexpr int side = 512; // texels

// Returns the corners of the triangles of all still objects.
static std::vector<Vector3> FindCorners(const Transform& models, const FinishedScene& scene) {
    std::vector<Vector3> corners;
    for (const SceneObject* object : FinishedScene::FindStill(models)) {
        const auto* renderer = object->GetComponent<MeshRenderer>();
        const auto* filter = object->GetComponent<MeshFilter>();
        if (!renderer || !renderer->GetEnabled() || !filter || !filter->GetSharedMesh()) continue;
        const Ref<Mesh> mesh = scene.Load(*filter->GetSharedMesh());
        const std::vector<Vector3> vertices = mesh->GetVertices();
        // Three corners in a row form one triangle, without shared vertices; the rasterizer below
        // relies on that.
        for (const int vertex : mesh->GetTriangles())
            corners.push_back(renderer->transform->TransformPoint(vertices[static_cast<size_t>(vertex)]));
    }
    return corners;
}

// Takes the box from the parameters, or puts it around all corners.
static Ref<WeatherHeightMask> FindBox(const Authored& parameters, std::span<const Vector3> corners) {
    const Ref<WeatherHeightMask> mask = New<WeatherHeightMask>();
    const Authored place = parameters["cameraPosHeight"], size = parameters["heightmapInfo"];
    // The box is computed only when both parameters are absent. Corners from (0, 0, 0) to (10, 4,
    // 20) give cameraPosHeight (5, 4, 10, 4), which is the middle of the top and the height, and
    // heightmapInfo (10, 20, 0, 0).
    if (place->is_null() && size->is_null()) {
        Vector3 low = corners[0], high = corners[0];
        for (const Vector3& corner : corners) low = Maths::Min(low, corner), high = Maths::Max(high, corner);
        const Vector3 middle = (low + high) / 2, extent = high - low;
        mask->cameraPosHeight = {middle.x, high.y, middle.z, extent.y};
        mask->heightmapInfo = {extent.x, extent.z, 0, 0};
    } else if (const auto box = ReadNumbers(place, 4, 4), sides = ReadNumbers(size, 2, 2); box.size() == 4 && sides.size() == 2) {
        mask->cameraPosHeight = {box[0], box[1], box[2], box[3]};
        mask->heightmapInfo = {sides[0], sides[1], 0, 0};
    }
    return mask;
}

// Computes where rain stops: the height of the highest still object, seen from above.
void BakeRainMask(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Transform* models = scene.Find("Main/Models");
    std::vector<Vector3> corners = models ? FindCorners(*models, scene) : std::vector<Vector3>();
    // FindBox reads the first corner, so an empty list has to end here.
    if (corners.empty()) return parameters.Error("there is nothing in \"Main/Models\" that could keep rain off");
    const Ref<WeatherHeightMask> mask = FindBox(parameters, corners);
    const Vector3 low = mask->GetMin(), size = mask->GetMax() - low;
    // The sizes are divisors below. Flat ground alone, for example, gives a computed box without
    // height.
    if (std::min({size.x, size.y, size.z}) <= 0) return parameters.Error("the rain needs a box with a width, a length and a height");

    constexpr float steps = 255;
    const Vector3 start, end{side, steps, side};
    // From here on a cell is one unit wide and one step high: in a box 100 high, a corner 50 above
    // its floor lands at 127.5.
    for (Vector3& corner : corners) corner = Maths::Scale(corner - low, {side / size.x, steps / size.y, side / size.z});
    rcContext context(false);
    rcHeightfield spans;
    rcCreateHeightfield(&context, spans, side, side, &start.x, &end.x, 1, 1);
    const std::vector<uint8_t> areas(corners.size() / 3, 1);
    rcRasterizeTriangles(&context, &corners[0].x, areas.data(), static_cast<int>(areas.size()), spans, 0);
    std::string pixels;
    for (int i = 0; i < side * side; ++i) {
        // Recast links the spans of a column from low to high, so the last one is the highest.
        const rcSpan* span = spans.spans[i];
        while (span && span->next) span = span->next;
        // Recast rounds the top up: a surface at 127.5 has an smax of 128 and is stored as 127. A
        // column without spans gets 0, the floor of the box.
        const char height = static_cast<char>(span ? std::min<int>(span->smax - 1, 255) : 0); // not above the object
        pixels.append(3, height).push_back('\xFF');
    }

    const Ref<Texture2D> heights = New<Texture2D>();
    heights->width = heights->height = side;
    heights->mipmaps = false, heights->linear = true;
    heights->wrapMode = TextureWrapMode::Clamp;
    scene.notes.data[heights.Get()] = std::move(pixels);
    mask->terrainHeightMap = heights;
    *static_cast<Ref<WeatherHeightMask>*>(field) = mask;
}

} // namespace Builder

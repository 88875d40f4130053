#include "builder/bakes/Bake.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/object/maths/Bounds.h"
#include "render/atmosphere/WeatherConfig.h"

#include <Recast.h>

#include <algorithm>

namespace Builder {

using SRPWeatherSystem::WeatherHeightMask;

static constexpr int side = 512; // texels

// The corners of all that stands still, three a triangle.
static std::vector<Vector3> FindCorners(const Transform& models, const FinishedScene& scene) {
    std::vector<Vector3> corners;
    for (const SceneObject* object : FinishedScene::FindStill(models)) {
        const auto* renderer = object->GetComponent<MeshRenderer>();
        const auto* filter = object->GetComponent<MeshFilter>();
        if (!renderer || !renderer->GetEnabled() || !filter || !filter->GetSharedMesh()) continue;
        const Ref<Mesh> mesh = scene.Load(*filter->GetSharedMesh());
        const std::vector<Vector3> vertices = mesh->GetVertices();
        for (const int vertex : mesh->GetTriangles())
            corners.push_back(renderer->transform->TransformPoint(vertices[static_cast<size_t>(vertex)]));
    }
    return corners;
}

// Where rain stops: the highest of all things that stand still, seen from above.
void BakeRainMask(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Transform* models = scene.Find("Main/Models");
    const std::vector<Vector3> corners = models ? FindCorners(*models, scene) : std::vector<Vector3>();
    if (corners.empty()) return parameters.Error("there is nothing in \"Main/Models\" that could keep rain off");
    Vector3 low = corners[0], high = corners[0];
    for (const Vector3& corner : corners) low = Maths::Min(low, corner), high = Maths::Max(high, corner);
    const float size = std::max({high.x - low.x, high.z - low.z, 1.0f}), depth = std::max(high.y - low.y, 0.1f);
    const Vector3 end = low + Vector3{size, depth, size};

    rcContext context(false);
    rcHeightfield spans;
    rcCreateHeightfield(&context, spans, side, side, &low.x, &end.x, size / side, depth / 255);
    const std::vector<uint8_t> areas(corners.size() / 3, 1);
    rcRasterizeTriangles(&context, &corners[0].x, areas.data(), static_cast<int>(areas.size()), spans, 0);
    std::string pixels;
    for (int i = 0; i < side * side; ++i) {
        const rcSpan* span = spans.spans[i];
        while (span && span->next) span = span->next;
        const char height = static_cast<char>(span ? std::min<int>(span->smax - 1, 255) : 0); // no higher than the thing
        pixels.append(3, height).push_back('\xFF');
    }

    const Ref<Texture2D> heights = New<Texture2D>();
    heights->width = heights->height = side;
    heights->mipmaps = false, heights->linear = true;
    heights->wrapMode = TextureWrapMode::Clamp;
    scene.notes.data[heights.Get()] = std::move(pixels);
    const Ref<WeatherHeightMask> mask = New<WeatherHeightMask>();
    mask->cameraPosHeight = {low.x + size / 2, end.y, low.z + size / 2, depth};
    mask->heightmapInfo = {size, size, 0, 0};
    mask->terrainHeightMap = heights;
    *static_cast<Ref<WeatherHeightMask>*>(field) = mask;
}

} // namespace Builder

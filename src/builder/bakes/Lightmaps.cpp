/*
 * Computes lightmaps for still models and land by casting rays against the scene's triangles. The
 * constructor of `LightmapBake` collects surfaces and what throws shadows, gives each surface a
 * square on a page, and notes for each texel the place in the scene that it shows. `Shine` then
 * only reads these spots and fills in colours, so rows can be worked on in parallel. The places on
 * the pages are written straight into renderers and land, from where `FillTemplates` copies those
 * of the renderers, so it must run last.
 */
#include "builder/bakes/Appearance.h"
#include "builder/bakes/Obstacles.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Transform.h"
#include "render/scene/PrefabLightmap.h"
#include "render/terrain/SRPTerrain.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace Builder {

namespace {

using SrpEngine::Terrain::SRPTerrain, SrpEngine::Terrain::SRPTerrainData;

// `apart` must stay above the 1.5 texels by which a surface reaches beyond its edge, so that it
// can't take texels in its neighbour's square.
constexpr int pageSize = 1024, texelsAUnit = 4, apart = 2;
constexpr int sunRays = 16, skyRays = 64;
constexpr float sunSize = 0.03f; // its radius at a distance of 1: larger than the real one, for soft edges
constexpr float lift = 0.03f;    // of rays above the surface that they start from
constexpr float throughLeaves = 0.25f;
constexpr float passedOn = 0.3f; // of the sky's light, by what hides the sky

struct Light {
    Vector3 toSun;
    Color sun, sky;
};

// The place in the scene of a texel's centre.
struct Spot {
    float distance = 1.5f; // from the surface in texels; nearby texels get its light, too, as the card blends neighbours
    Vector3 position, normal;
};

float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; }

// Returns one of `count` points that are spread evenly over a disc of radius 1.
Vector2 OnDisc(int i, int count) {
    // The root gives each point an equal part of the area instead of crowding the middle. With 64
    // points, the radius goes from about 0.09 to 0.996.
    const float angle = 2.3999632f * static_cast<float>(i), radius = std::sqrt((static_cast<float>(i) + 0.5f) / static_cast<float>(count));
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

// Returns the weights of the corners for the point of the triangle that is closest to this one.
Vector3 WeightsAt(const Vector2& point, const std::array<Vector2, 3>& corners) {
    // For the corners (0, 0), (4, 0) and (0, 4), the point (1, 1) gets the weights 0.5, 0.25 and
    // 0.25. A triangle without area yields infinite or undefined weights, which fail the test
    // below, so that its edges decide.
    const Vector2 a = corners[1] - corners[0], b = corners[2] - corners[0], to = point - corners[0];
    const float area = Cross(a, b), second = Cross(to, b) / area, third = Cross(a, to) / area;
    if (second >= 0 && third >= 0 && second + third <= 1) return {1 - second - third, second, third};
    Vector3 best;
    float bestDistance = INFINITY;
    for (size_t i = 0; i < 3; ++i) {
        const size_t next = (i + 1) % 3;
        const Vector2 edge = corners[next] - corners[i];
        const float along = Maths::Clamp01(Maths::Dot(point - corners[i], edge) / std::max(edge.SqrMagnitude(), 1e-12f));
        const float distance = (corners[i] + edge * along - point).SqrMagnitude();
        if (distance >= bestDistance) continue;
        bestDistance = distance;
        best = {};
        (&best.x)[i] = 1 - along, (&best.x)[next] = along;
    }
    return best;
}

// Arranges the scene's surfaces on pages, and computes the light on each texel.
class LightmapBake {
public:
    LightmapBake(const FinishedScene& scene, const Transform& models, std::vector<Light> hours)
        : lights(std::move(hours)), columns(lights.size() > 1 ? 2 : 1), rows(lights.size() > 2 ? 2 : 1) {
        for (const SceneObject* object : FinishedScene::FindStill(models)) Add(*object, scene); // moving things are lit in each frame
        for (const SRPTerrain* land : scene.FindLand()) {
            SRPTerrainData& data = *land->terrainData;
            Add({&data.lightmapIndex, &data.lightmapScaleOffset, Matrix4x4::Translate(land->transform->GetPosition()), MeshOf(data)}, &walls);
        }
        // Both lists are complete only now, and are given up here. `Arrange` has to wait for the
        // last surface as well, since it sorts them all by size.
        solid = Obstacles(std::move(walls)), airy = Obstacles(std::move(leaves));
        Arrange();
    }

    std::vector<std::string> Shine() const {
        std::vector<std::string> pictures(pages.size(), std::string(size_t{4} * pageSize * pageSize, '\0'));
        for (size_t page = 0; page < pages.size(); ++page) {
            // Each row writes only its own texels, once for each hour, so the jobs need no lock.
            const auto shineOnRow = [&, picture = pictures[page].data()](int y) {
                for (int x = 0; x < Width(); ++x) {
                    const Spot& spot = pages[page][static_cast<size_t>(y * Width() + x)];
                    if (spot.distance < Spot().distance) Shine(spot, picture, x, y);
                }
            };
            Jobs::ParallelFor(Height(), 4, shineOnRow).Complete();
        }
        return pictures;
    }

private:
    // The surface of a renderer or of land, with its place in the lightmap.
    struct Surface {
        int* index; // where its place is stored, as in the next one
        Vector4* scaleOffset;
        Matrix4x4 toWorld;
        Ref<Mesh> mesh;
        int size = 0; // of the square that contains all its texels
    };

    // `lights` must stay declared before the counts, which are computed from it after the
    // parameter has been moved into it. Two hours halve the width of what one hour gets, and four
    // halve the height, too: 512 by 512 texels each.
    const std::vector<Light> lights; // one for each hour: side by side, or two by two from the lower left
    const int columns, rows;
    std::vector<Obstacles::Triangle> walls, leaves;
    Obstacles solid{{}}, airy{{}};
    std::vector<Surface> surfaces;
    std::map<const Mesh*, Ref<Mesh>> meshes; // stand-ins are the keys
    std::vector<std::vector<Spot>> pages;    // of the first hour

    int Width() const { return pageSize / columns; }
    int Height() const { return pageSize / rows; }

    void Add(const SceneObject& object, const FinishedScene& scene) {
        auto* renderer = object.GetComponent<MeshRenderer>();
        const auto* filter = object.GetComponent<MeshFilter>();
        if (renderer && renderer->GetEnabled() && filter && filter->GetSharedMesh()) {
            Ref<Mesh>& mesh = meshes[filter->GetSharedMesh()];
            if (!mesh) mesh = scene.Load(*filter->GetSharedMesh());
            const auto hasHoles = [&](const Ref<Material>& material) { return material && HasHoles(scene, *material); };
            const auto& materials = renderer->GetSharedMaterials();
            // A single material without holes makes the whole object a wall, as its triangles
            // aren't told apart by material. The test for an empty list is needed because `all_of`
            // is true for one.
            auto& casters = !materials.empty() && std::ranges::all_of(materials, hasHoles) ? leaves : walls;
            // What throws no shadow still gets a place on a page and light of its own.
            Add({&renderer->lightmapIndex, &renderer->lightmapScaleOffset, renderer->transform->LocalToWorld(), mesh},
                renderer->CastsShadows() ? &casters : nullptr);
        }
    }

    // Returns the land's mesh in full detail.
    static Ref<Mesh> MeshOf(const SRPTerrainData& data) {
        const int side = data.heightmap.GetResolution();
        const auto cells = static_cast<float>(std::max(side - 1, 1));
        std::vector<Vector3> positions, normals;
        std::vector<Vector2> uvs;
        std::vector<int> corners;
        const auto at = [&](int x, int z) {
            const Vector3 share = {static_cast<float>(x) / cells, data.heightmap.GetHeightInPixels(x, z), static_cast<float>(z) / cells};
            return Maths::Scale(share, data.terrainSize);
        };
        for (int z = 0; z < side; ++z)
            for (int x = 0; x < side; ++x) {
                positions.push_back(at(x, z));
                // The step along z comes first, so that the product points up: on level land, z
                // cross x is y. Swapped, it would point into the ground, and the land would face
                // away from the sun.
                normals.push_back(Maths::Cross(at(x, z + 1) - at(x, z - 1), at(x + 1, z) - at(x - 1, z)).Normalized());
                uvs.push_back({static_cast<float>(x) / cells, static_cast<float>(z) / cells});
                const int here = z * side + x, above = here + side;
                if (x + 1 < side && z + 1 < side) corners.insert(corners.end(), {here, above + 1, here + 1, here, above, above + 1});
            }
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(positions);
        mesh->Set(VertexInput::Normal, std::span<const Vector3>(normals));
        mesh->Set(VertexInput::UV1, std::span<const Vector2>(uvs));
        mesh->SetTriangles(corners);
        return mesh;
    }

    void Add(Surface surface, std::vector<Obstacles::Triangle>* casters) {
        const std::vector<Vector2> uvs = surface.mesh->Get<Vector2>(VertexInput::UV1);
        const std::vector<int> corners = surface.mesh->GetTriangles();
        const std::vector<Obstacles::Triangle> own = Obstacles::Of(surface.toWorld, *surface.mesh);
        // Comes before the early return below: a mesh without lightmap coordinates gets no place
        // on a page, but still throws its shadow.
        if (casters) casters->insert(casters->end(), own.begin(), own.end());
        float area = 0, areaInPicture = 0;
        for (size_t i = 0; i + 2 < corners.size() && !uvs.empty(); i += 3) {
            const auto [a, b, c] =
                std::array{static_cast<size_t>(corners[i]), static_cast<size_t>(corners[i + 1]), static_cast<size_t>(corners[i + 2])};
            area += Maths::Cross(own[i / 3].a, own[i / 3].b).Magnitude();
            areaInPicture += std::abs(Cross(uvs[b] - uvs[a], uvs[c] - uvs[a]));
        }
        if (areaInPicture == 0) return;
        // A wall of 100 square units whose coordinates cover 0.25 of their square gets 4 *
        // sqrt(100 / 0.25) = 80 texels a side, so that the wall itself has 4 texels a unit.
        const int size = static_cast<int>(std::ceil(texelsAUnit * std::sqrt(area / areaInPicture)));
        // A square must fit on an empty page with its margins, or `Arrange` could not place it.
        // With four hours the limit is 512 - 4 = 508 texels, and larger surfaces become coarser.
        surface.size = std::min(size, std::min(Width(), Height()) - 2 * apart);
        surfaces.push_back(std::move(surface));
    }

    static std::vector<Vector3> PositionsOf(const Surface& surface) {
        std::vector<Vector3> positions = surface.mesh->GetVertices();
        for (Vector3& position : positions) position = surface.toWorld.MultiplyPoint3x4(position);
        return positions;
    }

    // Arranges the surfaces in rows from the lower left, the largest first.
    void Arrange() {
        std::ranges::stable_sort(surfaces, std::greater(), &Surface::size);
        int x = Width(), y = Height(), rowHeight = 0;
        for (const Surface& surface : surfaces) {
            const int space = surface.size + apart;
            // The first square of a row is its largest, so its space is the row's height. After
            // one of 600 texels on a page of 1024, one of 500 fits neither beside nor above it, as
            // 604 + 502 is too much, and opens a new page. One of 300 then follows beside that at
            // x = 504.
            if (x + space > Width()) x = apart, y += std::exchange(rowHeight, space);
            if (y + space > Height()) {
                pages.emplace_back(static_cast<size_t>(Width() * Height()));
                x = y = apart;
                rowHeight = space;
            }
            *surface.index = static_cast<int>(pages.size()) - 1;
            *surface.scaleOffset =
                Vector4{static_cast<float>(surface.size), static_cast<float>(surface.size), static_cast<float>(x), static_cast<float>(y)} /
                pageSize;
            // The stored place is a share of the whole page, although `x` and `y` stay within the
            // part of the first hour. The spots go to the last page, so they must be found before
            // another one is opened.
            FindSpots(surface, {static_cast<float>(x), static_cast<float>(y)});
            x += space;
        }
    }

    void FindSpots(const Surface& surface, const Vector2& corner) {
        const std::vector<Vector3> positions = PositionsOf(surface);
        const std::vector<Vector3> normals = surface.mesh->Get<Vector3>(VertexInput::Normal);
        const std::vector<Vector2> uvs = surface.mesh->Get<Vector2>(VertexInput::UV1);
        const std::vector<int> corners = surface.mesh->GetTriangles();
        // Normals need the inverse transpose, or they would no longer be upright on surfaces that
        // are scaled unevenly.
        const Matrix4x4 turned = surface.toWorld.Inverse().Transpose();
        for (size_t i = 0; i + 2 < corners.size(); i += 3) {
            std::array<Vector2, 3> inPicture;
            for (size_t k = 0; k < 3; ++k)
                inPicture[k] = uvs[static_cast<size_t>(corners[i + k])] * static_cast<float>(surface.size) + corner;
            ForEachTexel(inPicture, [&](Spot& spot, const Vector3& weights, float distance) {
                spot = {distance, {}, {}};
                for (size_t k = 0; k < 3; ++k) {
                    const auto vertex = static_cast<size_t>(corners[i + k]);
                    spot.position += positions[vertex] * (&weights.x)[k];
                    spot.normal += normals[vertex] * (&weights.x)[k];
                }
                spot.normal = turned.MultiplyVector(spot.normal).Normalized();
            });
        }
    }

    // Visits the texels that are closest to this surface. If several are equally close, the first one counts.
    template <class F> void ForEachTexel(const std::array<Vector2, 3>& triangle, F visit) {
        constexpr float reach = Spot().distance, alike = 0.001f;
        const Vector2 low = Maths::Min(triangle[0], Maths::Min(triangle[1], triangle[2])) - Vector2{reach, reach};
        const Vector2 high = Maths::Max(triangle[0], Maths::Max(triangle[1], triangle[2])) + Vector2{reach, reach};
        for (int y = std::max(static_cast<int>(low.y), 0); y < std::min(static_cast<int>(high.y) + 1, Height()); ++y)
            for (int x = std::max(static_cast<int>(low.x), 0); x < std::min(static_cast<int>(high.x) + 1, Width()); ++x) {
                const Vector2 middle = {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
                const Vector3 weights = WeightsAt(middle, triangle);
                const float distance = Maths::Distance(middle, triangle[0] * weights.x + triangle[1] * weights.y + triangle[2] * weights.z);
                Spot& spot = pages.back()[static_cast<size_t>(y * Width() + x)];
                // A fresh spot has the distance 1.5, so a triangle 1.2 away takes the texel, and a
                // later one 0.3 away takes it over. The small margin keeps rounding from handing
                // texels on a shared edge to the next triangle.
                if (distance < spot.distance - alike) visit(spot, weights, distance);
            }
    }

    void Shine(const Spot& spot, char* picture, int x, int y) const {
        // Raises the disc to a dome: a point 0.6 from the middle gets the height 0.8. Points
        // spread evenly over the disc thus give more rays near the normal. This already weights
        // the sky by its angle, so the plain share of free rays is enough.
        const float free = GetFreeShare(spot, skyRays, [&](const Vector3& across) {
            return across + spot.normal * std::sqrt(std::max(1 - across.SqrMagnitude(), 0.0f));
        });
        // Depends only on the place, so it serves all hours. Where half of the sky is hidden, it
        // is 0.5 + 0.5 * 0.3 = 0.65.
        const float sky = free + (1 - free) * passedOn;
        for (size_t hour = 0; hour < lights.size(); ++hour) {
            const Light& now = lights[hour];
            const float facing = Maths::Dot(spot.normal, now.toSun);
            const auto toSun = [&](const Vector3& across) { return now.toSun + across * sunSize; };
            const float sun = facing > 0 ? facing * GetFreeShare(spot, sunRays, toSun) : 0;
            Color32 light = (now.sun * sun + now.sky * sky) / 2; // so that it may be twice as bright as white
            light.a = 255;
            // With four hours, hour 3 goes 512 texels to the right and 512 up. Two hours stay in
            // one row, as 1 / 2 is 0.
            const int column = x + Width() * (static_cast<int>(hour) % 2), row = y + Height() * (static_cast<int>(hour) / 2);
            std::memcpy(picture + 4 * (size_t{pageSize} * static_cast<size_t>(row) + static_cast<size_t>(column)), &light, sizeof(light));
        }
    }

    // Returns the share of rays that nothing stops. They spread over a disc and start all over the texel, for smooth edges of shadows.
    template <class F> float GetFreeShare(const Spot& spot, int rays, F&& wayOf) const {
        // The product of parallel vectors is zero and has no direction, so normals that are nearly
        // vertical use another axis.
        const Vector3 side = Maths::Cross(std::abs(spot.normal.y) < 0.9f ? Vector3::up : Vector3::right, spot.normal).Normalized();
        const Vector3 other = Maths::Cross(spot.normal, side), middle = spot.position + spot.normal * lift;
        const auto along = [&](const Vector2& point) { return side * point.x + other * point.y; };
        float free = 0;
        for (int i = 0; i < rays; ++i) {
            // As 7 shares no factor with 16 or 64, each starting point is used once, but shuffled
            // against the directions. A number of rays that is a multiple of 7 would break this.
            // Starts lie up to 0.125 units from the middle, which is half a texel.
            const Vector3 start = middle + along(OnDisc(i * 7 % rays, rays)) * (0.5f / texelsAUnit);
            const Ray ray = {start, wayOf(along(OnDisc(i, rays)))};
            // Walls are asked first and end the ray. Leaves count once, however many lie behind
            // each other. Of 64 rays, 32 free ones, 16 through leaves and 16 stopped ones give (32
            // + 4) / 64.
            free += solid.Stop(ray) ? 0 : airy.Stop(ray) ? throughLeaves : 1;
        }
        return free / static_cast<float>(rays);
    }
};

std::vector<Light> ReadLights(const Authored& list) {
    std::vector<Light> lights;
    for (size_t i = 0; list->is_array() && i < list->size(); ++i) {
        const std::vector<float> sun = ReadNumbers(list[i]["sun"], 3, 3);
        const std::optional<Color> color = ReadColor(list[i]["color"]), sky = ReadColor(list[i]["sky"]);
        if (sun.size() != 3 || !color || !sky) return {}; // which is reported
        // The angles turn the light itself, so the way to the sun is what lies behind it.
        lights.push_back({Quaternion::Euler(sun[0], sun[1], sun[2]) * Vector3::back, *color, *sky});
    }
    if (lights.size() != 1 && lights.size() != 2 && lights.size() != 4) list.Error("expected the light of 1, 2 or 4 hours"), lights.clear();
    return lights;
}

// Copies of these objects aren't in the scene that the builder knows, so they carry the lightmap places of their renderers.
void FillTemplates(const FinishedScene& scene) {
    for (const SceneObject* object : scene.FindActive())
        if (auto* places = object->GetComponent<Client::PrefabLightmap>()) {
            // Filled anew, so that no entries of an earlier bake remain. Renderers with a negative
            // index are left out.
            places->dataList.clear();
            for (MeshRenderer* renderer : object->GetComponentsInChildren<MeshRenderer>(true))
                if (renderer->lightmapIndex >= 0)
                    places->dataList.push_back({renderer, renderer->lightmapIndex, renderer->lightmapScaleOffset});
        }
}

} // namespace

// Computes the light on still objects that have lightmap coordinates: from the sun where it shines, and from the visible part of the sky.
void BakeLightmaps(const Authored& parameters, const FinishedScene& scene, void* field) {
    const Transform* models = scene.Find("Main/Models");
    if (!models) return parameters.Error("there is no \"Main/Models\", whose light it would be");
    std::vector<Light> lights = ReadLights(parameters["lights"]);
    if (lights.empty()) return;
    const int hours = static_cast<int>(lights.size());
    auto& lightmaps = *static_cast<std::vector<LightmapData>*>(field);
    for (std::string& picture : LightmapBake(scene, *models, std::move(lights)).Shine()) {
        const Ref<Texture2D> page = New<Texture2D>();
        page->width = page->height = pageSize;
        page->mipmaps = false, page->linear = true;
        page->wrapMode = TextureWrapMode::Clamp;
        scene.notes.data[page.Get()] = std::move(picture);
        lightmaps.push_back({page, hours});
    }
    // The renderers have their final places only after the bake above.
    FillTemplates(scene);
}

} // namespace Builder

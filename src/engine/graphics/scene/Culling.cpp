/*
 * Finds what a camera sees: the renderers within its planes, then the lights and reflection probes
 * that matter there. `Cull` takes a block of data from a pool, fills it and returns results that
 * merely point to it. `EndFrame` frees all blocks for the next frame, so older results would then
 * read data of another cull. The later queries work on the lists in the block and on its light
 * index map, which callers may renumber.
 */
#include "engine/graphics/renderers/LODGroup.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/CullingData.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/graphics/scene/ViewChoices.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Engine {

namespace {

// Results keep plain pointers to the blocks, so each is allocated on its own and stays in place
// when the vector grows.
std::vector<std::unique_ptr<CullingResults::Data>> pool; // those of this frame first
size_t taken = 0;
// Goes up with each cull and is stamped on the renderers found, which tells them from those of
// earlier culls in the same frame.
int cullNumber = 0;
int lastFinishedFrame = 0;

void SelectLevels(const Camera& camera) {
    // The height of the view: the whole of it if orthographic, else at distance 1, so 60 degrees
    // give 2 * tan(30°), about 1.15.
    const float height = camera.orthographic ? 2 * camera.orthographicSize : 2 * std::tan(camera.fieldOfView * Maths::degreesToRadians / 2);
    LODGroup::SelectAll(camera.transform->GetPosition(), height, camera.orthographic);
}

float Brightness(const Color& color) { return std::max({color.r, color.g, color.b}); }

// The layers that a light shines on. Where nothing of the world is seen, as in a window, the scene's own sun stands in for missing ones.
int FindLayers(const Light& light, int seen) {
    const int own = light.cullingMask, world = LayerMask::Bit(0);
    if (seen & world || !(own & world) || &light != RenderSettings::Active().sun.Get()) return own;
    int named = 0;
    for (const Light* other : Light::All())
        if (other->type == LightType::Directional) named |= other->cullingMask;
    // Adds the layers that no directional light names. If the sun has bit 0 and another one bit 2,
    // the sun also lights bit 3 but not bit 2.
    return own | ~named;
}

} // namespace

CullingResults::Data& CullingResults::Take() {
    if (taken == pool.size()) pool.push_back(std::make_unique<Data>());
    return *pool[taken++];
}

void CullingResults::EndFrame() {
    taken = 0;
    lastFinishedFrame = Time::GetFrameCount();
}

// A renderer seen in frame 10 still counts as visible in frame 11 until that frame ends, so the
// answer does not drop out before the new culls have run.
bool Renderer::IsVisible() const { return slot >= 0 && !forceRenderingOff && visibleFrame >= lastFinishedFrame; }

CullingResults CullingResults::Cull(const CullingParameters& parameters) {
    CullingResults results;
    Data& data = *(results.data = &Take());
    data.parameters = parameters;
    // Comes before the loop, so that `isHiddenByLevel` is judged for this camera.
    SelectLevels(*parameters.camera);
    const RendererTable& table = RendererTable::Current();
    const int frame = Time::GetFrameCount(), number = ++cullNumber;
    const std::vector<uint8_t>& isOutside = table.FindOutside(parameters.planes);
    data.renderers.clear();
    for (size_t i = 0; i < isOutside.size(); ++i) {
        if (isOutside[i] || !table.owner[i]) continue;
        Renderer& renderer = *table.owner[i];
        if (renderer.forceRenderingOff || renderer.isHiddenByLevel || !parameters.Shows(renderer.GetLayer(), renderer.onlyCamera)) continue;
        const ViewChoice* choice = parameters.choices ? parameters.choices->Find(renderer) : nullptr;
        if (choice && !ViewChoices::LayersOf(renderer, choice)) continue; // this view draws nothing of it, so it does not count as seen
        // Set only after all the tests above, as these marks say that the renderer is really
        // drawn.
        renderer.lastCull = number;
        RendererTable::NoteDrawn(renderer);
        if (parameters.isOwnView) renderer.visibleFrame = frame;
        data.renderers.push_back(&renderer);
    }
    // All renderers are marked by now, so the callbacks see a complete cull. Lights are gathered
    // afterwards and include what the callbacks change in them.
    CameraBehaviour::WillDraw(*parameters.camera, number);
    data.FindLights();
    data.FindReflectionProbes();
    return results;
}

void CullingResults::Data::FindLights() {
    // The block may hold the lists of an earlier cull, so they are emptied even if no lights are
    // wanted.
    lights.clear();
    lightIndices.clear();
    if (!(parameters.options & CullingParameters::Lights)) return;
    const Vector3 eye = parameters.camera->transform->GetPosition();
    const int seen = parameters.GetLitLayers();
    brightness.clear();
    for (Light* light : Light::All()) {
        const int layers = FindLayers(*light, seen);
        if (!(layers & seen)) continue; // it lights nothing that is seen
        const Vector3 position = light->transform->GetPosition();
        const bool isSun = light->type == LightType::Directional;
        const float range = light->range, distance = Maths::Distance(eye, position);
        // Tests the box around the whole range, for spots too, so a lamp may be kept whose light
        // misses the view.
        if (!isSun && !GeometryUtility::TestPlanesAABB(parameters.planes, {position, {range, range, range}})) continue;
        Color color = light->color * light->intensity;
        color.a = light->color.a;
        // 1 within the range, then falling with the square of the distance: range 10 at distance
        // 20 gives 100 / 400 = 0.25.
        const float nearness = isSun ? 1 : std::min(1.0f, range * range / (distance * distance));
        // Suns go before all lamps, by their intensity, and one that only stands in comes last.
        const float strength = light->cullingMask & seen ? light->intensity : 0;
        const float weight = isSun ? 1e20f * (1 + strength) : Brightness(color) * nearness;
        // `brightness` runs from high to low, and equal weights keep the order of `Light::All`.
        // Both lists must get their entry at the same index.
        const auto index = std::ranges::upper_bound(brightness, weight, std::greater()) - brightness.begin();
        brightness.insert(brightness.begin() + index, weight);
        lights.insert(lights.begin() + index, {light, light->type, color, position, range, layers});
    }
    for (size_t i = 0; i < lights.size(); ++i) lightIndices.push_back(static_cast<int>(i));
}

void CullingResults::Data::FindReflectionProbes() {
    probes.clear();
    if (!(parameters.options & CullingParameters::Lights)) return;
    for (ReflectionProbe* probe : ReflectionProbe::All()) {
        const Bounds box = probe->GetBounds();
        if (probe->texture && GeometryUtility::TestPlanesAABB(parameters.planes, box))
            probes.push_back({probe, probe->texture.Get(), {probe->intensity, 1, 0, 0}, box, probe->transform->GetPosition()});
    }
}

// These need results that came from `Cull`; default ones have no data to point to.
std::span<Renderer* const> CullingResults::GetRenderers() const { return data->renderers; }
const CullingParameters& CullingResults::GetParameters() const { return data->parameters; }
std::span<const VisibleLight> CullingResults::GetVisibleLights() const { return data->lights; }
std::span<const VisibleReflectionProbe> CullingResults::GetVisibleReflectionProbes() const { return data->probes; }
std::span<const int> CullingResults::GetLightIndexMap() const { return data->lightIndices; }

void CullingResults::SetLightIndexMap(std::span<const int> map) {
    // A short map switches off the rest: {1, 0} for three lights becomes {1, 0, -1}. Surplus
    // entries are ignored.
    for (size_t i = 0; i < data->lightIndices.size(); ++i) data->lightIndices[i] = i < map.size() ? map[i] : -1;
}

// Keeps a sorted list of the best 8 while it walks the lights. Entries of `out` from the returned
// count on are not written.
int CullingResults::GetLightsAt(const Bounds& box, int layer, float out[8]) const {
    std::array<float, 8> brightest;
    int count = 0;
    for (size_t i = 0; i < data->lights.size(); ++i) {
        const VisibleLight& light = data->lights[i];
        if (data->lightIndices[i] < 0 || !(light.layers & LayerMask::Bit(layer))) continue;
        float share = 1e10f; // suns go before all lamps
        if (light.lightType != LightType::Directional) {
            const Vector3 away = light.position - box.center;
            // The distance from the box's surface by axis, 0 inside it. A gap of 5 at range 10
            // gives a share of 0.75, which squared is 0.5625.
            const Vector3 gap = Vector3::Each([](float a, float e) { return std::max(std::abs(a) - e, 0.0f); }, away, box.extents);
            share = 1 - gap.SqrMagnitude() / (light.range * light.range);
            if (share <= 0) continue;
        }
        const float value = Brightness(light.finalColor) * share * share; // as the shaders fade it
        // Takes the next free place, or the last one if the list is full and this light is
        // brighter than the one there; 8 means that it is left out.
        int index = count < 8 ? count++ : value > brightest[7] ? 7 : 8;
        if (index == 8) continue;
        for (; index > 0 && brightest[static_cast<size_t>(index - 1)] < value; --index) {
            brightest[static_cast<size_t>(index)] = brightest[static_cast<size_t>(index - 1)];
            out[index] = out[index - 1];
        }
        brightest[static_cast<size_t>(index)] = value;
        out[index] = static_cast<float>(data->lightIndices[i]);
    }
    return count;
}

} // namespace Engine

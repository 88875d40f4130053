/*
 * Turns renderers and canvas batches into a sorted list of draws and hands it to the device. The
 * constructor empties the shared memory, the `Add` methods gather an item and a key for each pass
 * to draw, and `Submit` sorts the keys, fills the object records and joins neighbours that are
 * alike. Keys refer to items by index, so only the small keys move. As the memory is static, one
 * list must be gathered and submitted before the next is constructed.
 */
#include "engine/graphics/pipeline/DrawList.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/BonePalettes.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/pipeline/CanvasBatch.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/shader/ShaderPass.h"

#include <algorithm>
#include <bit>

namespace Engine {

DrawList::Memory DrawList::memory;

// Reads the eye that shaders get, as a mirrored view has another one than the camera.
static Vector3 FindEye() {
    static const int name = ShaderNames::Id("_WorldSpaceCameraPos");
    const std::span<const float> eye = Device::globals.Numbers(name);
    // While the value isn't set the span is empty, and the origin takes its place.
    return eye.empty() ? Vector3::zero : Vector3{eye[0], eye[1], eye[2]};
}

DrawList::DrawList(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering,
                   const RenderStateBlock& state)
    : drawing(drawing), filtering(filtering), state(state), data(results, drawing.perObjectData), seen(results.GetParameters()),
      eye(FindEye()), forward(drawing.camera->transform->GetForward()) {
    // Shaders refer to ranges in `passes` and keys to places in `items`, so these are emptied
    // together. Their capacity stays for the next list.
    memory.items.clear();
    memory.keys.clear();
    memory.shaders.clear();
    memory.passes.clear();
    memory.objects = 0;
}

// Gathering.

bool DrawList::IsWanted(const Renderer& renderer) const {
    // A renderer in one of the `limitLayers` must also be in one of the `shownLayers`; others pass
    // this test. With limit 0100 and shown 0001, a mask of 0100 fails, while 0101 and 0010 pass.
    const uint32_t own = renderer.renderingLayerMask;
    return renderer.slot >= 0 && (!(own & filtering.limitLayers) || own & filtering.shownLayers) &&
           ViewChoices::LayersOf(renderer, FindChoice(renderer)) & filtering.renderingLayerMask &&
           LayerMask::Bit(renderer.GetLayer()) & filtering.layerMask &&
           seen.Shows(renderer.GetLayer(), renderer.onlyCamera); // else it casts no shadow either
}

void DrawList::Add(std::span<Renderer* const> renderers) {
    // Must come first, as the loop below asks for geometry that some renderers have only after
    // their `Build`.
    Build(renderers);
    for (Renderer* renderer : renderers) {
        if (!IsWanted(*renderer)) continue;
        const ViewChoice* choice = FindChoice(*renderer);
        const int parts = choice && choice->mesh ? choice->mesh->GetSubMeshCount() : renderer->GetPartCount();
        // Materials beyond the last part draw that part again: 2 parts with 3 materials give parts
        // 0, 1, 1. Parts without a material aren't drawn. The material of a choice replaces only
        // the one in slot 0.
        for (size_t slot = 0; parts && slot < renderer->sharedMaterials.size(); ++slot) {
            Material* material = !slot && choice && choice->material ? choice->material.Get() : renderer->sharedMaterials[slot].Get();
            if (material) Add(*renderer, choice, *material, std::min(static_cast<int>(slot), parts - 1));
        }
    }
}

// Calls those renderers that build their geometry just before they are drawn, in the order of drawing. So the quads of neighbours
// lie one behind the other and can become one draw.
void DrawList::Build(std::span<Renderer* const> renderers) {
    const Renderer::View view{eye, forward, drawing.camera->transform->GetUp(), drawing.camera->orthographic};
    const auto isDrawn = [this](const Ref<Material>& material) { return material && !WantedPasses(*material).empty(); };
    memory.builds.clear();
    for (uint32_t i = 0; i < renderers.size(); ++i) {
        const Renderer& renderer = *renderers[i];
        if (!renderer.isBuilt || !IsWanted(renderer)) continue;
        const auto material = std::ranges::find_if(renderer.sharedMaterials, isDrawn);
        if (material == renderer.sharedMaterials.end()) continue;
        // The first material with a wanted pass decides the place of the whole renderer. `MakeKey`
        // stores the index of a future item, which means nothing here, so the next line replaces
        // it with the index of the renderer.
        memory.builds.push_back(MakeKey(renderer, **material, 0));
        memory.builds.back().item = i;
    }
    std::ranges::sort(memory.builds);
    for (const Key& key : memory.builds) renderers[key.item]->Build(view);
    // Runs after the last `Build`, so one upload of each kind serves all renderers of this call.
    BonePalettes::Upload();
    FrameVertices::Upload();
    FrameQuads::Upload();
}

// Finds the passes of a shader once for each list and remembers them, also when there are none.
// The span points into `memory.passes`, which may move when another shader is added, so use it up
// before the next call.
std::span<const DrawList::ListedPass> DrawList::PassesOf(Material& material, int queue) {
    Shader* shader = material.GetShader();
    // In a depth draw, materials behind the opaque queues take part only with passes that have a
    // preferred tag. The same shader can be used on both sides of that limit, so the flag is part
    // of what is looked up.
    const bool hasOnlyPreferred = drawing.isForDepth && queue > RenderQueue::lastOpaque;
    const auto known = std::ranges::find_if(
        memory.shaders, [&](const ListedShader& listed) { return listed.shader == shader && listed.hasOnlyPreferred == hasOnlyPreferred; });
    if (known != memory.shaders.end()) return std::span(memory.passes).subspan(known->first, known->end - known->first);
    const auto first = static_cast<uint32_t>(memory.passes.size());
    const PassTags tags = hasOnlyPreferred ? PassTags(drawing.tags.preferred) : drawing.tags;
    if (shader) tags.ForEachPass(*shader, [&](int pass, uint32_t tagIndex) { memory.passes.push_back({shader->GetPass(pass), tagIndex}); });
    memory.shaders.push_back({shader, hasOnlyPreferred, first, static_cast<uint32_t>(memory.passes.size())});
    return std::span(memory.passes).subspan(first);
}

std::span<const DrawList::ListedPass> DrawList::WantedPasses(Material& material) {
    const int queue = material.GetRenderQueue();
    return queue >= filtering.queueMin && queue <= filtering.queueMax ? PassesOf(material, queue) : std::span<const ListedPass>();
}

void DrawList::Add(Renderer& renderer, const ViewChoice* choice, Material& material, int part) {
    // Asks the renderer's own material even when an override is drawn, so an override reaches only
    // what would have been drawn without it.
    const auto passes = WantedPasses(material);
    if (passes.empty()) return;
    Mesh* chosen = choice ? choice->mesh.Get() : nullptr;
    Geometry geometry = chosen ? chosen->GetGeometry(part) : renderer.GetGeometry(part);
    geometry.followsBones = renderer.FollowsBones();
    if (!geometry.count) return;
    const auto add = [&](Material& used, ShaderPass* pass, uint32_t tagIndex) {
        if (!pass) return;
        // Counts one record for each instance of each pass, which is the room `Submit` needs.
        memory.objects += renderer.GetDrawMatrices().size();
        // The key must be made before the item is pushed, because it takes the present count as
        // its index: with 7 items the key gets 7, where the next push lands. The queue is that of
        // the renderer's own material, also under an override. The state can be added only
        // afterwards, as it is read from the item.
        Key key = MakeKey(renderer, material, tagIndex);
        memory.items.push_back({&renderer, choice, nullptr, &used, pass, geometry});
        key.state |= StateOf(memory.items.back());
        memory.keys.push_back(key);
    };
    if (Material* other = drawing.overrideMaterial)
        add(*other, other->GetShader() ? other->GetShader()->GetPass(drawing.overridePass) : nullptr, 0);
    else
        for (const auto& [pass, tagIndex] : passes) add(material, pass, tagIndex);
}

void DrawList::AddCanvases() {
    const bool isQueueWanted = CanvasBatch::queue >= filtering.queueMin && CanvasBatch::queue <= filtering.queueMax;
    // Canvases have no rendering layers of their own and count as being in the first one. Override
    // materials leave them out.
    if (!isQueueWanted || !(filtering.renderingLayerMask & 1) || drawing.overrideMaterial) return;
    for (const CanvasBatch* batch : CanvasBatch::all) {
        if (batch->onlyCamera && !seen.isOwnView) continue; // mirrors show no screens
        if (batch->material && LayerMask::Bit(batch->layer) & filtering.layerMask && seen.Shows(batch->layer, batch->onlyCamera))
            Add(*batch);
    }
}

void DrawList::Add(const CanvasBatch& batch) {
    // Goes past `WantedPasses`, which would test the queue of the material; for canvases the fixed
    // queue counts, and `AddCanvases` has tested it.
    for (const auto& [pass, tagIndex] : PassesOf(*batch.material, CanvasBatch::queue)) {
        Key key = MakeKey(batch.sortingOrder, CanvasBatch::queue, {batch.middle, {}}, tagIndex);
        // The distance, if there is one, fills the upper 32 bits, so batches at the same distance
        // follow their sequence.
        key.second |= batch.sequence;
        memory.items.push_back({nullptr, nullptr, &batch, batch.material.Get(), pass, batch.geometry});
        memory.keys.push_back(key);
        ++memory.objects;
    }
}

// Order.

// Numbers whose order is that of the values.
static uint32_t Ordered(float value) { return std::bit_cast<uint32_t>(std::max(value, 0.0f)); }
// Flipping the sign bit puts negative numbers first: -1 becomes 0x7FFFFFFF, 0 becomes 0x80000000.
static uint32_t Ordered(int32_t value) { return static_cast<uint32_t>(value) ^ 0x80000000u; }

// An orthographic camera measures along its view direction, with 0 for what lies behind it.
// Otherwise it is the straight distance, which doesn't change when the camera turns.
float DrawList::DistanceTo(const Vector3& position) const {
    const Vector3 away = position - eye;
    return drawing.camera->orthographic ? std::max(Maths::Dot(away, forward), 0.0f) : away.Magnitude();
}

// Makes the key of the item that is added next.
DrawList::Key DrawList::MakeKey(int sortingOrder, int queue, const Bounds& box, uint32_t tagIndex) const {
    const auto has = [&](int bit) { return (drawing.criteria & bit) != 0; };
    Key key{0, 0, uint64_t{tagIndex} << 58, 0, 0, static_cast<uint32_t>(memory.items.size())};
    // `first` holds the sorting order in its upper half, the queue in the 16 bits below and the
    // distance step in the lowest 16. Order 0 and queue 3000 give 0x800000000BB80000. The queue is
    // clamped so that it can't spill into the sorting order.
    if (has(SortingCriteria::SortingOrder)) key.first |= uint64_t{Ordered(sortingOrder)} << 32;
    if (has(SortingCriteria::RenderQueue)) key.first |= uint64_t{static_cast<uint32_t>(std::clamp(queue, 0, 65535))} << 16;
    // Inverting the bits makes far things small, so they come first: distance 8 gives 0xBEFFFFFF
    // and distance 2 gives 0xBFFFFFFF. This criterion wins if both directions are set.
    if (has(SortingCriteria::BackToFront))
        key.second = uint64_t{~Ordered(DistanceTo(box.center))} << 32;
    else if (has(SortingCriteria::FrontToBack)) {
        // Sorts by the far end of the box, because wide things like the ground hide little. The steps are coarse, one for each doubling of
        // the distance, so that equal things stand together and become one draw.
        const float end = DistanceTo(box.center) + box.extents.Magnitude();
        // Far ends from 3 to just below 7 share step 2, and 7 begins step 3. A finite float gives
        // 128 at most, which stays clear of the queue's bits.
        key.first |= static_cast<uint64_t>(std::log2(1 + end));
        key.distance = Ordered(end);
    }
    return key;
}

DrawList::Key DrawList::MakeKey(const Renderer& renderer, const Material& material, uint32_t tagIndex) const {
    Key key = MakeKey(renderer.sortingOrder, material.GetRenderQueue(), RendererTable::BoxOf(renderer), tagIndex);
    // The slot can't be negative here, as `Build` and `Add` have both asked `IsWanted` before.
    key.slot = static_cast<uint32_t>(renderer.slot);
    return key;
}

// Packs 14 bits of shader, 8 of keywords, 18 of material and 18 of vertex array into the lower 58
// bits; `MakeKey` has put the tag index above them. Cut numbers may coincide, which costs only
// some grouping, since `Join` compares the real values. The shader exists, because an item is
// added only with a pass taken from it.
uint64_t DrawList::StateOf(const Item& item) const {
    if (!(drawing.criteria & SortingCriteria::StateChanges)) return 0;
    uint64_t keywords = 0;
    for (const int keyword : item.material->GetValues().Keywords()) keywords = keywords * 31 + static_cast<uint64_t>(keyword);
    const auto shader = static_cast<uint64_t>(item.material->GetShader()->GetInstanceID());
    return (shader & 0x3FFF) << 44 | (keywords & 0xFF) << 36 | (static_cast<uint64_t>(item.material->GetInstanceID()) & 0x3FFFF) << 18 |
           (item.geometry.vertexArray & 0x3FFFF);
}

// Drawing.

// Fills a record for each instance, and moves `record` behind them.
Draw DrawList::Describe(const Item& item, ObjectRecord*& record) const {
    const Renderer& renderer = *item.renderer;
    const Bounds box = RendererTable::BoxOf(renderer);
    const auto matrices = renderer.GetDrawMatrices();
    // A chosen mesh brings its own place in the lightmaps. A choice that changes only the material
    // keeps that of the renderer.
    const LightmapPlace lightmap = item.choice && item.choice->mesh
                                       ? LightmapPlace{item.choice->lightmapIndex, item.choice->lightmapScaleOffset}
                                       : LightmapPlace{renderer.lightmapIndex, renderer.lightmapScaleOffset};
    data.Fill(renderer, lightmap, box, matrices, record);
    // Moves the objects by adding the bias to elements 3, 7 and 11 of `toWorld`, which hold the
    // translation. Passes with a preferred tag are left where they are.
    if (shadowBias != Vector3::zero && !std::ranges::count(drawing.tags.preferred, item.pass->tag))
        for (ObjectRecord& object : std::span(record, matrices.size()))
            for (size_t axis = 0; axis < 3; ++axis) object.toWorld[4 * axis + 3] += (&shadowBias.x)[axis];
    Draw draw{.pass = item.pass, .geometry = item.geometry, .objects = {record, matrices.size()}};
    record += matrices.size();
    // Empty values stay null, because `Join` turns down every draw that has `own` set.
    if (!renderer.own.IsEmpty()) draw.own = &renderer.own;
    if (!renderer.block.IsEmpty()) draw.block = &renderer.block;
    draw.surroundings = data.FindBaked(renderer, lightmap.index, box);
    draw.material = &item.material->GetValues();
    // The first matrix speaks for all instances of the renderer.
    draw.flipsFaces = matrices[0].Mirrors();
    if (state.mask & RenderStateBlock::Depth) draw.depthWrite = state.depthWrite, draw.depthTest = state.depthTest;
    return draw;
}

Draw DrawList::Describe(const CanvasBatch& batch, ShaderPass* pass, ObjectRecord*& record) const {
    ObjectData::FillAlone({&batch.toWorld, 1}, {record, 1});
    Draw draw{
        .pass = pass, .geometry = batch.geometry, .objects = {record++, 1}, .own = &batch.own, .material = &batch.material->GetValues()};
    if (state.mask & RenderStateBlock::Depth) draw.depthWrite = state.depthWrite, draw.depthTest = state.depthTest;
    return draw;
}

// Two missing blocks are alike, one missing block is not. Blocks with equal values still differ if
// they tell of a single object, even when both are the same block.
static bool AreAlike(const ShaderValues* a, const ShaderValues* b) { return a && b ? !a->TellsOfObject() && *a == *b : a == b; }

// Adds the next draw to the first one if they differ only in their place: as further instances, or as further quads. Returns whether it
// did.
static bool Join(Draw& draw, const Draw& next) {
    // Canvas batches always set `own`, so they never join. Different materials may still do so if
    // their values have the same version.
    const bool areAlike = draw.pass == next.pass && !draw.own && !next.own && AreAlike(draw.block, next.block) &&
                          draw.surroundings == next.surroundings && draw.flipsFaces == next.flipsFaces &&
                          (draw.material == next.material || draw.material->Version() == next.material->Version());
    if (!areAlike) return false;
    if (draw.geometry == next.geometry) {
        // Records are written one behind the other, so a longer span takes in those of the next
        // draw: 3 and 2 objects become 5.
        draw.objects = {draw.objects.data(), draw.objects.size() + next.objects.size()};
        return true;
    }
    // Joined quads all use the first object's record. So the matrices must be equal, and the pass
    // must not read light, which could differ between the objects.
    return !draw.pass->readsLight && std::ranges::equal(draw.objects[0].toWorld, next.objects[0].toWorld) &&
           FrameQuads::Join(draw.geometry, next.geometry);
}

void DrawList::Submit() {
    std::ranges::sort(memory.keys);
    // Must happen before the first `Describe`: the draws keep spans into `records`, and a later
    // resize could move them.
    if (memory.records.size() < memory.objects) memory.records.resize(memory.objects);
    ObjectRecord* record = memory.records.data();
    memory.draws.clear();
    for (const Key& key : memory.keys) {
        const Item& item = memory.items[key.item];
        const Draw draw = item.batch ? Describe(*item.batch, item.pass, record) : Describe(item, record);
        // Only the last draw is a candidate, so how much is joined depends on the sorting having
        // put like things together.
        if (!drawing.enableInstancing || memory.draws.empty() || !Join(memory.draws.back(), draw)) memory.draws.push_back(draw);
    }
    Device::Submit(memory.draws);
}

} // namespace Engine

#include "engine/graphics/pipeline/DrawList.h"

#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/geometry/Skinning.h"
#include "engine/graphics/renderers/RendererTable.h"
#include "engine/graphics/shader/ShaderPass.h"

#include <algorithm>
#include <bit>

namespace Engine {

DrawList::Memory DrawList::memory;

DrawList::DrawList(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering,
                   const RenderStateBlock& state)
    : drawing(drawing), filtering(filtering), state(state), data(results, drawing.perObjectData),
      eye(drawing.camera->transform->GetPosition()), forward(drawing.camera->transform->GetForward()) {
    memory.items.clear();
    memory.keys.clear();
    memory.shaders.clear();
    memory.passes.clear();
    memory.objects = 0;
}

// Gathering.

bool DrawList::IsWanted(const Renderer& renderer) const {
    return renderer.slot >= 0 && renderer.renderingLayerMask & filtering.renderingLayerMask &&
           LayerMask::Bit(renderer.GetLayer()) & filtering.layerMask;
}

void DrawList::Add(std::span<Renderer* const> renderers) {
    Build(renderers);
    for (Renderer* renderer : renderers) {
        const int parts = IsWanted(*renderer) ? renderer->GetPartCount() : 0;
        for (size_t slot = 0; parts && slot < renderer->sharedMaterials.size(); ++slot)
            if (Material* material = renderer->sharedMaterials[slot].Get())
                Add(*renderer, *material, std::min(static_cast<int>(slot), parts - 1));
    }
}

// Lets those make their geometry that have it only for the moment.
void DrawList::Build(std::span<Renderer* const> renderers) {
    const Renderer::View view{eye, forward, drawing.camera->orthographic};
    const auto isDrawn = [this](const Ref<Material>& material) { return material && !PassesOf(*material).empty(); };
    for (Renderer* renderer : renderers)
        if (renderer->isBuilt && IsWanted(*renderer) && std::ranges::any_of(renderer->sharedMaterials, isDrawn)) renderer->Build(view);
    Skinning::Run();
    FrameVertices::Upload();
}

std::span<const DrawList::ListedPass> DrawList::PassesOf(Material& material) {
    Shader* shader = material.GetShader();
    const auto known = std::ranges::find(memory.shaders, shader, &ListedShader::shader);
    if (known != memory.shaders.end()) return std::span(memory.passes).subspan(known->first, known->end - known->first);
    const auto first = static_cast<uint32_t>(memory.passes.size());
    for (int i = 0; shader && i < shader->GetPassCount(); ++i) {
        ShaderPass* pass = shader->GetPass(i);
        const auto tag = std::ranges::find(drawing.tags, pass->tag);
        if (tag != drawing.tags.end()) memory.passes.push_back({pass, static_cast<uint32_t>(tag - drawing.tags.begin())});
    }
    memory.shaders.push_back({shader, first, static_cast<uint32_t>(memory.passes.size())});
    return std::span(memory.passes).subspan(first);
}

void DrawList::Add(Renderer& renderer, Material& material, int part) {
    const int queue = material.GetRenderQueue();
    const auto passes = PassesOf(material);
    if (passes.empty() || queue < filtering.queueMin || queue > filtering.queueMax) return;
    const Geometry geometry = renderer.GetGeometry(part);
    if (!geometry.count) return;
    const auto add = [&](Material& used, ShaderPass* pass, uint32_t tagPlace) {
        if (!pass) return;
        memory.items.push_back({&renderer, &used, pass, geometry});
        memory.objects += renderer.GetDrawMatrices().size();
        memory.keys.push_back(MakeKey(memory.items.back(), queue, tagPlace));
    };
    if (Material* other = drawing.overrideMaterial)
        add(*other, other->GetShader() ? other->GetShader()->GetPass(drawing.overridePass) : nullptr, 0);
    else
        for (const auto& [pass, tagPlace] : passes) add(material, pass, tagPlace);
}

// Order.

// As a number whose order is that of the values.
static uint32_t Ordered(float value) { return std::bit_cast<uint32_t>(std::max(value, 0.0f)); }
static uint32_t Ordered(int32_t value) { return static_cast<uint32_t>(value) ^ 0x80000000u; }

DrawList::Key DrawList::MakeKey(const Item& item, int queue, uint32_t tagPlace) const {
    const auto has = [&](int bit) { return (drawing.criteria & bit) != 0; };
    Key key{0, 0, uint64_t{tagPlace} << 58, static_cast<uint32_t>(item.renderer->slot), static_cast<uint32_t>(memory.items.size() - 1)};
    if (has(SortingCriteria::SortingOrder)) key.first |= uint64_t{Ordered(item.renderer->sortingOrder)} << 32;
    if (has(SortingCriteria::RenderQueue)) key.first |= uint64_t{static_cast<uint32_t>(std::clamp(queue, 0, 65535))} << 16;
    if (has(SortingCriteria::BackToFront | SortingCriteria::FrontToBack)) {
        const Vector3 away = RendererTable::BoxOf(*item.renderer).center - eye;
        const float distance = drawing.camera->orthographic ? std::max(Maths::Dot(away, forward), 0.0f) : away.Magnitude();
        if (has(SortingCriteria::BackToFront))
            key.second = uint64_t{~Ordered(distance)} << 32;
        else
            key.first |= static_cast<uint64_t>(8 * std::log2(1 + distance));
    }
    if (has(SortingCriteria::StateChanges)) {
        uint64_t keywords = 0;
        for (const int keyword : item.material->GetValues().Keywords()) keywords = keywords * 31 + static_cast<uint64_t>(keyword);
        const auto shader = static_cast<uint64_t>(item.material->GetShader()->GetInstanceID());
        key.state |= (shader & 0x3FFF) << 44 | (keywords & 0xFF) << 36 |
                     (static_cast<uint64_t>(item.material->GetInstanceID()) & 0x3FFFF) << 18 | (item.geometry.vertexArray & 0x3FFFF);
    }
    return key;
}

// Drawing.

// Takes as many records as there are instances.
Draw DrawList::Describe(const Item& item, ObjectRecord*& record) const {
    const Renderer& renderer = *item.renderer;
    const Bounds box = RendererTable::BoxOf(renderer);
    const auto matrices = renderer.GetDrawMatrices();
    data.Fill(renderer, box, matrices, record);
    Draw draw{.pass = item.pass, .geometry = item.geometry, .objects = {record, matrices.size()}};
    record += matrices.size();
    if (!renderer.own.IsEmpty()) draw.own = &renderer.own;
    if (!renderer.block.IsEmpty()) draw.block = &renderer.block;
    draw.surroundings = data.FindBaked(renderer, box);
    draw.material = &item.material->GetValues();
    draw.flipsFaces = matrices[0].Mirrors();
    if (state.mask & RenderStateBlock::Depth) draw.depthWrite = state.depthWrite, draw.depthTest = state.depthTest;
    return draw;
}

static bool CanJoin(const Draw& a, const Draw& b) {
    return a.pass == b.pass && a.geometry == b.geometry && !a.own && !b.own && !a.block && !b.block && a.surroundings == b.surroundings &&
           a.flipsFaces == b.flipsFaces && (a.material == b.material || a.material->Version() == b.material->Version());
}

void DrawList::Submit() {
    std::ranges::sort(memory.keys);
    if (memory.records.size() < memory.objects) memory.records.resize(memory.objects);
    ObjectRecord* record = memory.records.data();
    memory.draws.clear();
    for (const Key& key : memory.keys) {
        const Draw draw = Describe(memory.items[key.item], record);
        if (drawing.enableInstancing && !memory.draws.empty() && CanJoin(memory.draws.back(), draw)) {
            auto& objects = memory.draws.back().objects;
            objects = {objects.data(), objects.size() + draw.objects.size()};
        } else
            memory.draws.push_back(draw);
    }
    Device::Submit(memory.draws);
}

} // namespace Engine

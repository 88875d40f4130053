#include "engine/ui/canvas/CanvasContent.h"

#include "engine/scene/Poses.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <cstring>

namespace Engine {

// Nodes.

void CanvasContent::AddNode(const SceneObject& object, int parent) {
    const size_t index = nodes.size();
    Node node{object.transform->Slot(), parent};
    bool isOtherCanvas = false; // which hides what is below it while it is off
    for (const Ref<Component>& component : object.Components()) {
        if (auto* other = Cast<Canvas>(component.Get()); other && other != &canvas) {
            isOtherCanvas = true;
            if (other->GetEnabled()) node.nested = other;
        } else if (!component->IsSwitchedOn())
            continue;
        else if (auto* graphic = Cast<UI::Graphic>(component.Get()))
            node.graphic = graphic;
        else if (auto* group = Cast<CanvasGroup>(component.Get()))
            node.group = group;
        else if (auto* mask = Cast<UI::Mask>(component.Get()))
            node.mask = mask;
    }
    if (isOtherCanvas)
        node.graphic = nullptr, node.group = nullptr, node.mask = nullptr;
    else if (node.graphic) {
        node.graphic->depth = static_cast<int>(graphics.size());
        graphics.push_back(node.graphic);
    }
    nodes.push_back(node);
    if (!isOtherCanvas)
        for (const Ref<SceneObject>& child : object.Children())
            if (child->IsActiveInHierarchy()) AddNode(*child, static_cast<int>(index));
    nodes[index].end = static_cast<int>(nodes.size());
}

void CanvasContent::FindNodes() {
    isHierarchyOld = false;
    isPictureOld = true;
    nodes.clear();
    graphics.clear();
    if (canvas.IsActiveAndEnabled()) AddNode(*canvas.sceneObject, -1);
}

std::span<UI::Graphic* const> CanvasContent::GetGraphics() {
    if (isHierarchyOld) FindNodes();
    return graphics;
}

uint32_t CanvasContent::GetSequence(int depth) const {
    uint32_t last = 0;
    for (const Part& part : parts) {
        if (part.nested) continue;
        last = part.sequence;
        if (depth < part.endGraphic) break;
    }
    return last;
}

// Most rectangles are neither turned nor scaled.
static Matrix4x4 Below(const Matrix4x4& above, uint32_t slot) {
    const Vector3 position = Poses::Position(slot);
    const Pose& pose = Poses::At(slot);
    const Quaternion& turn = pose.rotation;
    const Vector3& scale = pose.scale;
    if (turn.x != 0 || turn.y != 0 || turn.z != 0 || scale.x != 1 || scale.y != 1 || scale.z != 1)
        return above * Matrix4x4::TRS(position, turn, scale);
    Matrix4x4 moved = above;
    const Vector3 origin = above.MultiplyPoint3x4(position);
    moved.values[12] = origin.x, moved.values[13] = origin.y, moved.values[14] = origin.z;
    return moved;
}

bool CanvasContent::MoveNodes(const Matrix4x4& toRoot, float alpha) {
    bool isDifferent = false;
    for (Node& node : nodes) {
        const Matrix4x4 now = node.parent < 0 ? toRoot : Below(nodes[static_cast<size_t>(node.parent)].toRoot, node.slot);
        const float above = node.parent < 0 ? alpha : nodes[static_cast<size_t>(node.parent)].alpha;
        const float alphaNow = node.group ? above * Maths::Clamp01(node.group->alpha) : above;
        if (node.alpha == alphaNow && !std::memcmp(&node.toRoot, &now, sizeof now)) continue;
        node.toRoot = now, node.alpha = alphaNow;
        isDifferent = true;
    }
    return isDifferent;
}

// Batches.

void CanvasContent::AddPiece(const Node& node, Material* material, const Root& root) {
    UI::Graphic& graphic = *node.graphic;
    if (graphic.mesh.IsEmpty() || !material || (node.alpha == 0 && !node.mask)) return;
    const auto* maskable = Cast<UI::MaskableGraphic>(&graphic);
    if (maskable && maskable->IsCulled()) return;
    CanvasPiece piece{&graphic.mesh, material, graphic.texture.Get(), &node.toRoot, graphic.tint, nullptr, {}, 1};
    piece.tint.a *= node.alpha;
    if (maskable) piece.clip = maskable->GetClipRect();
    if (const auto* glyphs = Cast<GlyphAtlas>(piece.texture)) piece.vScale = glyphs->GetVScale();
    const float* m = node.toRoot.values;
    if (root.scaleFactor > 0 && graphic.SnapsToPixels() && m[0] == 1 && m[5] == 1 && m[1] == 0 && m[4] == 0) {
        const auto toPixel = [&](float position, float corner) {
            const float pixel = (position - corner) * root.scaleFactor;
            return (Maths::Round(pixel) - pixel) / root.scaleFactor;
        };
        piece.shift = {toPixel(m[12], root.corner.x), toPixel(m[13], root.corner.y)};
    }
    pieces.push_back(piece);
}

// Closes a run of pieces. Nested canvases that sort on their own come behind it.
void CanvasContent::EndPart(std::vector<size_t>& waiting, int endGraphic) {
    static const int mainTexture = ShaderNames::Id("_MainTex");
    static BatchBuilder builder;
    const size_t first = batchCount;
    for (const BatchBuilder::Run& run : builder.Build(pieces, vertices)) {
        if (batchCount == batches.size()) batches.emplace_back();
        CanvasBatch& batch = batches[batchCount++];
        batch.material = run.material;
        batch.own.SetTexture(mainTexture, run.texture);
        batch.geometry = buffers.GetGeometry(run.isLong, run.firstIndex, run.count);
    }
    pieces.clear();
    parts.push_back({nullptr, 0, first, batchCount, endGraphic}); // also without batches: what cannot be seen can still be hit
    for (const size_t node : waiting) parts.push_back({nodes[node].nested, node, 0, 0, 0});
    waiting.clear();
}

void CanvasContent::MakeBatches(const Root& root) {
    static std::vector<size_t> masks, waiting; // open masks; canvases that sort on their own
    isPictureOld = false;
    parts.clear();
    vertices.Clear();
    buffers.Open();
    batchCount = 0;
    int passed = 0; // graphics
    const auto closeMasks = [&](size_t before) {
        for (; !masks.empty() && static_cast<size_t>(nodes[masks.back()].end) <= before; masks.pop_back())
            AddPiece(nodes[masks.back()], nodes[masks.back()].mask->GetEndMaterial(), root);
    };
    for (size_t i = 0; i < nodes.size(); ++i) {
        const Node& node = nodes[i];
        closeMasks(i);
        if (node.nested) {
            if (!node.nested->GetOverrideSorting()) EndPart(waiting, passed);
            waiting.push_back(i);
            if (!node.nested->GetOverrideSorting()) EndPart(waiting, passed);
        }
        if (!node.graphic) continue;
        ++passed;
        AddPiece(node, node.graphic->drawn.Get(), root);
        if (node.mask) masks.push_back(i);
    }
    closeMasks(nodes.size());
    EndPart(waiting, passed);
    buffers.Upload(vertices);
    for (size_t i = batchCount; i < batches.size(); ++i) batches[i].material = nullptr, batches[i].own.Clear();
}

void CanvasContent::Draw(const Root& root, const Matrix4x4& toRoot, float alpha) {
    if (isHierarchyOld) FindNodes();
    if (std::exchange(atlasGrowths, GlyphAtlas::growths) != GlyphAtlas::growths) isPictureOld = true;
    if (MoveNodes(toRoot, alpha) || isPictureOld) MakeBatches(root);
    static const int depthTest = ShaderNames::Id("_UIZTest");
    const float passes = root.scaleFactor > 0 ? 8 : 4; // figures on a screen hide nothing that comes after them
    const int order = canvas.GetOrder(), layer = canvas.sceneObject->layer;
    for (Part& part : parts) {
        part.sequence = root.sequence++;
        if (part.nested) part.nested->GetContent().Draw(root, nodes[part.node].toRoot, nodes[part.node].alpha);
        for (size_t i = part.firstBatch; i < part.endBatch; ++i) {
            CanvasBatch& batch = batches[i];
            batch.toWorld = root.toWorld, batch.middle = root.middle;
            batch.sortingOrder = order, batch.layer = layer, batch.onlyCamera = root.camera;
            batch.sequence = root.sequence++;
            batch.own.SetNumbers(depthTest, {&passes, 1});
            root.drawn.push_back(&batch);
        }
    }
}

} // namespace Engine

/*
 * Turns the graphics below one canvas into batches. Draw is the way through: it finds the nodes
 * again if the hierarchy was marked, works out their matrices and alphas, then either patches the
 * changed pieces or makes all pictures anew, and last hands out the batches, going into nested
 * canvases where their turn comes. Marks made between two draws only set flags or note node
 * indices. Those indices hold until the next FindNodes, and piece numbers until the next
 * MakePictures.
 */
#include "engine/ui/canvas/CanvasContent.h"

#include "engine/scene/Poses.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/text/GlyphAtlas.h"

#include <algorithm>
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
            if (other->IsAwake()) node.nested = other;
        } else if (!component->IsAwake())
            continue;
        else if (auto* graphic = Cast<UI::Graphic>(component.Get()))
            node.graphic = graphic;
        else if (auto* group = Cast<CanvasGroup>(component.Get()))
            node.group = group;
        else if (auto* mask = Cast<UI::Mask>(component.Get()))
            node.mask = mask;
    }
    // What sits on the object of another canvas belongs to that canvas's own content, whose nodes
    // start there. Counting its group here too would multiply the alpha twice.
    if (isOtherCanvas)
        node.graphic = nullptr, node.group = nullptr, node.mask = nullptr;
    else if (node.graphic) {
        node.graphic->depth = static_cast<int>(graphics.size());
        graphics.push_back(node.graphic);
        graphicNodes.push_back(static_cast<uint32_t>(index));
    }
    nodes.push_back(node);
    if (!isOtherCanvas)
        for (const Ref<SceneObject>& child : object.Children())
            if (child->IsActiveInHierarchy()) AddNode(*child, static_cast<int>(index));
    // Nodes lie depth first, so those below this one run from index + 1 up to end. The index is
    // used because adding children may have moved the nodes in memory.
    nodes[index].end = static_cast<int>(nodes.size());
}

void CanvasContent::FindNodes() {
    isHierarchyOld = false;
    // Old node indices mean nothing now. With this set, Draw never uses those still in the list of
    // changes and clears them.
    isPictureOld = true;
    nodes.clear();
    graphics.clear();
    graphicNodes.clear();
    if (canvas.IsAwake()) AddNode(*canvas.sceneObject, -1);
}

std::span<UI::Graphic* const> CanvasContent::GetGraphics() {
    if (isHierarchyOld) FindNodes();
    return graphics;
}

// A part holds the graphics from the end of the one before up to its own: with ends 3 and 5, depth
// 3 is in the second. A depth beyond all ends gets the last number, and without parts it is 0.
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

void CanvasContent::MoveNodes(const Matrix4x4& toRoot, float alpha) {
    // Parents come before their children, so one pass finds each parent already up to date. Poses
    // and group alphas are compared here in each Draw and need no mark. A group of 0.5 inside
    // another of 0.5 gives 0.25.
    for (Node& node : nodes) {
        const Matrix4x4 now = node.parent < 0 ? toRoot : Below(nodes[static_cast<size_t>(node.parent)].toRoot, node.slot);
        const float above = node.parent < 0 ? alpha : nodes[static_cast<size_t>(node.parent)].alpha;
        const float alphaNow = node.group ? above * Maths::Clamp01(node.group->alpha) : above;
        if (node.alpha == alphaNow && !std::memcmp(&node.toRoot, &now, sizeof now)) continue;
        node.toRoot = now, node.alpha = alphaNow;
        if (node.graphic) MarkNode(static_cast<uint32_t>(&node - nodes.data()));
    }
}

// Changes.

// Once there are more than a few changes, it is quicker to make everything again.
void CanvasContent::MarkNode(uint32_t node) {
    if (isPictureOld || std::ranges::count(changed, node)) return;
    changed.push_back(node);
    // With 320 graphics the eleventh change gives up, from 2048 on the sixty-fifth, and below 32
    // the very first.
    isPictureOld = changed.size() > std::min<size_t>(64, graphics.size() / 32);
}

void CanvasContent::MarkPicture(const UI::Graphic& graphic) {
    const auto depth = static_cast<size_t>(graphic.depth);
    // The depth may be stale or from another canvas, so it counts only if this graphic is found
    // there. While the hierarchy is old the mark can be dropped, as FindNodes makes the whole
    // picture old.
    if (!isHierarchyOld && depth < graphics.size() && graphics[depth] == &graphic) MarkNode(graphicNodes[depth]);
}

bool CanvasContent::ChangePiece(uint32_t number, const CanvasPiece& piece) {
    // Parts without pieces start at the same number as the next one that has some, so the last of
    // equals is right. With starts 0, 3, 3 and 3, piece 2 is in the first part and piece 3 in the
    // last.
    const Part& part = *--std::ranges::upper_bound(parts, number, {}, &Part::firstPiece);
    return part.picture->Change(number - part.firstPiece, piece);
}

bool CanvasContent::ChangePieces(const Root& root) {
    for (const uint32_t index : changed) {
        const Node& node = nodes[index];
        // Pictures may be left half changed here, as Draw then builds them all from nothing.
        if (!ChangePiece(node.piece, MakePiece(node, node.graphic->drawn.Get(), root))) return false;
        if (node.mask && !ChangePiece(node.endPiece, MakePiece(node, node.mask->GetEndMaterial(), root))) return false;
    }
    for (const Part& part : parts)
        if (part.picture) part.picture->FinishChanges();
    return true;
}

// Pictures.

CanvasPiece CanvasContent::MakePiece(const Node& node, Material* material, const Root& root) {
    static const CanvasMesh nothing;
    UI::Graphic& graphic = *node.graphic;
    const auto* maskable = Cast<UI::MaskableGraphic>(&graphic);
    // An unseen graphic still gets a piece, with an empty mesh, so that piece numbers stay as they
    // are and it can come back by a single change. Alpha 0 does not empty the mesh of a mask.
    const bool isSeen = material && (node.alpha != 0 || node.mask) && !(maskable && maskable->IsCulled());
    CanvasPiece piece{isSeen ? &graphic.mesh : &nothing, material, graphic.texture.Get(), &node.toRoot, graphic.tint, nullptr, {}, 1};
    piece.tint.a *= node.alpha;
    if (maskable) piece.clip = maskable->GetClipRect();
    if (const auto* glyphs = Cast<GlyphAtlas>(piece.texture)) piece.vScale = glyphs->GetVScale();
    const float* m = node.toRoot.values;
    // Moves the origin to a whole pixel, if the axes are neither turned nor scaled. At 2 pixels a
    // unit and corner 0, position 10.3 is pixel 20.6; it goes to 21, a shift of 0.2 units.
    if (root.scaleFactor > 0 && graphic.SnapsToPixels() && m[0] == 1 && m[5] == 1 && m[1] == 0 && m[4] == 0) {
        const auto toPixel = [&](float position, float corner) {
            const float pixel = (position - corner) * root.scaleFactor;
            return (Maths::Round(pixel) - pixel) / root.scaleFactor;
        };
        piece.shift = {toPixel(m[12], root.corner.x), toPixel(m[13], root.corner.y)};
    }
    return piece;
}

void CanvasContent::MakePictures(const Root& root) {
    // All canvases share these. Each list is empty again at the end, and Draw enters nested
    // canvases only after that.
    static std::vector<CanvasPiece> pieces;    // of the current part
    static std::vector<size_t> masks, waiting; // open masks; canvases that sort on their own
    size_t pictureCount = 0;
    uint32_t pieceCount = 0;
    int passed = 0; // graphics
    parts.clear();
    const auto add = [&](const Node& node, Material* material) {
        pieces.push_back(MakePiece(node, material, root));
        return pieceCount++;
    };
    // Ends the masks whose nodes are all passed, innermost first. A mask at node 2 with end 5
    // covers nodes 3 and 4; its end piece comes just before the piece of node 5.
    const auto closeMasks = [&](size_t before) {
        for (; !masks.empty() && static_cast<size_t>(nodes[masks.back()].end) <= before; masks.pop_back()) {
            Node& node = nodes[masks.back()];
            node.endPiece = add(node, node.mask->GetEndMaterial());
        }
    };
    // Nested canvases that sort on their own come behind the pieces.
    const auto endPart = [&] {
        Part& part = parts.emplace_back();
        part.firstPiece = pieceCount - pieces.size(), part.endGraphic = passed;
        if (!pieces.empty()) {
            if (pictureCount == pictures.size()) pictures.push_back(std::make_unique<CanvasPicture>());
            part.picture = pictures[pictureCount++].get();
            part.picture->Build(pieces);
            pieces.clear();
        }
        for (const size_t node : waiting) parts.push_back({.nested = nodes[node].nested, .node = node, .firstPiece = pieceCount});
        waiting.clear();
    };
    for (size_t i = 0; i < nodes.size(); ++i) {
        Node& node = nodes[i];
        closeMasks(i);
        if (node.nested) {
            // Without its own sorting, a canvas splits the pieces and is drawn between those
            // before and those after it. Otherwise it waits until the current part ends.
            if (!node.nested->GetOverrideSorting()) endPart();
            waiting.push_back(i);
            if (!node.nested->GetOverrideSorting()) endPart();
        }
        if (!node.graphic) continue;
        ++passed;
        node.piece = add(node, node.graphic->drawn.Get());
        if (node.mask) masks.push_back(i);
    }
    closeMasks(nodes.size());
    endPart();
    pictures.resize(pictureCount);
}

void CanvasContent::Draw(const Root& root, const Matrix4x4& toRoot, float alpha) {
    if (isHierarchyOld) FindNodes();
    // The pieces hold shifts and glyph scales made from these values, so a difference makes all of
    // them old.
    if (atlasGrowths != GlyphAtlas::growths || corner != root.corner || scaleFactor != root.scaleFactor) isPictureOld = true;
    atlasGrowths = GlyphAtlas::growths, corner = root.corner, scaleFactor = root.scaleFactor;
    MoveNodes(toRoot, alpha);
    if (isPictureOld || !ChangePieces(root)) MakePictures(root);
    isPictureOld = false;
    changed.clear();
    static const int depthTest = ShaderNames::Id("_UIZTest");
    const float passes = root.scaleFactor > 0 ? 8 : 4; // figures on a screen hide nothing that comes after them
    const int order = canvas.GetOrder(), layer = canvas.GetLayer();
    for (Part& part : parts) {
        // The part takes a number before its batches do, so GetSequence has one even for a part
        // that draws nothing.
        part.sequence = root.sequence++;
        if (part.nested) part.nested->GetContent().Draw(root, nodes[part.node].toRoot, nodes[part.node].alpha);
        if (!part.picture) continue;
        for (CanvasBatch& batch : part.picture->GetBatches()) {
            batch.toWorld = root.toWorld, batch.middle = root.middle;
            batch.sortingOrder = order, batch.layer = layer, batch.onlyCamera = root.camera;
            batch.sequence = root.sequence++;
            batch.own.SetNumbers(depthTest, {&passes, 1});
            root.drawn.push_back(&batch);
        }
    }
}

} // namespace Engine

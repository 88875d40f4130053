/*
 * Takes the screens through a frame. `BeforeLate` ends edits, steps fades, lays out and then moves
 * scroll views; `UpdateCanvases` lays out what has changed since, makes the meshes and turns them
 * into batches. Batches of overlays gather in a list of their own, which `DrawOverlays` later
 * sorts and draws onto the screen, while the others go into `CanvasBatch::all`.
 */
#include "engine/ui/UiSystem.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/MaterialCopies.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/text/Text.h"
#include "engine/ui/text/TextMesh.h"

#include <algorithm>

namespace Engine {

static std::vector<const CanvasBatch*> overlays; // of this frame

void UiSystem::FollowScreen() {
    for (Canvas* canvas : Canvas::Roots()) canvas->FollowScreen();
}

// Sizes all that has changed since the last call.
static void LayOut() {
    // Roots take the screen's size first, because the layouts below them start from it.
    UiSystem::FollowScreen();
    UI::LayoutRebuilder::UpdateMarked();
}

void UiSystem::BeforeLate() {
    UI::InputField::EndEdits();
    UI::Graphic::StepFades();
    LayOut();
    UI::ScrollRect::StepAll();
}

static void DrawCanvases() {
    CanvasBatch::all.clear();
    overlays.clear();
    uint32_t sequence = 0;
    for (Canvas* canvas : Canvas::Roots()) {
        const auto& rectangle = static_cast<const RectTransform&>(*canvas->transform);
        const bool isOverlay = canvas->IsOverlay();
        canvas->GetContent().Draw({.toWorld = rectangle.LocalToWorld(),
                                   .middle = rectangle.GetPosition(),
                                   .camera = canvas->renderMode == RenderMode::WorldSpace ? nullptr : canvas->GetCamera(),
                                   .scaleFactor = canvas->renderMode == RenderMode::WorldSpace ? 0 : canvas->GetScaleFactor(),
                                   .corner = rectangle.GetRect().GetMin(),
                                   .drawn = isOverlay ? overlays : CanvasBatch::all,
                                   .sequence = sequence});
    }
}

// Makes all marked meshes, and starts again if a font's texture was full meanwhile.
static void MakeMeshes() {
    // Stands before the loop, so that one allowance covers all its rounds. A flush in a later
    // round can spoil meshes made in an earlier one, hence the repetition of both steps.
    Font::AllowFlushes();
    do {
        TextMesh::UpdateAll();
        UI::Graphic::RebuildMarked();
    } while (UI::Text::RepairAfterFlush());
}

void UiSystem::UpdateCanvases() {
    CanvasGroup::TellChanged();
    LayOut();
    UI::ScrollRect::FollowLayout();
    UI::RectMask2D::UpdateAll();
    MakeMeshes();
    UI::MaterialCopies::FollowOriginals();
    // Without a device the layouts and meshes are still brought up to date; just the batches are
    // left out.
    if (Device::IsOpen()) DrawCanvases();
}

void UiSystem::DrawOverlays() {
    if (overlays.empty()) return;
    static const int tag = ShaderNames::Id("Forward");
    static std::vector<ObjectRecord> records;
    static std::vector<Draw> draws;
    std::ranges::sort(overlays, {}, [](const CanvasBatch* batch) { return std::pair(batch->sortingOrder, batch->sequence); });
    // Gets its full size before the loop, since the draws keep pointers to single records, which
    // growth would leave dangling.
    records.resize(overlays.size());
    draws.clear();
    for (size_t i = 0; i < overlays.size(); ++i) {
        const CanvasBatch& batch = *overlays[i];
        Shader* shader = batch.material ? batch.material->GetShader() : nullptr;
        if (!shader) continue;
        ObjectData::FillAlone({&batch.toWorld, 1}, {&records[i], 1});
        for (int pass = 0; pass < shader->GetPassCount(); ++pass)
            if (shader->GetPass(pass)->tag == tag)
                draws.push_back({.pass = shader->GetPass(pass),
                                 .geometry = batch.geometry,
                                 .objects = {&records[i], 1},
                                 .own = &batch.own,
                                 .material = &batch.material->GetValues(),
                                 .depthTest = 8}); // over everything
    }
    RenderTexture& screen = Device::Screen();
    Device::SetTarget({.color = &screen, .depth = &screen});
    // The colour stays, as the overlays go on top of what the cameras have drawn.
    Device::Clear(false, true, {}); // the stencil, too
    constexpr float reach = 1000;   // how far turned things may stand out of the screen
    // Moves z by 1000 and then turns its sign: z = 0 comes to -1000, the middle of the depth range
    // of 2000, so things from -1000 to 1000 stay visible.
    const Matrix4x4 view = Matrix4x4::Scale({1, 1, -1}) * Matrix4x4::Translate({0, 0, reach});
    Device::SetViewProjection(view,
                              Matrix4x4::Ortho(0, static_cast<float>(screen.width), 0, static_cast<float>(screen.height), 0, 2 * reach));
    Device::Submit(draws);
}

} // namespace Engine

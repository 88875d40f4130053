/*
 * Counts the triangles on each tile of the screen in rounds. Start asks all registered renderers,
 * WaitingData polls them in each Update until none is outstanding and adds up their tables, and
 * Resting waits for the interval from the asset. The table that OnGUI shows changes only at the
 * end of a round, so the last sums stay visible while new ones are gathered.
 */
#include "render/pipeline/RendererProfilerMgr.h"

#include "core/SRPEngine.h"
#include "engine/gui/Gui.h"
#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

#include <algorithm>
#include <numeric>

namespace SrpEngine::Analyze {

ENGINE_DESCRIBE(RendererProfilerMgr) {}

void RendererProfilerMgr::Register(IRenderer& renderer) {
    if (!std::ranges::count(renderers, &renderer)) renderers.push_back(&renderer);
}

void RendererProfilerMgr::UnRegister(IRenderer& renderer) {
    // A renderer may leave in the middle of a round. It must go from all three lists, or Update or
    // Sum would call an object that may be gone; the round then completes without it.
    for (auto* list : {&renderers, &asked, &answered}) std::erase(*list, &renderer);
}

void RendererProfilerMgr::Update() {
    VukRenderPipelineAsset* asset = openScreenTile ? SRPEngine::GetPipelineAsset() : nullptr;
    if (!asset) {
        // Switching off abandons a running round, and switching on again begins a new one. The old
        // table is kept.
        state = State::Start;
        return;
    }
    const RendererProfilerSetting& setting = asset->analyzeSetting.rendererProfilerSetting;
    // A setting of 0 or less counts as one tile for the whole screen.
    if (state == State::Start) return Ask(std::max(setting.screenTile, 1));
    if (state == State::Resting) {
        if (Time::GetRealtimeSinceStartup() >= nextTimeStamp) state = State::Start;
        return;
    }
    // Renderers that are done drop out one by one. Without any renderers the list is empty at
    // once, and the round yields a table of zeros.
    std::erase_if(asked, [](const IRenderer* renderer) { return renderer->IsGatherCompleted(); });
    if (!asked.empty()) return;
    Sum();
    nextTimeStamp = Time::GetRealtimeSinceStartup() + setting.timeInterval;
    state = State::Resting;
}

void RendererProfilerMgr::Ask(int tiles) {
    tileCount = tiles;
    // Works on copies: a renderer registered during the round joins the next one.
    asked = answered = renderers;
    for (IRenderer* renderer : asked) renderer->BeginGatherTriangles(tiles);
    state = State::WaitingData;
}

void RendererProfilerMgr::Sum() {
    const auto count = static_cast<size_t>(tileCount) * static_cast<size_t>(tileCount);
    totalScreenTriangles.assign(count, 0);
    // Set together with the table, because `tileCount` may change when the next round starts while
    // OnGUI still reads this table.
    shownTiles = tileCount;
    for (const IRenderer* renderer : answered) {
        const std::vector<int>& triangles = renderer->GetTriangles();
        // With 4 tiles a side a table must hold 16 numbers. One of another size is reported and
        // left out; an empty one is skipped silently.
        if (triangles.size() == count)
            std::ranges::transform(triangles, totalScreenTriangles, totalScreenTriangles.begin(), std::plus());
        else if (!triangles.empty())
            Debug::LogError(Format("[ProcessingData] Error! Tile数量对不上! {0} {1}", triangles.size(), count));
    }
}

static Gui::Style CenteredLabel(int fontSize) {
    Gui::Style style = Gui::Bold(Gui::GetSkin().label, fontSize);
    style.bold = false;
    style.alignment = TextAnchor::MiddleCenter;
    return style;
}

void RendererProfilerMgr::OnGUI() const {
    // The test for 0 tiles also protects the divisions below.
    if (!openScreenTile || shownTiles == 0) return;
    static const auto &line = ForGood(Gui::Style{.normal = {.fill = Color::black}}), &content = ForGood<Gui::Style>(CenteredLabel(25));
    const int screenWidth = Screen::GetWidth(), screenHeight = Screen::GetHeight();
    const auto width = static_cast<float>(screenWidth), height = static_cast<float>(screenHeight);
    // One line more than there are tiles. The last is pulled in by a pixel: at a width of 1920 it
    // lies at 1919, not just outside the screen.
    for (int i = 0; i <= shownTiles; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(shownTiles);
        Gui::LabelAt({std::min(share * width, width - 1), 0, 1, height}, "", line);
        Gui::LabelAt({0, std::min(share * height, height - 1), width, 1}, "", line);
    }
    // Whole pixels: 1000 / 3 gives tiles of 333, so labels may end slightly before the lines,
    // which are placed by fractions.
    const auto tileWidth = static_cast<float>(screenWidth / shownTiles), tileHeight = static_cast<float>(screenHeight / shownTiles);
    for (int row = 0; row < shownTiles; ++row)
        for (int column = 0; column < shownTiles; ++column) {
            // The table starts with the lowest row but the GUI with the highest. With 4 tiles, row
            // 0 and column 1 read index (4 - 1 - 0) * 4 + 1 = 13.
            const int triangles = totalScreenTriangles[static_cast<size_t>((shownTiles - 1 - row) * shownTiles + column)];
            const Rect tile = {static_cast<float>(column) * tileWidth, static_cast<float>(row) * tileHeight, tileWidth, tileHeight};
            Gui::LabelAt(tile, Format("{0:N0}", triangles), content);
        }
    const int total = std::accumulate(totalScreenTriangles.begin(), totalScreenTriangles.end(), 0);
    // A width of 420 gives size 30; from 560 pixels on it stays at 40.
    Gui::Style notice = CenteredLabel(std::min(40, screenWidth / 14)); // so that it fits
    notice.normal.fill = {0, 0, 0, 0.6f};
    const Gui::Row row;
    Gui::Stretch();
    Gui::Label(Format("TrianglesCount:{0:N0}", total), notice);
}

} // namespace SrpEngine::Analyze

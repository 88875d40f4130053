/*
 * Draws a button that opens and closes the panel, and below it the recycle bin's counts, its rate
 * and a sorted list of what it holds. The list is fetched anew for each drawing, while the chosen
 * order, the scroll position and whether the panel is open stay in the window. Moving the slider
 * writes the rate straight into the bin.
 */
#include "assets/loaders/RecycleBinWindow.h"

#include "assets/loaders/AssetRecycleBin.h"
#include "engine/gui/Gui.h"
#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(RecycleBinWindow) {}

// The slider moves in steps of 0.1 up to 1, then in steps of 1 up to 10.
static float DrawRate(float rate) {
    // A rate of 0.5 lies at 5 on the slider and a rate of 3 at 13. Backwards, 7.6 is cut to 7 and
    // gives 0.7, and 14.2 gives 4.
    const float former = rate <= 1 ? rate * 10 : rate + 10;
    const float moved = Gui::Slider(former, 0, 20), value = std::trunc(moved);
    // An untouched slider must leave the rate alone, or 0.25, set elsewhere, would be cut to 0.2.
    if (moved == former) return rate;
    return value <= 10 ? value / 10 : value - 10;
}

enum Order { Latest, Ascending, Descending }; // the last two sort by the time that is left

static void Sort(std::vector<AssetRecycleBin::Held>& held, int order) {
    using Held = AssetRecycleBin::Held;
    if (order == Latest) return std::ranges::sort(held, std::greater(), &Held::turn), void();
    std::ranges::sort(held, {}, &Held::timer);
    if (order == Descending) std::ranges::reverse(held);
}

void RecycleBinWindow::OnGui() {
    static const auto& content = ForGood(Gui::Bold(Gui::GetSkin().label, 20));
    static const auto& button = ForGood(Gui::Bold(Gui::GetSkin().button, 25));
    AssetRecycleBin& bin = AssetRecycleBin::Instance();
    {
        const Gui::Row row;
        Gui::Stretch();
        // A click flips the state; otherwise it stays.
        isOpen ^= Gui::Button("展开", {button, {Gui::Width(100), Gui::Height(50)}});
    }
    if (!isOpen) return;
    const Gui::Column panel({Gui::GetSkin().box, {Gui::MaxWidth(1000)}});
    std::vector<AssetRecycleBin::Held> held = bin.GetHeld();
    {
        const Gui::Row row;
        Gui::Label(Format("资源数量：{0}", held.size()), button);
        Gui::Label(Format("AverageCount：{0:0.0}", bin.GetAverageCount()), button);
    }
    order = Gui::Toolbar(order, {"最近", "升序", "降序"});
    Gui::Label(Format("Rate：{0}", bin.rate), content);
    bin.rate = DrawRate(bin.rate);
    Sort(held, order);
    const Gui::Scroll scroll(position);
    // Buttons serve as mere labels here, as their clicks are ignored.
    for (const AssetRecycleBin::Held& item : held)
        Gui::Button(Format("{0}/{1}  次数：{2}  Timer:{3:0}s", item.bundleName, item.assetName, item.useCount, item.timer), content);
}

} // namespace SrpEngine::Modules

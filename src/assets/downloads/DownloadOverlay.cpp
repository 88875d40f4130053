/*
 * Samples the buffers about once a second in `OnFrame` and draws the result in `OnGui`.
 * `TakeFigures` starts the counts of writes and bytes anew, so a second reader would take figures
 * away from this one. Rates therefore change once a second, while the fill of the buffers is read
 * afresh at each draw.
 */
#include "assets/downloads/DownloadOverlay.h"

#include "assets/downloads/DownloadBufferMgr.h"
#include "engine/gui/Gui.h"
#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(DownloadOverlay) {}

static float Megabytes(int64_t bytes) { return static_cast<float>(static_cast<double>(bytes) / (1024 * 1024)); }

// A buffer of length 0 counts as full, which also avoids a division by zero.
static float PercentOf(int64_t used, int64_t length) { return length ? 100 * static_cast<float>(used) / static_cast<float>(length) : 100; }

void DownloadOverlay::OnFrame() {
    const float now = Time::GetRealtimeSinceStartup(), passed = now - lastTime;
    if (passed < 1) return;
    lastTime = now;
    records.clear(), total = {};
    for (const Ref<DownloadBuffer>& buffer : DownloadBufferMgr::All()) {
        const DownloadFigures taken = buffer->TakeFigures();
        total += taken;
        // Divided by the time that really passed, since a frame may end well after the second: 3
        // MB in 1.5 seconds are 2 MB/s.
        records.push_back({buffer, taken / passed});
    }
    // This adds up bytes, not rates, so it takes the undivided sum.
    written += total.written;
    total.writes = static_cast<int>(static_cast<float>(total.writes) / passed);
    // Buffers of equal length keep their order of making, so their boxes don't swap places from
    // one sample to the next.
    std::ranges::stable_sort(records, std::greater(), [](const Record& record) { return record.buffer->GetLength(); });
}

void DownloadOverlay::OnGui() {
    static const auto& content = ForGood(Gui::Bold(Gui::GetSkin().label, 20));
    static const auto& button = ForGood(Gui::Bold(Gui::GetSkin().button, 30));
    int64_t length = 0, used = 0;
    for (const Record& record : records) length += record.buffer->GetLength(), used += record.buffer->GetUsed();
    const std::string lines[] = {
        Format("IO: {0}次/s", total.writes),
        Format("下载速度: {0:0.00}MB/s", Megabytes(total.received)),
        Format("内存写入速度: {0:0.00}MB/s", Megabytes(total.copied)),
        Format("硬盘写入速度: {0:0.00}MB/s", Megabytes(total.written)),
        Format("缓存使用率: {0:0.00}MB/{1:0.0}MB {2:0.0}%", Megabytes(used), Megabytes(length), PercentOf(used, length)),
        Format("完成次数:{0} 失败次数:{1} 写入:{2:0.0}MB", total.finished, total.failed, Megabytes(written)),
    };
    Gui::BoxAt({10, 0, 400, 180});
    for (size_t i = 0; i < std::size(lines); ++i) Gui::LabelAt({10, 30 * static_cast<float>(i), 500, 30}, lines[i], content);
    // The button moves left on a narrow screen to stay visible: at a width of 480 it starts at 380
    // instead of 510.
    if (Gui::ButtonAt({std::min(510.0f, static_cast<float>(Screen::GetWidth()) - 100), 0, 100, 40}, "展开", button))
        showsBuffers = !showsBuffers;
    if (!showsBuffers) return;
    for (size_t i = 0; i < records.size(); ++i) DrawBuffer(i);
}

void DownloadOverlay::DrawBuffer(size_t index) const {
    const auto& [buffer, speed] = records[index];
    // Eight boxes make a column. Index 10 is the third box of the second column, at x 410 and y
    // 320.
    const float x = 10 + 400 * static_cast<float>(index / 8), y = 180 + 70 * static_cast<float>(index % 8);
    const float percent = PercentOf(buffer->GetUsed(), buffer->GetLength());
    // The total size is 0 while no download is under way.
    const bool isFree = buffer->GetTotalSize() <= 0;
    Gui::Style style = Gui::Bold(Gui::GetSkin().label, 20);
    // Red starts at 80%, the same fill at which a buffer no longer waits for its least write size.
    // A buffer in use that has length 0 is thus red.
    style.SetTextColor(isFree ? Color::white : percent < 50 ? Color::green : percent < 80 ? Color::yellow : Color::red);
    const auto write = [&](float line, const std::string& text) { Gui::LabelAt({x, y + line, 400, 20}, text, style); };
    Gui::BoxAt({x, y, 400, 65});
    write(0, Format("缓冲器{0} 容量:{1:0.0}MB 已使用:{2:0}%", index, Megabytes(buffer->GetLength()), percent));
    write(20, isFree ? "空闲"
                     : Format("文件大小:{0:0.00}MB/{1:0.00}MB", Megabytes(buffer->GetReceivedSize()), Megabytes(buffer->GetTotalSize())));
    write(40, Format("下载速度:{0:0.0}MB/s 硬盘写入速度{1:0.0}MB/s", Megabytes(speed.received), Megabytes(speed.written)));
}

} // namespace Client

/*
 * Gathers figures on the device, frame rate, memory and log, and presents them as pages of the
 * bench and, except for the log, as rich text for a corner of the screen. Frame times and messages
 * are pushed in through `Update` and `AddLog`, while device and memory figures are read at the
 * moment they are drawn or put into text. Each docker has its own `dockDirty`, which is only set
 * here; clearing it is left to the user of `GetDockText`. `DiagnosticsFPSProfiler::Initialize`
 * belongs before the first `Update`, and `UpdateFilter` after any change to the log's filter
 * fields from outside.
 */
#include "tools/diagnostics/DiagnosticsTabs.h"

#include "engine/content/Resources.h"
#include "engine/graphics/GraphicsInfo.h"
#include "engine/graphics/Texture.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/platform/SystemInfo.h"
#include "engine/platform/Time.h"
#include "engine/profiling/MemoryFigures.h"
#include "script/State.h"
#include "tools/diagnostics/TextureMaker.h"

#include <algorithm>
#include <numeric>

namespace Kestrom {

// `color` is bare hex digits, because the `#` is added here.
static std::string Colored(const char* color, const std::string& text) { return Format("<color=#{0}><b>{1}</b></color>", color, text); }

// Corners.

std::string DiagnosticsDocker::Sized(const std::string& text) const { return Format("<size={0}>{1}</size>", dockFontSize, text); }

// Draws the settings common to all dockers. Any control that returns a new value marks the text
// dirty, so a change shows without waiting for the next sample.
void DiagnosticsDocker::DrawDock(const char* anchorLabel, std::initializer_list<Switch> switches) {
    // `std::exchange` stores `next` and returns the old value, and `|=` keeps a flag set by an
    // earlier control.
    const auto change = [this](auto& value, auto next) { dockDirty |= std::exchange(value, next) != next; };
    change(dockAnchor, DiagnosticsGUI::Anchor(dockAnchor, anchorLabel));
    // The slider works in floats and the cast cuts the fraction, so 12.9 is kept as size 12.
    change(dockFontSize, static_cast<int>(DiagnosticsGUI::SliderLabel(static_cast<float>(dockFontSize), "Dock Font Size", 5, 25)));
    // `isOn` is a reference to the docker's own field, so it can be written although `one` is
    // const.
    for (const Switch& one : switches) change(one.isOn, DiagnosticsGUI::Toggle(one.isOn, one.label));
}

// The device.

void DiagnosticsGeneric::Describe(TypeBuilder<DiagnosticsGeneric>& type) {
    // The two fields inherited from the docker are registered by each class for itself.
    // `dockDirty` is left out, as it is state and not a setting.
    type.Field("hotspotTips", &DiagnosticsGeneric::hotspotTips)
        .Field("errorTips", &DiagnosticsGeneric::errorTips)
        .Field("dockAnchor", &DiagnosticsGeneric::dockAnchor)
        .Field("dockFontSize", &DiagnosticsGeneric::dockFontSize)
        .Field("dockDeviceCPU", &DiagnosticsGeneric::dockDeviceCPU)
        .Field("dockDeviceGPU", &DiagnosticsGeneric::dockDeviceGPU)
        .Field("dockDeviceMemory", &DiagnosticsGeneric::dockDeviceMemory)
        .Field("dockDeviceScreen", &DiagnosticsGeneric::dockDeviceScreen);
}

// The level is the version times ten, so 41 gives "4.1". A level without a case, such as 35, gives
// "unknown".
const char* DiagnosticsGeneric::GetShaderModeText(int level) {
    switch (level) {
    case 20: return "2.0";
    case 30: return "3.0";
    case 40: return "4.0";
    case 41: return "4.1";
    case 50: return "5.0";
    default: return "unknown";
    }
}

static std::string ProcessorText() {
    return Format("CPU: {0} [{1}] cores", SystemInfo::GetProcessorType(), SystemInfo::GetProcessorCount());
}
static std::string GraphicsText() { return Format("GPU: {0}, API: {1}", GraphicsInfo::GetDeviceName(), GraphicsInfo::GetDeviceVersion()); }
static std::string MemoryText() { // phones share it with graphics
    return Format("RAM: {0}MB, VRAM: {1} MB", SystemInfo::GetSystemMemorySize(), SystemInfo::GetSystemMemorySize());
}
static std::string ScreenText() {
    // The resolution describes the display, while `GetWidth` and `GetHeight` below give the
    // window, so the two sizes may differ.
    const Screen::Resolution display = Screen::GetCurrentResolution();
    return Format("Screen: {0}x{1}@{2}Hz, Window: {3}x{4}, DPI: {5}", display.width, display.height, display.refreshRate,
                  Screen::GetWidth(), Screen::GetHeight(), Screen::GetDpi());
}

// Each switch adds whole lines, two for the GPU. With all of them off, the result is still a pair
// of size tags with nothing between them.
std::string DiagnosticsGeneric::GetDockText() const {
    std::string text;
    if (dockDeviceCPU) text += ProcessorText() + "\n";
    if (dockDeviceGPU) text += GraphicsText() + "\nGPU SM: " + GetShaderModeText(50) + "\n";
    if (dockDeviceMemory) text += MemoryText() + "\n";
    if (dockDeviceScreen) text += ScreenText() + "\n";
    return Sized(text);
}

void DiagnosticsGeneric::DrawTab() {
    DiagnosticsGUI::Section("System: ", [] {
        // The page lists all four texts whatever the dock switches say. The braced list keeps its
        // temporary strings alive until the loop ends.
        for (const std::string& text : {ProcessorText(), GraphicsText(), MemoryText(), ScreenText()}) Gui::Label(text);
    });
    DiagnosticsGUI::Section("Application: ", [] {
        Gui::Label(Format("Application version: {0}", Application::GetVersion()));
        Gui::Label(Format("Engine version: {0}", Application::engineVersion));
        Gui::Label(Format("Company: {0}", Application::GetCompanyName()));
        Gui::Label(Format("Product: {0}", Application::GetProductName()));
        Gui::Label(Format("Language: {0}", Application::GetSystemLanguage()));
    });
    DiagnosticsGUI::Section("Workbench: ", [this] {
        // These two don't mark the dock text dirty, since `GetDockText` doesn't use them.
        hotspotTips = DiagnosticsGUI::Toggle(hotspotTips, "HotSpot Tips");
        errorTips = DiagnosticsGUI::Toggle(errorTips, "Error Tips");
    });
    DiagnosticsGUI::Section("Docker: ", [this] {
        DrawDock("Dock Anchor", {{"Dock Device CPU", dockDeviceCPU},
                                 {"Dock Device GPU", dockDeviceGPU},
                                 {"Dock Device Memory", dockDeviceMemory},
                                 {"Dock Device Screen", dockDeviceScreen}});
    });
}

// The frame rate.

void DiagnosticsFPSProfiler::Describe(TypeBuilder<DiagnosticsFPSProfiler>& type) {
    type.Field("sampleInterval", &DiagnosticsFPSProfiler::sampleInterval)
        .Field("sampleWindowLength", &DiagnosticsFPSProfiler::sampleWindowLength)
        .Field("warningFPSValue", &DiagnosticsFPSProfiler::warningFPSValue)
        .Field("criticalFPSValue", &DiagnosticsFPSProfiler::criticalFPSValue)
        .Field("dockAnchor", &DiagnosticsFPSProfiler::dockAnchor)
        .Field("dockFontSize", &DiagnosticsFPSProfiler::dockFontSize)
        .Field("dockFPSMillisecond", &DiagnosticsFPSProfiler::dockFPSMillisecond)
        .Field("dockFPSAverage", &DiagnosticsFPSProfiler::dockFPSAverage)
        .Field("dockFPSMinMax", &DiagnosticsFPSProfiler::dockFPSMinMax);
}

void DiagnosticsFPSProfiler::Initialize() {
    // A full interval is loaded here; with `sampleTimeLeft` at 0, the first `Update` would close a
    // sample after a single frame.
    sampleAccumTime = 0, sampleFrameCount = 0, sampleTimeLeft = sampleInterval;
    sampleFPS = averageFPS = minFPS = maxFPS = 0;
    sampleWindow.clear();
}

// Counts frames until the interval has run out, then closes one sample. With an interval of 1 and
// frames of 0.5, 0.25 and 0.5 seconds, the third frame closes it: 3 frames / 1.25 s = 2.4, stored
// as 2.
void DiagnosticsFPSProfiler::Update(float seconds) {
    sampleTimeLeft -= seconds, sampleAccumTime += seconds, ++sampleFrameCount;
    if (sampleTimeLeft > 0) return;
    // Divides by the time that really passed, not by the interval, as the last frame usually
    // overshoots it. The check avoids a division by zero.
    sampleFPS = sampleAccumTime > 0 ? static_cast<int>(static_cast<float>(sampleFrameCount) / sampleAccumTime) : 0;
    // The overshoot is dropped, and a changed `sampleInterval` counts from this point on, not for
    // the sample just closed.
    sampleTimeLeft = sampleInterval, sampleAccumTime = 0, sampleFrameCount = 0;
    // Pushing first and keeping at least one sample means the window is never empty below, which
    // both `minmax` and the average need. The loop drops several samples at once when the length
    // was reduced: from 50 to 10, it removes 41.
    sampleWindow.push_back(sampleFPS);
    while (static_cast<int>(sampleWindow.size()) > std::max(sampleWindowLength, 1)) sampleWindow.pop_front();
    const auto [min, max] = std::ranges::minmax(sampleWindow);
    minFPS = min, maxFPS = max;
    // Whole-number division, so samples of 50 and 51 average 50.
    averageFPS = std::accumulate(sampleWindow.begin(), sampleWindow.end(), 0) / static_cast<int>(sampleWindow.size());
    dockDirty = true;
}

// Both comparisons are strict: with limits of 50 and 20, 51 is fine, 50 and 21 are a warning, and
// 20 is critical. If the critical limit is raised to the warning limit or above, the warning
// colour no longer occurs.
const char* DiagnosticsFPSProfiler::GetFPSColor(int rate) const {
    return rate > warningFPSValue ? FPSFineColor : rate > criticalFPSValue ? FPSWarningColor : FPSCriticalColor;
}

std::string DiagnosticsFPSProfiler::GetDockText() const {
    const auto figure = [this](const char* label, int rate, const std::string& more = "") {
        return Colored(GetFPSColor(rate), label + std::to_string(rate) + more);
    };
    // Derived from the rounded-down rate, not from measured frame times: 40 gives 25 ms. A rate of
    // 0, as before the first sample, gives 0 instead of a division by zero.
    const float milliseconds = sampleFPS ? 1000 / static_cast<float>(sampleFPS) : 0;
    // Each figure is coloured by its own rate. No line break follows the first one, so the average
    // stands on the same line and the minimum and maximum on the next.
    std::string text = figure("FPS: ", sampleFPS, dockFPSMillisecond ? Format(" [{0:F5}ms] ", milliseconds) : "");
    if (dockFPSAverage) text += figure("AVG: ", averageFPS) + "\n";
    if (dockFPSMinMax) text += figure("MIN: ", minFPS) + " " + figure("MAX: ", maxFPS) + "\n";
    return Sized(text);
}

void DiagnosticsFPSProfiler::DrawTab() {
    DiagnosticsGUI::Section("Profile Chart: ", [this] { DrawChart(); });
    DiagnosticsGUI::Section("Statistics: ", [this] { DrawStatistics(); });
    DiagnosticsGUI::Section("Docker: ", [this] {
        DrawDock("Dock Anchor: ", {{"Dock FPS Average", dockFPSAverage}, {"Dock FPS Min Max", dockFPSMinMax}});
    });
}

// Draws one pillar per sample, oldest first, scaled to the best rate in the window: with a maximum
// of 60, a sample of 30 is 50 high out of 100.
void DiagnosticsFPSProfiler::DrawChart() const {
    {
        const Gui::Row row;
        for (const int sample : sampleWindow) {
            // The same limits as in `GetFPSColor`, but as tints; keep the two in step.
            const Gui::Tint tint(sample > warningFPSValue ? Color::green : sample > criticalFPSValue ? Color::yellow : Color::red);
            DiagnosticsGUI::ChartPillar(maxFPS > 0 ? static_cast<float>(sample) * 100 / static_cast<float>(maxFPS) : 0, 100);
        }
        // Empty pillars hold the places of samples still to come, so the chart has its full number
        // of pillars from the start. None are added while the window is longer than a newly
        // reduced length.
        for (auto i = static_cast<int>(sampleWindow.size()); i < sampleWindowLength; ++i) DiagnosticsGUI::ChartPillar(0, 100);
    }
    const float milliseconds = sampleFPS ? 1000 / static_cast<float>(sampleFPS) : 0;
    Gui::Label(Colored(GetFPSColor(sampleFPS), Format("FPS: {0} [{1}ms]", sampleFPS, milliseconds)) + " " +
               Colored(GetFPSColor(averageFPS), Format("AVG: {0}", averageFPS)) + " " +
               Colored(GetFPSColor(minFPS), Format("MIN: {0}", minFPS)) + " " + Colored(GetFPSColor(maxFPS), Format("MAX: {0}", maxFPS)));
}

// Nothing here marks the dock text dirty; new limits reach its colours when the next sample
// closes.
void DiagnosticsFPSProfiler::DrawStatistics() {
    const auto slide = [](int& value, const char* label, float min, float max) {
        value = static_cast<int>(DiagnosticsGUI::SliderLabel(static_cast<float>(value), label, min, max));
    };
    sampleInterval = DiagnosticsGUI::SliderLabel(sampleInterval, "Sample Interval: ", 0.1f, 10);
    slide(sampleWindowLength, "Samples Window Length: ", 10, 50);
    slide(warningFPSValue, "FPS Warning Value: ", 0, 100);
    slide(criticalFPSValue, "FPS Critical Value: ", 0, 100);
}

// Memory.

void DiagnosticsMemoryProfiler::Describe(TypeBuilder<DiagnosticsMemoryProfiler>& type) {
    type.Field("warningMemoryPercent", &DiagnosticsMemoryProfiler::warningMemoryPercent)
        .Field("criticalMemoryPercent", &DiagnosticsMemoryProfiler::criticalMemoryPercent)
        .Field("dockAnchor", &DiagnosticsMemoryProfiler::dockAnchor)
        .Field("dockFontSize", &DiagnosticsMemoryProfiler::dockFontSize)
        .Field("dockTotalMemory", &DiagnosticsMemoryProfiler::dockTotalMemory)
        .Field("dockHeapMemory", &DiagnosticsMemoryProfiler::dockHeapMemory);
}

// Rounds down to whole units of 1024 * 1024 bytes, so 1572864 gives 1.
static int64_t ToMB(int64_t bytes) { return bytes / 1048576; }

// Only asks for a new text, at most once a second; `GetDockText` reads the figures itself. After a
// request at 12.5 s the next comes at 13.5 s or later. Without a corner there is no text to
// refresh.
void DiagnosticsMemoryProfiler::Update() {
    if (dockAnchor == DiagnosticsDockAnchor::None || Time::GetRealtimeSinceStartup() < nextText) return;
    nextText = Time::GetRealtimeSinceStartup() + 1;
    dockDirty = true;
}

// The limits belong to the worse class: with 0.6 and 0.85, a share of 0.6 is a warning and 0.85 is
// critical.
const char* DiagnosticsMemoryProfiler::GetMemoryColor(float share) const {
    return share < warningMemoryPercent ? FPSFineColor : share < criticalMemoryPercent ? FPSWarningColor : FPSCriticalColor;
}

std::string DiagnosticsMemoryProfiler::GetDockText() const {
    // Dock lines keep one colour; the memory limits colour only the indicators on the page.
    const auto line = [](const char* label, int64_t used, int64_t total) {
        return Colored(FPSFineColor, Format("{0}{1} / {2}MB", label, ToMB(used), ToMB(total))) + "\n";
    };
    std::string text;
    if (dockTotalMemory) text += line("Total Allocated: ", MemoryFigures::TotalAllocated(), MemoryFigures::TotalReserved());
    if (dockHeapMemory) text += line("Heap: ", MemoryFigures::CollectedUsed(), MemoryFigures::CollectedSize());
    return Sized(text);
}

void DiagnosticsMemoryProfiler::DrawTab() {
    DiagnosticsGUI::Section("Statistics: ", [this] { DrawStatistics(); });
    DiagnosticsGUI::Section("Docker: ", [this] {
        DrawDock("Memory Anchor: ", {{"Dock Total Memory: ", dockTotalMemory}, {"Dock Heap Memory: ", dockHeapMemory}});
    });
}

void DiagnosticsMemoryProfiler::DrawStatistics() {
    {
        const Gui::Row row;
        DrawMemoryIndicator("Heap Memory Usage", MemoryFigures::CollectedUsed(), MemoryFigures::CollectedSize());
        DrawMemoryIndicator("Memory Usage", MemoryFigures::TotalAllocated(), MemoryFigures::TotalReserved());
    }
    warningMemoryPercent = DiagnosticsGUI::SliderLabel(warningMemoryPercent, "Memory Warning Percent: ", 0, 1);
    criticalMemoryPercent = DiagnosticsGUI::SliderLabel(criticalMemoryPercent, "Critical Warning Percent: ", 0, 1);
    const Gui::Row row;
    const Gui::Style& button = DiagnosticsSkin::Get().BenchButton;
    // The button must stand before the `Main()` test: `&&` stops at the first false operand, so in
    // the other order the button would not be drawn while there is no script state. Without a
    // state, a click does nothing.
    if (Gui::Button("Collect GC", button) && Script::State::Main()) Script::State::Main()->CollectGarbage();
    if (Gui::Button("Unload Unused Assets", button)) Resources::UnloadUnusedAssets();
}

void DiagnosticsMemoryProfiler::DrawMemoryIndicator(const char* label, int64_t usedSize, int64_t totalSize) const {
    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    // Limited to 1 so that the bar stays within its width, and 0 if the total is unknown or zero.
    // For 150 of 200 MB it is 0.75, which makes a bar of 150 out of 200.
    const float share = totalSize > 0 ? std::min(static_cast<float>(usedSize) / static_cast<float>(totalSize), 1.0f) : 0;
    const Gui::Column column;
    Gui::Label(label, skin.MemoryTitleLabel);
    {
        const Gui::Row row({Gui::Width(200)});
        Gui::Label(Format("<color=#{0}>Total: <b>{1}</b>MB</color>", GetMemoryColor(share), ToMB(totalSize)), skin.MemoryTotalLabel);
    }
    DiagnosticsGUI::Progress(share * 200, 200, 15);
    const Gui::Row row({Gui::Width(200)});
    // Pushes the label to the end of the filled part, 150 in the example above.
    Gui::Space(share * 200);
    Gui::Label(Format("<color=#{0}>Used: <b>{1}</b>MB</color>", GetMemoryColor(share), ToMB(usedSize)), skin.MemoryUsedLabel);
}

// The log.

void DiagnosticsLog::Describe(TypeBuilder<DiagnosticsLog>& type) {
    type.Field("showInfo", &DiagnosticsLog::showInfo)
        .Field("showWarning", &DiagnosticsLog::showWarning)
        .Field("showError", &DiagnosticsLog::showError)
        .Field("filter", &DiagnosticsLog::filter)
        .Field("memoryLimit", &DiagnosticsLog::memoryLimit)
        .Field("showLimit", &DiagnosticsLog::showLimit);
}

// Exceptions count as errors throughout the log; a type that is neither of these nor a warning is
// handled as information.
static bool IsError(LogType type) { return type == LogType::Error || type == LogType::Exception; }

// Older messages make room before the new one enters, so the list never exceeds the limit.
// `HasError` is only raised here and stays set when the message that raised it is dropped.
void DiagnosticsLog::AddLog(Log log) {
    HasError |= IsError(log.type);
    // At least 1: a limit of 0 would keep the loop popping from an empty list, and a negative one
    // would turn into a huge unsigned number.
    const auto limit = static_cast<size_t>(std::max(memoryLimit, 1));
    while (logsList.size() >= limit) logsList.pop_front();
    logsList.push_back(std::move(log));
}

// Rebuilds the filtered copy from scratch. Until it runs, changed filter fields have no effect,
// because `GetShown` goes by `isFiltered`. With nothing filtered out, the copy stays empty and the
// full list is shown.
void DiagnosticsLog::UpdateFilter() {
    isFiltered = !filter.empty() || !showInfo || !showWarning || !showError;
    filteredList.clear();
    if (!isFiltered) return;
    const std::string wanted = ToLower(filter);
    for (const Log& log : logsList) {
        const bool isOn = IsError(log.type) ? showError : log.type == LogType::Warning ? showWarning : showInfo;
        // Searches the message but not the stack trace. An empty filter is found in every message,
        // so then the switches alone decide.
        if (isOn && ToLower(log.message).find(wanted) != std::string::npos) filteredList.push_back(log);
    }
}

void DiagnosticsLog::DrawTab() {
    // Comes first because it can clear the lists or switch between them, and `GetShown` below must
    // see the outcome.
    DrawToolbar();
    Gui::Space(5);
    {
        const Gui::Scroll scroll(scrollPosition, Gui::GetSkin().textArea);
        const std::deque<Log>& shown = GetShown();
        // A negative limit is raised to 0 before the cast to unsigned. With 500 messages and a
        // limit of 200, the loop draws 300 to 499, the newest ones.
        const size_t count = std::min(shown.size(), static_cast<size_t>(std::max(showLimit, 0)));
        for (size_t i = shown.size() - count; i < shown.size(); ++i) DrawLog(shown[i], i);
        Gui::Stretch();
    }
    Gui::Space(10);
}

void DiagnosticsLog::DrawToolbar() {
    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    {
        const Gui::Row row;
        // Clears both lists, as the filtered one holds copies that would otherwise stay visible.
        if (Gui::Button("Clear", {skin.BenchButton, {Gui::Width(60)}})) logsList.clear(), filteredList.clear();
        const std::string typed = Gui::TextField(filter, {Gui::Height(20)});
        // Filters again only when the text has changed, which spares copying the messages at each
        // draw.
        if (std::exchange(filter, typed) != typed) UpdateFilter();
        const auto toggle = [&](bool& isOn, const char* label, const Color& color) {
            const Gui::Tint tint(color);
            const bool next = Gui::Toggle(isOn, label, {skin.BenchToggle, {Gui::Width(80)}});
            if (std::exchange(isOn, next) != next) UpdateFilter();
        };
        toggle(showError, "Error", {0.75f, 0.5f, 0.5f, 1});
        toggle(showWarning, "Warning", {0.95f, 0.95f, 0.3f, 1});
        toggle(showInfo, "Debug", {0.5f, 0.75f, 0.5f, 1});
    }
    Gui::Label(isFiltered ? Format("Find {0} matching logs", filteredList.size()) : Format("Total {0} logs", logsList.size()),
               {Gui::Height(20)});
}

void DiagnosticsLog::DrawLog(const Log& log, size_t index) {
    struct Kind {
        Ref<Texture2D> icon;
        Color tint;
    };
    const auto make = [](const Color& dot, const Color& tint) { return Kind{TextureMaker::Dot(64, dot, Color::clear), tint}; };
    // Built at the first message drawn and shared by all later ones. The vector is never deleted,
    // so the icons stay referenced and no destructor runs at exit. The order must match the
    // indices chosen below: error, warning, the rest.
    static const std::vector<Kind>& kinds =
        *new std::vector<Kind>{make(Color::red, Color::red), make(Color::yellow, Color::yellow), make({0, 1, 1, 1}, Color::white)};
    const Kind& kind = kinds[IsError(log.type) ? 0 : log.type == LogType::Warning ? 1 : 2];
    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    const Gui::Row row(index % 2 ? skin.LogItemOddLine : skin.LogItemEvenLine);
    Gui::Label(kind.icon.Get(), skin.LogIcon);
    // Starts after the icon, which already has its own colour, so that only the texts are tinted.
    const Gui::Tint tint(kind.tint);
    Gui::Label(log.time.ToString() + " | " + log.message);
    Gui::Label(log.stackTrace);
}

} // namespace Kestrom

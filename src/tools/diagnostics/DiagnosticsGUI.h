/*
 * Declares the look and the controls that the diagnostics bench shares. The skin is a single set
 * of styles reached through Get, and the controls read it themselves, so callers pass values and
 * labels but no styles.
 */
#pragma once

#include "engine/gui/Gui.h"

namespace Kestrom {

using namespace Engine;

// The numbers matter: Anchor uses them as toolbar indices, and DiagnosticsSystem subtracts 1 to
// get a corner's index.
enum class DiagnosticsDockAnchor { None = 0, TopLeft = 1, TopRight = 2, BottomLeft = 3, BottomRight = 4 };
ENGINE_ENUM(DiagnosticsDockAnchor, None, TopLeft, TopRight, BottomLeft, BottomRight)

// Colours for good, doubtful and bad values, as digits of a colour tag.
constexpr const char *FPSFineColor = "47FF6EFF", *FPSWarningColor = "FFAD1CFF", *FPSCriticalColor = "FF4747FF";

struct DiagnosticsSkin {
    Gui::Style BenchPanel, BenchTitle, BenchTitleLabel, BenchTabbar, BenchContent, BenchButton, BenchToggle, BenchSlider, BenchSliderThumb,
        CloseButton, AnchorToolbar, ChartPillar, ProgressBackground, Progress, MemoryTitleLabel, MemoryTotalLabel, MemoryUsedLabel, LogIcon,
        LogItemEvenLine, LogItemOddLine;

    static const DiagnosticsSkin& Get();

private:
    // Private, so that code elsewhere goes through Get instead of building the styles again.
    DiagnosticsSkin();
};

// Controls of the bench.
struct DiagnosticsGUI {
    static void Section(const char* title, const std::function<void()>& content);
    static void ChartPillar(float length, float maxLength);
    // Returns the value after this pass, which the caller must store; Anchor, Toggle and Selection
    // work likewise.
    static float SliderLabel(float sliderValue, const char* label, float sliderMinValue, float sliderMaxValue);
    static DiagnosticsDockAnchor Anchor(DiagnosticsDockAnchor anchor, const char* label);
    static bool Toggle(bool toggle, const char* label);
    static int Selection(int index, const char* label, const std::vector<Gui::Content>& options);
    static bool CloseButton();
    static void Progress(float length, float maxLength, float height);
};

} // namespace Kestrom

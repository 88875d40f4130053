/*
 * Derives the bench's styles from the current GUI skin and draws its controls with them. The small
 * helpers at the top take a style and return a changed copy, so they can be nested and leave the
 * skin's own styles alone. The controls keep no values: a caller passes in the current one and
 * stores what comes back. Row and column guards lay out what is drawn until they leave scope.
 */
#include "tools/diagnostics/DiagnosticsGUI.h"

#include "engine/object/ForGood.h"
#include "engine/object/text/Format.h"
#include "tools/diagnostics/TextureMaker.h"

namespace Kestrom {

using Gui::Style;

static constexpr Color Grey(float value) { return {value, value, value, 1}; }

// Greys run from 0 for black to 1 for white, one for each state of the control.
static Style Filled(const Style& from, float normal, float hover, float active) {
    Style style = from;
    style.normal.fill = Grey(normal), style.hover.fill = Grey(hover), style.active.fill = Grey(active);
    return style;
}
static Style Flat(const Style& from, float fill) { return Filled(from, fill, fill, fill); }

// The "on" states are those of the selected entry in a toolbar. They are replaced whole, text
// colour included, so this goes outermost when helpers are nested.
static Style Chosen(Style style, float normal, float hover, float active, float text) {
    style.onNormal = {Grey(normal), nullptr, Grey(text)};
    style.onHover = {Grey(hover), nullptr, Grey(text)};
    style.onActive = {Grey(active), nullptr, Grey(text)};
    return style;
}

static Style Texts(Style style, float text) {
    style.SetTextColor(Grey(text));
    return style;
}

static Style Sized(Style style, float width, float height) {
    style.fixedWidth = width, style.fixedHeight = height;
    return style;
}

// A plain filled strip. The padding inherited from the source style is cleared so that it adds
// nothing to the length a caller asks for.
static Style Bar(const Style& from, float fill, const RectOffset& margin) {
    Style style = Flat(from, fill);
    style.imageOnly = true;
    style.margin = margin, style.padding = {};
    return style;
}

DiagnosticsSkin::DiagnosticsSkin() {
    const Gui::Skin& skin = Gui::GetSkin();
    BenchPanel = Flat(skin.window, 0.114f);
    BenchPanel.padding = {};
    BenchTitle = Flat(skin.box, 0.215f);
    BenchTitle.margin = {0, 0, 0, 10}, BenchTitle.padding = {0, 0, 5, 5};
    BenchTitleLabel = Gui::Bold(skin.label, 16);
    BenchTitleLabel.alignment = TextAnchor::MiddleCenter;
    BenchTitleLabel.margin = {}, BenchTitleLabel.padding = {0, 0, 2, 0};
    // The common base of the tabs, buttons and toggles, which differ in text colour and in how a
    // selected entry looks.
    const Style button = Filled(skin.button, 0.27f, 0.35f, 0.55f);
    // Texts runs first and Chosen last, so unselected tabs have text of grey 0.6 and the selected
    // one 0.95.
    BenchTabbar = Chosen(Texts(button, 0.6f), 0.44f, 0.44f, 0.44f, 0.95f);
    BenchContent = skin.box;
    BenchContent.alignment = TextAnchor::UpperLeft;
    BenchButton = Texts(button, 0.95f);
    BenchToggle = Chosen(Texts(button, 0.6f), 0.8f, 0.9f, 1, 0.45f);
    BenchSlider = Flat(skin.horizontalSlider, 0.33f);
    BenchSliderThumb = Filled(skin.horizontalSliderThumb, 0.77f, 0.87f, 0.97f);
    // Copies BenchButton, so it must come after that style is complete. The size matches the 22
    // pixel cross that the close button draws.
    CloseButton = Sized(BenchButton, 22, 22);
    // Sized for the 16 pixel corner images of Anchor.
    AnchorToolbar = Chosen(Sized(Filled(skin.button, 0.15f, 0.25f, 0.35f), 16, 16), 0.4f, 0.5f, 0.6f, 1);
    AnchorToolbar.margin = {5, 5, 0, 0}, AnchorToolbar.padding = {};
    ChartPillar = Bar(skin.label, 1, {2, 2, 0, 0});
    ProgressBackground = Bar(skin.label, 0.25f, {2, 2, 0, 0});
    Progress = Bar(skin.label, 0.5f, {});
    MemoryTitleLabel = Gui::Bold(skin.label, 16);
    MemoryUsedLabel = MemoryTotalLabel = skin.label;
    MemoryUsedLabel.fontSize = MemoryTotalLabel.fontSize = 12;
    MemoryTotalLabel.alignment = TextAnchor::MiddleRight;
    MemoryUsedLabel.wrap = false;
    LogIcon = Sized(skin.label, 16, 16);
    LogIcon.imageOnly = true;
    LogIcon.contentOffset = {2, 2};
    LogItemEvenLine = Flat({}, 0.2f);
    LogItemOddLine = Flat({}, 0.1f);
}

const DiagnosticsSkin& DiagnosticsSkin::Get() {
    // Built on the first call, and the same object is returned from then on.
    static const auto& skin = ForGood(DiagnosticsSkin());
    return skin;
}

void DiagnosticsGUI::Section(const char* title, const std::function<void()>& content) {
    Gui::Label(title);
    // Opened after the title, so the title stands above the box and whatever `content` draws lands
    // inside it.
    const Gui::Column column(Gui::GetSkin().textArea);
    content();
}

void DiagnosticsGUI::ChartPillar(float length, float maxLength) {
    const Gui::Column column({Gui::Height(maxLength)});
    // The space goes on top, so that pillars side by side share a base line: a length of 30 out of
    // 100 leaves 70 above. Nothing is clamped here, so `length` should lie between 0 and
    // `maxLength`.
    Gui::Space(maxLength - length);
    Gui::Label("", {DiagnosticsSkin::Get().ChartPillar, {Gui::Height(length)}});
}

float DiagnosticsGUI::SliderLabel(float sliderValue, const char* label, float sliderMinValue, float sliderMaxValue) {
    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    const Gui::Row row;
    Gui::Label(label, {Gui::Width(200)});
    const float value = Gui::Slider(sliderValue, sliderMinValue, sliderMaxValue, skin.BenchSlider, &skin.BenchSliderThumb);
    Gui::Space(10);
    // Two decimals are for display; the value returned is not rounded.
    Gui::Label(Format("{0:F2}", value), {Gui::ExpandWidth(false)});
    return value;
}

DiagnosticsDockAnchor DiagnosticsGUI::Anchor(DiagnosticsDockAnchor anchor, const char* label) {
    constexpr Color none = Color::clear, white = Color::white;
    // The images follow the order of DiagnosticsDockAnchor, with a blank one for None, because the
    // toolbar's index is cast straight to the enum. They are made once and kept, as this runs in
    // each GUI pass.
    static const std::vector<Ref<Texture2D>>& corners = ForGood(std::vector<Ref<Texture2D>>{
        TextureMaker::Monochromatic(16, none), TextureMaker::CornerTopLeft(16, white, none), TextureMaker::CornerTopRight(16, white, none),
        TextureMaker::CornerBottomLeft(16, white, none), TextureMaker::CornerBottomRight(16, white, none)});
    const Gui::Row row;
    Gui::Label(label);
    std::vector<Gui::Content> contents;
    for (const Ref<Texture2D>& corner : corners) contents.emplace_back(corner.Get());
    return static_cast<DiagnosticsDockAnchor>(Gui::Toolbar(static_cast<int>(anchor), contents, DiagnosticsSkin::Get().AnchorToolbar));
}

bool DiagnosticsGUI::Toggle(bool toggle, const char* label) {
    const Gui::Row row;
    Gui::Label(label);
    // "ON" is entry 0, so true maps to 0 and false to 1, and the result is compared with 0 to get
    // back.
    return Gui::Toolbar(toggle ? 0 : 1, {"ON", "OFF"}, {DiagnosticsSkin::Get().BenchToggle, {Gui::Width(200)}}) == 0;
}

int DiagnosticsGUI::Selection(int index, const char* label, const std::vector<Gui::Content>& options) {
    const Gui::Row row;
    Gui::Label(label);
    return Gui::Toolbar(index, options, DiagnosticsSkin::Get().BenchTabbar);
}

bool DiagnosticsGUI::CloseButton() {
    // Made on the first call, then reused for later passes.
    static const auto& cross = ForGood<Ref<Texture2D>>(TextureMaker::Cross(22, 4, Color::white, Color::clear));
    return Gui::Button(cross.Get(), DiagnosticsSkin::Get().CloseButton);
}

void DiagnosticsGUI::Progress(float length, float maxLength, float height) {
    const DiagnosticsSkin& skin = DiagnosticsSkin::Get();
    const Gui::Row row({skin.ProgressBackground, {Gui::Width(maxLength), Gui::Height(height)}});
    Gui::Label("", {skin.Progress, {Gui::Width(length), Gui::Height(height)}});
    // Fills the rest of the row: 50 out of 200 draws a bar of 50 and leaves 150 of the background.
    Gui::Space(maxLength - length);
}

} // namespace Kestrom

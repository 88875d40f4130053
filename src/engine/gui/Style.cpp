/*
 * Turns the options of a call into wishes for both axes and builds the skin that controls fall
 * back on. The skin is made once, at the first `GetSkin`, and shared by all callers as a constant.
 */
#include "engine/gui/Style.h"

#include "engine/object/ForGood.h"

namespace Engine::Gui {

void Style::SetTextColor(const Color& color) {
    for (StyleState* state : {&normal, &hover, &active, &onNormal, &onHover, &onActive}) state->textColor = color;
}

Style Bold(const Style& from, int fontSize) {
    Style style = from;
    style.fontSize = fontSize, style.bold = true, style.padding = {};
    return style;
}

Look::Look(std::span<const Option> options) {
    for (const Option& option : options) {
        Wish& wish = wishes[option.axis];
        // The order must be that of `Option::Kind`, which serves as the index. `Width(100)` has
        // kind 0 and axis 0 and so sets `wishes[0].size`. A later option of the same kind and axis
        // overwrites it.
        const std::array targets = {&wish.size, &wish.least, &wish.most, &wish.grows};
        *targets[option.kind] = option.value;
    }
}

static constexpr Color Gray(float value, float alpha = 1) { return {value, value, value, alpha}; }

// What is chosen has one gray in all its states, so it doesn't change under the pointer.
static Style Filled(float normal, float hover, float active, float on) {
    Style style;
    style.normal.fill = Gray(normal), style.hover.fill = Gray(hover), style.active.fill = Gray(active);
    style.onNormal.fill = style.onHover.fill = style.onActive.fill = Gray(on);
    return style;
}

static Skin MakeSkin() {
    Skin skin;
    skin.label.padding = {2, 2, 3, 3};
    skin.label.wrap = true;

    skin.button = Filled(0.27f, 0.35f, 0.55f, 0.44f);
    skin.button.padding = {6, 6, 3, 3};
    skin.button.alignment = TextAnchor::MiddleCenter;

    skin.toggle.padding = {18, 2, 3, 3};
    skin.toggle.hasTickBox = true;

    skin.textField = skin.textArea = Filled(0.1f, 0.1f, 0.1f, 0.1f);
    skin.textField.padding = skin.textArea.padding = {3, 3, 3, 3};

    skin.box = Filled(0, 0, 0, 0);
    // `Filled` gives opaque colors, so the states of a box that isn't chosen are made translucent
    // here.
    for (StyleState* state : {&skin.box.normal, &skin.box.hover, &skin.box.active}) state->fill = Gray(0, 0.35f);
    skin.box.padding = {4, 4, 4, 4};
    skin.box.alignment = TextAnchor::UpperCenter;

    skin.window.normal.fill = Gray(0.12f, 0.95f);
    skin.window.padding = {6, 6, 20, 6};
    skin.window.alignment = TextAnchor::MiddleCenter;

    skin.horizontalSlider = Filled(0.2f, 0.2f, 0.2f, 0.2f);
    // `Pass::Ask` takes this as the size and stops growth on this axis, unless an option says
    // otherwise.
    skin.horizontalSlider.fixedHeight = 12;
    skin.horizontalSliderThumb = Filled(0.6f, 0.7f, 0.8f, 0.6f);
    skin.horizontalSliderThumb.fixedWidth = 10;
    return skin;
}

const Skin& GetSkin() {
    static const auto& skin = ForGood<Skin>(MakeSkin());
    return skin;
}

} // namespace Engine::Gui

#pragma once

#include "engine/graphics/Texture.h"
#include "engine/object/maths/Rect.h"
#include "engine/ui/TextAnchor.h"

#include <array>
#include <span>

namespace Engine::Gui {

struct StyleState {
    Color fill = Color::clear;
    Ref<Texture> background = nullptr; // over it, stretched
    Color textColor = {0.9f, 0.9f, 0.9f, 1};
};

struct Style {
    StyleState normal, hover, active;       // the last one under the finger
    StyleState onNormal, onHover, onActive; // the same of what is chosen
    RectOffset margin = {4, 4, 4, 4}, padding;
    TextAnchor alignment = TextAnchor::UpperLeft;
    Vector2 contentOffset;
    float fixedWidth = 0, fixedHeight = 0; // 0: as large as its content
    int fontSize = 13;
    bool bold = false, wrap = false, imageOnly = false;
    bool hasTickBox = false; // of toggles

    void SetTextColor(const Color& color); // in all states
};

Style Bold(const Style& from, int fontSize); // a copy without padding

struct Skin {
    Style window, box, label, button, toggle, textField, textArea, horizontalSlider, horizontalSliderThumb;
};

const Skin& GetSkin(); // copy a style, change it, pass it on

// How large a control may be.
struct Option {
    enum Kind : uint8_t { Fixed, Least, Most, Grows } kind;
    uint8_t axis; // 0: width, 1: height
    float value;
};
constexpr Option Width(float pixels) { return {Option::Fixed, 0, pixels}; }
constexpr Option Height(float pixels) { return {Option::Fixed, 1, pixels}; }
constexpr Option MinWidth(float pixels) { return {Option::Least, 0, pixels}; }
constexpr Option MinHeight(float pixels) { return {Option::Least, 1, pixels}; }
constexpr Option MaxWidth(float pixels) { return {Option::Most, 0, pixels}; }
constexpr Option MaxHeight(float pixels) { return {Option::Most, 1, pixels}; }
constexpr Option ExpandWidth(bool grows) { return {Option::Grows, 0, grows ? 1.0f : 0}; }
constexpr Option ExpandHeight(bool grows) { return {Option::Grows, 1, grows ? 1.0f : 0}; }

// The look that a call asks for: a style, {options}, {style, {options}} or a list of options, of which later ones win.
struct Look {
    struct Wish {
        float size = -1, least = -1, most = -1, grows = -1; // -1: as the control itself says
    };
    const Style* style = nullptr; // null: that of the skin
    std::array<Wish, 2> wishes;

    Look() = default;
    Look(const Style& style) : style(&style) {}
    Look(std::initializer_list<Option> options) : Look(std::span(options.begin(), options.size())) {}
    Look(const Style& style, std::initializer_list<Option> options) : Look(options) { this->style = &style; }
    Look(std::span<const Option> options);
};

} // namespace Engine::Gui

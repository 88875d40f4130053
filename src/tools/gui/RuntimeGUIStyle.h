#pragma once

#include "engine/gui/Gui.h"
#include "engine/object/ForGood.h"

namespace Client {

// Labels of the developer windows, coloured by how good a value is.
struct RuntimeGUIStyle {
    static const Gui::Style& DefaultLabel() { return Of<0>(Color::white); }
    static const Gui::Style& RedLabel() { return Of<1>(Color::red); }
    static const Gui::Style& GreenLabel() { return Of<2>(Color::green); }
    static const Gui::Style& YellowLabel() { return Of<3>({1, 1, 0, 1}); }

private:
    template <int> static const Gui::Style& Of(const Color& color) {
        static const auto& style = ForGood<Gui::Style>([&] {
            Gui::Style made = Gui::GetSkin().label;
            made.fontSize = 16;
            made.SetTextColor(color);
            return made;
        }());
        return style;
    }
};

} // namespace Client

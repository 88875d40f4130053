#pragma once

#include "support/pictures/PictureTest.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"

namespace Engine {

// Small screens, drawn in whole frames.
struct UiTest : PictureTest {
    UiTest();

    static Canvas& MakeCanvas(RenderMode mode = RenderMode::ScreenSpaceOverlay);
    // The rectangle counts from the parent's lower left corner.
    static RectTransform& MakeRect(const Component& parent, const Rect& rect, const std::string& name = "Rect");
    template <class T> static T& Make(const Component& parent, const Rect& rect) {
        return *MakeRect(parent, rect, std::string(T::StaticType().name)).sceneObject->template AddComponent<T>();
    }
    static UI::Image& MakeImage(const Component& parent, const Rect& rect, const Color& color = Color::white);
    static Sprite* MakeSprite(); // 16 x 16 pixels: a frame of 4, a field with a corner
};

} // namespace Engine

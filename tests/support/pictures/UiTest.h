#pragma once

#include "support/pictures/PictureTest.h"

#include "engine/input/Input.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"

namespace Engine {

// Small screens, drawn and touched in whole frames.
struct UiTest : PictureTest {
    UiTest();
    ~UiTest() override;

    // In frames of their own.
    static void Touch(TouchPhase phase, const Vector2& position, int finger = 0);
    static void Tap(const Vector2& position);

    static Canvas& MakeCanvas(RenderMode mode = RenderMode::ScreenSpaceOverlay);
    // The rectangle counts from the parent's lower left corner.
    static RectTransform& MakeRect(const Component& parent, const Rect& rect, const std::string& name = "Rect");
    template <class T> static T& Make(const Component& parent, const Rect& rect) {
        return *MakeRect(parent, rect, std::string(T::StaticType().name)).sceneObject->template AddComponent<T>();
    }
    static UI::Image& MakeImage(const Component& parent, const Rect& rect, const Color& color = Color::white);
    // Turns and scales all below around another point from now on. None of it moves.
    static void MovePivots(const Component& parent, const Vector2& pivot);
    static Sprite* MakeSprite(); // 16 x 16 pixels: a frame of 4, a field with a corner
};

} // namespace Engine

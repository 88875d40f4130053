/*
 * Gives tests of the UI a frame with input, layout and drawing, and makes small canvases to draw
 * and touch in it. The constructor puts its own steps in place of the frame's former ones. A touch
 * goes into `Input` and one whole frame runs at once, so its effects can be checked when the call
 * returns.
 */
#include "support/pictures/UiTest.h"
#include "engine/graphics/Texture2D.h"

#include "engine/graphics/Graphics.h"
#include "engine/input/WindowEvents.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/GraphicRaycaster.h"

namespace Engine {

UiTest::UiTest() {
    WindowEvents::Start();
    // Takes out the steps of an earlier test, which would otherwise run beside those added below.
    Frame::Clear();
    Frame::At(Phase::Input, "events", &WindowEvents::Read);
    Frame::At(Phase::Input, "size of canvases", &UiSystem::FollowScreen);
    Frame::At(Phase::Input, "pointer events", &EventSystems::EventSystem::Process);
    Frame::At(Phase::Late, "scroll views", &UiSystem::BeforeLate);
    Frame::AddSceneSteps();
    Frame::At(Phase::AfterLate, "canvases", &UiSystem::UpdateCanvases);
    Graphics::AddFrameSteps();
    Frame::At(Phase::Render, "overlays", &UiSystem::DrawOverlays);
}

UiTest::~UiTest() { WindowEvents::Stop(); }

void UiTest::Touch(TouchPhase phase, const Vector2& position, int finger) {
    Input::Touch(finger, phase, position);
    Frame::Run();
}

void UiTest::Tap(const Vector2& position) {
    Touch(TouchPhase::Began, position);
    Touch(TouchPhase::Ended, position);
}

Canvas& UiTest::MakeCanvas(RenderMode mode) {
    Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
    canvas.sceneObject->AddComponent<UI::GraphicRaycaster>();
    canvas.renderMode = mode;
    return canvas;
}

RectTransform& UiTest::MakeRect(const Component& parent, const Rect& rect, const std::string& name) {
    auto& made = *SceneObject::Make(name, parent.transform)->AddComponent<RectTransform>();
    made.SetAnchorMin({0, 0});
    made.SetAnchorMax({0, 0});
    made.SetSizeDelta(rect.GetSize());
    // The position is that of the pivot, which is taken to be in the middle of a new rectangle. A
    // rectangle at {10, 20} of size {40, 60} thus goes to {30, 50}.
    made.SetAnchoredPosition(rect.GetCenter());
    return made;
}

UI::Image& UiTest::MakeImage(const Component& parent, const Rect& rect, const Color& color) {
    UI::Image& image = Make<UI::Image>(parent, rect);
    image.SetColor(color);
    return image;
}

void UiTest::MovePivots(const Component& parent, const Vector2& pivot) {
    for (const Ref<SceneObject>& child : parent.transform->Children()) {
        // The cast is not checked, so each child must have a RectTransform.
        auto& rectangle = static_cast<RectTransform&>(*child->transform);
        // Found before the pivot changes, or it would be zero. In a rectangle of 40 x 20, a pivot
        // that goes from {0.5, 0.5} to {0, 0} moves by {-20, -10}, and the position has to follow
        // it.
        const Vector2 way = Maths::Scale(rectangle.GetRect().GetSize(), pivot - rectangle.GetPivot());
        rectangle.SetPivot(pivot);
        rectangle.SetAnchoredPosition(rectangle.GetAnchoredPosition() + way);
    }
}

Sprite* UiTest::MakeSprite() {
    // Made at the first call and shared by all later ones, so a change to it would show in other
    // tests.
    static Ref<Sprite> sprite;
    if (sprite) return sprite.Get();
    const Ref<Texture2D> texture = New<Texture2D>(16, 16, TextureFormat::RGBA32, false);
    std::vector<Color> pixels;
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x) {
            // Takes the distance to the nearest edge: 0 to 3 is the frame, which leaves 8 x 8
            // pixels inside. Of these, x + y < 12 picks the 10 pixels at the corner nearest to (0,
            // 0).
            const bool isFrame = std::min({x, y, 15 - x, 15 - y}) < 4;
            pixels.push_back(isFrame ? Color{1, 0.6f, 0.2f, 1} : x + y < 12 ? Color::white : Color{0.3f, 0.3f, 0.8f, 1});
        }
    texture->SetPixels(pixels);
    texture->filterMode = FilterMode::Point;
    texture->Apply();
    sprite = Sprite::Create(texture.Get(), {0, 0, 16, 16}, {0.5, 0.5});
    sprite->border = {4, 4, 4, 4};
    return sprite.Get();
}

} // namespace Engine

#pragma once

#include "engine/ui/controls/Scrollbar.h"

#include <optional>

namespace Engine::UI {

// A view of a larger content, which fingers drag and fling, and wheels turn.
class ScrollRect : public EventSystems::UIBehaviour, public EventSystems::EventReceiver, public ILayoutElement {
    ENGINE_TYPE(ScrollRect, EventSystems::UIBehaviour)

public:
    struct ScrollRectEvent : EngineEvent<Vector2> {};
    enum class MovementType { Unrestricted = 0, Elastic = 1, Clamped = 2 };
    enum class ScrollbarVisibility { Always = 0, IfNeeded = 1 };

    bool horizontal = true, vertical = true;
    MovementType movementType = MovementType::Elastic; // at the edges
    float elasticity = 0.1f;                           // seconds that the way back to an edge takes, roughly
    bool inertia = true;
    float decelerationRate = 0.135f; // of the speed, what is left after a second
    float scrollSensitivity = 1;
    Vector2 velocity; // of the content, units a second
    ScrollRectEvent onValueChanged;

    RectTransform* GetContent() const { return content.Get(); }
    void SetContent(RectTransform* value) { content = value; }
    RectTransform* GetViewport() const { return viewport.Get(); } // null: its own rectangle is the view
    void SetViewport(RectTransform* value) { viewport = value; }
    RectTransform& GetView() const { return viewport ? *viewport : *GetRectTransform(); }
    Scrollbar* GetHorizontalScrollbar() const { return horizontalScrollbar.Get(); }
    Scrollbar* GetVerticalScrollbar() const { return verticalScrollbar.Get(); }
    void SetVerticalScrollbar(Scrollbar* value) { SetBar(verticalScrollbar, value); }

    // 0 at the left and bottom, 1 at the right and top; beyond that past the edges. Setting it ends the movement; the event comes in the
    // frame's step. Content that fits into the view always has (0, 1). While a layout is due, one gets what was set last.
    Vector2 GetNormalizedPosition() const { return {GetNormalized(0), GetNormalized(1)}; }
    void SetNormalizedPosition(const Vector2& value) { SetNormalized(0, value.x), SetNormalized(1, value.y); }
    float GetHorizontalNormalizedPosition() const { return GetNormalized(0); }
    void SetHorizontalNormalizedPosition(float value) { SetNormalized(0, value); }
    float GetVerticalNormalizedPosition() const { return GetNormalized(1); }
    void SetVerticalNormalizedPosition(float value) { SetNormalized(1, value); }

    bool IsDragged() const { return !fingers.empty(); }
    // How far the content has glided since it slowed down to this speed, but at most the way of the last step. Callers that subtract this
    // stop it at the same place, however long frames take.
    float GetWaySince(float speed, float Vector2::*axis) const;

    void OnInitializePotentialDrag(PointerEventData& data) override;
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;
    void OnScroll(PointerEventData& data) override;
    void Rebuild() { ShowBars(Measure()); } // the scrollbars, at once

    static void StepAll();      // after a layout: moves what glides, reports what has changed
    static void FollowLayout(); // after the frame's last one

private:
    // The content along one direction, as the view sees it.
    struct Span {
        float start = 0, length = 0, room = 0; // of the content, from the view's lower side; of the view
        float pivot = 0;

        bool IsLonger() const { return length > room + 0.01f; }
        float GetLow() const { return IsLonger() ? room - length : GetHigh(); } // the least start at rest
        float GetHigh() const { return IsLonger() ? 0 : pivot * (room - length); }
        float ToRest(float from) const { return std::max(GetLow(), std::min(from, GetHigh())); }
        bool operator==(const Span&) const = default;
    };
    using Spans = std::array<Span, 2>;

    Ref<RectTransform> content, viewport;
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility = ScrollbarVisibility::Always,
                        verticalScrollbarVisibility = ScrollbarVisibility::Always;
    struct Finger {
        int id;
        Vector2 at; // in the view
    };
    std::vector<Finger> fingers; // that drag, in the order in which they began
    Vector2 dragged;             // since the last step
    Vector2 glided;              // in the last step
    std::optional<Spans> told;   // to listeners
    float secondsDue = 0;        // a view of another size glides at the end of the frame, when lists have sized their contents
    // Normalized positions that wait for a layout. Whoever moves the content from there meanwhile was later, and wins.
    std::array<std::optional<float>, 2> wishes;
    Vector2 wishedAt;

    Spans Measure() const;
    void Move(const Vector2& way);
    float GetNormalized(int axis) const;
    void SetNormalized(int axis, float value);
    void MoveToWishes();

    bool FindFinger(const PointerEventData& data, const Vector2& position, Vector2& point) const;
    float Yield(const Span& span, float start) const;
    float Unyield(const Span& span, float start) const;
    float GetFall() const; // of the speed's logarithm, a second
    float Glide(const Span& span, float& speed, float seconds) const;
    float Return(float off, float& speed, float seconds) const;
    void GlideFor(float seconds);
    void Step(float seconds);

    void SetBar(Ref<Scrollbar>& bar, Scrollbar* value);
    void ListenToBars(bool does);
    void ShowBars(const Spans& spans);
    void OnEnable() override;
    void OnDisable() override;
};

ENGINE_ENUM(ScrollRect::MovementType, Unrestricted, Elastic, Clamped)
ENGINE_ENUM(ScrollRect::ScrollbarVisibility, Always, IfNeeded)

} // namespace Engine::UI

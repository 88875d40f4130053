#pragma once

#include "engine/tween/TweenSystem.h"
#include "engine/ui/controls/ScrollRect.h"

namespace Client {

// An endless strip of equal items in a scroll view. Those that leave it at one end come back at the other, and a script fills them again:
// it gets numbers that rise and fall without end.
class LoopScrollView : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(LoopScrollView, ScriptBehaviour)

public:
    bool isVertical = false;
    bool isPage = false;        // after a fling it comes to rest with an item at the view's edge
    float snapTweenTime = 0.2f; // seconds of that
    float startSnapSpeed = 400; // units a second, from which it does so
    Ref<SceneObject> childItemPrefab;
    Ref<SceneObject> loopRoot; // of the items; made if there is none

    std::vector<Ref<SceneObject>> goLinkedList; // the items in their order; in a larger view there are more
    int childCount = 0;
    float moveDistance = 0; // by which the strip is longer than the view

    float GetSingleChildNormalizePos() const { return pitch / moveDistance; } // an item as part of the scroll view's way
    void AddFlushListener(const Sys::Action<SceneObject*, int>& listener) { flushAction = listener; } // instead of the former one
    void FlushAllChild() { FlushFrom(0); }
    // Moves by some items, from where a movement that is under way would end. The callback of that one comes at once.
    void Move(float stepCount, float duration, const Sys::Action<>& callback = {});
    void Snap();

    void OnBeginDrag(EventSystems::PointerEventData&) override;
    void OnEndDrag(EventSystems::PointerEventData&) override;

private:
    Ref<UI::ScrollRect> scrollRect;
    Ref<RectTransform> root; // of the items
    Sys::Action<SceneObject*, int> flushAction;
    float room = 0;     // in the view, when the items were made
    float pitch = 1;    // of the items, with the gap
    int firstIndex = 0; // number of the first item
    bool isDragged = false, isSnapDue = false;
    Ref<Tweening::Tweener> movement;
    float target = 0;        // of that movement
    bool isSnapping = false; // by that movement
    Sys::Action<> moved;
    std::function<void()> asked; // the movements before it was shown first

    void OnCreate() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnLateFrame() override;

    float Vector2::*Axis() const { return isVertical ? &Vector2::y : &Vector2::x; }
    float GetRoom() const { return scrollRect->GetView().GetRect().GetSize().*Axis(); }
    void FillRoom();
    void FlushFrom(ptrdiff_t place);
    void FollowView();
    void PutFirstBehind();
    void PutLastBefore();
    void ShiftStrip(float way);

    float GetPlace() const { return scrollRect->GetNormalizedPosition().*Axis(); }
    void SnapFrom(float way);
    void MoveTo(float place, float seconds);
    void EndMovement();
};

} // namespace Client

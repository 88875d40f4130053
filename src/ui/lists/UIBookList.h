#pragma once

#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/events/EventReceiver.h"

#include <optional>

namespace Client {

// Sits on every template of a page.
class UIBookItem : public ScriptBehaviour {
    ENGINE_TYPE(UIBookItem, ScriptBehaviour)

public:
    int type = 0; // templates with the same one share their pages; 0: this one has its own
    WeakRef<UIBookItem> madeFrom;
};

// An open book, whose leaves a finger turns, or the book itself. Pages count from 1, and odd ones lie on the left. The leaf is a mask that
// slides over the page that it covers, with its own back inside.
class UIBookList : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(UIBookList, ScriptBehaviour)

public:
    struct PageStruct {
        int index = 0;
        Ref<UIBookItem> bookItem;

        static void Describe(TypeBuilder<PageStruct>& type);
    };
    ENGINE_DELEGATE_FAMILY(CellRefreshDelegate, void, SceneObject*, int, int);

    float speed = 1; // leaves a second
    Ref<UIBookItem> leftItem, rightItem;
    std::vector<PageStruct> spectialItems; // templates of single pages
    Vector2 clipSize = {1000, 1000};
    Vector2 hidePos = {10000, 0}; // of spare pages
    Ref<Sprite> shadowSP;
    std::string uiCameraTag = "UICamera"; // of the camera by which fingers are found, except on overlays
    CellRefreshDelegate CellRefresh;

    void SetDataCount(int count);
    void ChangeIndex(int index); // opens the book there
    // These turn a leaf without a finger, unless one is being turned.
    void StartLeftAni() { StartTurning(false); }
    void StartRightAni() { StartTurning(true); }
    bool CheckPageCanTurn(bool isRight) const { return isRight ? totalCount >= curIndex + 2 : curIndex - 2 > 0; }
    Ref<UIBookItem> GetItem(int index); // a spare page

    void OnBeginDrag(EventSystems::PointerEventData& data) override;
    void OnDrag(EventSystems::PointerEventData& data) override;
    void OnEndDrag(EventSystems::PointerEventData& data) override;

private:
    // Something below the sliding mask that must stay where it was in the book.
    struct Covered {
        Ref<RectTransform> thing;
        Vector3 place;
    };

    Ref<Camera> uiCamera;
    std::vector<Ref<SceneObject>> parts; // all that it has made
    std::vector<Ref<UIBookItem>> spare;
    Ref<UIBookItem> left, right;
    Ref<RectTransform> clip, leftShadow, rightShadow, leftMovingShadow, rightMovingShadow;
    int totalCount = 0, curIndex = 0; // 0: there are no pages yet
    Vector2 size;                     // when the pages were put in place

    std::optional<int> finger;      // that turns the leaf
    std::optional<float> time;      // or how much of the turn is behind
    bool isRight = false;           // the turn goes forward
    Ref<UIBookItem> back, revealed; // of the leaf; below it
    std::array<Covered, 2> covered; // the page and the shadow beside it

    void OnCreate() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnLateFrame() override { FollowSize(); }

    Rect GetRect() const; // around its middle, whatever its pivot is
    float GetPlace(const EventSystems::PointerEventData& data) const;
    RectTransform& Make(const std::string& name);
    Ref<RectTransform> MakeShadow(int number);

    void Fill(const Ref<UIBookItem>& page, int index) const;
    void GiveBack(Ref<UIBookItem>& page);
    void Open(int index);
    void PutInPlace();
    void FollowSize();

    bool IsTurning() const { return finger || time; }
    void StartTurning(bool forward);
    bool BeginTurn(bool forward);
    int GetBackIndex() const { return isRight ? curIndex + 2 : curIndex - 1; }
    int GetRevealedIndex() const { return isRight ? curIndex + 3 : curIndex - 2; }
    void FillLeaf() const;
    void Turn(float x);
    void EndTurn(bool mayComplete = true);
};

} // namespace Client

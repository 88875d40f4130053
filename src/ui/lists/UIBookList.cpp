/*
 * Shows an open book of two pages and turns its leaves, by a dragging finger or by the clock.
 * `Open` fetches a pair of pages, puts them in place and has scripts fill them through
 * `CellRefresh`. A turn goes from `BeginTurn`, which moves the page to be covered under the mask
 * and fetches two more, through repeated calls of `Turn` to `EndTurn`, which takes over the new
 * pair or falls back to the old one. `finger` or `time` drives the turn, and while either is set
 * no other can begin. Pages taken off the book are parked in `spare`.
 */
#include "ui/lists/UIBookList.h"

#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "ui/lists/SpareCells.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(UIBookItem) { type.Field("type", &UIBookItem::type).Requires<RectTransform>(); }

void UIBookList::PageStruct::Describe(TypeBuilder<PageStruct>& type) {
    type.Field("index", &PageStruct::index).Field("bookItem", &PageStruct::bookItem);
}

ENGINE_DESCRIBE(UIBookList) {
    type.Field("speed", &UIBookList::speed)
        .Field("leftItem", &UIBookList::leftItem)
        .Field("rightItem", &UIBookList::rightItem)
        .Field("spectialItems", &UIBookList::spectialItems)
        .Field("clipSize", &UIBookList::clipSize)
        .Field("hidePos", &UIBookList::hidePos)
        .Field("shadowSP", &UIBookList::shadowSP)
        .Field("uiCameraTag", &UIBookList::uiCameraTag)
        .Requires<RectTransform>();
    AfterCopy<UIBookList, [](UIBookList&, const UIBookList& source, const Copies& copies) {
        for (const Ref<SceneObject>& part : source.parts) DestroyNow(copies.Of(part)); // the copy makes its own
    }>();
}

static RectTransform& RectOf(const Ref<UIBookItem>& page) { return static_cast<RectTransform&>(*page->transform); }

Rect UIBookList::GetRect() const {
    const Vector2 now = static_cast<const RectTransform&>(*transform).GetRect().GetSize();
    return {-now.x / 2, -now.y / 2, now.x, now.y};
}

static void SetX(RectTransform& rectangle, float x) { rectangle.SetAnchoredPosition({x, rectangle.GetAnchoredPosition().y}); }

static float WidthOf(const Ref<RectTransform>& rectangle) { return rectangle->GetRect().width; }

// The mask and the shadows have to exist before `Open` is called at the end, as `PutInPlace` uses
// the shadows and the mask. Both sides share one sprite, so the right shadows are turned by half a
// circle.
void UIBookList::OnCreate() {
    if (const SceneObject* tagged = SceneObject::FindWithTag(uiCameraTag)) uiCamera = tagged->GetComponent<Camera>();
    clip = &Make("Clip");
    clip->SetSizeDelta(clipSize);
    clip->sceneObject->AddComponent<UI::RectMask2D>();
    leftShadow = MakeShadow(0);
    rightShadow = MakeShadow(1);
    leftMovingShadow = MakeShadow(2);
    rightMovingShadow = MakeShadow(3);
    for (const auto& mirrored : {rightShadow, rightMovingShadow}) mirrored->SetLocalEulerAngles({0, 0, 180});
    if (curIndex > 0) Open(curIndex); // filled before it was shown
}

RectTransform& UIBookList::Make(const std::string& name) {
    return *parts.emplace_back(SceneObject::Make(name, transform))->AddComponent<RectTransform>();
}

Ref<RectTransform> UIBookList::MakeShadow(int number) {
    auto& image = *Make("shadow" + std::to_string(number)).sceneObject->AddComponent<UI::Image>();
    image.SetSprite(shadowSP.Get());
    image.SetColor({1, 1, 1, 0.6666667f});
    image.raycastTarget = false;
    image.SetEnabled(static_cast<bool>(shadowSP));
    image.SetNativeSize();
    return image.GetRectTransform();
}

// Pages.

Ref<UIBookItem> UIBookList::GetItem(int index) {
    // A template for this very page goes before the common ones. Otherwise odd pages such as 3
    // take `leftItem` and even ones such as 4 take `rightItem`.
    const auto special = std::ranges::find(spectialItems, index, &PageStruct::index);
    const Ref<UIBookItem>& prefab = special != spectialItems.end() ? special->bookItem : index % 2 ? leftItem : rightItem;
    if (!prefab) throw MissingObject(GetName() + " has no template for page " + std::to_string(index));
    if (const Ref<UIBookItem> page = TakeSpare(spare, *prefab, &UIBookItem::type)) return page;
    const Ref<UIBookItem> page = Instantiate(prefab, transform);
    page->madeFrom = prefab;
    parts.push_back(page->sceneObject);
    page->sceneObject->SetActive(true);
    RectOf(page).SetAnchoredPosition(hidePos);
    return page;
}

// Called last, as scripts may open or turn the book meanwhile.
void UIBookList::Fill(const Ref<UIBookItem>& page, int index) const {
    if (page) Raise(CellRefresh, page->sceneObject, index, page->type);
}

// The page is not switched off here, only moved out to `hidePos`, and the caller's reference is
// emptied. A second call with that reference does nothing, which `EndTurn` relies on after a
// completed turn.
void UIBookList::GiveBack(Ref<UIBookItem>& page) {
    if (!page) return;
    RectOf(page).SetAnchoredPosition(hidePos);
    spare.push_back(std::exchange(page, nullptr));
    DestroyOrphans(spare, &UIBookItem::type);
}

// A running turn is dropped first, without completing. Pages 1 and 2 open whatever the count is,
// and with 5 pages the last pair is 5 and 6, so handlers of `CellRefresh` may get an index beyond
// the count.
void UIBookList::SetDataCount(int count) {
    EndTurn(false);
    totalCount = count;
    Open(1);
}

void UIBookList::ChangeIndex(int index) {
    EndTurn(false);
    Open(index % 2 ? index : index - 1);
}

void UIBookList::Open(int index) {
    GiveBack(left);
    GiveBack(right);
    curIndex = index;
    if (!clip) return; // not shown yet
    left = GetItem(index);
    right = GetItem(index + 1);
    PutInPlace();
    Fill(left, curIndex);
    // Reads `right` and `curIndex` anew instead of using `index`: if a script opens another place
    // during the call above, the page and its number still belong together.
    Fill(right, curIndex + 1);
}

// Needs both pages. In a book 800 wide they stand at -200 and 200. The last loop puts the fixed
// shadows above the pages and the mask above both, and `size` is kept for `FollowSize` to compare.
void UIBookList::PutInPlace() {
    size = GetRect().GetSize();
    for (const auto& shadow : {leftShadow, rightShadow, leftMovingShadow, rightMovingShadow})
        shadow->SetSizeDelta({WidthOf(shadow), size.y});
    const float middle = size.x / 4, half = WidthOf(leftShadow) / 2;
    RectOf(left).SetAnchoredPosition({-middle, 0});
    RectOf(right).SetAnchoredPosition({middle, 0});
    leftMovingShadow->SetAnchoredPosition(hidePos);
    rightMovingShadow->SetAnchoredPosition(hidePos);
    leftShadow->SetAnchoredPosition({-half, 0});
    rightShadow->SetAnchoredPosition({half, 0});
    for (const auto& top : {rightShadow, leftShadow, clip}) top->SetAsLastSibling();
}

// Turning.

void UIBookList::StartTurning(bool forward) {
    UI::LayoutRebuilder::Settle(static_cast<const RectTransform&>(*transform)); // the window may be new
    FollowSize();
    if (!BeginTurn(forward)) return;
    time = 0.0f;
    Turn(forward ? GetRect().GetXMax() : GetRect().x);
    FillLeaf();
}

// After success the caller must set `finger` or `time`, as `IsTurning` knows the turn only by
// them, and place the leaf with `Turn`.
bool UIBookList::BeginTurn(bool forward) {
    if (IsTurning() || !left || !CheckPageCanTurn(forward)) return false;
    isRight = forward;
    const auto cover = [&](RectTransform& thing) {
        // The place is noted before the parent changes, because `Turn` needs it as it was in the
        // book.
        const Covered one{&thing, thing.GetLocalPosition()};
        thing.SetParent(clip.Get(), false);
        return one;
    };
    covered = {cover(RectOf(forward ? right : left)), cover(forward ? *rightShadow : *leftShadow)};
    // Both numbers depend on `isRight`, set above. From pages 3 and 4, a turn forward fetches 5 as
    // the back and 6 below it, a turn backward 2 and 1.
    back = GetItem(GetBackIndex());
    revealed = GetItem(GetRevealedIndex());
    RectOf(revealed).SetAnchoredPosition({GetRect().width / (forward ? 4.0f : -4.0f), 0});
    (forward ? rightMovingShadow : leftMovingShadow)->SetAsLastSibling();
    back->transform->SetParent(clip.Get(), false);
    clip->SetAsLastSibling();
    (forward ? leftMovingShadow : rightMovingShadow)->SetAsLastSibling();
    return true;
}

void UIBookList::FillLeaf() const {
    Fill(back, GetBackIndex());
    Fill(revealed, GetRevealedIndex());
}

// Shows the leaf with its edge at that place of the book.
void UIBookList::Turn(float x) {
    // The fold lies halfway between the leaf's edge and the outer side of the book, and the mask
    // ends there. Going forward in a book 800 wide, with pages of 400 and a mask of 1000, an edge
    // at 200 puts the fold at 300 and the middle of the mask at -200. `part` is 0.75, so the back
    // stands at 600 inside the mask, which is 400 in the book, and its left side meets the edge at
    // 200.
    const Rect book = GetRect();
    const float side = isRight ? 1.0f : -1.0f, reach = clipSize.x / 2, page = RectOf(left).GetRect().width / 2;
    const float at = std::clamp(x, book.x, book.GetXMax()), part = Maths::InverseLerp(book.x, book.GetXMax(), at);
    const float middle = ((isRight ? book.GetXMax() : book.x) + at) / 2 - side * reach;
    SetX(*clip, middle);
    SetX(RectOf(back), side * reach + Maths::Lerp(-page, page, part));
    const Ref<RectTransform>&outer = isRight ? rightMovingShadow : leftMovingShadow,
          &inner = isRight ? leftMovingShadow : rightMovingShadow;
    SetX(*outer, middle + side * (reach + WidthOf(outer) / 2));
    SetX(*inner, middle + side * (reach - WidthOf(inner) / 2));
    // The mask must have moved by now: its new place is taken off, so that the covered things
    // stand still in the book.
    for (const Covered& one : covered) one.thing->SetLocalPosition(one.place - clip->GetLocalPosition());
}

void UIBookList::EndTurn(bool mayComplete) {
    if (!IsTurning()) return;
    finger.reset();
    time.reset();
    // The turn completes only if the edge has crossed the middle of the book. With pages of 400
    // and a mask of 1000, `past` is -300, which is where the mask stands in a forward turn when
    // the edge is at 0.
    const float past = RectOf(left).GetRect().width / 2 - clipSize.x / 2, place = clip->GetAnchoredPosition().x;
    for (const Covered& one : covered) one.thing->SetParent(transform, false);
    back->transform->SetParent(transform, false);
    if (mayComplete && (isRight ? place < past : place > -past)) {
        GiveBack(left);
        GiveBack(right);
        // Forward, the back of the leaf becomes the left page; backward, it becomes the right one.
        // Both new pages were already filled when the turn began.
        left = std::exchange(isRight ? back : revealed, nullptr);
        right = std::exchange(isRight ? revealed : back, nullptr);
        curIndex += isRight ? 2 : -2;
    }
    GiveBack(back);
    GiveBack(revealed);
    PutInPlace();
}

// `time` is empty while a finger turns the leaf, so nothing happens here then. At a speed of 2 the
// edge crosses the book in half a second.
void UIBookList::OnFrame() {
    if (!time) return;
    *time = std::max(0.0f, *time + Time::GetDeltaTime() * speed); // begins anew if that is no number
    const Rect book = GetRect();
    Turn(isRight ? Maths::Lerp(book.GetXMax(), book.x, *time) : Maths::Lerp(book.x, book.GetXMax(), *time));
    if (*time >= 1) EndTurn();
}

// A change of size during a turn waits, as `EndTurn` puts the pages in place itself.
void UIBookList::FollowSize() {
    if (left && !IsTurning() && size != GetRect().GetSize()) PutInPlace();
}

void UIBookList::OnDisable() {
    if (finger) EndTurn(false); // a hidden book is not notified that the finger has left it
}

float UIBookList::GetPlace(const EventSystems::PointerEventData& data) const {
    Vector2 point;
    const auto& own = static_cast<RectTransform&>(*transform);
    const Camera* camera = data.GetPressEventCamera(); // none on an overlay, even if other windows have one
    if (camera && uiCamera) camera = uiCamera.Get();
    RectTransformUtility::ScreenPointToLocalPointInRectangle(own, data.position, camera, point);
    // Taking off the centre makes 0 the middle of the book, as in `GetRect`, whatever the pivot
    // is.
    return point.x - own.GetRect().GetCenter().x;
}

void UIBookList::OnBeginDrag(EventSystems::PointerEventData& data) {
    const float x = GetPlace(data);
    // The right half turns forward, the left one backward. A second finger is refused here while
    // the first one turns.
    if (!BeginTurn(x > 0)) return;
    finger = data.pointerId;
    Turn(x);
    FillLeaf();
}

void UIBookList::OnDrag(EventSystems::PointerEventData& data) {
    if (finger == data.pointerId) Turn(GetPlace(data));
}

void UIBookList::OnEndDrag(EventSystems::PointerEventData& data) {
    if (finger == data.pointerId) EndTurn();
}

} // namespace Client

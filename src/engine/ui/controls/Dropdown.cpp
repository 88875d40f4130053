/*
 * Lets the user pick one of several options and shows the chosen one in a caption. Show copies the
 * template, gives it an item for each option, lays an invisible blocker beneath it and fades it
 * in. An item's toggle leads to Choose and a click on the blocker to Hide, which fades the list
 * out before it is removed. The list, its blocker and the running fade belong together, and
 * RemoveList ends all three before another list may open.
 */
#include "engine/ui/controls/Dropdown.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/UiNumbers.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/events/Leaving.h"

#include <optional>

namespace Engine::UI {

ENGINE_DESCRIBE(Dropdown) {
    type.Field("options", &Dropdown::authored)
        .Field("value", &Dropdown::value)
        .Field("template", &Dropdown::listTemplate)
        .Field("captionText", &Dropdown::captionText)
        .Field("captionImage", &Dropdown::captionImage)
        .Field("itemText", &Dropdown::itemText)
        .Field("itemImage", &Dropdown::itemImage)
        .Field("onValueChanged", &Dropdown::onValueChanged)
        .BeforeStore<&Dropdown::BeforeStore>()
        .AfterRestore<&Dropdown::AfterRestore>();
    AfterCopy<Dropdown, [](Dropdown&, const Dropdown& source, const Copies& copies) { // it is closed
        DestroyNow(copies.Of(source.list));
        DestroyNow(copies.Of(source.blocker));
    }>();
}
ENGINE_DESCRIBE(Dropdown::OptionData) {}
void Dropdown::Option::Describe(TypeBuilder<Option>& type) { type.Field("text", &Option::text).Field("image", &Option::image); }

// Options.

void Dropdown::BeforeStore() {
    // Options are shared objects at run time but are stored as plain values. Clearing first keeps
    // a second store from doubling them.
    authored.clear();
    for (const Ref<OptionData>& option : options) authored.push_back(*option);
}

void Dropdown::AfterRestore() {
    options.clear();
    for (const Option& option : std::exchange(authored, {})) options.push_back(New<OptionData>(option.text, option.image.Get()));
}

void Dropdown::SetOptions(const Options& wanted) {
    options = wanted;
    // Brings the value back into range without an event: 5 becomes 2 when only three options are
    // left.
    SetValueWithoutNotify(value);
}

void Dropdown::AddOptions(const Options& more) {
    options.insert(options.end(), more.begin(), more.end());
    // The value stays valid, but if there were no options before, it now points at one.
    ShowCaption();
}

void Dropdown::ClearOptions() {
    options.clear();
    SetValueWithoutNotify(0);
}

void Dropdown::SetValueWithoutNotify(int index) {
    // The size is cast before 1 is taken off, so an empty list gives -1 instead of a huge number,
    // and the outer max then makes the value 0.
    value = std::max(0, std::min(index, static_cast<int>(options.size()) - 1));
    ShowCaption();
}

void Dropdown::SetValue(int index) {
    const int former = value;
    SetValueWithoutNotify(index);
    // Compared after clamping: asking for 9 while the last of three options is chosen invokes
    // nothing.
    if (value != former) onValueChanged.Invoke(value);
}

static void ShowOption(const Dropdown::Option& option, Text* text, Image* image) {
    if (text) text->SetText(option.text);
    if (!image) return;
    image->SetSprite(option.image.Get());
    image->SetEnabled(static_cast<bool>(option.image));
}

void Dropdown::ShowCaption() {
    const auto index = static_cast<size_t>(value);
    // Without options the value 0 is out of range, and an empty option clears the caption.
    ShowOption(index < options.size() ? *options[index] : Option(), captionText.Get(), captionImage.Get());
}

void Dropdown::SetCaptionText(Text* text) {
    captionText = text;
    ShowCaption();
}

// The list.

// Sits on the toggle of an option.
class DropdownItem : public EventSystems::UIBehaviour {
    ENGINE_TYPE(DropdownItem, EventSystems::UIBehaviour)

public:
    WeakRef<Dropdown> owner;
    int index = 0;

    void Choose(bool) { owner->Choose(index); } // also the one that was on
};
ENGINE_DESCRIBE(DropdownItem) {}

// Returns the component that lies in the copy where this one lies in the source.
template <class T> static T* Counterpart(const Ref<T>& component, const SceneObject& source, SceneObject& copy) {
    if (!component) return nullptr;
    // Holds the sibling indices from the component upwards, so reading it from the back leads down
    // again: {0, 2} means the third child, then its first child. The copy must therefore still
    // have its children in the source's order.
    std::vector<int> path;
    const Transform* ancestor = component->transform;
    for (; ancestor && ancestor != source.transform; ancestor = ancestor->GetParent()) path.push_back(ancestor->GetSiblingIndex());
    if (!ancestor) return nullptr;
    Transform* found = copy.transform;
    for (; !path.empty(); path.pop_back()) found = found->GetChild(path.back());
    return found->GetComponent<T>();
}

void Dropdown::FillItem(SceneObject& item, const SceneObject& source, const Option& option, int index) {
    item.name = "Item " + std::to_string(index) + ": " + option.text;
    ShowOption(option, Counterpart(itemText, source, item), Counterpart(itemImage, source, item));
    auto& link = *item.AddComponent<DropdownItem>();
    link.owner = this, link.index = index;
    Toggle& toggle = *Ref<Toggle>(item.GetComponentInChildren<Toggle>(true));
    toggle.SetGroup(nullptr);
    // The listener is added only after this, so that setting the first state can't count as a
    // choice and close the list.
    toggle.SetIsOn(index == value);
    toggle.onValueChanged.AddListener(Bind<&DropdownItem::Choose>(link));
}

// Returns the toggle that stands for an option, in a list or in its template.
static Toggle* ItemOf(const SceneObject& list) {
    // The toggle must lie below the list's own object and in a rectangle, because AddItems resizes
    // that parent as the content and destroys the toggle's object in the end.
    auto* toggle = list.GetComponentInChildren<Toggle>(true);
    return toggle && toggle->sceneObject != &list && toggle->GetRectTransform()->GetParentRect() ? toggle : nullptr;
}

// Puts the items below each other, from the top, with the margins that the template's item has in its content.
void Dropdown::AddItems(SceneObject& object) {
    // The item's text and image refer to objects in the template, so their paths must be taken
    // there, not in the copied list.
    const SceneObject& source = *ItemOf(*listTemplate->sceneObject)->sceneObject;
    RectTransform& first = *Ref<Toggle>(ItemOf(object))->GetRectTransform(); // unless the copy has lost it as it woke
    auto& content = *first.GetParentRect();
    const Rect item = first.GetRect(), room = content.GetRect();
    // If the content reaches from -14 to 14 and an item 20 high sits in its middle, 14 - 10 - 0 =
    // 4 lies above it and the margins are 8 in all. Three options then need 8 + 3 * 20 = 68, with
    // items starting 4, 24 and 44 below the top.
    const float above = room.GetYMax() - item.GetYMax() - first.GetLocalPosition().y, margins = room.height - item.height;
    const Options shown = options; // what wakes with the items, or hears of the chosen one, may change them
    const int count = static_cast<int>(shown.size());
    content.SetSize({room.width, margins + item.height * static_cast<float>(count)});
    for (int i = 0; i < count; ++i) {
        const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(first.sceneObject), &content);
        auto& rectangle = static_cast<RectTransform&>(*copy->transform);
        rectangle.SetInsetAndSizeFromParentEdge(RectTransform::Edge::Top, above + item.height * static_cast<float>(i), item.height);
        copy->SetActive(true);
        FillItem(*copy, source, *shown[static_cast<size_t>(i)], i);
    }
    // The first item was only the pattern for the others, so it can't go before the loop has
    // ended.
    DestroyNow(first.sceneObject);
    auto& whole = static_cast<RectTransform&>(*object.transform);
    const Rect rect = whole.GetRect();
    // The list shrinks to a short content but never grows beyond the template's height.
    whole.SetSize({rect.width, std::min(rect.height, content.GetRect().height)});
}

// Opens the list upwards, mirrored at this control, if it would leave the canvas at the bottom.
void Dropdown::KeepOnScreen(RectTransform& object) const {
    const Transform& root = *Ref<Canvas>(GetComponentInParent<Canvas>(true))->GetRootCanvas()->transform;
    const auto corners = object.GetWorldCorners();
    // Compared in the root canvas's own space, where its rectangle is given.
    if (root.InverseTransformPoint(corners[0]).y >= static_cast<const RectTransform&>(root).GetRect().y) return;
    const Rect own = GetRectTransform()->GetRect();
    const float low = transform->InverseTransformPoint(corners[0]).y, high = transform->InverseTransformPoint(corners[1]).y;
    // For a control from -15 to 15 and a list from -165 to -15, this is -15 + 15 + 15 + 165 = 180.
    // The list then reaches from 15 to 165, with its bottom on the control's top edge.
    const float up = own.y + own.GetYMax() - high - low;
    object.SetPosition(object.GetPosition() + transform->LocalToWorld().MultiplyVector({0, up, 0}));
}

// Gives the object a canvas of its own above all others.
static Canvas& Raise(SceneObject& object, int order) {
    Canvas& canvas = *object.GetOrAddComponent<Canvas>();
    canvas.SetOverrideSorting(true);
    canvas.sortingOrder = order;
    object.GetOrAddComponent<GraphicRaycaster>();
    return canvas;
}

Ref<SceneObject> Dropdown::CreateDropdownList() {
    const Ref<SceneObject> made = Instantiate(Ref<SceneObject>(listTemplate->sceneObject), listTemplate->GetParent());
    made->name = "Dropdown List";
    made->SetActive(true);
    Raise(*made, UiNumbers::dropdownOrder);
    AddItems(*made);
    // Must follow AddItems, as only the final height tells whether the list leaves the canvas.
    KeepOnScreen(static_cast<RectTransform&>(*made->transform));
    return made;
}

void Dropdown::DestroyDropdownList(SceneObject& object) { Destroy(&object); }

void Dropdown::MakeBlocker() {
    Canvas& root = *Ref<Canvas>(GetComponentInParent<Canvas>(true))->GetRootCanvas();
    blocker = SceneObject::Make("Blocker", root.transform);
    // One below the list's order, so the items stay in front while the blocker covers the rest.
    Raise(*blocker, UiNumbers::dropdownOrder - 1);
    auto& rectangle = static_cast<RectTransform&>(*blocker->transform);
    // Stretched anchors without a delta make it follow the root canvas's size.
    rectangle.SetAnchorMin({0, 0});
    rectangle.SetAnchorMax({1, 1});
    rectangle.SetSizeDelta({0, 0});
    blocker->AddComponent<Image>()->SetColor({0, 0, 0, 0});
    blocker->AddComponent<Button>()->onClick.AddListener(Bind<&Dropdown::Hide>(*this));
}

// Showing and hiding.

void Dropdown::OnPointerClick(PointerEventData& data) {
    if (data.button == PointerEventData::InputButton::Left) Show();
}

void Dropdown::Show() {
    if (!CanAct() || IsShown() || !GetComponentInParent<Canvas>()) return;
    if (!listTemplate || !ItemOf(*listTemplate->sceneObject)) {
        Debug::LogError("[Dropdown]Show, the template has no toggle below it", this);
        return;
    }
    // A fade-out ends by removing whatever `list` holds. Left running, it would take away the new
    // list.
    RemoveList(); // which may still be fading
    list = CreateDropdownList();
    MakeBlocker();
    fade = StartRoutine(Fade(list, 0, 1));
}

void Dropdown::Hide() {
    if (!IsShown()) return;
    // The blocker goes at once, so it doesn't cover the canvas while the list is still fading.
    DestroyNow(blocker.Get());
    fade.Stop();
    fade = StartRoutine(Fade(list, 1, 0));
}

void Dropdown::Choose(int index) {
    // Listeners hear of the new value while the list still stands. If one of them closes it, Hide
    // finds nothing to do.
    SetValue(index);
    Hide();
}

// The object is taken by value, so the routine holds its own reference across frames.
Routine Dropdown::Fade(Ref<SceneObject> object, float from, float to) {
    std::optional<EventSystems::Leaving> leaving;
    if (to == 0) leaving.emplace(*object);
    const Ref<CanvasGroup> group = object->GetOrAddComponent<CanvasGroup>();
    // The group is tested in each round, since it may be destroyed between two frames.
    for (float passed = 0; group && passed < UiNumbers::dropdownFade; passed += Time::GetUnscaledDeltaTime()) {
        group->alpha = Maths::Lerp(from, to, passed / UiNumbers::dropdownFade);
        co_await NextFrame();
    }
    // The loop ends without having written the final value, so it is set here.
    if (group) group->alpha = to;
    if (to == 0) RemoveList();
}

void Dropdown::RemoveList() {
    fade.Stop();
    if (blocker) DestroyNow(blocker.Get());
    // The member is emptied before the object is destroyed, so a call that comes back here
    // meanwhile finds no list.
    if (const Ref<SceneObject> former = std::exchange(list, nullptr)) DestroyDropdownList(*former);
}

void Dropdown::OnEnable() {
    Selectable::OnEnable();
    ShowCaption();
}

void Dropdown::OnDisable() {
    // The list and its blocker lie outside this object's own children, so disabling it wouldn't
    // take them along.
    RemoveList();
    Selectable::OnDisable();
}

} // namespace Engine::UI

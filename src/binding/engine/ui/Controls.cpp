/*
 * Exposes the interactive controls to scripts: buttons, toggles, sliders, scroll views, dropdowns
 * and input fields, together with their events. A conversion for dropdown options comes first, so
 * that a text or a sprite can stand in for an option object. Two templates then do the repeated
 * work: BindEvent describes an event class through its EngineEvent base, and BindEventOf adds an
 * event property to a control. The Bind of a control that has onClick or onValueChanged calls
 * BindEventOf first and then adds its own functions and properties.
 */
#include "binding/Table.h"
#include "engine/object/Actions.h"
#include "engine/object/List.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "script/Any.h"
#include "ui/controls/ControlExtensions.h"
#include "ui/motion/ControlTweens.h"

// Scripts may give just a text or a sprite for an option.
template <> struct Script::Conversion<Engine::Ref<Engine::UI::Dropdown::OptionData>> {
    using Option = Engine::UI::Dropdown::OptionData;

    // The declared type is still the option object. The shorter forms are accepted by Read alone
    // and are not visible in this description.
    static constexpr Parameter parameter{Kind::Object, &Option::StaticType, true};
    // Tries the forms in turn: a text, then a sprite, then a real option. A script value "Low"
    // becomes a new option with the text "Low", and a sprite becomes a new option with empty text
    // and that image.
    static Engine::Ref<Option> Read(lua_State* state, int at, const Parameter& wanted) {
        // As gives a null pointer when the value holds another type, so each test below simply
        // falls through to the next one.
        const Any given = ReadAny(state, at);
        if (const auto* text = given.As<std::string>()) return Engine::New<Option>(*text);
        if (const auto* object = given.As<Engine::Ref<Sys::Object>>())
            if (auto* image = Engine::Cast<Engine::Sprite>(object->Get())) return Engine::New<Option>("", image);
        // Reached by everything that is neither text nor sprite, including ready options, for
        // which the cast to Sprite fails. The static_cast checks nothing itself, so wanted.type()
        // has to be the option type, as it is in parameter above.
        return static_cast<Option*>(ReadObject(state, at, wanted.type(), wanted.isNeeded));
    }
    // Options go back to scripts as option objects in every case, so one that was given as a text
    // does not read back as a text.
    static int Push(lua_State* state, const Engine::Ref<Option>& value, const Parameter&) { return PushObject(state, value.Get()); }
};

namespace Client {

using UI::Button;
using UI::ColorBlock;
using UI::Dropdown;
using UI::InputField;
using UI::ScrollRect;
using UI::Selectable;
using UI::Slider;
using UI::Toggle;

// Events.

template <class... A> EngineEvent<A...> BaseOf(const EngineEvent<A...>&);
// BaseOf has no body because it is used just inside decltype. Overload deduction finds the
// EngineEvent that the event class derives from: for a class derived from EngineEvent<bool> it
// yields EngineEvent<bool>. That base carries AddListener, RemoveListener and Invoke, which are
// bound in Events.cpp, so an event with a new argument list needs an entry there too.
template <class Event> static void BindEvent(ClassTable<Event>& type) {
    type.template Base<decltype(BaseOf(std::declval<Event>()))>().template Constructor<>();
}
// Scripts may give a control another event.
template <auto Event, class T> static void BindEventOf(ClassTable<T>& type, const char* name) {
    using Value = std::remove_cvref_t<decltype(std::declval<T>().*Event)>;
    // The name is registered twice, once for reading and once for writing. Writing calls Replace
    // on the event that the control already has and does not assign the member. Value is the
    // member's type without const or reference, so the lambda accepts exactly that event class.
    type.ReadOnly(name, Event).WriteOnly(name, [](T& control, const Value& event) { (control.*Event).Replace(event); });
}
// Each event class is a type of its own and needs its own Bind overload, even though the bodies
// are the same.
static void Bind(ClassTable<Button::ButtonClickedEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<Toggle::ToggleEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<ScrollRect::ScrollRectEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<InputField::SubmitEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<InputField::OnChangeEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<Dropdown::DropdownEvent>& type) { BindEvent(type); }
static void Bind(ClassTable<Slider::SliderEvent>& type) { BindEvent(type); }
// The last argument spells out the script name with the control in front, as these classes are
// nested in their controls.
EXPOSE(ClassTable, Button::ButtonClickedEvent, "Engine.UI.Button.ButtonClickedEvent")
EXPOSE(ClassTable, Toggle::ToggleEvent, "Engine.UI.Toggle.ToggleEvent")
EXPOSE(ClassTable, ScrollRect::ScrollRectEvent, "Engine.UI.ScrollRect.ScrollRectEvent")
EXPOSE(ClassTable, InputField::SubmitEvent, "Engine.UI.InputField.SubmitEvent")
EXPOSE(ClassTable, InputField::OnChangeEvent, "Engine.UI.InputField.OnChangeEvent")
EXPOSE(ClassTable, Dropdown::DropdownEvent, "Engine.UI.Dropdown.DropdownEvent")
EXPOSE(ClassTable, Slider::SliderEvent, "Engine.UI.Slider.SliderEvent")

// Buttons and toggles.

static void Bind(ClassTable<Selectable>& type) {
    // Scripts can create a ColorBlock with the constructor bound below and assign it to colors,
    // which runs SetColors on the control.
    type.Function("OnPointerDown", &Selectable::OnPointerDown)
        .Function("OnPointerUp", &Selectable::OnPointerUp)
        .Function("OnSelect", &Selectable::OnSelect)
        .Function("Select", &Selectable::Select)
        .Variable("transition", &Selectable::GetTransition, &Selectable::SetTransition)
        .Variable("colors", &Selectable::GetColors, &Selectable::SetColors)
        .Variable("interactable", &Selectable::GetInteractable, &Selectable::SetInteractable)
        .Variable("image", &Selectable::GetImage, &Selectable::SetImage)
        .ReadOnly("animator", &Selectable::GetAnimator);
}
EXPOSE(ClassTable, Selectable)

EXPOSE_ENUM_VALUES("Engine.UI.Selectable.Transition", Selectable::Transition, None, Animation)

static void Bind(ClassTable<ColorBlock>& type) {
    // The hash mixes two fields: a red of 1 and a fade of 0.5 give 1 + 31 * 0.5 = 16.5, which is
    // hashed and cut to an int. Different blocks may share a hash, for example when they differ
    // just in disabledColor. Equal blocks must not differ in hash, so add a field here only if
    // operator== compares it.
    type.Function("Equals", [](ColorBlock& block, const ColorBlock& other) { return block == other; })
        .Function("GetHashCode",
                  [](ColorBlock& block) { return static_cast<int>(std::hash<float>()(block.normalColor.r + 31 * block.fadeDuration)); })
        .Constructor<>()
        .Variable("disabledColor", &ColorBlock::disabledColor);
}
EXPOSE(ClassTable, ColorBlock, "Engine.UI.ColorBlock")

static void Bind(ClassTable<Button>& type) {
    BindEventOf<&Button::onClick>(type, "onClick");
    // A change to SetClickListener affects scripts that call either name. Toggle is different: its
    // AddClickListener has a function of its own.
    type.Function("OnPointerClick", &Button::OnPointerClick)
        .Function("AddClickListener", &ButtonExtensions::SetClickListener) // the two names mean the same
        .Function("SetClickListener", &ButtonExtensions::SetClickListener);
}
EXPOSE(ClassTable, Button)

static void Bind(ClassTable<Toggle>& type) {
    // AddValueChangedListener below is a shortcut for adding to this event. It uses the same
    // AddScriptListener that stands behind AddListener in Events.cpp.
    BindEventOf<&Toggle::onValueChanged>(type, "onValueChanged");
    type.Function("Rebuild", &Toggle::Rebuild)
        .Function("OnPointerClick", &Toggle::OnPointerClick)
        .Function("AddClickListener", &ToggleExtensions::AddClickListener)
        .Function("AddValueChangedListener",
                  [](Toggle& toggle, const Sys::Action<bool>& callback) { toggle.onValueChanged.AddScriptListener(callback); })
        .Variable("graphic", &Toggle::GetGraphic, &Toggle::SetGraphic)
        .Variable("group", &Toggle::GetGroup, &Toggle::SetGroup)
        .Variable("isOn", &Toggle::IsOn, &Toggle::SetIsOn);
}
EXPOSE(ClassTable, Toggle)

static void Bind(ClassTable<UI::ToggleGroup>&) {}
// No members are added for the group itself, but the type still gets its own Bind so that it can
// be exposed.
EXPOSE(ClassTable, UI::ToggleGroup)

// Sliders and scrolling.

static void Bind(ClassTable<Slider>& type) {
    // Writing value runs SetValue, while SetValueWithoutNotify is a separate function, so the two
    // entries are not interchangeable. DoValueLiner must keep its spelling, since scripts call it
    // by this name.
    BindEventOf<&Slider::onValueChanged>(type, "onValueChanged");
    type.Function("SetValueWithoutNotify", &Slider::SetValueWithoutNotify)
        .Function("Rebuild", &Slider::Rebuild)
        .Function("OnPointerDown", &Slider::OnPointerDown)
        .Function("OnDrag", &Slider::OnDrag)
        .Function("DoValueLiner", &SliderExtensions::DoValueLiner)
        .Function("AddValueChangedListener",
                  [](Slider& slider, const Sys::Action<float>& callback) { slider.onValueChanged.AddScriptListener(callback); })
        .Variable("direction", &Slider::GetDirection, &Slider::SetDirection)
        .Variable("minValue", &Slider::GetMinValue, &Slider::SetMinValue)
        .Variable("maxValue", &Slider::GetMaxValue, &Slider::SetMaxValue)
        .Variable("value", &Slider::GetValue, &Slider::SetValue);
}
EXPOSE(ClassTable, Slider)
EXPOSE_ENUM("Engine.UI.Slider.Direction", Slider::Direction)

static void Bind(ClassTable<ScrollRect>& type) {
    // The content, the viewport and the normalized positions go through setters, whereas velocity
    // is bound straight to the member, so writing it runs no further code. The size getters are
    // wrapped in lambdas that call them without arguments.
    BindEventOf<&ScrollRect::onValueChanged>(type, "onValueChanged");
    type.Function("Rebuild", &ScrollRect::Rebuild)
        .Function("IsActive", &ScrollRect::IsActive)
        .Function("OnScroll", &ScrollRect::OnScroll)
        .Function("OnBeginDrag", &ScrollRect::OnBeginDrag)
        .Function("OnEndDrag", &ScrollRect::OnEndDrag)
        .Function("OnDrag", &ScrollRect::OnDrag)
        .Function("DoHorizontalPosition", &ScrollRectExtensions::DoHorizontalPosition)
        .Function("DoVerticalPosition", &ScrollRectExtensions::DoVerticalPosition)
        .Variable("content", &ScrollRect::GetContent, &ScrollRect::SetContent)
        .Fields("horizontal vertical elasticity")
        .Variable("viewport", &ScrollRect::GetViewport, &ScrollRect::SetViewport)
        .Variable("velocity", &ScrollRect::velocity)
        .Variable("normalizedPosition", &ScrollRect::GetNormalizedPosition, &ScrollRect::SetNormalizedPosition)
        .Variable("horizontalNormalizedPosition", &ScrollRect::GetHorizontalNormalizedPosition,
                  &ScrollRect::SetHorizontalNormalizedPosition)
        .Variable("verticalNormalizedPosition", &ScrollRect::GetVerticalNormalizedPosition, &ScrollRect::SetVerticalNormalizedPosition)
        .ReadOnly("minWidth", [](ScrollRect& view) { return view.GetMinWidth(); })
        .ReadOnly("preferredWidth", [](ScrollRect& view) { return view.GetPreferredWidth(); })
        .ReadOnly("minHeight", [](ScrollRect& view) { return view.GetMinHeight(); })
        .ReadOnly("preferredHeight", [](ScrollRect& view) { return view.GetPreferredHeight(); })
        .ReadOnly("rectTransform", &ScrollRect::GetRectTransform);
}
EXPOSE(ClassTable, ScrollRect)

// Lists and texts.

using Option = Dropdown::OptionData;

static void Bind(ClassTable<Option>& type) {
    // The constructor with just a sprite is a lambda because it has to supply the empty text
    // itself. It gives the same option as a sprite passed through the conversion at the top.
    type.Constructor<>()
        .Constructor<std::string>()
        .Constructor([](Sprite* image) { return New<Option>("", image); })
        .Constructor<std::string, Sprite*>()
        .Variable("text", &Option::text)
        .Variable("image", &Option::image);
}
EXPOSE(ClassTable, Option)

static Dropdown::Options ToOptions(const auto& items) {
    // Builds one option for each item, keeping order and duplicates, so the texts "Low" and "High"
    // give two options in that order and an empty list gives none.
    Dropdown::Options options;
    // The choice is made at compile time from the item type. Strings become options with a text,
    // and any other item type must have a Get that returns a sprite pointer, or the call does not
    // compile.
    for (const auto& item : items)
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(item)>, std::string>)
            options.push_back(New<Option>(item));
        else
            options.push_back(New<Option>("", item.Get()));
    return options;
}

static void Bind(ClassTable<Dropdown>& type) {
    // AddOptions is bound three times, for a list of texts, of sprites and of ready options. The
    // first two go through ToOptions and then call the same Dropdown::AddOptions as the third, so
    // a change there reaches all of them.
    BindEventOf<&Dropdown::onValueChanged>(type, "onValueChanged");
    type.Function("SetValueWithoutNotify", &Dropdown::SetValueWithoutNotify)
        .Function("AddOptions", [](Dropdown& list, const Sys::List<std::string>& texts) { list.AddOptions(ToOptions(texts.items)); })
        .Function("AddOptions", [](Dropdown& list, const Sys::List<Ref<Sprite>>& images) { list.AddOptions(ToOptions(images.items)); })
        .Function("AddOptions", &Dropdown::AddOptions)
        .Function("ClearOptions", &Dropdown::ClearOptions)
        .Function("OnPointerClick", &Dropdown::OnPointerClick)
        .Function("OnCancel", &Dropdown::OnCancel)
        .Function("Show", &Dropdown::Show)
        .Function("Hide", &Dropdown::Hide)
        .Variable("options", &Dropdown::GetOptions, &Dropdown::SetOptions)
        .Variable("value", &Dropdown::GetValue, &Dropdown::SetValue);
}
EXPOSE(ClassTable, Dropdown)

// Gets the text, the position and the new character, and returns the character to insert.
ENGINE_DELEGATE_FAMILY(OnValidateInput, char16_t, std::string, int, char16_t);
// A char16_t is one UTF-16 unit, so a character above U+FFFF, such as most emoji, does not fit
// into a single value.
EXPOSE_DELEGATE("Engine.UI.InputField.OnValidateInput", OnValidateInput)

static void Bind(ClassTable<InputField>& type) {
    // The event for finished editing has no property here: scripts reach onEndEdit through
    // AddEndEditListener, which passes the callback on to AddScriptListener.
    BindEventOf<&InputField::onValueChanged>(type, "onValueChanged");
    type.Function("OnBeginDrag", &InputField::OnBeginDrag)
        .Function("OnDrag", &InputField::OnDrag)
        .Function("OnEndDrag", &InputField::OnEndDrag)
        .Function("OnPointerDown", &InputField::OnPointerDown)
        .Function("Rebuild", &InputField::Rebuild)
        .Function("OnSelect", &InputField::OnSelect)
        .Function("OnPointerClick", &InputField::OnPointerClick)
        .Function("AddEndEditListener",
                  [](InputField& field, const Sys::Action<std::string>& callback) { field.onEndEdit.AddScriptListener(callback); })
        .Variable("text", &InputField::GetText, &InputField::SetText)
        .ReadOnly("isFocused", &InputField::IsFocused)
        .Variable("characterLimit", &InputField::GetCharacterLimit, &InputField::SetCharacterLimit)
        .ReadOnly("minWidth", &InputField::GetMinWidth)
        .ReadOnly("preferredWidth", &InputField::GetPreferredWidth)
        .ReadOnly("minHeight", &InputField::GetMinHeight)
        .ReadOnly("preferredHeight", &InputField::GetPreferredHeight);
}
EXPOSE(ClassTable, InputField)

} // namespace Client

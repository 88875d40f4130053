/*
 * Binds the text classes and adds two helpers that count a number up or down over time. DoNumberTo
 * writes each whole number into the text, while DoFloatNumberTo passes its values to a script
 * callback. Both return the tween, so the caller can go on controlling it.
 */
#include "binding/Table.h"
#include "engine/object/Actions.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/text/Text.h"
#include "engine/ui/text/TextMesh.h"

namespace Client {

using UI::Text;

using namespace Tweening;

// Both tweens go on if the text is destroyed, so that `complete` is always called.
static Ref<Tweener> DoNumberTo(Text& text, int from, int to, float seconds, const Sys::Action<>& complete) {
    // The cast holds because the setter is given `text` as its object. The lambda captures
    // nothing, which lets the plus sign turn it into a plain function pointer.
    const auto show = [](Sys::Object& object, int number) { static_cast<Text&>(object).SetText(std::to_string(number)); };
    // The getter is left empty, so the tween cannot read a starting number from the text; SetStart
    // supplies it instead.
    const auto tween = TweenSystem::To<int>({}, Core::DOSetter<int>(&text, +show), to, seconds);
    tween->SetStart(from);
    tween->On(Tween::Event::Complete, TweenCallback<>(complete));
    return tween;
}
static Ref<Tweener> DoFloatNumberTo(Text&, float from, float to, float seconds, const Sys::Action<>& complete,
                                    const Sys::Action<float>& update) {
    // Without an update callback a setter that does nothing takes its place, so the tween still
    // runs for its full time and `complete` is still called at the end.
    const auto tween = TweenSystem::To(
        update ? Core::DOSetter<float>(update) : [](float) {}, from, to, seconds);
    tween->On(Tween::Event::Complete, TweenCallback<>(complete));
    return tween;
}

static void Bind(ClassTable<Text>& type) {
    type.Function("DoFloatNumberTo", &DoFloatNumberTo)
        .Function("DoNumberTo", &DoNumberTo)
        .Variable("font", &Text::GetFont, &Text::SetFont)
        .Variable("text", &Text::GetText, &Text::SetText)
        .Variable("alignment", &Text::GetAlignment, &Text::SetAlignment)
        .Variable("fontSize", &Text::GetFontSize, &Text::SetFontSize)
        .Variable("lineSpacing", &Text::GetLineSpacing, &Text::SetLineSpacing)
        .ReadOnly("minWidth", &Text::GetMinWidth)
        .ReadOnly("preferredWidth", &Text::GetPreferredWidth)
        .ReadOnly("minHeight", &Text::GetMinHeight)
        .ReadOnly("preferredHeight", &Text::GetPreferredHeight);
}
EXPOSE(ClassTable, Text)

static void Bind(ClassTable<TextMesh>& type) {
    type.NoConstructor().Fields("text font fontSize offsetZ alignment anchor lineSpacing color");
}
EXPOSE(ClassTable, TextMesh)

EXPOSE_ENUM_VALUES("Engine.TextAnchor", TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight)

} // namespace Client

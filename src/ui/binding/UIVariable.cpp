/*
 * Moves a variable's value between its typed fields, its authored record and text. Each Convert
 * overload takes one kind of input and picks the field by the variable's type, then leaves it to
 * Write to compare, store and raise the event it was given. Because the conversion is finished
 * before Write starts, a text that can't be read leaves the old value and raises no event. Apart
 * from that, the variable counts the tables that hold it and drops its listeners with the last
 * one.
 */
#include "ui/binding/UIVariable.h"

#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"

#include <charconv>

namespace Kestrom {

// Nothing is described here, as tables store the Authored records in place of the variables.
ENGINE_DESCRIBE(UIVariable) {}

void UIVariable::Authored::Describe(TypeBuilder<Authored>& type) {
    type.Field("name", &Authored::name)
        .Field("type", &Authored::type)
        .Field("booleanValue", &Authored::booleanValue)
        .Field("integerValue", &Authored::integerValue)
        .Field("floatValue", &Authored::floatValue)
        .Field("stringValue", &Authored::stringValue)
        .Field("assetValue", &Authored::assetValue);
}

// Name and string are set even if their texts are empty, so HasValue is true for an authored
// string variable from the start.
UIVariable::UIVariable(const Authored& authored)
    : name(authored.name), stringValue(authored.stringValue), type(authored.type), booleanValue(authored.booleanValue),
      integerValue(authored.integerValue), floatValue(authored.floatValue), assetValue(authored.assetValue) {}

void UIVariable::JoinTable(const void* variable) {
    ObjectHeader::Hold(variable);
    if (variable) ++static_cast<UIVariable*>(const_cast<void*>(variable))->tables;
}

void UIVariable::LeaveTable(const void* variable) {
    auto* self = static_cast<UIVariable*>(const_cast<void*>(variable));
    // A listener that holds the variable, which in turn holds the listener, would keep both alive
    // for good; emptying the events breaks that circle. It must happen before LetGo, which may end
    // the variable.
    if (self && --self->tables == 0) self->OnValueChanged = self->OnValueInitialized = {};
    ObjectHeader::LetGo(variable);
}

// A missing string is stored as an empty one, so the difference between the two is lost on the way
// through content.
UIVariable::Authored UIVariable::ToAuthored() const {
    return {name.value_or(""), type, booleanValue, integerValue, floatValue, stringValue.value_or(""), assetValue};
}

// The type is fixed at construction, so at most one branch runs, and none for an asset. Write
// needs field and value of exactly the same type, hence the explicit conversions.
void UIVariable::Convert(bool value, const Sys::Action<>& event) {
    if (type == UIVariableType::Boolean) Write(booleanValue, value, event);
    if (type == UIVariableType::Integer) Write(integerValue, int64_t{value}, event);
    if (type == UIVariableType::Float) Write(floatValue, value ? 1.0f : 0.0f, event);
    if (type == UIVariableType::String) Write(stringValue, std::optional(Engine::ToText(value)), event);
}

void UIVariable::Convert(int64_t value, const Sys::Action<>& event) {
    if (type == UIVariableType::Boolean) Write(booleanValue, value != 0, event);
    if (type == UIVariableType::Integer) Write(integerValue, value, event);
    // Large numbers lose their last digits: 16777217 becomes 16777216, so writing it after
    // 16777216 changes nothing and raises no event.
    if (type == UIVariableType::Float) Write(floatValue, static_cast<float>(value), event);
    if (type == UIVariableType::String) Write(stringValue, std::optional(Engine::ToText(value)), event);
}

void UIVariable::Convert(float value, const Sys::Action<>& event) {
    if (type == UIVariableType::Boolean) Write(booleanValue, !Maths::Approximately(value, 0), event);
    // A plain cast of a float beyond the range of int64_t, such as 1e30, would be undefined.
    if (type == UIVariableType::Integer) Write(integerValue, Maths::Saturate<int64_t>(value), event);
    if (type == UIVariableType::Float) Write(floatValue, value, event);
    if (type == UIVariableType::String) Write(stringValue, std::optional(Engine::ToText(value)), event);
}

static int64_t ParseInteger(std::string_view text) {
    std::string_view digits = Trim(text);
    // from_chars accepts no plus sign, so one is taken off: "+5" gives 5. It stays on "+-5", which
    // would otherwise pass as -5 and now raises a FormatError.
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    int64_t value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (error == std::errc::result_out_of_range) throw OverflowError("too large: " + std::string(text));
    // Without the check of the end, "12a" would be read as 12. An empty text fails here as well.
    if (error != std::errc() || end != digits.data() + digits.size()) throw FormatError("no whole number: " + std::string(text));
    return value;
}

void UIVariable::Convert(const std::optional<std::string>& value, const Sys::Action<>& event) {
    const std::string text = value.value_or("");
    if (type == UIVariableType::Boolean) Write(booleanValue, ParseBool(text), event);
    if (type == UIVariableType::Integer) Write(integerValue, ParseInteger(text), event);
    if (type == UIVariableType::Float) Write(floatValue, ParseFloat(text), event);
    // Writes the value itself rather than text, so that a null string stays null.
    if (type == UIVariableType::String) Write(stringValue, value, event);
}

std::string UIVariable::ToText(std::string_view format) const {
    switch (type) {
    case UIVariableType::Boolean: return Engine::ToText(booleanValue, format);
    case UIVariableType::Integer: return Engine::ToText(integerValue, format);
    case UIVariableType::Float: return Engine::ToText(floatValue, format);
    case UIVariableType::String: return stringValue.value_or("");
    case UIVariableType::Asset: return assetValue.ToString();
    }
    // Reached if the type is none of the enumerators, as a number from content can be.
    return "";
}

} // namespace Kestrom

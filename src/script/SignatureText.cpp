/*
 * Writes parameter descriptions as readable signatures. The constructor keeps one text for each
 * parameter and one for the results, `Take` merges an overload that has one parameter more, and
 * `TextOf` calls itself for nested types. Names of classes, structs and enumerations pass through
 * the caller's naming function.
 */
#include "script/SignatureText.h"

#include "engine/object/text/Text.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"

namespace Script {

// `parameters[0]` describes the result, so the array needs `count + 1` entries. An `Out` parameter
// appears twice: with no other result, an `Out` number gives "(nil) -> number".
SignatureText::SignatureText(const Parameter* parameters, int count, Naming nameOf) : results(TextOf(parameters[0], nameOf)) {
    for (int i = 1; i <= count; ++i) {
        given.push_back(TextOf(parameters[i], nameOf));
        if (parameters[i].kind == Kind::Out) results += (results.empty() ? "" : ", ") + TextOf(*parameters[i].element, nameOf);
    }
}

bool SignatureText::Take(const SignatureText& longer) {
    if (longer.results != results || longer.given.size() != given.size() + 1) return false;
    // The second comparison allows for earlier merges, so overloads must come from short to long:
    // "(a)" takes "(a, b)" and becomes "(a, b?)", which can then take "(a, b, c)".
    for (size_t i = 0; i < given.size(); ++i)
        if (given[i] != longer.given[i] && given[i] != longer.given[i] + "?") return false;
    given.push_back(longer.given.back() + "?");
    return true;
}

std::string SignatureText::GetParameters() const {
    std::string text = "(";
    for (const std::string& parameter : given) text += (text.size() > 1 ? ", " : "") + parameter;
    return text + ")";
}

std::string SignatureText::TextOf(const Parameter& value, Naming nameOf, const Engine::Field* field) {
    switch (value.kind) {
    case Kind::Nothing: return "";
    case Kind::Bool: return "boolean";
    case Kind::Number: return "number";
    case Kind::Int64: return "int64";
    case Kind::Text: return "string";
    case Kind::Vector2: return "Vector2";
    case Kind::Vector3: return "Vector3";
    case Kind::Vector4: return "Vector4";
    case Kind::Quaternion: return "Quaternion";
    case Kind::Color: return "Color";
    case Kind::Ray: return "Ray";
    case Kind::Bounds: return "Bounds";
    case Kind::LayerMask: return "LayerMask";
    // Without a function for the enumeration, `field` must not be null. Nested calls don't pass it
    // on, so elements need their own.
    case Kind::Enumeration: return nameOf(NameOf(value.enumeration ? value.enumeration() : *field->type->enumeration));
    case Kind::Struct: return Engine::Replace(nameOf(value.value->Name()), "::", ".");
    case Kind::Object: return nameOf(Class::Of(value.type ? value.type() : *field->type->type)->fullName);
    case Kind::Type: return "type";
    case Kind::Array: return TextOf(*value.element, nameOf) + "[]";
    case Kind::Bytes: return "bytes";
    case Kind::Delegate: return "function" + SignatureText(value.value->parameters, value.value->count, nameOf).GetText();
    case Kind::Function: return "function";
    case Kind::Table: return "table";
    case Kind::Any: return "any";
    case Kind::Optional: return TextOf(*value.element, nameOf) + " or nil";
    case Kind::Rest: return "...";
    case Kind::Out: return "nil";
    }
    return "?";
}

} // namespace Script

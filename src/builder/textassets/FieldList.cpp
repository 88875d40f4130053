/*
 * Prints a sample of a type as it would stand in a text asset, taken from a newly created object.
 * For each field, ToJson writes the default and Explain adds the choices as a comment behind it.
 * Both follow the kind of the ValueType, after some types that they know by address. Explain
 * resizes lists inside the object, so a field's default must be written before it is explained.
 * The ordered JSON type keeps the fields of records in their declared order.
 */
#include "builder/textassets/FieldList.h"

#include "engine/graphics/Material.h"
#include "engine/object/text/Format.h"
#include "engine/particles/MinMax.h"

#include <nlohmann/json.hpp>

#include <charconv>

namespace Builder {

using namespace Engine;
using json = nlohmann::ordered_json;

namespace {

// Nothing checks the cast: T must be the type that is really stored there.
template <class T> json Number(const void* value) { return *static_cast<const T*>(value); }

// Uses as few digits as are needed to read the same float again.
json FloatToJson(float number) {
    char digits[32];
    // Going through text keeps 0.1f as 0.1; converted directly to double it would be written as
    // 0.10000000149011612.
    return json::parse(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

// Takes the memory as floats in a row, so 12 bytes give three numbers.
json FloatsToJson(const void* value, size_t size) {
    json numbers = json::array();
    for (size_t i = 0; i < size / sizeof(float); ++i) numbers.push_back(FloatToJson(static_cast<const float*>(value)[i]));
    return numbers;
}

const ValueType& materialValues = ValueTypeOf<std::vector<MaterialValue>>();                                // written by their names
const ValueType &minMaxCurve = ValueTypeOf<MinMaxCurve>(), &minMaxGradient = ValueTypeOf<MinMaxGradient>(); // a single value at first

// Writes the value at the address as content would have it, going down into lists and records. The
// checks by address come before the switch, or these types would be written by their kind.
json ToJson(const ValueType& type, void* value) {
    if (&type == &materialValues) return json::object();
    // ReadMinMax takes a lone number as a constant, so this form can be read back.
    if (&type == &minMaxCurve) return FloatToJson(static_cast<MinMaxCurve*>(value)->constantMax);
    if (&type == &minMaxGradient) return FloatsToJson(&static_cast<MinMaxGradient*>(value)->colorMax, sizeof(Color));
    switch (type.kind) {
    case Kind::Bool: return Number<bool>(value);
    case Kind::Int8: return Number<int8_t>(value);
    case Kind::UInt8: return Number<uint8_t>(value);
    case Kind::Int16: return Number<int16_t>(value);
    case Kind::UInt16: return Number<uint16_t>(value);
    case Kind::LayerMask:
    case Kind::Int32: return Number<int32_t>(value);
    case Kind::UInt32: return Number<uint32_t>(value);
    case Kind::Int64: return Number<int64_t>(value);
    case Kind::UInt64: return Number<uint64_t>(value);
    case Kind::Double: return Number<double>(value);
    case Kind::Text: return Number<std::string>(value);
    case Kind::Float: return FloatToJson(*static_cast<const float*>(value));
    case Kind::RectOffset: return std::vector<int>(static_cast<int*>(value), static_cast<int*>(value) + 4);
    case Kind::Color32: {
        const auto& color = *static_cast<const Color32*>(value);
        // Two hexadecimal digits each: 255, 128, 0, 255 becomes "#FF8000FF".
        return Format("#{0:X2}{1:X2}{2:X2}{3:X2}", color.r, color.g, color.b, color.a);
    }
    case Kind::Enumeration: {
        // Starts at zero because an enumeration may fill only the first type.size bytes. This
        // counts on the lowest byte coming first.
        int64_t number = 0;
        std::memcpy(&number, value, type.size);
        const Enumeration::Value* known = type.enumeration->Find(number);
        // A number without a name is written as it is.
        return known ? json(known->name) : json(number);
    }
    case Kind::Reference:
    // Null says nothing about what fits, so Explain gives the name of the type.
    case Kind::WeakReference: return nullptr;
    case Kind::Event: return json::array();
    case Kind::List:
    case Kind::Array: {
        json list = json::array();
        const auto [first, count] = type.items(value);
        // The element type is known only at run time, so the address advances by its size in
        // bytes.
        for (size_t i = 0; i < count; ++i) list.push_back(ToJson(*type.element, static_cast<char*>(first) + i * type.element->size));
        return list;
    }
    case Kind::AnimationCurve:
    case Kind::Gradient:
    case Kind::Record: {
        json record = json::object();
        for (const Field& field : *type.fields) record[std::string(field.name)] = ToJson(*field.type, field.In(value));
        return record;
    }
    // Every kind without a case above is taken for plain floats; a new kind that is made of
    // anything else needs its own case.
    default: return FloatsToJson(value, type.size);
    }
}

// Returns possible values that the default doesn't show.
std::string Explain(const ValueType& type, void* value) {
    if (&type == &materialValues) return "\"_Color\": \"#80FF80\", \"_MainTex\": \"./leaf.png\" and what else the shader declares";
    if (&type == &minMaxCurve || &type == &minMaxGradient) return "";
    switch (type.kind) {
    case Kind::Enumeration: {
        std::string names;
        for (const Enumeration::Value& one : type.enumeration->values) (names += names.empty() ? "" : ", ") += one.name;
        return names;
    }
    case Kind::Reference:
    case Kind::WeakReference: return std::string(type.type->name);
    case Kind::Event: return "listeners";
    case Kind::LayerMask: return "layers";
    case Kind::List: {
        // Emptying the list first makes the one element a new one, not the first of the defaults.
        // This changes the object.
        type.resize(value, 0), type.resize(value, 1);
        void* element = type.items(value).first;
        const std::string more = Explain(*type.element, element);
        // A list of references to Image gives "each Image". Records and elements without an
        // explanation show their JSON instead, so a list of integers gives "each 0".
        if (!type.element->fields && !more.empty()) return "each " + more;
        // The element has been explained by now, so lists directly in its fields already show one
        // element.
        return "each " + ToJson(*type.element, element).dump() + (more.empty() ? "" : " " + more);
    }
    case Kind::Record: {
        std::string all;
        // Fields that have nothing to explain are left out; the others are joined as "mode: A, B;
        // target: Image".
        for (const Field& field : *type.fields)
            if (const std::string more = Explain(*field.type, field.In(value)); !more.empty())
                all += (all.empty() ? "" : "; ") + std::string(field.name) + ": " + more;
        return all;
    }
    default: return "";
    }
}

// Returns the methods that authored listeners can call, those of bases last.
std::string Methods(const Type& type) {
    std::string names;
    for (const Type* owner = &type; owner; owner = owner->base)
        for (const Method& method : owner->methods) (names += names.empty() ? "" : ", ") += method.name;
    return names;
}

// As content names it: the full name if another type has the short one.
std::string_view NameOf(const Type& type) { return Type::Find(type.name) == &type ? type.name : type.fullName; }

} // namespace

std::string ListFields(const Type& type) {
    // Holds the object until the end, as the fields are read from its memory.
    const Ref<Sys::Object> fresh = type.Create();
    if (!fresh) throw std::runtime_error(std::string(type.name) + " is only a base of others");
    std::string text = "{ \"" + std::string(NameOf(type)) + "\": {\n";
    // Skipping by count needs the fields of Object to come first in the list of each type derived
    // from it.
    const size_t first = type.Is(Object::StaticType()) ? Object::StaticType().fields.size() : 0; // names are written elsewhere
    for (const Field& field : std::span(type.fields).subspan(first)) {
        text += "  " + json(field.name).dump() + ": " + ToJson(*field.type, field.In(fresh.Get())).dump();
        // The comma has to come before the explanation, or it would be part of the comment.
        if (&field != &type.fields.back()) text += ",";
        const std::string more = Explain(*field.type, field.In(fresh.Get()));
        text += more.empty() ? "\n" : "  // " + more + "\n";
    }
    const std::string methods = Methods(type);
    // The methods follow the closing braces as a comment, so the whole text can still be parsed as
    // JSON with comments.
    return text + "} }" + (methods.empty() ? "\n" : "  // methods: " + methods + "\n");
}

std::string ListTypes() {
    std::string names;
    // Types that can't be created are only bases, so each candidate is made once to find out and
    // dropped at once.
    for (const Type* type : Type::All())
        if (type->Is(Object::StaticType()) && type != &Object::StaticType() && type->Create()) (names += NameOf(*type)) += "\n";
    return names;
}

} // namespace Builder

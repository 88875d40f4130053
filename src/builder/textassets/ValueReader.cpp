/*
 * Converts JSON values to C++ fields in place, guided by the type description of each field.
 * ReadFields matches names to fields and Read chooses the conversion by kind; records and lists
 * lead back into both, so nested data is read recursively. ReadSpecial, ReadReference and
 * ReadEvent are left to the derived class, and ReadSpecial is asked before anything else. Errors
 * are reported at the value concerned and reading goes on, so one pass can show several mistakes.
 */
#include "builder/textassets/ValueReader.h"

#include "engine/object/text/Suggestion.h"

#include <charconv>

namespace Builder {

namespace {

// Returns nullopt so that functions with an optional result can report and return in one
// statement.
std::nullopt_t Expected(const std::string& what, const Authored& value) {
    value.Error("expected " + what);
    return std::nullopt;
}

// Writes only if the value fits; otherwise the target keeps what it had.
template <class T> void ReadNumber(const Authored& value, void* to) {
    if (!value->is_number())
        Expected("a number", value);
    else if (std::is_integral_v<T> && (!value->is_number_integer() || *value != json(value->get<T>())))
        Expected("a whole number of " + std::to_string(8 * sizeof(T)) + " bits", value);
    else
        *static_cast<T*>(to) = value->get<T>();
}

// Says which names there are, or, if there are many, which one was probably meant.
std::string Offer(std::string_view unknown, const std::vector<std::string_view>& known) {
    constexpr size_t few = 20;
    // With more than 20 names only the nearest is offered. If none is near, the full list follows
    // after all.
    if (const std::string nearest = known.size() > few ? Suggest(unknown, known) : ""; !nearest.empty()) return nearest;
    std::string all;
    // Gives ": expected A, B or C". The test for the first name precedes that for the last, so a
    // single name gets no "or".
    for (const std::string_view& name : known) (all += all.empty() ? ": expected " : &name == &known.back() ? " or " : ", ") += name;
    return all;
}

// Reads one of these names.
std::optional<int64_t> ReadName(const Authored& value, std::string_view what, std::span<const Enumeration::Value> known) {
    // The value must be a string; callers test that first.
    const std::string name = value->get<std::string>();
    const auto found = std::ranges::find(known, name, &Enumeration::Value::name);
    if (found != known.end()) return found->number;
    std::vector<std::string_view> names;
    for (const Enumeration::Value& one : known) names.push_back(one.name);
    value.Error("there is no " + std::string(what) + " \"" + name + "\"" + Offer(name, names));
    return {};
}

// Reads a name, a list of names whose numbers are combined, or a number.
std::optional<int64_t> ReadNames(const Authored& value, std::string_view what, std::span<const Enumeration::Value> known) {
    // A number is taken as it stands, without a check against the known ones. In a list, names of
    // numbers 1 and 4 give 5, an empty list gives 0, and one unknown name makes the whole list
    // fail.
    if (value->is_number_integer()) return value->get<int64_t>();
    if (value->is_string()) return ReadName(value, what, known);
    if (!value->is_array()) return Expected("a name, a list of names, or a number", value);
    int64_t all = 0;
    for (size_t i = 0; i < value->size(); ++i) {
        const auto one = ReadNames(value[i], what, known);
        if (!one) return {};
        all |= *one;
    }
    return all;
}

void ReadEnumeration(const Authored& value, const ValueType& type, void* to) {
    const auto number = ReadNames(value, type.enumeration->name, type.enumeration->values);
    // Copies as many bytes as the enumeration has from the start of the 64-bit number, which are
    // its low bytes on a little-endian machine.
    if (number) std::memcpy(to, &*number, type.size);
}

// Leaves out layers without a name, so the position in the result is not the layer's number.
std::vector<Enumeration::Value> Layers() {
    std::vector<Enumeration::Value> layers;
    for (int layer = 0; layer < 32; ++layer)
        if (const std::string_view name = LayerMask::LayerToName(layer); !name.empty()) layers.push_back({name, layer});
    return layers;
}

void ReadLayerMask(const Authored& value, LayerMask& to) {
    std::vector<Enumeration::Value> bits = Layers();
    // ReadNames combines numbers by OR, so indices must become bits first: layers 1 and 2 would
    // otherwise merge into 3. A plain number in the JSON is therefore a whole mask, not a layer.
    for (Enumeration::Value& one : bits) one.number = LayerMask::Bit(static_cast<int>(one.number));
    if (const auto mask = ReadNames(value, "layer", bits)) to.value = static_cast<int32_t>(*mask);
}

// Reads value types that consist of floats or, for `RectOffset`, of ints.
void ReadPlain(const Authored& value, const ValueType& type, void* to) {
    // The size gives the count, so 12 bytes take exactly 3 numbers. This also holds for the ints
    // of RectOffset, which are as large as floats.
    const size_t count = type.size / sizeof(float);
    const std::vector<float> numbers = ReadNumbers(value, count, count);
    // Copies element by element to convert each float to an int; memcpy would carry over the bits
    // of the floats. After an error the list is empty and nothing is written.
    if (type.kind == Kind::RectOffset)
        std::copy(numbers.begin(), numbers.end(), static_cast<int*>(to));
    else if (!numbers.empty())
        std::memcpy(to, numbers.data(), type.size);
}

void ReadQuaternion(const Authored& value, Quaternion& to) {
    const std::vector<float> numbers = ReadNumbers(value, 3, 4);
    // Three numbers are Euler angles, four are the components themselves. An empty list, after an
    // error, matches neither and leaves the rotation alone.
    if (numbers.size() == 3) to = Quaternion::Euler(numbers[0], numbers[1], numbers[2]);
    if (numbers.size() == 4) to = {numbers[0], numbers[1], numbers[2], numbers[3]};
}

// Reads [[time, value], [time, value, in, out], ...]
std::vector<Keyframe> ReadKeys(const Authored& value) {
    std::vector<Keyframe> keys;
    if (!value->is_array())
        Expected("a list of keys", value);
    else
        for (size_t i = 0; i < value->size(); ++i) {
            std::vector<float> numbers = ReadNumbers(value[i], 2, 4);
            if (numbers.empty()) continue;
            // Fills missing tangents with 0, so [time, value] gives a key that is flat on both
            // sides.
            numbers.resize(4);
            // The key is reported but still added, and the next one is compared with it.
            // Straighten divides by the distance in time, which is positive only if the times
            // rise.
            if (!keys.empty() && numbers[0] <= keys.back().time) value[i].Error("the key is not later than the one before it");
            keys.push_back({numbers[0], numbers[1], numbers[2], numbers[3]});
        }
    return keys;
}

// Makes the curve straight between keys.
void Straighten(std::vector<Keyframe>& keys) {
    // For [0, 0], [2, 1], [3, 3] the slopes are 0.5 and 2. The middle key first gets 0.5 on both
    // sides, then the next round replaces its outgoing tangent by 2. The last key keeps its slope
    // on both sides, and a single key is left unchanged.
    for (size_t i = 1; i < keys.size(); ++i) {
        const float slope = (keys[i].value - keys[i - 1].value) / (keys[i].time - keys[i - 1].time);
        keys[i - 1].outTangent = keys[i].inTangent = keys[i].outTangent = slope;
        if (i == 1) keys[0].inTangent = slope;
    }
}

// Reads [[time, value], ...]
template <class F> void ReadTimes(const Authored& value, F add) {
    if (!value->is_array()) return value.Error("expected a list of [time, value]");
    for (size_t i = 0; i < value->size(); ++i) {
        const json& pair = *value[i];
        if (!pair.is_array() || pair.size() != 2 || !pair[0].is_number())
            value[i].Error("expected [time, value]");
        else
            add(pair[0].get<float>(), value[i][1]);
    }
}

Gradient ReadGradient(const Authored& value) {
    Gradient gradient;
    if (value->contains("colors"))
        ReadTimes(value["colors"], [&](float time, const Authored& color) {
            // A colour that can't be read still yields a key, with the default colour.
            gradient.colorKeys.push_back({ReadColor(color).value_or(Color()), time});
        });
    if (value->contains("alphas"))
        ReadTimes(value["alphas"], [&](float time, const Authored& alpha) {
            // The key is added first, as ReadNumber writes straight into it; if that fails, alpha
            // keeps its default.
            gradient.alphaKeys.push_back({.time = time});
            ReadNumber<float>(alpha, &gradient.alphaKeys.back().alpha);
        });
    return gradient;
}

// Curves and gradients have short forms besides that of a record. Returns false if the value isn't in one.
bool ReadShortForm(const Authored& value, AnimationCurve& to) {
    // The form { "linear": [...] } must have no other entry, or the value is read as a record with
    // fields.
    const bool isLinear = value->is_object() && value->size() == 1 && value->contains("linear");
    if (!isLinear && !value->is_array()) return false;
    to.keys = ReadKeys(isLinear ? value["linear"] : value);
    if (isLinear) Straighten(to.keys);
    return true;
}
bool ReadShortForm(const Authored& value, Gradient& to) {
    // True only if the object holds nothing besides these two keys: "colors" with some third key
    // has size 2 but count 1, and is read as a record. An empty object passes as well and gives a
    // gradient without keys.
    if (!value->is_object() || value->size() != value->count("colors") + value->count("alphas")) return false;
    to = ReadGradient(value);
    return true;
}

} // namespace

// An empty result means that the value didn't fit and the error is reported. The kinds that use it
// ask for at least one number, so it can't be mistaken for a valid list.
std::vector<float> ReadNumbers(const Authored& value, size_t least, size_t most) {
    const bool fits = value->is_array() && value->size() >= least && value->size() <= most &&
                      std::all_of(value->begin(), value->end(), [](const json& number) { return number.is_number(); });
    if (fits) return value->get<std::vector<float>>();
    Expected((least == most ? "" : std::to_string(least) + " to ") + std::to_string(most) + " numbers", value);
    return {};
}

std::optional<Color> ReadColor(const Authored& value) {
    if (value->is_string()) {
        const std::string text = value->get<std::string>();
        uint32_t digits = 0;
        const char* end = text.data() + text.size();
        // Comparing the end pointer refuses strings in which parsing stops early, such as
        // "#12G456", which stops at the "G".
        if ((text.size() != 7 && text.size() != 9) || text[0] != '#' || std::from_chars(text.data() + 1, end, digits, 16).ptr != end)
            return Expected("\"#RRGGBB\" or \"#RRGGBBAA\"", value);
        // Six digits get an opaque alpha: "#FF8000" becomes FF8000FF, whose bytes from the top are
        // FF, 80, 00 and FF.
        if (text.size() == 7) digits = digits << 8 | 255;
        const auto part = [digits](int shift) { return static_cast<uint8_t>(digits >> shift); };
        return Color32{part(24), part(16), part(8), part(0)};
    }
    const std::vector<float> numbers = ReadNumbers(value, 3, 4);
    if (numbers.empty()) return {};
    return Color{numbers[0], numbers[1], numbers[2], numbers.size() == 4 ? numbers[3] : 1};
}

std::optional<int> ReadLayer(const Authored& value) {
    if (value->is_string()) {
        const auto named = ReadName(value, "layer", Layers());
        return named ? std::optional(static_cast<int>(*named)) : std::nullopt;
    }
    // Anything but a whole number becomes -1, which fails the range test below and so shares its
    // error.
    const int layer = value->is_number_integer() ? value->get<int>() : -1;
    if (layer >= 0 && layer < 32) return layer;
    return Expected("a layer's name, or its number from 0 to 31", value);
}

// Fields that the JSON doesn't mention keep their values, so defaults from construction survive.
// An unknown name is reported and the remaining fields are still read.
void ValueReader::ReadFields(const Authored& values, const std::vector<Field>& fields, void* owner, std::string_view ownerName) {
    if (!values->is_object()) return values.Error("expected { fields }");
    for (const auto& [name, unused] : values->items()) {
        const auto field = std::find_if(fields.begin(), fields.end(), [&](const Field& field) { return field.name == name; });
        if (field == fields.end()) {
            std::vector<std::string_view> names;
            for (const Field& known : fields) names.push_back(known.name);
            values[name].Error(std::string(ownerName) + " has no such field" + Suggest(name, names));
        } else
            Read(values[name], *field->type, field->In(owner));
    }
}

void ValueReader::Read(const Authored& value, const ValueType& type, void* to) {
    // Comes before the switch so that the derived class can accept forms that the kind alone
    // wouldn't allow, such as a string for a record.
    if (ReadSpecial(value, type, to)) return;
    switch (type.kind) {
    case Kind::Bool:
        if (value->is_boolean())
            *static_cast<bool*>(to) = value->get<bool>();
        else
            Expected("true or false", value);
        break;
    case Kind::Int8: return ReadNumber<int8_t>(value, to);
    case Kind::UInt8:
        if (value->is_boolean()) // lists of switches are lists of bytes
            *static_cast<uint8_t*>(to) = value->get<bool>();
        else
            ReadNumber<uint8_t>(value, to);
        break;
    case Kind::Int16: return ReadNumber<int16_t>(value, to);
    case Kind::UInt16: return ReadNumber<uint16_t>(value, to);
    case Kind::Int32: return ReadNumber<int32_t>(value, to);
    case Kind::UInt32: return ReadNumber<uint32_t>(value, to);
    case Kind::Int64: return ReadNumber<int64_t>(value, to);
    case Kind::UInt64: return ReadNumber<uint64_t>(value, to);
    case Kind::Float: return ReadNumber<float>(value, to);
    case Kind::Double: return ReadNumber<double>(value, to);
    case Kind::Text:
        if (value->is_string())
            *static_cast<std::string*>(to) = value->get<std::string>();
        else
            Expected("a text", value);
        break;
    case Kind::Vector2:
    case Kind::Vector3:
    case Kind::Vector4:
    case Kind::Matrix4x4:
    case Kind::Rect:
    case Kind::RectOffset:
    case Kind::Bounds:
    case Kind::Ray:
    case Kind::Plane: return ReadPlain(value, type, to);
    case Kind::Quaternion: return ReadQuaternion(value, *static_cast<Quaternion*>(to));
    case Kind::Color:
        if (const auto color = ReadColor(value)) *static_cast<Color*>(to) = *color;
        break;
    case Kind::Color32:
        if (const auto color = ReadColor(value)) *static_cast<Color32*>(to) = *color;
        break;
    case Kind::LayerMask: return ReadLayerMask(value, *static_cast<LayerMask*>(to));
    case Kind::Enumeration: return ReadEnumeration(value, type, to);
    case Kind::AnimationCurve:
        if (!ReadShortForm(value, *static_cast<AnimationCurve*>(to))) ReadFields(value, *type.fields, to, "a curve");
        break;
    case Kind::Gradient:
        if (!ReadShortForm(value, *static_cast<Gradient*>(to))) ReadFields(value, *type.fields, to, "a gradient");
        break;
    case Kind::Record: return ReadFields(value, *type.fields, to, "the record");
    case Kind::Reference:
    case Kind::WeakReference: return ReadReference(value, type, to);
    case Kind::Event: return ReadEvent(value, *static_cast<EngineEventBase*>(to));
    case Kind::List:
    case Kind::Array: return ReadElements(value, type, to);
    }
}

void ValueReader::ReadElements(const Authored& value, const ValueType& type, void* to) {
    if (!value->is_array()) return value.Error("expected a list");
    // Emptying the list first makes the elements new, so fields that the JSON omits start from
    // their defaults. Its final size is set before any element is read, as references may keep
    // addresses into it.
    if (type.resize) type.resize(to, 0), type.resize(to, value->size()); // removes older elements
    // Has to follow the resize, which may move the elements.
    const auto [first, count] = type.items(to);
    // A type without resize has a fixed count, which the JSON must match exactly.
    if (count != value->size()) return value.Error("expected " + std::to_string(count) + " elements");
    // The element type is known only at run time, so addresses are counted in bytes: with elements
    // of 12 bytes, the third starts at 24.
    for (size_t i = 0; i < count; ++i) Read(value[i], *type.element, static_cast<char*>(first) + i * type.element->size);
}

} // namespace Builder

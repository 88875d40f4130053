#include "script/Conversion.h"
#include "script/Lua.h"

#include <bit>
#include <charconv>
#include <cstring>
#include <map>
#include <memory>

// Protocol buffers: pb.load(descriptors), pb.encode(type, table), pb.decode(type, text), pb.enum(type, name or number), pb.clear().

namespace Script {

namespace {

// The numbers by which descriptors name the types of fields.
enum class Type {
    Double = 1,
    Float,
    Int64,
    UInt64,
    Int32,
    Fixed64,
    Fixed32,
    Bool,
    Text,
    Group,
    Message,
    Bytes,
    UInt32,
    Enum,
    SFixed32,
    SFixed64,
    SInt32,
    SInt64
};
enum class Wire { Varint, Eight, Sized, GroupStart, GroupEnd, Four };

Wire WireOf(Type type) {
    switch (type) {
    case Type::Double:
    case Type::Fixed64:
    case Type::SFixed64: return Wire::Eight;
    case Type::Float:
    case Type::Fixed32:
    case Type::SFixed32: return Wire::Four;
    case Type::Text:
    case Type::Message:
    case Type::Bytes: return Wire::Sized;
    default: return Wire::Varint;
    }
}

bool Is64Bit(Type type) {
    return type == Type::Int64 || type == Type::UInt64 || type == Type::Fixed64 || type == Type::SFixed64 || type == Type::SInt64;
}

struct Message;
struct Enumeration {
    std::map<std::string, int32_t, std::less<>> numbers;
    std::map<int32_t, std::string> names;
    int32_t first = 0; // the value of a field that isn't set
};
struct Field {
    std::string name, typeName, defaultText;
    int number = 0;
    Type type = Type::Int32;
    bool isList = false, isPacked = false;
    bool isInOneOf = false; // scripts must see which of several is set, so these have no defaults
    const Message* message = nullptr;
    const Enumeration* enumeration = nullptr;
};
struct Message {
    std::string name;
    std::vector<Field> fields;
    bool isMapEntry = false;

    const Field* Find(int number) const {
        for (const Field& field : fields)
            if (field.number == number) return &field;
        return nullptr;
    }
};

std::map<std::string, Message, std::less<>> messages;
std::map<std::string, Enumeration, std::less<>> enumerations;

class Input {
public:
    explicit Input(std::string_view bytes) : bytes(bytes) {}

    bool HasMore() const { return !bytes.empty(); }
    uint64_t Varint() {
        uint64_t value = 0;
        for (int shift = 0; shift < 70; shift += 7) {
            const auto byte = static_cast<uint8_t>(Take(1)[0]);
            value |= static_cast<uint64_t>(byte & 127) << (shift < 64 ? shift : 0);
            if (byte < 128) return value;
        }
        throw std::runtime_error("a number is too long");
    }
    template <class T> T Fixed() {
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    std::string_view Sized() { return Take(Varint()); }
    void Skip(Wire wire) {
        switch (wire) {
        case Wire::Varint: Varint(); break;
        case Wire::Eight: Take(8); break;
        case Wire::Four: Take(4); break;
        case Wire::Sized: Sized(); break;
        case Wire::GroupStart: SkipGroup(); break;
        default: throw std::runtime_error("no kind of value");
        }
    }
    // Calls `read` with the number and wire form of each field. It must skip what it doesn't read.
    void EachField(auto&& read) {
        while (HasMore()) {
            const uint64_t key = Varint();
            read(static_cast<int>(key >> 3), static_cast<Wire>(key & 7));
        }
    }

private:
    std::string_view bytes;

    void SkipGroup() {
        for (int open = 1; open > 0;) {
            const auto wire = static_cast<Wire>(Varint() & 7);
            if (wire == Wire::GroupStart)
                ++open;
            else if (wire == Wire::GroupEnd)
                --open;
            else
                Skip(wire);
        }
    }
    std::string_view Take(uint64_t count) {
        if (count > bytes.size()) throw std::runtime_error("the text is too short");
        const std::string_view taken = bytes.substr(0, count);
        bytes.remove_prefix(count);
        return taken;
    }
};

constexpr int deepest = 64;

void CheckDepth(int depth) {
    if (depth > deepest) throw std::runtime_error("messages lie too deep in each other");
}

// Descriptors are messages themselves. These are the numbers of their fields that matter here.
namespace Read {

// Defaults of bytes are stored escaped, as in source code: \n, \", \001.
std::string Unescaped(std::string_view text) {
    std::string bytes;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] != '\\' || at + 1 == text.size()) {
            bytes += text[at];
            continue;
        }
        constexpr std::string_view letters = "nrt", codes = "\n\r\t";
        const std::string_view digits = text.substr(++at, 3);
        unsigned char code;
        if (const auto [end, error] = std::from_chars(digits.begin(), digits.end(), code, 8); error == std::errc()) {
            bytes += static_cast<char>(code);
            at += static_cast<size_t>(end - digits.begin()) - 1;
        } else {
            const size_t letter = letters.find(text[at]);
            bytes += letter == std::string_view::npos ? text[at] : codes[letter];
        }
    }
    return bytes;
}

Field FieldOf(Input input, bool isProto3) {
    Field field;
    bool isOptional = false, isPacked = isProto3;
    input.EachField([&](int number, Wire wire) {
        switch (number) {
        case 1: field.name = input.Sized(); break;
        case 3: field.number = static_cast<int>(input.Varint()); break;
        case 4: field.isList = input.Varint() == 3; break;
        case 5: field.type = static_cast<Type>(input.Varint()); break;
        case 6: field.typeName = input.Sized().substr(1); break;
        case 7: field.defaultText = input.Sized(); break;
        case 8: {
            Input options(input.Sized());
            options.EachField([&](int option, Wire form) { option == 2 ? isPacked = options.Varint() : (options.Skip(form), false); });
            break;
        }
        case 9: input.Varint(), field.isInOneOf = true; break;
        case 17: isOptional = input.Varint(); break;
        default: input.Skip(wire);
        }
    });
    field.isInOneOf = field.isInOneOf && !isOptional;
    field.isPacked = field.isList && isPacked && WireOf(field.type) != Wire::Sized;
    if (field.type == Type::Bytes) field.defaultText = Unescaped(field.defaultText);
    return field;
}

void EnumerationOf(Input input, const std::string& scope) {
    std::string name;
    Enumeration enumeration;
    input.EachField([&](int number, Wire wire) {
        if (number == 1)
            name = scope + std::string(input.Sized());
        else if (number == 2) {
            Input value(input.Sized());
            std::string text;
            int32_t content = 0;
            value.EachField([&](int part, Wire form) {
                if (part == 1)
                    text = value.Sized();
                else if (part == 2)
                    content = static_cast<int32_t>(value.Varint());
                else
                    value.Skip(form);
            });
            if (enumeration.numbers.empty()) enumeration.first = content;
            enumeration.numbers[text] = content;
            enumeration.names.emplace(content, text);
        } else
            input.Skip(wire);
    });
    enumerations[name] = std::move(enumeration);
}

void MessageOf(Input input, const std::string& scope, bool isProto3, int depth = 0) {
    CheckDepth(depth);
    Message message;
    std::vector<std::string_view> messagesInside, enumerationsInside;
    input.EachField([&](int number, Wire wire) {
        switch (number) {
        case 1: message.name = scope + std::string(input.Sized()); break;
        case 2: message.fields.push_back(FieldOf(Input(input.Sized()), isProto3)); break;
        case 3: messagesInside.push_back(input.Sized()); break;
        case 4: enumerationsInside.push_back(input.Sized()); break;
        case 7: {
            Input options(input.Sized());
            options.EachField(
                [&](int option, Wire form) { option == 7 ? message.isMapEntry = options.Varint() : (options.Skip(form), false); });
            break;
        }
        default: input.Skip(wire);
        }
    });
    for (const std::string_view inside : messagesInside) MessageOf(Input(inside), message.name + ".", isProto3, depth + 1);
    for (const std::string_view inside : enumerationsInside) EnumerationOf(Input(inside), message.name + ".");
    message.isMapEntry = message.isMapEntry && message.Find(1) && message.Find(2);
    std::string name = message.name;
    messages[std::move(name)] = std::move(message);
}

void FileOf(Input input) {
    std::string scope;
    std::vector<std::string_view> messagesInside, enumerationsInside;
    bool isProto3 = false;
    input.EachField([&](int number, Wire wire) {
        switch (number) {
        case 2: scope = std::string(input.Sized()) + "."; break;
        case 4: messagesInside.push_back(input.Sized()); break;
        case 5: enumerationsInside.push_back(input.Sized()); break;
        case 12: isProto3 = input.Sized() == "proto3"; break;
        default: input.Skip(wire);
        }
    });
    for (const std::string_view inside : messagesInside) MessageOf(Input(inside), scope, isProto3);
    for (const std::string_view inside : enumerationsInside) EnumerationOf(Input(inside), scope);
}

} // namespace Read

// Connects fields with the types that they name, which may come from another load.
void Link() {
    for (auto& [name, message] : messages) {
        for (Field& field : message.fields) {
            const auto inner = messages.find(field.typeName);
            const auto enumeration = enumerations.find(field.typeName);
            field.message = inner == messages.end() ? nullptr : &inner->second;
            field.enumeration = enumeration == enumerations.end() ? nullptr : &enumeration->second;
        }
    }
}

const Message& MessageAt(lua_State* state, int at) {
    const auto found = messages.find(ReadText(state, at));
    if (found == messages.end()) throw std::runtime_error("no message type '" + std::string(ReadText(state, at)) + "'");
    return found->second;
}

void MakeRoom(lua_State* state, int depth) {
    CheckDepth(depth);
    if (!lua_checkstack(state, 8)) throw std::runtime_error("too many values");
}

// Errors name the field and the type in which they happened. Only the innermost one is named.
struct FieldError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
void InField(const Message& message, const Field& field, auto&& work) {
    try {
        work();
    } catch (const FieldError&) {
        throw;
    } catch (const std::exception& error) {
        throw FieldError(message.name + "." + field.name + ": " + error.what());
    }
}

uint64_t ToZigZag(int64_t value) { return static_cast<uint64_t>(value) << 1 ^ static_cast<uint64_t>(value >> 63); }
int64_t FromZigZag(uint64_t value) { return static_cast<int64_t>(value >> 1) ^ -static_cast<int64_t>(value & 1); }

// 64-bit values don't work as keys of a table. If a number can't hold them exactly, they become the text that `tostring` returns.
struct LargeKey {
    static void Push(lua_State* state, uint64_t value, bool isSigned) {
        constexpr uint64_t exact = 1ull << 53;
        if (isSigned && value + exact <= 2 * exact)
            PushNumber(state, static_cast<double>(static_cast<int64_t>(value)));
        else if (!isSigned && value <= exact)
            PushNumber(state, static_cast<double>(value));
        else
            PushText(state, isSigned ? std::to_string(static_cast<int64_t>(value)) + "LL" : std::to_string(value) + "ULL");
    }
    static std::optional<uint64_t> Parse(std::string_view text) {
        int64_t negative = 0;
        uint64_t value = 0;
        const bool isNegative = text.starts_with('-');
        const auto [end, error] =
            isNegative ? std::from_chars(text.begin(), text.end(), negative) : std::from_chars(text.begin(), text.end(), value);
        const std::string_view rest(end, text.end());
        if (error != std::errc() || (!rest.empty() && rest != "LL" && rest != "ULL")) return {};
        return isNegative ? static_cast<uint64_t>(negative) : value;
    }
};

class Encoder {
public:
    std::string bytes;

    // Encodes the table at that index.
    void Encode(lua_State* state, int at, const Message& message, int depth) {
        MakeRoom(state, depth);
        if (!lua_istable(state, at)) RaiseWrong(state, at, "table");
        for (const Field& field : message.fields) {
            lua_getfield(state, at, field.name.c_str());
            if (!lua_isnil(state, -1)) InField(message, field, [&] { EncodeField(state, lua_gettop(state), field, depth); });
            lua_pop(state, 1);
        }
    }

private:
    void Varint(uint64_t value) {
        for (; value >= 128; value >>= 7) bytes += static_cast<char>(value | 128);
        bytes += static_cast<char>(value);
    }
    template <class T> void Fixed(T value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof(T)); }
    void Key(const Field& field, Wire wire) { Varint(static_cast<uint64_t>(field.number) << 3 | static_cast<uint64_t>(wire)); }
    void Sized(const Encoder& inner) { Varint(inner.bytes.size()), bytes += inner.bytes; }

    void EncodeField(lua_State* state, int at, const Field& field, int depth) {
        if (!field.isList) {
            Key(field, WireOf(field.type));
            return EncodeValue(state, at, field, depth);
        }
        if (!lua_istable(state, at)) RaiseWrong(state, at, "table");
        if (field.message && field.message->isMapEntry) return EncodeMap(state, at, field, depth);
        const int count = static_cast<int>(lua_objlen(state, at));
        Encoder packed;
        for (int i = 1; i <= count; ++i) {
            lua_rawgeti(state, at, i);
            if (!field.isPacked) Key(field, WireOf(field.type));
            (field.isPacked ? packed : *this).EncodeValue(state, lua_gettop(state), field, depth);
            lua_pop(state, 1);
        }
        if (field.isPacked && count) Key(field, Wire::Sized), Sized(packed);
    }

    void EncodeMap(lua_State* state, int at, const Field& field, int depth) {
        const Field &key = *field.message->Find(1), &value = *field.message->Find(2);
        for (lua_pushnil(state); lua_next(state, at); lua_pop(state, 1)) {
            const int top = lua_gettop(state);
            Encoder entry;
            entry.Key(key, WireOf(key.type));
            PushKey(state, top - 1, key);
            entry.EncodeValue(state, top + 1, key, depth);
            lua_pop(state, 1);
            entry.Key(value, WireOf(value.type));
            entry.EncodeValue(state, top, value, depth);
            Key(field, Wire::Sized), Sized(entry);
        }
    }

    // Pushes a copy, as reading a number as text would change the key. Large numbers are texts.
    static void PushKey(lua_State* state, int at, const Field& key) {
        if (Is64Bit(key.type) && lua_type(state, at) == LUA_TSTRING)
            if (const auto number = LargeKey::Parse(ReadText(state, at))) return void(PushUInt64(state, *number));
        lua_pushvalue(state, at);
    }

    void EncodeValue(lua_State* state, int at, const Field& field, int depth) {
        switch (field.type) {
        case Type::Double: return Fixed(ReadNumber(state, at));
        case Type::Float: return Fixed(static_cast<float>(ReadNumber(state, at)));
        case Type::Int64: return Varint(static_cast<uint64_t>(ReadInt64(state, at)));
        case Type::UInt64: return Varint(ReadUInt64(state, at));
        case Type::Int32: return Varint(static_cast<uint64_t>(static_cast<int64_t>(ReadInt(state, at))));
        case Type::UInt32: return Varint(ReadUInt(state, at));
        case Type::Fixed64: return Fixed(ReadUInt64(state, at));
        case Type::SFixed64: return Fixed(ReadInt64(state, at));
        case Type::Fixed32: return Fixed(ReadUInt(state, at));
        case Type::SFixed32: return Fixed(ReadInt(state, at));
        case Type::SInt32: return Varint(ToZigZag(ReadInt(state, at)));
        case Type::SInt64: return Varint(ToZigZag(ReadInt64(state, at)));
        case Type::Bool: return Varint(ReadBool(state, at));
        case Type::Enum: return Varint(static_cast<uint64_t>(static_cast<int64_t>(EnumValue(state, at, field))));
        case Type::Text:
        case Type::Bytes: {
            const std::string_view text = ReadBytes(state, at);
            Varint(text.size());
            bytes += text;
            return;
        }
        case Type::Message: {
            if (!field.message) throw std::runtime_error("no message type '" + field.typeName + "'");
            Encoder inner;
            inner.Encode(state, at, *field.message, depth + 1);
            return Sized(inner);
        }
        default: throw std::runtime_error("groups are not supported");
        }
    }

    static int32_t EnumValue(lua_State* state, int at, const Field& field) {
        if (lua_type(state, at) != LUA_TSTRING || !field.enumeration) return ReadInt(state, at);
        const auto found = field.enumeration->numbers.find(ReadText(state, at));
        if (found == field.enumeration->numbers.end()) throw std::runtime_error("no value '" + std::string(ReadText(state, at)) + "'");
        return found->second;
    }
};

template <class T> T Parse(std::string_view text) {
    T value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// Pushes the value of a field that isn't set: its default, an empty table for lists and maps, nil for messages.
void PushDefault(lua_State* state, const Field& field) {
    const std::string_view text = field.defaultText;
    if (field.isList) return lua_newtable(state);
    if (field.isInOneOf) return lua_pushnil(state);
    switch (field.type) {
    case Type::Message:
    case Type::Group: return lua_pushnil(state);
    case Type::Text:
    case Type::Bytes: PushText(state, text); break;
    case Type::Bool: PushBool(state, text == "true"); break;
    case Type::UInt64:
    case Type::Fixed64: PushUInt64(state, Parse<uint64_t>(text)); break;
    case Type::Int64:
    case Type::SFixed64:
    case Type::SInt64: PushInt64(state, Parse<int64_t>(text)); break;
    case Type::Enum: {
        if (!field.enumeration) return lua_pushnumber(state, 0);
        const auto named = field.enumeration->numbers.find(text);
        PushNumber(state, named == field.enumeration->numbers.end() ? field.enumeration->first : named->second);
        break;
    }
    default: PushNumber(state, Parse<double>(text));
    }
}

class Decoder {
public:
    // Pushes the decoded table.
    void Decode(lua_State* state, Input input, const Message& message, int depth) {
        // Even an empty message fills a table with defaults, so the number of fields is limited.
        if (message.fields.size() >= fieldsLeft) throw std::runtime_error("too many messages");
        fieldsLeft -= message.fields.size() + 1;
        lua_createtable(state, 0, static_cast<int>(message.fields.size()));
        for (const Field& field : message.fields) {
            PushDefault(state, field);
            lua_setfield(state, -2, field.name.c_str());
        }
        Merge(state, input, message, depth);
    }

private:
    size_t fieldsLeft = 2 << 20; // of all messages in a text

    // Decodes into the table on top of the stack.
    void Merge(lua_State* state, Input input, const Message& message, int depth) {
        MakeRoom(state, depth);
        const int table = lua_gettop(state);
        input.EachField([&](int number, Wire wire) {
            const Field* field = message.Find(number);
            if (!field) return input.Skip(wire);
            InField(message, *field, [&] { DecodeField(state, table, input, *field, wire, depth); });
        });
    }

    void DecodeField(lua_State* state, int table, Input& input, const Field& field, Wire wire, int depth) {
        const bool isPacked = field.isList && wire == Wire::Sized && WireOf(field.type) != Wire::Sized;
        if (!isPacked && wire != WireOf(field.type)) throw std::runtime_error("another kind of value than declared");
        if (field.isList) return AddToList(state, table, input, field, isPacked, depth);
        if (field.message) {
            lua_getfield(state, table, field.name.c_str());
            const bool isPart = lua_istable(state, -1); // an earlier part of the same message
            if (isPart) Merge(state, Input(input.Sized()), *field.message, depth + 1);
            lua_pop(state, 1);
            if (isPart) return;
        }
        PushValue(state, input, field, depth);
        lua_setfield(state, table, field.name.c_str());
    }

    void AddToList(lua_State* state, int table, Input& input, const Field& field, bool isPacked, int depth) {
        lua_getfield(state, table, field.name.c_str());
        const int list = lua_gettop(state);
        if (field.message && field.message->isMapEntry)
            DecodeEntry(state, list, input, field, depth);
        else {
            int count = static_cast<int>(lua_objlen(state, list));
            Input several(isPacked ? input.Sized() : std::string_view());
            Input& from = isPacked ? several : input;
            for (bool more = !isPacked || several.HasMore(); more; more = several.HasMore()) {
                PushValue(state, from, field, depth);
                lua_rawseti(state, list, ++count);
            }
        }
        lua_settop(state, list - 1);
    }

    void DecodeEntry(lua_State* state, int map, Input& input, const Field& field, int depth) {
        const Field& key = *field.message->Find(1);
        PushValue(state, input, field, depth);
        lua_getfield(state, -1, key.name.c_str());
        if (const int at = lua_gettop(state); Is64Bit(key.type)) {
            const bool isSigned = key.type != Type::UInt64 && key.type != Type::Fixed64;
            LargeKey::Push(state, isSigned ? static_cast<uint64_t>(ReadInt64(state, at)) : ReadUInt64(state, at), isSigned);
            lua_replace(state, at);
        }
        lua_getfield(state, -2, field.message->Find(2)->name.c_str());
        lua_rawset(state, map);
    }

    void PushValue(lua_State* state, Input& input, const Field& field, int depth) {
        switch (field.type) {
        case Type::Double: PushNumber(state, input.Fixed<double>()); break;
        case Type::Float: PushNumber(state, input.Fixed<float>()); break;
        case Type::Int64: PushInt64(state, static_cast<int64_t>(input.Varint())); break;
        case Type::UInt64: PushUInt64(state, input.Varint()); break;
        case Type::Enum:
        case Type::Int32: PushNumber(state, static_cast<int32_t>(input.Varint())); break;
        case Type::UInt32: PushNumber(state, static_cast<uint32_t>(input.Varint())); break;
        case Type::Fixed64: PushUInt64(state, input.Fixed<uint64_t>()); break;
        case Type::SFixed64: PushInt64(state, input.Fixed<int64_t>()); break;
        case Type::Fixed32: PushNumber(state, input.Fixed<uint32_t>()); break;
        case Type::SFixed32: PushNumber(state, input.Fixed<int32_t>()); break;
        case Type::SInt32: PushNumber(state, static_cast<int32_t>(FromZigZag(input.Varint()))); break;
        case Type::SInt64: PushInt64(state, FromZigZag(input.Varint())); break;
        case Type::Bool: PushBool(state, input.Varint()); break;
        case Type::Text:
        case Type::Bytes: PushText(state, input.Sized()); break;
        case Type::Message:
            if (!field.message) throw std::runtime_error("no message type '" + field.typeName + "'");
            Decode(state, Input(input.Sized()), *field.message, depth + 1);
            break;
        default: throw std::runtime_error("groups are not supported");
        }
    }
};

int LoadTypes(lua_State* state) {
    Input input(ReadBytes(state, 1));
    input.EachField([&](int number, Wire wire) { number == 1 ? Read::FileOf(Input(input.Sized())) : input.Skip(wire); });
    Link();
    return 0;
}

int EncodeTable(lua_State* state) {
    Encoder encoder;
    encoder.Encode(state, 2, MessageAt(state, 1), 0);
    return PushText(state, encoder.bytes);
}

int DecodeText(lua_State* state) {
    Decoder().Decode(state, Input(lua_isnil(state, 2) ? "" : ReadBytes(state, 2)), MessageAt(state, 1), 0);
    return 1;
}

// Converts a name to its number, or a number to its name. The result is nil for unknown ones.
int ConvertEnum(lua_State* state) {
    const auto found = enumerations.find(ReadText(state, 1));
    if (found == enumerations.end()) throw std::runtime_error("no enumeration '" + std::string(ReadText(state, 1)) + "'");
    const Enumeration& enumeration = found->second;
    if (lua_type(state, 2) == LUA_TSTRING) {
        const auto value = enumeration.numbers.find(ReadText(state, 2));
        return value == enumeration.numbers.end() ? PushNothing(state) : PushNumber(state, value->second);
    }
    const auto value = enumeration.names.find(ReadInt(state, 2));
    return value == enumeration.names.end() ? PushNothing(state) : PushText(state, value->second);
}

int Clear(lua_State*) {
    messages.clear();
    enumerations.clear();
    return 0;
}

} // namespace

int OpenPb(lua_State* state) {
    Clear(state);
    constexpr luaL_Reg functions[] = {{"load", Guarded<LoadTypes>},
                                      {"encode", Guarded<EncodeTable>},
                                      {"decode", Guarded<DecodeText>},
                                      {"enum", Guarded<ConvertEnum>},
                                      {"clear", Clear},
                                      {nullptr, nullptr}};
    lua_newtable(state);
    luaL_register(state, nullptr, functions);
    return 1;
}

} // namespace Script

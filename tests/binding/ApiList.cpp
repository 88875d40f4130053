#include "binding/ApiList.h"

#include "binding/ModuleTree.h"
#include "engine/object/Type.h"
#include "engine/object/text/Text.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"

#include <algorithm>
#include <map>
#include <set>

using Script::Class;
using Script::Kind;
using Script::Parameter;
using Script::Role;

namespace {

// The name under which scripts find each type, by its full name.
std::map<std::string, std::string, std::less<>> PathsByName() {
    std::map<std::string, std::string, std::less<>> paths;
    const auto add = [&](std::string_view module) {
        return [&paths, module](std::string_view name, const std::string& fullName) {
            paths.emplace(fullName, (module.empty() ? "" : std::string(module) + ".") + std::string(name));
        };
    };
    for (const auto& row : Client::ModuleTree::Rows()) Client::ModuleTree::Each(row.module, row.classes, add(row.module));
    Client::ModuleTree::Each("Engine", Client::ModuleTree::OnRequire(), add("Engine"));
    return paths;
}

std::string PathOf(const std::string& fullName) {
    static const auto paths = PathsByName();
    const auto found = paths.find(fullName);
    return found == paths.end() ? fullName : found->second;
}

std::string FunctionOf(const Script::ValueType& delegate);

// Variables that a class describes for scenes leave their type to the field.
std::string TextOf(const Parameter& value, const Engine::Field* field = nullptr) {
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
    case Kind::Enumeration: return PathOf(Script::NameOf(value.enumeration ? value.enumeration() : *field->type->enumeration));
    case Kind::Struct: return Engine::Replace(PathOf(value.value->Name()), "::", ".");
    case Kind::Object: return PathOf(Class::Of(value.type ? value.type() : *field->type->type)->fullName);
    case Kind::Type: return "type";
    case Kind::Array: return TextOf(*value.element) + "[]";
    case Kind::Bytes: return "bytes";
    case Kind::Delegate: return FunctionOf(*value.value);
    case Kind::Function: return "function";
    case Kind::Table: return "table";
    case Kind::Any: return "any";
    case Kind::Optional: return TextOf(*value.element) + " or nil";
    case Kind::Rest: return "...";
    case Kind::Out: return "nil";
    }
    return "?";
}

struct Signature {
    std::vector<std::string> given;
    std::string results;

    Signature(const Parameter* parameters, int count) : results(TextOf(parameters[0])) {
        for (int i = 1; i <= count; ++i) {
            given.push_back(TextOf(parameters[i]));
            if (parameters[i].kind == Kind::Out) results += (results.empty() ? "" : ", ") + TextOf(*parameters[i].element);
        }
    }
    // Whether the other one only has a further parameter. It is then one that may be left out.
    bool Take(const Signature& longer) {
        if (longer.results != results || longer.given.size() != given.size() + 1) return false;
        for (size_t i = 0; i < given.size(); ++i)
            if (given[i] != longer.given[i] && given[i] != longer.given[i] + "?") return false;
        given.push_back(longer.given.back() + "?");
        return true;
    }
    std::string Text() const {
        std::string text = "(";
        for (const std::string& parameter : given) text += (text.size() > 1 ? ", " : "") + parameter;
        return text + ")" + (results.empty() ? "" : " -> " + results);
    }
};

std::string FunctionOf(const Script::ValueType& delegate) { return "function" + Signature(delegate.parameters, delegate.count).Text(); }

// The functions of one name.
void AddFunctions(const Script::Member* first, const std::string& path, const std::string& object, std::set<std::string>& lines) {
    std::vector<const Script::Member*> overloads;
    for (; first; first = first->next) overloads.push_back(first);
    std::ranges::stable_sort(overloads, {}, &Script::Member::count);
    std::vector<std::pair<std::string, Signature>> functions;
    for (const Script::Member* member : overloads) {
        const std::string name = (member->hasObject ? object + ":" : path + ".") + member->name;
        const Signature signature(member->parameters, member->count);
        if (std::ranges::none_of(functions, [&](auto& known) { return known.first == name && known.second.Take(signature); }))
            functions.emplace_back(name, signature);
    }
    for (const auto& [name, signature] : functions) lines.insert(name + signature.Text());
}

// What a class offers, as authors write it: "Engine.Camera.main", "camera.fieldOfView", "camera:Render()".
std::set<std::string> LinesOf(const Class& type) {
    const std::string path = PathOf(type.fullName);
    std::string object = path.substr(0, path.find('<'));
    object = object.substr(object.rfind('.') + 1);
    for (size_t i = 0; i < object.size() && std::isupper(object[i]) && (i == 0 || !std::islower(object[i + 1])); ++i)
        object[i] = static_cast<char>(std::tolower(object[i])); // "UIJoystick": "uiJoystick"

    struct Variable {
        std::string type;
        bool isRead = false, isWritten = false;
    };
    std::map<std::string, Variable> variables;
    const auto add = [&](const Script::Member& member, const std::string& name, const Parameter& value, bool isSetter) {
        Variable& variable = variables[(member.hasObject ? object : path) + name];
        (isSetter ? variable.isWritten : variable.isRead) = true;
        const Engine::Field* field = type.type ? type.type->FindField(member.name) : nullptr;
        if (variable.type.empty()) variable.type = (member.call == &Script::PushEvent ? "event " : "") + TextOf(value, field);
    };
    std::set<std::string> lines;
    for (const Script::Member* member : type.members) {
        const std::string name = member->name;
        switch (member->role) {
        case Role::Get:
        case Role::StaticGet: add(*member, "." + name, member->parameters[0], false); break;
        case Role::Set:
        case Role::StaticSet: add(*member, "." + name, member->parameters[1], true); break;
        case Role::Indexer: {
            const bool isSetter = name == "set_Item";
            add(*member, "[" + TextOf(member->parameters[1]) + "]", member->parameters[isSetter ? 2 : 0], isSetter);
            break;
        }
        default:
            const bool onlyExplains = member->role == Role::Constructor && member->count && member->parameters[1].kind == Kind::Rest;
            if (!name.starts_with("__") && !onlyExplains) AddFunctions(member, path, object, lines);
        }
    }
    for (const auto& [name, variable] : variables)
        lines.insert(name + ": " + variable.type + (!variable.isWritten ? ", read only" : !variable.isRead ? ", write only" : ""));
    for (const auto& [name, delegate] : type.delegates) lines.insert(path + "." + name + "(" + FunctionOf(*delegate) + ")");
    return lines;
}

} // namespace

std::string ApiList() {
    std::map<std::string, const Class*> classes;
    for (const Class* type : Class::All()) classes[PathOf(type->fullName)] = type;
    std::set<std::string> onRequire;
    Client::ModuleTree::Each("Engine", Client::ModuleTree::OnRequire(),
                             [&](std::string_view, const std::string& fullName) { onRequire.insert(fullName); });
    std::string text;
    classes.erase("Waker"); // another test's
    for (const auto& [path, type] : classes) {
        text += "\n" + path;
        if (const Class* base = type->Base()) text += ": " + PathOf(base->fullName);
        if (onRequire.contains(type->fullName)) text += ", after require \"" + path + "\"";
        text += "\n";
        for (const auto& [name, number] : type->constants)
            text += "    " + path + "." + name + " = " + std::to_string(static_cast<int>(number)) + "\n";
        for (const std::string& line : LinesOf(*type)) text += "    " + line + "\n";
    }
    return text;
}

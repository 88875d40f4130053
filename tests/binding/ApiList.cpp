/*
 * Builds a text of what scripts can reach, from the class tables that the binder has filled. Types
 * are known there by full name, so a map made from the module tree first turns each into the path
 * that scripts write. For each class the members are sorted into variables and functions, getters
 * and setters are joined, and the lines go into a set, which orders them and drops repeats. The
 * result therefore doesn't depend on the order of registration, and it can be compared as text.
 */
#include "binding/ApiList.h"

#include "binding/ModuleTree.h"
#include "engine/object/Type.h"
#include "engine/object/text/Text.h"
#include "script/ClassTable.h"
#include "script/SignatureText.h"

#include <algorithm>
#include <map>
#include <set>

using Script::Class;
using Script::Kind;
using Script::Parameter;
using Script::Role;
using Script::SignatureText;

namespace {

// The name under which scripts find each type, by its full name.
std::map<std::string, std::string, std::less<>> PathsByName() {
    std::map<std::string, std::string, std::less<>> paths;
    const auto add = [&](std::string_view module) {
        return [&paths, module](std::string_view name, const std::string& fullName) {
            // emplace keeps the first path of a type that is listed more than once, so the modules
            // go before the classes that need a require.
            paths.emplace(fullName, (module.empty() ? "" : std::string(module) + ".") + std::string(name));
        };
    };
    for (const auto& row : Client::ModuleTree::Rows()) Client::ModuleTree::Each(row.module, row.classes, add(row.module));
    Client::ModuleTree::Each("Engine", Client::ModuleTree::OnRequire(), add("Engine"));
    return paths;
}

std::string PathOf(const std::string& fullName) {
    // Built on the first call and kept, so the module tree is walked once. A type that no module
    // lists keeps its full name.
    static const auto paths = PathsByName();
    const auto found = paths.find(fullName);
    return found == paths.end() ? fullName : found->second;
}

std::string TextOf(const Parameter& value, const Engine::Field* field = nullptr) { return SignatureText::TextOf(value, &PathOf, field); }

// The functions of one name.
void AddFunctions(const Script::Member* first, const std::string& path, const std::string& object, std::set<std::string>& lines) {
    std::vector<const Script::Member*> overloads;
    for (; first; first = first->next) overloads.push_back(first);
    // Shorter overloads come first, so that a longer one can be offered to a signature already
    // kept. The sort is stable, which leaves overloads of equal length in their registered order.
    std::ranges::stable_sort(overloads, {}, &Script::Member::count);
    std::vector<std::pair<std::string, SignatureText>> functions;
    for (const Script::Member* member : overloads) {
        const std::string name = (member->hasObject ? object + ":" : path + ".") + member->name;
        const SignatureText signature(member->parameters, member->count, &PathOf);
        // Take may fold the new signature into a known one of the same name. An entry is added
        // when none accepts it.
        if (std::ranges::none_of(functions, [&](auto& known) { return known.first == name && known.second.Take(signature); }))
            functions.emplace_back(name, signature);
    }
    for (const auto& [name, signature] : functions) lines.insert(name + signature.GetText());
}

// What a class offers, as authors write it: "Engine.Camera.main", "camera.fieldOfView", "camera:Render()".
std::set<std::string> LinesOf(const Class& type) {
    const std::string path = PathOf(type.fullName);
    // Makes the name of an example object: "Engine.Camera" gives "Camera" and then "camera". Type
    // arguments are cut off first, as they may contain dots themselves.
    std::string object = path.substr(0, path.find('<'));
    object = object.substr(object.rfind('.') + 1);
    // Lowers the leading capitals but stops at one that begins a word: in "UIJoystick" the J
    // stays, because a small letter follows it. At the last letter, i + 1 reads the string's
    // closing null, which is no small letter.
    for (size_t i = 0; i < object.size() && std::isupper(object[i]) && (i == 0 || !std::islower(object[i + 1])); ++i)
        object[i] = static_cast<char>(std::tolower(object[i])); // "UIJoystick": "uiJoystick"

    struct Variable {
        std::string type;
        bool isRead = false, isWritten = false;
    };
    // Keyed by the written name, so a getter and a setter registered apart end up in one line. The
    // type is taken from whichever comes first.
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
        // Slot 1 holds the index. The value is the result in slot 0 when reading and the argument
        // in slot 2 when writing.
        case Role::Indexer: {
            const bool isSetter = name == "set_Item";
            add(*member, "[" + TextOf(member->parameters[1]) + "]", member->parameters[isSetter ? 2 : 0], isSetter);
            break;
        }
        default:
            // A constructor whose first argument takes whatever is passed is left out of the list,
            // and so are names that start with two underscores.
            const bool onlyExplains = member->role == Role::Constructor && member->count && member->parameters[1].kind == Kind::Rest;
            if (!name.starts_with("__") && !onlyExplains) AddFunctions(member, path, object, lines);
        }
    }
    for (const auto& [name, variable] : variables)
        lines.insert(name + ": " + variable.type + (!variable.isWritten ? ", read only" : !variable.isRead ? ", write only" : ""));
    for (const auto& [name, delegate] : type.delegates)
        lines.insert(path + "." + name + "(" + TextOf({.kind = Kind::Delegate, .value = delegate}) + ")");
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
        // The line break in front gives a blank line before each class, the first one included.
        // Whoever puts a heading above this text relies on that.
        text += "\n" + path;
        if (const Class* base = type->Base()) text += ": " + PathOf(base->fullName);
        // The set holds full names, so it is asked for the full name and not for the path that is
        // printed.
        if (onRequire.contains(type->fullName)) text += ", after require \"" + path + "\"";
        text += "\n";
        for (const auto& [name, number] : type->constants)
            text += "    " + path + "." + name + " = " + std::to_string(static_cast<int>(number)) + "\n";
        for (const std::string& line : LinesOf(*type)) text += "    " + line + "\n";
    }
    return text;
}

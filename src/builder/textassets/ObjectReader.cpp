#include "builder/textassets/ObjectReader.h"

#include "builder/importers/Importer.h"
#include "builder/textassets/MinMaxReader.h"
#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/EngineEvent.h"
#include "engine/object/text/Suggestion.h"
#include "engine/object/text/Text.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cctype>
#include <ranges>

namespace Builder {

// The single key is the type's name and its value holds the fields. An unknown name and a known
// type that doesn't derive from the wanted one get different messages; either way the result is
// null and the error is already reported, so callers just leave the field alone.
const Type* TypeOf(const Authored& value, const Type& wanted) {
    if (!value->is_object() || value->size() != 1) return value.Error("expected { \"Type\": { fields } }"), nullptr;
    const std::string name = value->begin().key();
    const Type* type = Type::Find(name);
    if (type && type->Is(wanted)) return type;
    if (type) return value.Error(name + " is no " + std::string(wanted.name)), nullptr;
    value.Error(WhyUnknown(name, wanted));
    return nullptr;
}

// Expects a name for which Type::Find gave nothing. If types of that name exist all the same, the
// short name is ambiguous and their full names are offered; otherwise the suggestion is drawn from
// the wanted type and those derived from it.
std::string WhyUnknown(const std::string& type, const Type& wanted) {
    std::string namesakes;
    for (const Type* one : Type::All())
        if (one->name == type) namesakes += (namesakes.empty() ? "" : " or ") + std::string(one->fullName);
    if (!namesakes.empty()) return "several types are called " + type + ": write " + namesakes;
    std::vector<std::string_view> names = {wanted.name};
    for (const Type* one : wanted.Derived()) names.push_back(one->name);
    return "there is no type " + type + Suggest(type, names);
}

ObjectReader::~ObjectReader() {
    for (const Ref<Sys::Object>& object : made)
        if (auto* engineObject = Cast<Object>(object)) Objects::End(*engineObject);
}

// Fills an object and registers it under its name in the scope. Inline parts come through here
// too, by way of ReadFields and ReadReference, so calls nest.
Ref<Sys::Object> ObjectReader::Make(const Type& type, const std::string& name, const Authored& fields) {
    const Ref<Sys::Object> object = type.Create();
    if (!object) return fields.Error(std::string(type.name) + " is only a base of others"), nullptr;
    // Must come before ReadFields: parts made while reading the fields then follow their owner in
    // the list, and Finish relies on this when it walks the list backwards.
    made.push_back(object);
    auto* named = Cast<Object>(object);
    if (named) named->name = name;
    ReadFields(fields, type.fields, object.Get(), type.name);
    if (const auto* material = Cast<Material>(object)) CheckNames(*material, fields);
    // Takes the name from the object rather than the parameter, as the fields may have set another
    // one. Inline parts are made with an empty name and can be found by "@" only under a name from
    // their fields.
    if (named) scope->objects.emplace_back(named->name, named);
    return object;
}

void ObjectReader::FinishScope() {
    // Goes by index and asks for the size each time, because a task can append to the list: a
    // listener's argument such as "@Main/Door" is queued only while ReadListenerMethod runs.
    // Iterators would not survive that growth.
    for (size_t i = 0; i < scope->tasks.size(); ++i) {
        const auto task = scope->tasks[i]; // a copy, as it may add others
        task();
    }
}

void ObjectReader::Finish() {
    FinishScope();
    for (const Ref<Sys::Object>& object : made | std::views::reverse) // parts before their owners
        if (const auto afterRestore = object->GetType().afterRestore) afterRestore(*object);
}

// For a file "assets/ui/login.prefab", "./Icon.png" gives "assets/ui/icon.png", whereas
// "models/Tree.glb" gives "assets/models/tree.glb" wherever it is written. Names under "builtin/"
// get no prefix. The result is in lower case, so references match whatever case they are written
// in.
std::string ObjectReader::PathOf(std::string_view reference, const std::string& from) {
    std::string path(reference);
    if (path.starts_with("./"))
        path = from.substr(0, from.rfind('/')) + path.substr(1);
    else if (!path.starts_with("builtin/"))
        path = "assets/" + path;
    return ToLower(path);
}

const AssetCatalog::Entry* ObjectReader::Find(const std::string& asset) {
    lookUps.insert(asset);
    const auto entry = catalog.assets.find(asset);
    return entry == catalog.assets.end() ? nullptr : &entry->second;
}

// The order of the cases matters: scene objects and render settings are written without a type, so
// they must be caught before TypeOf would take their first key for one. A string with "@" is put
// off until FinishScope, as its object may not exist yet; that task keeps the address of the field
// and a reference to its type, and both must last until then.
void ObjectReader::ReadReference(const Authored& value, const ValueType& type, void* to) {
    const Type& wanted = *type.type;
    if (value->is_null())
        type.set(to, nullptr);
    else if (value->is_object() && &wanted == &SceneObject::StaticType())
        type.set(to, MakeSceneObject(value).Get());
    else if (value->is_object() && &wanted == &RenderSettings::StaticType()) // for a scene, as there is no other kind
        type.set(to, Make(wanted, "", value).Get());
    else if (value->is_object()) {
        const Type* named = TypeOf(value, wanted);
        if (named) type.set(to, Make(*named, "", value[value->begin().key()]).Get());
    } else if (!value->is_string())
        value.Error("expected the path of an asset, { \"Type\": { fields } } or null");
    else if (value->get<std::string>().starts_with('@'))
        scope->tasks.push_back([=, this, &type] { type.set(to, FindHere(value, *type.type)); });
    else
        type.set(to, FindElsewhere(value->get<std::string>(), value, wanted));
}

// Returns the object itself or its component, whichever has the type.
static Object* Fitting(Object* object, const Type& wanted) {
    if (object->GetType().Is(wanted)) return object;
    auto* sceneObject = Cast<SceneObject>(object);
    return sceneObject ? sceneObject->GetComponent(wanted) : nullptr;
}

// Collects all matches at the end of a path, as siblings may share a name.
static void Follow(Object* from, std::string_view path, const Type& wanted, std::vector<Object*>& found) {
    // The path is used up, so this object is the one meant, provided that it or one of its
    // components has the wanted type.
    if (path.empty()) {
        if (Object* fitting = Fitting(from, wanted)) found.push_back(fitting);
        return;
    }
    const auto* parent = Cast<SceneObject>(from);
    // For "Door/Knob" the end is 4: children called "Door" are followed with "Knob" as the rest.
    // At "Knob" there is no slash, so the end is the path's size and the rest becomes empty, which
    // ends the descent. Clamping keeps substr within the text.
    const size_t end = std::min(path.find('/'), path.size());
    for (const Ref<SceneObject>& child : parent ? parent->Children() : std::span<const Ref<SceneObject>>())
        if (child->name == path.substr(0, end)) Follow(child.Get(), path.substr(std::min(end + 1, path.size())), wanted, found);
}

// Finds "@Main/Door", an object of this file, or its component of the wanted type.
Object* ObjectReader::FindHere(const Authored& value, const Type& wanted) const {
    // "@Main/Door" is split into "Main", which is sought among the objects of the scope, and
    // "Door", which Follow seeks below them. For "@Main" alone the rest is empty, and the object
    // itself is matched.
    const std::string path = value->get<std::string>().substr(1), first = path.substr(0, path.find('/'));
    const std::string_view rest = std::string_view(path).substr(std::min(first.size() + 1, path.size()));
    std::vector<Object*> found;
    for (const auto& [name, object] : scope->objects)
        if (name == first) Follow(object, rest, wanted, found);
    // Objects outside the scene give way only if a scene object or component matches as well;
    // alone, they remain valid targets.
    const auto isInScene = [](Object* object) { return Cast<SceneObject>(object) || Cast<Component>(object); };
    if (std::ranges::any_of(found, isInScene)) // the scene itself has the name of its file
        std::erase_if(found, [&](Object* object) { return !isInScene(object); });
    if (found.size() == 1) return found[0];
    // The target may belong to a template that could not be copied into this hierarchy. That
    // failure has been reported, so a second error about its consequence is left out.
    const auto mayHoldIt = [&](const SceneObject* object) { return object->transform->GetRoot()->sceneObject->name == first; };
    if (found.empty() && std::ranges::any_of(lackingTemplate, mayHoldIt)) return nullptr;
    const std::string what = std::string(wanted.name) + " \"" + path + "\" in this file";
    value.Error(found.empty() ? "there is no " + what
                              : "there is more than one " + what + ": give the one that is meant a name that its siblings lack");
    return nullptr;
}

// Explains why there is no such asset. The file may be of a kind that can't be imported, or lie in another folder.
std::string ObjectReader::WhyMissing(const std::string& reference) const {
    // Drops the part after "#", as only the file decides whether an importer exists.
    const std::filesystem::path file = reference.substr(0, reference.find('#'));
    if (file.has_extension() && !Importer::For(file))
        return "\"" + reference + "\" is of no kind that can be used: save sounds as .ogg or .wav, pictures as .png or .jpg";
    // The name keeps its leading slash, so "/leaf.png" matches "assets/trees/leaf.png" but not
    // "assets/oakleaf.png". PathOf always yields a slash, so rfind finds one. The search reads the
    // catalog directly and leaves lookUps as it was.
    const std::string path = PathOf(file.string()), name = path.substr(path.rfind('/'));
    const auto isNamesake = [&](const auto& entry) { return entry.first.ends_with(name); };
    const auto other = std::ranges::find_if(catalog.assets, isNamesake);
    // Cuts off the first folder, since PathOf puts "assets/" in front again: "assets/ui/leaf.png"
    // is offered as "ui/leaf.png".
    return "there is no \"" + reference + "\"" +
           (other == catalog.assets.end() ? "" : ". Did you mean \"" + other->first.substr(other->first.find('/') + 1) + "\"?");
}

Object* ObjectReader::FindElsewhere(const std::string& reference, const Authored& where, const Type& wanted) {
    const std::string path = PathOf(reference.substr(0, reference.find('#')));
    const std::string part = reference.find('#') == std::string::npos ? "" : reference.substr(reference.find('#') + 1);
    const Ref<Object> builtin = BuiltinAssets::Find(path);
    if (builtin && builtin->GetType().Is(wanted)) return StandInFor({path, builtin->name, &builtin->GetType()});
    if (!builtin && !Find(path)) return where.Error(WhyMissing(reference)), nullptr;
    // Also reached by a built-in asset of the wrong type, as the catalog may list a fitting object
    // under the same path.
    Object* found = FindIn(path, part, wanted);
    if (const auto* whole = found || !wanted.Is(Component::StaticType()) ? nullptr : FindIn(path, part, SceneObject::StaticType()))
        if (const Type* type = FindComponent(path, wanted)) found = StandInFor(notes.standIns.at(whole), *type);
    // A broken asset yields null without a message here. Find can't return null at this point,
    // because a path that is neither built in nor in the catalog has returned above.
    if (!found && !builtin && Find(path)->isBroken) return nullptr;
    if (!found) return where.Error("\"" + reference + "\" holds no " + std::string(wanted.name)), nullptr;
    references.try_emplace(path, where);
    return found;
}

// Returns the type itself, or the component that comes with it.
static const Type* Bringing(const Type& type, const Type& wanted) {
    // Searches depth first through the required types, so a component counts even if it is brought
    // along by one that another requires.
    if (type.Is(wanted)) return &type;
    for (const Type* required : type.required)
        if (const Type* found = Bringing(*required, wanted)) return found;
    return nullptr;
}

// Entries that are no object, are empty or name an unknown type are passed over without an error.
// Only the first key of an entry is looked at.
const Type* ObjectReader::FindType(const json& components, const Type& wanted) {
    for (const json& component : components)
        if (const Type* type = component.is_object() && !component.empty() ? Type::Find(component.begin().key()) : nullptr)
            if (const Type* found = Bringing(*type, wanted)) return found;
    return nullptr;
}

// Returns the type of the component on the topmost object of a template, which may come from the template that it copies.
const Type* ObjectReader::FindComponent(std::string asset, const Type& wanted) {
    // Follows the chain of copied templates upwards. The set of seen assets ends the loop if
    // templates copy each other in a circle.
    for (std::set<std::string> seen; Find(asset) && seen.insert(asset).second;) {
        templates.insert(asset);
        const std::vector<Described> objects = catalog.describe(asset);
        if (objects.empty()) break;
        const Authored& object = objects[0].fields;
        if (const Type* found = FindType(*object["components"], wanted)) return found;
        const Authored copied = object["prefab"];
        if (!copied->is_string()) break;
        // Resolves "./" beside the template just read, not beside the file being read, since each
        // template keeps its own meaning of it.
        asset = PathOf(copied->get<std::string>(), asset);
    }
    return nullptr;
}

Object* ObjectReader::FindIn(const std::string& asset, std::string_view part, const Type& wanted) {
    const AssetCatalog::Entry* entry = Find(asset);
    if (!entry) return nullptr;
    // Returns the first object from this index on that has the type and, if a part is given, the
    // name. Without a part the name doesn't matter.
    const auto findFrom = [&](size_t first) -> Object* {
        for (const auto& [name, type] : entry->objects | std::views::drop(first))
            if (type->Is(wanted) && (part.empty() || part == name)) return StandInFor({asset, name, type});
        return nullptr;
    };
    Object* named = part.empty() ? nullptr : findFrom(1); // a sprite has the name of its picture, which needs none to be found
    // Falls back to the whole list, as the first object may be named explicitly too.
    return named ? named : findFrom(0);
}

Object* ObjectReader::StandInFor(const Link& target, const Type& type) {
    Ref<Object>& standIn = standIns[{target.asset, target.name, &type}];
    if (!standIn) {
        standIn = Cast<Object>(type.Create());
        notes.standIns[standIn.Get()] = target;
    }
    return standIn.Get();
}

void ObjectReader::ReadEvent(const Authored& value, EngineEventBase& to) {
    if (!value->is_array()) return value.Error("expected a list of listeners");
    // Sizes the list once before reading, because the tasks below and those of "@" targets hold
    // addresses of its elements.
    to.authored.assign(value->size(), {});
    for (size_t i = 0; i < to.authored.size(); ++i) {
        AuthoredListener& listener = to.authored[i];
        int mode = 0;
        for (const auto& [key, unused] : value[i]->items())
            if (key == "target")
                Read(value[i][key], ValueTypeOf<Ref<Object>>(), &listener.target);
            else if (key == "method")
                Read(value[i][key], ValueTypeOf<std::string>(), &listener.method);
            else if (key == "mode")
                Read(value[i][key], ValueTypeOf<int>(), &mode);
            else if (key != "argument")
                value[i][key].Error("a listener has no such field");
        listener.mode = static_cast<AuthoredListener::Mode>(mode);
        // Queued after the target was read, so the task of an "@" target runs before this one. The
        // argument has to wait as well, as only the method tells its type.
        scope->tasks.push_back([this, value = value[i], &listener] { ReadListenerMethod(value, listener); });
    }
}

// Runs when the target exists. Finds the component with the method, and the type of the argument.
void ObjectReader::ReadListenerMethod(const Authored& value, AuthoredListener& listener) {
    if (!listener.target) return value.Error("the listener has no target");
    // The object named as target comes first; if it is a scene object without such a method, its
    // first component that has one becomes the target instead.
    const Method* method = listener.target->GetType().FindMethod(listener.method);
    if (auto* sceneObject = Cast<SceneObject>(listener.target.Get()); sceneObject && !method)
        for (const Ref<Component>& component : sceneObject->Components())
            if (!method && (method = component->GetType().FindMethod(listener.method))) listener.target = component;
    if (!method) return value.Error("the target has no method \"" + listener.method + "\"");
    if (value->contains("argument")) ReadArgument(value["argument"], method->argument, listener.argument);
}

// A method without an argument has no kind, which is turned into List and so ends in the error of
// the default case.
void ObjectReader::ReadArgument(const Authored& value, std::optional<Kind> kind, Argument& to) {
    const auto read = [&]<class T>(T empty) {
        // Selects the variant's alternative first; std::get would throw if the variant still held
        // another type. An "@" reference is written later to this same address.
        to = empty;
        Read(value, ValueTypeOf<T>(), &std::get<T>(to));
    };
    switch (kind.value_or(Kind::List)) {
    case Kind::Float: return read(0.0f);
    case Kind::Int32: return read(0);
    case Kind::Bool: return read(false);
    case Kind::Text: return read(std::string());
    case Kind::Vector2: return read(Vector2());
    case Kind::Reference: return read(Ref<Sys::Object>());
    default: value.Error("the method takes no argument");
    }
}

// Returning true tells Read that the value is dealt with, even if that meant reporting an error.
// Material values come before the test for "bake", so a shader property of that name is still read
// as a property.
bool ObjectReader::ReadSpecial(const Authored& value, const ValueType& type, void* to) {
    if (&type == &ValueTypeOf<std::vector<MaterialValue>>()) {
        ReadMaterialValues(value, *static_cast<std::vector<MaterialValue>*>(to));
        return true;
    }
    if (value->is_object() && value->contains("bake")) {
        ReadBake(value, type, to);
        return true;
    }
    if (ReadMinMax(value, type, to)) return true;
    return type.kind == Kind::Record && value->is_string() && ReadAssetName(value, *type.fields, to);
}

// Only notes the bake and the address to fill. The name in the value must be that of the bake
// belonging to the field's type; it does not choose among several.
void ObjectReader::ReadBake(const Authored& value, const ValueType& type, void* to) {
    const Bake* bake = Bake::For(type);
    if (!bake) return value.Error("the builder can't work out this field");
    if (const Authored name = value["bake"]; *name != std::string(bake->name))
        return name.Error("this field takes the bake \"" + std::string(bake->name) + "\"");
    CheckParameters(value, bake->parameters);
    bakes.push_back({bake, value, to});
}

static bool IsPath(const json& value) { // and no colour
    return value.is_string() && !value.get<std::string>().starts_with('#') &&
           value.get<std::string>().find_first_of("./@") != std::string::npos;
}

// Reads { "_Color": "#80FF80", "_Cutoff": 0.5, "_MainTex": "./leaf.png", "_MainTex_ST": [2, 2, 0, 0] }
void ObjectReader::ReadMaterialValues(const Authored& values, std::vector<MaterialValue>& to) {
    if (!values->is_object()) return values.Error("expected { \"_Name\": value }");
    // Sized in advance, since a texture given by "@" is written through the address of its element
    // in FinishScope.
    to.assign(values->size(), {});
    for (auto property = to.begin(); const auto& [name, content] : values->items()) {
        const Authored value = values[name];
        property->name = name;
        if (content.is_number())
            property->numbers = {content.get<float>()};
        else if (content.is_array()) {
            // ReadNumbers returns an empty list after an error, which leaves the property without
            // numbers. [1, 0.5, 0] becomes [1, 0.5, 0, 1].
            property->numbers = ReadNumbers(value, 1, 4);
            if (property->numbers.size() == 3) property->numbers.push_back(1); // alpha may be missing, as in other colours
        } else if (content.is_string() && content.get<std::string>().starts_with('#')) {
            const Color color = ReadColor(value).value_or(Color());
            property->numbers = {color.r, color.g, color.b, color.a};
        } else if (content.is_string() && !IsPath(content))
            value.Error("expected numbers, a colour such as \"#80FF80\", or the path of a texture");
        else
            Read(value, ValueTypeOf<Ref<Texture>>(), &property->texture);
        ++property;
    }
}

// The words are views into the text, so the text must outlive the set.
static std::set<std::string_view> WordsOf(std::string_view text) {
    const auto isLetter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    std::set<std::string_view> words;
    for (auto at = text.begin(); at != text.end();) {
        const auto start = std::find_if(at, text.end(), isLetter);
        at = std::find_if_not(start, text.end(), isLetter);
        words.emplace(start, at);
    }
    return words;
}

// Returns what a property of a shader is, by its line "@property _Color color 1 1 1 1"; "" if it has none.
static std::string_view KindOf(std::string_view shader, const std::string& name) {
    // The space after the name keeps "_Main" from matching "_MainTex".
    const size_t line = shader.find("@property " + name + " ");
    if (line == shader.npos) return "";
    // 11 counts "@property " and the space after the name. With "_Color" 17 characters are
    // skipped, which leaves "color 1 1 1 1" and thus the kind "color".
    const std::string_view rest = shader.substr(line + 11 + name.size());
    return rest.substr(0, rest.find_first_of(" \n"));
}

// This is only a warning, as scripts may change the material's shader or read its values themselves.
void ObjectReader::CheckNames(const Material& material, const Authored& fields) {
    const auto shader = notes.standIns.find(material.GetShader());
    if (shader == notes.standIns.end() || !catalog.assets.contains(shader->second.asset)) return;
    const std::vector<Described> described = catalog.describe(shader->second.asset);
    const std::string text = described.empty() ? "" : described[0].fields->value("text", "");
    const std::set<std::string_view> words = WordsOf(text);
    // A name counts as known if it occurs anywhere in the shader's text as a whole word.
    // Suggestions are limited to words with the same first character.
    const auto check = [&](const std::string& name, const Authored& where) {
        if (text.empty() || words.contains(name)) return;
        std::vector<std::string_view> alike;
        std::ranges::copy_if(words, std::back_inserter(alike), [&](std::string_view word) { return word.starts_with(name[0]); });
        where.Warning("the shader " + shader->second.name + " does not know \"" + name + "\"" + Suggest(name, alike));
    };
    const Authored values = fields["values"], keywords = fields["keywords"];
    if (values->is_object())
        for (const auto& [name, value] : values->items()) {
            check(name, values[name]);
            const std::string_view kind = KindOf(text, name);
            // Warns if exactly one side is a texture: "./leaf.png" for a "color", or 0.5 for a
            // "texture". Null is accepted for either kind.
            if (!kind.empty() && !value.is_null() && (IsPath(value) || value.is_object()) != kind.starts_with("texture"))
                values[name].Warning("the shader " + shader->second.name + " takes a " + std::string(kind) + " here");
        }
    for (size_t i = 0; keywords->is_array() && i < keywords->size(); ++i)
        if (keywords[i]->is_string()) check(keywords[i]->get<std::string>(), keywords[i]);
}

// Reads the name of an asset that the client loads when needed: a source's path, or "bundle:asset".
bool ObjectReader::ReadAssetName(const Authored& value, const std::vector<Field>& fields, void* to) {
    // Recognizes the record by the names of its first two fields, which must both be of type
    // std::string for the casts below. False sends other records back to the general reading.
    if (fields.size() < 2 || fields[0].name != "bundleName" || fields[1].name != "assetName") return false;
    const std::string text = value->get<std::string>(), path = PathOf(text);
    std::string bundle, asset;
    // "ui:login.prefab" gives bundle "ui" and asset "login.prefab" without a look at the catalog.
    // A path takes its bundle from the catalog's entry, and its file name in lower case becomes
    // the asset.
    if (const size_t colon = text.find(':'); colon != std::string::npos)
        bundle = text.substr(0, colon), asset = text.substr(colon + 1);
    else if (const AssetCatalog::Entry* entry = Find(path))
        bundle = entry->bundle, asset = path.substr(path.rfind('/') + 1);
    else
        value.Error(WhyMissing(text));
    *static_cast<std::string*>(fields[0].In(to)) = bundle;
    *static_cast<std::string*>(fields[1].In(to)) = asset;
    // True even after an error, or Read would go on to report that the string is no record.
    return true;
}

} // namespace Builder

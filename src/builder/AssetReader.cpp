#include "builder/AssetReader.h"

#include "engine/content/BundleFormat.h"
#include "engine/graphics/Material.h"
#include "engine/object/EngineEvent.h"

#include <algorithm>

namespace Builder {

// A text file describes one object, named after the file: "assets/ui/Leaf.mat" gives "Leaf", and
// "a.b.mat" gives "a.b", as the last dot counts. A wrong type yields an empty list, with the error
// already reported by TypeOf.
std::vector<Described> DescribeText(const std::string& path, const Authored& content) {
    if (content->is_null()) return {}; // a syntax error, already reported
    const Type* type = TypeOf(content, Object::StaticType());
    if (!type) return {};
    const std::string file = path.substr(path.rfind('/') + 1);
    return {{file.substr(0, file.rfind('.')), type, content[content->begin().key()], {}}};
}

// Returns null after reporting the error itself, so callers just stop and need not report again.
const Type* TypeOf(const Authored& value, const Type& wanted) {
    if (!value->is_object() || value->size() != 1) return value.Error("expected { \"Type\": { fields } }"), nullptr;
    const std::string name = value->begin().key();
    const Type* type = Type::Find(name);
    if (type && type->Is(wanted)) return type;
    // Looking at all short names tells an ambiguous name from an unknown one, so that the message
    // can ask for the full name.
    const bool isShared = std::ranges::any_of(Type::All(), [&](const Type* type) { return type->name == name; });
    if (!type)
        value.Error(isShared ? "several types are called " + name + ": write it in full" : "there is no type " + name);
    else
        value.Error(name + " is no " + std::string(wanted.name));
    return nullptr;
}

// The order of the steps matters: all objects are made first, then the queued references are
// resolved, then afterRestore runs on complete objects, and the records are written last.
Asset AssetReader::ReadAsset(const std::string& path, const std::vector<Described>& objects, const Catalog& catalog) {
    AssetReader reader(path, catalog);
    std::vector<Ref<Object>> main;
    for (const Described& object : objects) {
        main.push_back(Cast<Object>(reader.Make(*object.type, object.name, object.fields)));
        if (!object.data.empty()) reader.notes.data[main.back().Get()] = object.data;
    }
    // Running an entry can queue another, as when an event argument is itself an '@' reference.
    // Hence the index and the size read anew on each turn; iterators could be invalidated.
    for (size_t i = 0; i < reader.later.size(); ++i) reader.later[i]();
    // Goes backwards because Make lists an object before the parts in its fields. With a holder at
    // 0 and its part at 1, the part is finished first and the holder finds it ready.
    for (size_t i = reader.made.size(); i-- > 0;)
        if (const Type& type = reader.made[i]->GetType(); type.afterRestore) type.afterRestore(*reader.made[i]);

    Asset asset{path};
    for (const Ref<Object>& object : main)
        if (object) asset.objects.push_back(RecordWriter::Write(*object, reader.notes));
    return asset;
}

Ref<Sys::Object> AssetReader::Make(const Type& type, const std::string& name, const Authored& fields) {
    const Ref<Sys::Object> object = type.Create();
    if (!object) return fields.Error(std::string(type.name) + " is only a base of others"), nullptr;
    // Must come before ReadFields: the backward pass in ReadAsset relies on holders preceding
    // their parts. The list also keeps parts alive while plain pointers to them are in use.
    made.push_back(object);
    if (auto* named = Cast<Object>(object)) named->name = name;
    ReadFields(fields, type.fields, object.Get(), type.name);
    return object;
}

// { "Type": { fields } }
Ref<Sys::Object> AssetReader::MakePart(const Authored& value, const Type& wanted) {
    const Type* type = TypeOf(value, wanted);
    return type ? Make(*type, "", value[value->begin().key()]) : nullptr;
}

// Skips the leading '@' and returns the first object made that has both the name and a fitting
// type, so objects of unrelated types may share a name. It sees just what has been made so far,
// which is why ReadReference delays the call.
Sys::Object* AssetReader::FindHere(const Authored& value, const Type& wanted) const {
    const std::string name = value->get<std::string>().substr(1);
    for (const Ref<Sys::Object>& part : made) {
        const Object* object = Cast<Object>(part);
        if (object && object->name == name && part->GetType().Is(wanted)) return part.Get();
    }
    value.Error("there is no " + std::string(wanted.name) + " \"" + name + "\" in this file");
    return nullptr;
}

// Gives the lower-case key used in the catalog. Within "assets/trees/oak.prefab", "./Leaf.png"
// becomes "assets/trees/leaf.png", while "UI/Icon.png" becomes "assets/ui/icon.png". The
// "builtin/" test runs before lowering, so it is case-sensitive.
std::string AssetReader::PathOf(std::string_view reference) const {
    std::string target(reference);
    if (target.starts_with("./"))
        target = path.substr(0, path.rfind('/')) + target.substr(1);
    else if (!target.starts_with("builtin/"))
        target = "assets/" + target;
    std::ranges::transform(target, target.begin(), BundleFormat::ToLower);
    return target;
}

// Text after '#' names one object in the asset: "tree.fbx#Leaf" looks for "Leaf" in
// "assets/tree.fbx". Without it, the first object of a fitting type is taken.
Sys::Object* AssetReader::FindElsewhere(const Authored& value, const Type& wanted) {
    const std::string text = value->get<std::string>();
    const std::string part = text.find('#') == std::string::npos ? "" : text.substr(text.find('#') + 1);
    const std::string target = PathOf(text.substr(0, text.find('#')));

    const auto asset = catalog.assets.find(target);
    if (asset == catalog.assets.end()) return value.Error("there is no \"" + text + "\""), nullptr;
    for (const auto& [name, type] : asset->second.objects)
        if (type->Is(wanted) && (part.empty() || part == name)) {
            Ref<Sys::Object>& standIn = standIns[{target, name, type}];
            if (!standIn) {
                standIn = type->Create();
                notes.standIns[standIn.Get()] = {target, name, type};
            }
            return standIn.Get();
        }
    value.Error("\"" + text + "\" holds no " + std::string(wanted.name));
    return nullptr;
}

// An '@' reference may point to an object further down the file, so it waits in later. The entry
// keeps the address to write to, and the storage behind it must not move until ReadAsset has run
// the queue.
void AssetReader::ReadReference(const Authored& value, const ValueType& type, void* to) {
    if (value->is_null())
        type.set(to, nullptr);
    else if (value->is_object())
        type.set(to, MakePart(value, *type.type).Get());
    else if (!value->is_string())
        value.Error("expected the path of an asset, { \"Type\": { fields } } or null");
    else if (value->get<std::string>().starts_with('@'))
        later.push_back([=, this, &type] { type.set(to, FindHere(value, *type.type)); });
    else
        type.set(to, FindElsewhere(value, *type.type));
}

void AssetReader::ReadEvent(const Authored& value, EngineEventBase& to) {
    if (!value->is_array()) return value.Error("expected a list of listeners");
    // Sized once, up front: queued entries hold addresses of these listeners, and growing the list
    // while reading would leave them dangling.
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
        // Queued after the target has been read, so if the target is an '@' reference, its own
        // entry runs first and ReadArgument finds it set.
        later.push_back([this, value = value[i], &listener] { ReadArgument(value, listener); });
    }
}

// Which argument a listener takes depends on the method, and that on the target.
void AssetReader::ReadArgument(const Authored& value, AuthoredListener& listener) {
    if (!listener.target) return value.Error("the listener has no target");
    const Method* method = listener.target->GetType().FindMethod(listener.method);
    if (!method) return value.Error(std::string(listener.target->GetType().name) + " has no method \"" + listener.method + "\"");
    if (!value->contains("argument")) return;
    // Assigning the empty value first makes the argument hold type T, without which std::get would
    // throw; Read then fills it in place.
    const auto read = [&]<class T>(T empty) {
        listener.argument = empty;
        Read(value["argument"], ValueTypeOf<T>(), &std::get<T>(listener.argument));
    };
    // A method without an argument kind is treated as List, which has no case here, and so ends in
    // the error like other unsupported kinds.
    switch (method->argument.value_or(Kind::List)) {
    case Kind::Float: return read(0.0f);
    case Kind::Int32: return read(0);
    case Kind::Bool: return read(false);
    case Kind::Text: return read(std::string());
    case Kind::Vector2: return read(Vector2());
    case Kind::Reference: return read(Ref<Sys::Object>());
    default: value["argument"].Error(listener.method + " takes no argument");
    }
}

// Returns true if the value was dealt with here. Material values are recognised by the address of
// their ValueType, not by its kind.
bool AssetReader::ReadSpecial(const Authored& value, const ValueType& type, void* to) {
    if (&type == &ValueTypeOf<std::vector<MaterialValue>>()) {
        ReadMaterialValues(value, *static_cast<std::vector<MaterialValue>*>(to));
        return true;
    }
    return type.kind == Kind::Record && value->is_string() && ReadAssetName(value, *type.fields, to);
}

// { "_Color": "#80FF80", "_Cutoff": 0.5, "_MainTex": "./leaf.png", "_MainTex_ST": [2, 2, 0, 0] }
void AssetReader::ReadMaterialValues(const Authored& values, std::vector<MaterialValue>& to) {
    if (!values->is_object()) return values.Error("expected { \"_Name\": value }");
    // Sized before filling for the same reason as in ReadEvent: a texture reference may keep the
    // address of its property.
    to.assign(values->size(), {});
    for (auto property = to.begin(); const auto& [name, content] : values->items()) {
        const Authored value = values[name];
        property->name = name;
        // A single number fills x, and a list of one to four fills numbers from x onwards, which
        // needs its components to lie next to each other.
        if (content.is_number())
            property->numbers.x = content.get<float>();
        else if (content.is_array())
            std::ranges::copy(ReadNumbers(value, 1, 4), &property->numbers.x);
        else if (content.is_string() && content.get<std::string>().starts_with('#')) {
            const Color color = ReadColor(value).value_or(Color());
            property->numbers = {color.r, color.g, color.b, color.a};
        } else
            Read(value, ValueTypeOf<Ref<Texture>>(), &property->texture);
        ++property;
    }
}

// An asset named for a later load: a source's path, or "bundle:asset".
bool AssetReader::ReadAssetName(const Authored& value, const std::vector<Field>& fields, void* to) {
    // The two fields are checked by name and position because they are written through fields[0]
    // and fields[1] below. Returning false leaves the string unhandled.
    if (fields.size() < 2 || fields[0].name != "bundleName" || fields[1].name != "assetName") return false;
    const std::string text = value->get<std::string>();
    // "ui:icon.png" is split into "ui" and "icon.png" without a look in the catalog. A source path
    // is looked up instead, and gives the bundle recorded there and the file name from the
    // lower-case key.
    std::string bundle = text.substr(0, text.find(':')), asset;
    if (text.find(':') != std::string::npos)
        asset = text.substr(text.find(':') + 1);
    else {
        const auto found = catalog.assets.find(PathOf(text));
        if (found == catalog.assets.end())
            value.Error("there is no \"" + text + "\"");
        else
            bundle = found->second.bundle, asset = found->first.substr(found->first.rfind('/') + 1);
    }
    *static_cast<std::string*>(fields[0].In(to)) = bundle;
    *static_cast<std::string*>(fields[1].In(to)) = asset;
    // Also true after a failed lookup, since the string has been dealt with and its error
    // reported.
    return true;
}

} // namespace Builder

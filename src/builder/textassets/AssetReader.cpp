/*
 * Turns the authored content of an asset into engine objects, checks them, and writes them as
 * records. `DescribeText` tells which objects a text file has, and `Read` makes them with a new
 * reader for each asset. `MakeSceneObject`, `Fill`, `FillFromTemplate` and `FillComponents` call
 * each other down the tree of objects. `scope` belongs to the file whose content is being made, so
 * it is exchanged while a template is read and must be put back. Cameras and visible components
 * are only noted on the way; they are checked once the whole tree is there.
 */
#include "builder/textassets/AssetReader.h"

#include "builder/outputs/Bundle.h"
#include "core/scene/GameLayers.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Suggestion.h"
#include "engine/object/text/Text.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Transform.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "world/clicks/ClickableObject.h"

#include <algorithm>
#include <ranges>

namespace Builder {

std::vector<Described> DescribeText(const std::string& path, const Authored& content) {
    if (content->is_null()) return {}; // a syntax error, already reported
    if (!content->is_object()) return content.Error("expected { ... }"), std::vector<Described>();
    // For "assets/ui/login.prefab", `start` is 10 and `dot` is 15, which gives the name "login"
    // and the ending ".prefab". The path must have an ending.
    const size_t start = path.rfind('/') + 1, dot = path.rfind('.');
    std::string name = path.substr(start, dot - start);
    const std::string ending = ToLower(path.substr(dot));
    if (ending == ".scene") return {{name, &SceneAsset::StaticType(), content, {}}};
    if (ending == ".prefab") return {{Json::Get(*content, "name", name), &SceneObject::StaticType(), content, {}}};
    // Other assets are written as { "Type": { fields } }: the first key is the type, and its value
    // has the fields.
    const Type* type = TypeOf(content, Object::StaticType());
    if (!type) return {};
    return {{name, type, content[content->begin().key()], {}}};
}

// The order matters: the checks need the complete tree, the bakes must fill fields and levels
// before the records are written, and `CheckLinks` looks at the links of the finished records.
MadeAsset AssetReader::Read(const std::string& path, const std::vector<Described>& objects, const AssetCatalog& catalog) {
    AssetReader reader(catalog);
    reader.scope = std::make_unique<Scope>(path);
    std::vector<Ref<Object>> mainObjects;
    for (const Described& object : objects) {
        if (object.type == &SceneObject::StaticType())
            mainObjects.push_back(reader.MakeSceneObject(object.fields, object.name, nullptr));
        else
            mainObjects.push_back(Cast<Object>(reader.Make(*object.type, object.name, object.fields)));
        // Read after the object's own fields, so that they override them. Of several, the last one
        // wins.
        for (const Authored& settings : object.settings)
            reader.ReadFields(settings, object.type->fields, mainObjects.back().Get(), object.type->name);
        // Only for an asset that is a single material: its shader's asset is noted among the
        // templates, so that this asset depends on it.
        const auto* material = objects.size() == 1 ? Cast<Material>(mainObjects.back()) : nullptr;
        const auto shader = reader.notes.standIns.find(material ? material->GetShader() : nullptr);
        if (shader != reader.notes.standIns.end()) reader.templates.insert(shader->second.asset); // its value names must match the shader's
        if (!object.data.empty()) reader.notes.data[mainObjects.back().Get()] = object.data;
    }
    reader.Finish();
    reader.timelineNames.Check([&](Object& timeline) { return reader.LoadWhole(timeline, ""); });

    const bool isScene = !objects.empty() && objects[0].type == &SceneAsset::StaticType();
    if (isScene) reader.CheckCameras();
    reader.CheckVisible();
    std::vector<Ref<Object>> levels;
    if (isScene) reader.RunBakes(static_cast<SceneAsset&>(*mainObjects[0]), levels);
    // `RunBakes` and `LoadWhole` still add templates and files, so these are moved out only after
    // both are done.
    MadeAsset made{{path, isScene, {}}, std::move(reader.lookUps), std::move(reader.templates), std::move(reader.files)};
    for (const Ref<Object>& object : mainObjects)
        if (object) made.asset.objects.push_back(RecordWriter::Write(*object, reader.notes));
    for (const Ref<Object>& level : levels) made.asset.levels.push_back(RecordWriter::Write(*level, reader.notes));
    reader.CheckLinks(made.asset);
    return made;
}

// The built-in resources are open before any other bundle, so they can't refer to others.
void AssetReader::CheckLinks(const Asset& asset) const {
    // Nothing can be said while the bundles are uncertain. An asset that the catalog lacks, such
    // as the manifest that the packager makes, is passed over too.
    const auto own = catalog.assets.find(asset.path);
    if (!catalog.areBundlesKnown || own == catalog.assets.end() || own->second.bundle != Bundle::resources) return;
    for (const Record& record : asset.objects)
        for (const Link& link : record.links) {
            const auto target = catalog.assets.find(link.asset);
            if (target == catalog.assets.end() || target->second.bundle == Bundle::resources) continue;
            references.at(link.asset)
                .Error(asset.path + " is always there, but " + link.asset + " only while its bundle \"" + target->second.bundle +
                       "\" is open: move that below Resources/, or say { \"bundle\": \"resources\" } in its import file");
        }
}

// Scripts and effects look for a main camera.
void AssetReader::CheckCameras() const {
    const auto tagOf = [](const auto& entry) { return entry.first->sceneObject->tag; };
    // A candidate is on, has no tag of its own and does not draw into a texture. It is told only
    // if none of the noted cameras has the tag MainCamera.
    const auto plain = std::ranges::find_if(cameras, [&](const auto& entry) {
        return tagOf(entry) == "Untagged" && entry.first->GetEnabled() && !entry.first->GetTargetTexture();
    });
    if (plain != cameras.end() && !std::ranges::count(cameras, "MainCamera", tagOf))
        plain->second.Warning("the scene has no main camera: is it this one? Then its object has the \"tag\": \"MainCamera\"");
}

// Finds what lacks a component beside it, without which it is not where or what its author expects.
void AssetReader::CheckVisible() const {
    const auto sizesItself = [](const SceneObject& object) {
        return std::ranges::any_of(object.Components(), [](const auto& one) { return Cast<UI::ILayoutController>(one.Get()); });
    };
    // Each case is a component that lacks a partner: a mesh renderer needs a MeshFilter, a
    // clickable needs a collider and the right layer, and a graphic needs a place. A graphic may
    // do without a written RectTransform if it has no parent, if its object sizes itself, or if
    // its parent has a layout group.
    for (const auto& [component, where] : visible) {
        const SceneObject& object = *component->sceneObject;
        const Transform* parent = object.transform->GetParent();
        if (Cast<MeshRenderer>(component) && !object.GetComponent<MeshFilter>())
            where.Warning("this draws nothing without a MeshFilter beside it, which has the mesh");
        if (Cast<Client::Clickable>(component) && (object.layer != Client::GameLayers::Clickable || !object.GetComponent<Collider>()))
            where.Warning("taps reach this only by a collider beside it, on the layer \"Clickable\"");
        if (Cast<UI::Graphic>(component) && parent && !placed.contains(&object) && !sizesItself(object) &&
            !parent->GetComponent<UI::LayoutGroup>())
            where.Warning("without a RectTransform beside it, this lies in the middle of its parent, 100 units wide and high");
    }
}

void AssetReader::RunBakes(const SceneAsset& scene, std::vector<Ref<Object>>& levels) {
    const auto own = catalog.assets.find(scope->asset);
    const FinishedScene finished{scene.name,
                                 own == catalog.assets.end() ? "" : own->second.bundle,
                                 scene.objects,
                                 [this](Object& object, const std::string& suffix) { return LoadWhole(object, suffix); },
                                 notes,
                                 levels,
                                 [this](const std::filesystem::path& file) { return ReadFile(file); },
                                 scene.settings.Get(),
                                 [this](const std::string& reference, const Authored& where, const Type& type) { //
                                     return Ref<Object>(FindElsewhere(reference, where, type));
                                 }};
    // The sort brings the fields of one bake together. As it is stable, they stay in the order in
    // which they were noted.
    std::ranges::stable_sort(bakes, {}, &BakedField::bake);
    std::map<std::pair<const Bake*, std::string>, const void*> filled;
    for (const auto& [bake, parameters, to] : bakes) {
        // A bake runs once for equal parameters. The first field gets the result of that run, and
        // later ones are assigned what the first one holds.
        const auto [equal, isNew] = filled.try_emplace({bake, parameters->dump()}, to);
        isNew ? bake->run(parameters, finished, to) : bake->fills.assign(to, equal->second);
    }
}

std::string AssetReader::ReadFile(const std::filesystem::path& file) {
    // The set becomes part of the result of `Read`, which thereby tells what other files the asset
    // was made from.
    files.insert(file.string());
    return Files::Read(file);
}

Ref<Object> AssetReader::LoadWhole(Object& object, const std::string& suffix) {
    const auto standIn = notes.standIns.find(&object);
    if (standIn == notes.standIns.end()) return suffix.empty() ? &object : nullptr;
    // Whole objects are kept, so callers who ask for the same one share it instead of making it
    // again.
    if (const auto known = wholes.find({&object, suffix}); known != wholes.end()) return known->second;
    const Link& link = standIn->second;
    if (const Ref<Object> builtin = BuiltinAssets::Find(link.asset)) return suffix.empty() ? builtin : nullptr;
    templates.insert(link.asset); // because the scene now depends on its content
    for (const Described& described : catalog.describe(link.asset)) {
        if (described.type != link.type || described.name != link.name + suffix) continue;
        auto outer = std::exchange(scope, std::make_unique<Scope>(link.asset)); // relative names in it refer to its own folder
        const Ref<Object> whole = wholes[{&object, suffix}] = Cast<Object>(Make(*described.type, described.name, described.fields));
        FinishScope();
        scope = std::move(outer);
        // The raw data goes in after the fields, and `afterRestore` runs last, when both are in
        // place.
        if (const auto takeData = described.type->takeData) takeData(*whole, {std::as_bytes(std::span(described.data)), nullptr});
        if (const auto afterRestore = described.type->afterRestore) afterRestore(*whole);
        return whole;
    }
    return nullptr;
}

Ref<Object> AssetReader::MakeSceneObject(const Authored& value) { return MakeSceneObject(value, "", nullptr); }

// The parent's layer is set before `Fill`, so that a written one overrides it. A `name` from the
// caller replaces the written one after `Fill`. Only then is an object without a parent entered in
// the scope, under its final name.
Ref<SceneObject> AssetReader::MakeSceneObject(const Authored& value, const std::string& name, SceneObject* parent) {
    const Ref<SceneObject> object = New<SceneObject>("SceneObject");
    made.push_back(object);
    if (parent) object->layer = parent->layer;
    if (value->is_object())
        Fill(*object, value, false);
    else
        value.Error("expected { an object's name, components, children ... }");
    if (parent) object->transform->SetParent(parent->transform, false); // a rectangle that is made below another one keeps its place there
    if (!name.empty()) object->name = name;
    if (!parent) scope->objects.emplace_back(object->name, object.Get());
    return object;
}

// Fields beside `prefab` override the template's copy. Only the layer is set first, as the copy's children inherit it, and a widget gets
// its RectTransform, which has what is written for a Transform anywhere.
void AssetReader::Fill(SceneObject& object, const Authored& value, bool hasLayer) {
    if (FindType(*value["components"], RectTransform::StaticType())) object.GetOrAddComponent<RectTransform>();
    // The outermost file that gives a layer wins. If a scene writes "UI" beside a prefab whose own
    // file says "Default", `hasLayer` is true while the prefab is read, so "Default" is skipped. A
    // layer that can't be read leaves the present one.
    if (value->contains("layer") && !hasLayer) object.layer = ReadLayer(value["layer"]).value_or(object.layer);
    if (value->contains("prefab")) FillFromTemplate(object, value["prefab"], hasLayer || value->contains("layer"));
    for (const auto& [key, content] : value->items()) {
        const Authored member = value[key];
        if (key == "name")
            ValueReader::Read(member, ValueTypeOf<std::string>(), &object.name);
        else if (key == "tag")
            ValueReader::Read(member, ValueTypeOf<std::string>(), &object.tag);
        else if (key == "active") {
            bool isActive = true;
            ValueReader::Read(member, ValueTypeOf<bool>(), &isActive);
            object.SetActive(isActive);
        } else if (key == "components")
            FillComponents(object, member);
        else if (key == "children" && !content.is_array())
            member.Error("expected a list of objects");
        else if (key == "children")
            for (size_t i = 0; i < content.size(); ++i) MakeSceneObject(member[i], "", &object);
        else if (key != "prefab" && key != "layer") {
            constexpr std::string_view known[] = {"name", "layer", "tag", "active", "prefab", "components", "children"};
            member.Error("an object has no such field" + Suggest(key, known));
        }
    }
    // Waits for the end of the loop, because the check looks for a camera among the components,
    // which may be read after the tag.
    if (value->contains("tag")) CheckTag(object, value["tag"]);
}

// Scripts may use tags of their own. The client itself looks for these, most of them on cameras.
void AssetReader::CheckTag(const SceneObject& object, const Authored& tag) {
    constexpr std::string_view known[] = {"MainCamera", "UICamera", "UISceneCamera", "Untagged", "UIEffect", "EditorOnly"};
    if (std::ranges::count(known, object.tag)) return;
    // An unknown tag is told only if it resembles a known one or if its object has a camera.
    // Others pass as tags of the scripts.
    const std::string suggestion = Suggest(object.tag, known);
    if (!suggestion.empty() || object.GetComponent<Camera>())
        tag.Warning("the client does not know \"" + object.tag + "\"" +
                    (suggestion.empty() ? ". Tags of cameras are MainCamera, UICamera and UISceneCamera" : suggestion));
}

void AssetReader::FillFromTemplate(SceneObject& object, const Authored& reference, bool hasLayer) {
    const std::string path = reference->is_string() ? PathOf(reference->get<std::string>()) : "";
    const AssetCatalog::Entry* entry = Find(path);
    const std::vector<Described> found = entry && !entry->objects.empty() && entry->objects[0].second == &SceneObject::StaticType()
                                             ? catalog.describe(path)
                                             : std::vector<Described>();
    // Noted so that `FillComponents` does not complain about the lack of what the template might
    // have had.
    if (found.empty()) lackingTemplate.insert(&object);
    if (!entry && reference->is_string()) return reference.Error(WhyMissing(reference->get<std::string>()));
    // The mistakes in the template's own file are reported there, so nothing more is said here.
    if (found.empty() && entry && entry->isBroken) return;
    if (found.empty()) return reference.Error(reference->dump() + " is no template");
    // This ends loops. If a.prefab holds b.prefab and b holds a, reading a opens b and then a
    // again, where the next reference to b is found in `openTemplates`.
    if (path == scope->asset || std::ranges::count(openTemplates, path)) return reference.Error("the template holds itself");

    // From here on, names are resolved from the template's file, until its scope is finished and
    // the outer one is put back.
    auto outer = std::exchange(scope, std::make_unique<Scope>(path));
    openTemplates.push_back(path);
    templates.insert(path);
    Fill(object, found[0].fields, hasLayer);
    object.name = found[0].name;
    scope->objects.emplace_back(object.name, &object);
    FinishScope(); // before other fields override it
    openTemplates.pop_back();
    scope = std::move(outer);
}

// Returns the first component below it, down to the next canvas, that waits for clicks.
static const Component* FindButton(const SceneObject& object) {
    // The object's own components come first, then each child with all that is below it. A child
    // with a canvas is left to the check of that canvas.
    for (const Ref<Component>& component : object.Components())
        if (UI::GraphicRaycaster::IsNeededBy(*component)) return component.Get();
    for (const Ref<SceneObject>& child : object.Children()) {
        const Component* found = child->GetComponent<Canvas>() ? nullptr : FindButton(*child);
        if (found) return found;
    }
    return nullptr;
}

static void CheckCanvas(const Canvas& canvas, const Authored& where) {
    const Component* button = canvas.GetComponent<UI::GraphicRaycaster>() ? nullptr : FindButton(*canvas.sceneObject);
    if (button)
        where.Warning("no finger reaches the " + std::string(button->GetType().name) + " of \"" + button->GetName() +
                      "\" without a GraphicRaycaster beside this Canvas");
}

using Hidden = std::pair<const Component*, const Component*>; // what nobody sees, and what is seen in its place

// A canvas draws only the last graphic of an object that is on. Renderers take only one mesh and one system of particles beside them: the
// first, but both are called alike.
static std::vector<Hidden> FindHidden(const SceneObject& object) {
    std::vector<Hidden> found;
    for (const Type* kind : {&UI::Graphic::StaticType(), &MeshFilter::StaticType(), &ParticleSystem::StaticType()}) {
        const Component* seen = nullptr;
        // Going backwards, the first component that is on is the one seen, and it hides those
        // before it. With the graphics A and B in this order, B is seen and the pair is (A, B). A
        // hidden graphic counts only if it has a picture.
        for (const Ref<Component>& one : object.Components() | std::views::reverse) {
            if (!one->GetType().Is(*kind) || !one->IsSwitchedOn()) continue;
            const auto* graphic = Cast<UI::Graphic>(one);
            if (!seen)
                seen = one.Get();
            else if (!graphic || graphic->HasPicture())
                found.emplace_back(one.Get(), seen);
        }
    }
    return found;
}

// Components that have their fields already, and as what: a RectTransform may also have those of a Transform.
using FilledComponents = std::vector<std::pair<const Component*, const Type*>>;

// Returns the component that the template or another component has added already, or adds one. Null, and a mistake, if there can't be one.
static Component* FindOrAdd(SceneObject& object, const Type& type, const FilledComponents& filled, const Authored& where) {
    for (const Ref<Component>& present : object.Components()) {
        const Type& other = present->GetType();
        // If an object can have only one of a type, a derived component fits as well: a
        // RectTransform does for a Transform. Otherwise the type must be the same.
        const bool fits = type.onePerObject ? other.Is(type) : &other == &type;
        // A component is handed out once for each type that it is written as. If a template has
        // one component of a type that may be repeated and the list names this type twice, the
        // first entry overrides the template's component and the second adds another.
        if (fits && !std::ranges::count(filled, std::pair<const Component*, const Type*>(present.Get(), &type))) return present.Get();
    }
    const std::string name(type.name);
    if (!type.Create()) return where.Error(name + " is only a base of others"), nullptr;
    const Component* other = nullptr;
    // Climbs to the base types as long as these, too, allow only one per object. This finds a
    // component of another type that excludes the new one.
    for (const Type* kind = &type; kind->onePerObject && !other; kind = kind->base) other = object.GetComponent(*kind);
    if (!other) return object.AddComponent(type);
    const Type& present = other->GetType();
    where.Error(present.Is(type) ? "an object has only one " + name : name + " cannot stand beside " + std::string(present.name));
    return nullptr;
}

void AssetReader::FillComponents(SceneObject& object, const Authored& list) {
    if (!list->is_array()) return list.Error("expected a list of components");
    FilledComponents filled;
    const std::vector<Hidden> before = FindHidden(object); // the template's, which its own file tells
    // A lacking template or a component that can't be made leaves the object incomplete. Its
    // visible components are then dropped at the end, so `CheckVisible` does not judge them.
    bool isWhole = !lackingTemplate.contains(&object);
    for (size_t i = 0; i < list->size(); ++i) {
        const Type* type = TypeOf(list[i], Component::StaticType());
        Component* component = type ? FindOrAdd(object, *type, filled, list[i]) : nullptr;
        isWhole &= component != nullptr;
        if (!component) continue;
        // Noted under the written type, while the fields are read by the component's actual type:
        // an entry "Transform" may fill a RectTransform.
        filled.emplace_back(component, type);
        made.push_back(component);
        const Authored fields = list[i][list[i]->begin().key()];
        ReadFields(fields, component->GetType().fields, component, component->GetType().name);
        timelineNames.Note(*component, fields);
        // The written type counts here too: an entry "Transform" does not mark the object as
        // placed, even if it fills a RectTransform.
        if (type->Is(RectTransform::StaticType())) placed.insert(&object);
        if (Cast<UI::Graphic>(component) || Cast<MeshRenderer>(component) || Cast<Client::Clickable>(component))
            visible.emplace_back(component, list[i]);
        if (const auto* camera = Cast<Camera>(component)) cameras.emplace_back(camera, list[i]);
        // Put off as a task of the scope, since the raycaster beside the canvas and the children
        // below it may not have been read yet.
        if (const auto* canvas = Cast<Canvas>(component))
            scope->tasks.push_back([canvas, where = list[i]] { CheckCanvas(*canvas, where); });
    }
    // Pairs that were there before this list was read are left out, so a file that uses a template
    // does not repeat the template's own warnings.
    for (const auto& [one, seen] : FindHidden(object))
        if (!std::ranges::count(before, Hidden(one, seen)))
            list.Warning(std::string(one->GetType().name) + " is not seen beside " + std::string(seen->GetType().name) +
                         ": one of them needs an object of its own");
    // What seems to be missing beside them may be what has just been reported.
    if (!isWhole) std::erase_if(visible, [&](const auto& entry) { return entry.first->sceneObject == &object; });
}

} // namespace Builder

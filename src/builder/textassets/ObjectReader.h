#pragma once

#include "builder/bakes/Bake.h"
#include "builder/bundles/RecordWriter.h"
#include "builder/textassets/AssetCatalog.h"
#include "builder/textassets/ValueReader.h"

#include <functional>
#include <set>

namespace Engine {
struct AuthoredListener;
class Material;
struct MaterialValue;
} // namespace Engine

namespace Builder {

// Makes objects from their descriptions, with everything that they refer to.
class ObjectReader : protected ValueReader {
protected:
    // The meaning of "./" and "@" in a file. A template that is copied into another asset keeps its own.
    struct Scope {
        std::string asset;                                    // "assets/ui/login.prefab"
        std::vector<std::pair<std::string, Object*>> objects; // its topmost scene objects and its inline parts
        std::vector<std::function<void()>> tasks;             // to run when all its objects exist
    };

    // A field that a bake fills when the whole scene exists.
    struct BakedField {
        const Bake* bake;
        Authored parameters;
        void* to;
    };

    const AssetCatalog& catalog;
    std::unique_ptr<Scope> scope;
    ObjectNotes notes;
    std::vector<Ref<Sys::Object>> made;         // all but stand-ins
    std::set<std::string> lookUps;              // the assets that were looked up, found or not
    std::set<std::string> templates;            // assets whose content matters here, such as copied templates
    std::map<std::string, Authored> references; // the first reference to each asset
    std::vector<BakedField> bakes;
    std::set<const SceneObject*> lackingTemplate; // which can't be copied, as is told already

    explicit ObjectReader(const AssetCatalog& catalog) : catalog(catalog) {}
    ~ObjectReader(); // destroys the objects, as they may hold each other; the next sweep frees them

    Ref<Sys::Object> Make(const Type& type, const std::string& name, const Authored& fields);
    void FinishScope(); // call it when all its objects exist
    void Finish();
    // Resolves "./icon.png" beside the file, and other names from the content root.
    std::string PathOf(std::string_view reference) const { return PathOf(reference, scope->asset); }
    const AssetCatalog::Entry* Find(const std::string& asset);
    std::string WhyMissing(const std::string& reference) const;
    // Returns the stand-in for an asset's object of this type, and of this name unless it is empty. Null if there is no such object.
    Object* FindIn(const std::string& asset, std::string_view part, const Type& wanted);
    // Returns an object of another asset, such as "models/tree.glb#Trunk". If there is none, reports so at that place and returns null.
    Object* FindElsewhere(const std::string& reference, const Authored& where, const Type& wanted);

    // Returns the type itself, or one derived from it, that a list of components names or brings along. Null if there is none.
    static const Type* FindType(const json& components, const Type& wanted);

    // Makes an object of a scene or template, which is written without its type.
    virtual Ref<Object> MakeSceneObject(const Authored& value) = 0;

private:
    std::map<std::tuple<std::string, std::string, const Type*>, Ref<Object>> standIns;

    void ReadReference(const Authored& value, const ValueType& type, void* to) override;
    void ReadEvent(const Authored& value, EngineEventBase& to) override;
    bool ReadSpecial(const Authored& value, const ValueType& type, void* to) override;
    void ReadBake(const Authored& value, const ValueType& type, void* to);
    Object* FindHere(const Authored& value, const Type& wanted) const;
    static std::string PathOf(std::string_view reference, const std::string& from);
    const Type* FindComponent(std::string asset, const Type& wanted);
    Object* StandInFor(const Link& target) { return StandInFor(target, *target.type); }
    Object* StandInFor(const Link& target, const Type& type);
    void ReadListenerMethod(const Authored& value, AuthoredListener& listener);
    void ReadArgument(const Authored& value, std::optional<Kind> kind, Argument& to);
    void CheckNames(const Material& material, const Authored& fields);
    void ReadMaterialValues(const Authored& values, std::vector<MaterialValue>& to);
    bool ReadAssetName(const Authored& value, const std::vector<Field>& fields, void* to);
};

// Returns the type in { "Type": { fields } }, or reports why there is none.
const Type* TypeOf(const Authored& value, const Type& wanted);
std::string WhyUnknown(const std::string& type, const Type& wanted); // for whoever has found no such type

} // namespace Builder

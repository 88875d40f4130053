#pragma once

#include "builder/textassets/ObjectReader.h"
#include "builder/textassets/TimelineNames.h"
#include "engine/content/SceneAsset.h"

namespace Builder {

struct MadeAsset {
    Asset asset;
    std::set<std::string> lookUps;   // paths of the assets that it refers to, or wants to
    std::set<std::string> templates; // of those that were copied in
    std::set<std::string> files;     // that bakes have read
};

// Makes the objects of one asset from their description, and records of them. Main thread.
class AssetReader final : ObjectReader {
public:
    static MadeAsset Read(const std::string& path, const std::vector<Described>& objects, const AssetCatalog& catalog);

private:
    std::vector<std::string> openTemplates; // that are being copied in just now, one inside the other
    std::set<std::string> files;
    TimelineNames timelineNames;
    std::map<std::pair<const Object*, std::string>, Ref<Object>> wholes; // what was loaded for bakes: by stand-in and suffix

    using ObjectReader::ObjectReader;
    void RunBakes(const SceneAsset& scene, std::vector<Ref<Object>>& levels);
    void CheckLinks(const Asset& asset) const;
    std::string ReadFile(const Authored& name);
    Ref<Object> LoadWhole(Object& object, const std::string& suffix);
    Ref<Object> MakeSceneObject(const Authored& value) override;
    // The name is that of a template; others say theirs themselves.
    Ref<SceneObject> MakeSceneObject(const Authored& value, const std::string& name, SceneObject* parent);
    void Fill(SceneObject& object, const Authored& value, bool hasLayer);
    static void CheckTag(const SceneObject& object, const Authored& tag);
    void FillFromTemplate(SceneObject& object, const Authored& reference, bool hasLayer);
    void FillComponents(SceneObject& object, const Authored& list);
};

// What a text asset holds; nothing if that is wrong. The path tells name and kind.
std::vector<Described> DescribeText(const std::string& path, const Authored& content);

} // namespace Builder

#pragma once

#include "builder/textassets/ObjectReader.h"
#include "builder/textassets/TimelineNames.h"
#include "engine/content/SceneAsset.h"

namespace Engine {
class Camera;
}

namespace Builder {

struct MadeAsset {
    Asset asset;
    std::set<std::string> lookUps;   // paths of the assets that it refers to, or wants to
    std::set<std::string> templates; // paths of the assets that were copied in
    std::set<std::string> files;     // files that bakes have read
};

// Makes the objects of one asset from their descriptions, and records of these objects. Main thread.
class AssetReader final : ObjectReader {
public:
    static MadeAsset Read(const std::string& path, const std::vector<Described>& objects, const AssetCatalog& catalog);

private:
    std::vector<std::string> openTemplates; // templates that are being copied in, one inside the other
    std::set<std::string> files;
    TimelineNames timelineNames;
    std::vector<std::pair<const Camera*, Authored>> cameras;             // and where they are written
    std::vector<std::pair<Component*, Authored>> visible;                // so are widgets, meshes and what can be tapped
    std::set<const SceneObject*> placed;                                 // objects with an authored rectangle
    std::map<std::pair<const Object*, std::string>, Ref<Object>> wholes; // objects that were loaded for bakes, by stand-in and suffix

    using ObjectReader::ObjectReader;
    void RunBakes(const SceneAsset& scene, std::vector<Ref<Object>>& levels);
    void CheckCameras() const;
    void CheckVisible() const;
    void CheckLinks(const Asset& asset) const;
    std::string ReadFile(const std::filesystem::path& file);
    Ref<Object> LoadWhole(Object& object, const std::string& suffix);
    Ref<Object> MakeSceneObject(const Authored& value) override;
    // `name` is for templates; other objects have their own.
    Ref<SceneObject> MakeSceneObject(const Authored& value, const std::string& name, SceneObject* parent);
    void Fill(SceneObject& object, const Authored& value, bool hasLayer);
    static void CheckTag(const SceneObject& object, const Authored& tag);
    void FillFromTemplate(SceneObject& object, const Authored& reference, bool hasLayer);
    void FillComponents(SceneObject& object, const Authored& list);
};

// Returns the content of a text asset, or nothing if it is invalid. Its name and kind come from the path.
std::vector<Described> DescribeText(const std::string& path, const Authored& content);

} // namespace Builder

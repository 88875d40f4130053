#pragma once

#include "engine/content/ContentLoad.h"
#include "engine/content/ContentLoader.h"
#include "engine/content/Reading.h"
#include "engine/content/RecordReader.h"

namespace Engine {

class AssetBundle;

// Loads one object. Whoever reads the result early waits for it.
class ResourceRequest : public ContentOperation {
    ENGINE_TYPE(ResourceRequest, ContentOperation)

public:
    Ref<Engine::Object> GetAsset();

protected:
    const std::vector<Ref<Engine::Object>>& Assets();

private:
    friend class AssetBundle;
    ContentLoad load;
    std::vector<Ref<Engine::Object>> assets;
    bool isLoaded = false;

    bool Advance(int64_t& bytes) override;
};

class AssetBundleRequest : public ResourceRequest {
    ENGINE_TYPE(AssetBundleRequest, ResourceRequest)

public:
    std::vector<Ref<Engine::Object>> GetAllAssets() { return Assets(); }
};

class AssetBundleCreateRequest : public ContentOperation {
    ENGINE_TYPE(AssetBundleCreateRequest, ContentOperation)

public:
    Ref<AssetBundle> GetAssetBundle();

private:
    friend class AssetBundle;
    std::string path;
    std::shared_ptr<Reading<std::shared_ptr<const BundleFile>>> reading;
    Ref<AssetBundle> bundle;

    bool Advance(int64_t& bytes) override;
};

// An open bundle. An asset is found by its path ("assets/ui/icon.png"), its file name or its bare name ("icon"), in any case. If several
// fit, the first by path that holds an object of the requested type is taken. The bundle owns what was loaded from it, and returns the same
// object while that lives. Other bundles to which its assets refer must be open before; else these references are null.
class AssetBundle : public Object {
    ENGINE_TYPE(AssetBundle, Object)

public:
    static Ref<AssetBundle> LoadFromFile(const std::string& path); // null if it is missing, damaged or no bundle, which is logged
    static Ref<AssetBundleCreateRequest> LoadFromFileAsync(const std::string& path);
    static void UnloadAllAssetBundles(bool unloadAllLoadedObjects); // built-in resources stay
    static AssetBundle* FindOpen(std::string_view name);            // of two openings the last
    static std::span<const Ref<AssetBundle>> AllOpen();             // in the order of opening, built-in resources included

    bool IsBuiltIn() const { return isBuiltIn; } // it is always open
    bool Contains(std::string_view name) const { return file->FindAsset(name, Object::StaticType()) != BundleFile::None; }
    std::vector<std::string> GetAllAssetNames() const;                            // paths in order, no scenes
    std::span<const std::string_view> GetNeededBundles() const { return needed; } // to which its assets refer, by name

    Ref<Object> LoadAsset(std::string_view name, const Type& type = Object::StaticType());
    std::vector<Ref<Object>> LoadAssetWithSubAssets(std::string_view name, const Type& type = Object::StaticType()); // in stored order
    Ref<AssetBundleRequest> LoadAssetAsync(std::string_view name, const Type& type = Object::StaticType());
    Ref<AssetBundleRequest> LoadAssetWithSubAssetsAsync(std::string_view name, const Type& type = Object::StaticType());
    template <class T> Ref<T> LoadAsset(std::string_view name) { return static_cast<T*>(LoadAsset(name, T::StaticType()).Get()); }

    // Closes the file. Objects loaded from it are destroyed, or live on by their references.
    void Unload(bool unloadAllLoadedObjects);

private:
    friend class AssetBundleCreateRequest;
    friend class ContentLoad;
    friend struct ContentScenes;
    friend struct Resources;

    enum Stage : uint8_t { Begun, Filled, Ready }; // an object of a load under way may be referred to before it is filled
    struct Slot {
        Ref<Object> object;
        std::vector<WeakRef<Object>> parts; // that may outlive it
        std::shared_ptr<Reading<BundleFile::Record>> reading;
        Stage stage = Begun;
        uint32_t pass = 0, item = 0; // for `ContentLoad`

        bool Is(Stage least) const { return object && stage >= least; }
    };

    std::shared_ptr<const BundleFile> file;
    RecordReader reader;
    std::vector<Slot> slots;              // by number of the object in the file
    std::vector<std::string_view> needed; // each once
    bool isBuiltIn = false;               // not closed with all others

    explicit AssetBundle(std::shared_ptr<const BundleFile> file);
    static Ref<AssetBundle> Add(const std::string& path, const std::function<std::shared_ptr<const BundleFile>()>& open);
    std::vector<uint32_t> Find(std::string_view name, const Type& type, bool withSubAssets) const;
    std::vector<Ref<Object>> Load(const std::vector<uint32_t>& objects);
    Ref<AssetBundleRequest> LoadAsync(const std::vector<uint32_t>& objects);
    void StartReading(uint32_t object, int priority);
    Ref<Object> Begin(uint32_t object);
    void Fill(uint32_t object, std::span<Sys::Object* const> links);
    void LogDamage(uint32_t object, std::string_view what) const;
    void OnEnding() override;
    static bool DropUnused(); // lets go of all assets that nobody else holds; false if there were none
};

} // namespace Engine

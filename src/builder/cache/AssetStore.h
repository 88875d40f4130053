#pragma once

#include "builder/cache/Cache.h"
#include "builder/project/Source.h"
#include "builder/textassets/AssetCatalog.h"

namespace Builder {

// Turns sources into assets. If their files, settings, templates and references are as in the last build, they come from the cache.
class AssetStore {
public:
    AssetStore(const std::vector<Source>& sources, Cache& cache, Mistakes& mistakes);
    AssetStore(const AssetStore&) = delete;

    void Update();
    void CheckClips() const;                   // warns of clips that import settings name and no model has
    Asset Load(const std::string& path) const; // any thread
    const std::string& BundleOf(const std::string& path) const { return catalog.assets.at(path).bundle; }

private:
    // A source that is imported in this build.
    struct Work {
        const Source& source;
        Mistakes mistakes;
        std::vector<Described> objects;
        Cache::Asset entry;
        std::string artefact;

        Work(const Source& source, Mistakes& all) : source(source), mistakes(&all) {}
    };

    const std::vector<Source>& sources;
    Cache& cache;
    Mistakes& mistakes;
    AssetCatalog catalog;
    std::map<std::string, std::unique_ptr<Work>> works; // by path

    void Import(const std::vector<const Source*>& changed);
    void Import(Work& work);
    void FillCatalog();
    void Make(Work& work);
    std::vector<Described> Describe(const std::string& path);
    const Cache::Asset& EntryOf(const std::string& path) const;
    std::string ImportKey(const Source& source, const std::vector<std::string>& files) const;
    std::string Key(const Cache::Asset& entry) const;
};

} // namespace Builder

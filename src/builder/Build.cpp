/*
 * Brings the assets of all sources up to date in the cache, groups them into bundles, makes the
 * bundles and hands them to the packager. The steps share `cache`, `bundles` and `mistakes`, and
 * each relies on what the ones before it left there. An error stops the later steps, but the cache
 * is saved even then.
 */
#include "builder/Build.h"

#include "builder/bundles/BundleWriter.h"
#include "builder/outputs/Packager.h"
#include "builder/textassets/AssetReader.h"
#include "engine/jobs/Jobs.h"

namespace Builder {

// The fields are made in the order of their declaration in the class, not of this list. `mistakes`
// must stay the first, as reading the project already reports to it, and `store` needs the sources
// and the cache.
Build::Build(const BuildOptions& options)
    : options(options), project(Project::Read(options.project, mistakes)),
      sources(Source::FindAll(project, options.isForDevelopers, mistakes)), cache(options.out / "cache"), store(sources, cache, mistakes),
      outputs(options.out, cache) {}

bool Build::Run() {
    store.Update();
    if (mistakes.ErrorCount() == 0) {
        store.CheckClips();
        FormBundles();
    }
    // Counts again, as forming the bundles can report errors of its own.
    if (mistakes.ErrorCount() == 0) {
        WriteBundles();
        Packager(project, options, bundles, outputs, mistakes).Run();
    }
    cache.Save();
    return mistakes.ErrorCount() == 0;
}

void Build::FormBundles() {
    for (const Source& source : sources) {
        // References into a std::map survive insertions, so `bundle` stays valid when the bundle
        // of levels is added below.
        Bundle& bundle = bundles[source.bundle];
        bundle.name = source.bundle;
        bundle.sources.push_back(&source);
        // Such a source is in two bundles, and MakeBundle takes a different part of it for each.
        // `at` raises if the source has no entry, so the store must be updated first.
        if (cache.assets.at(source.path).hasLevels) {
            Bundle& levels = bundles[Asset::LevelsOf(source.bundle)];
            levels.name = Asset::LevelsOf(source.bundle);
            levels.sources.push_back(&source);
            levels.isOfLevels = true;
        }
        for (const std::string& link : cache.assets.at(source.path).links) {
            const std::string needed = link.starts_with("builtin/") ? Bundle::resources : store.BundleOf(link);
            if (needed == source.bundle || needed == Bundle::resources) continue; // is open already
            bundle.needs.insert(needed);
        }
    }
    for (const auto& [name, bundle] : bundles) {
        // The next name in order isn't enough: "ui-old" sorts between "ui" and "ui/shop". The
        // search for "ui/" skips it.
        const auto below = bundles.lower_bound(name + "/");
        if (below != bundles.end() && below->first.starts_with(name + "/"))
            mistakes.Error(bundle.sources[0]->file.string(), 0,
                           "its bundle " + name + " has the name of a folder, that of " + below->first);
        if (!bundle.IsScript()) WarnOfNamesakes(bundle);
    }
}

// Assets of the same name hide each other from users who don't write the whole path. Shaders are found by names of their own.
void Build::WarnOfNamesakes(const Bundle& bundle) {
    std::map<std::string, const Source*> byName;
    for (const Source* source : bundle.sources) {
        if (source->path.ends_with(".shader")) continue;
        // The ending is part of the name, so shop.png and shop.asset don't clash. Without a slash,
        // npos + 1 is 0 and the whole path counts.
        const auto [known, isNew] = byName.try_emplace(source->path.substr(source->path.rfind('/') + 1), source);
        if (!isNew) mistakes.Warning({source->file, 0, "has the same name as " + known->second->file.string() + " in the same bundle"});
    }
}

void Build::WriteBundles() {
    for (auto& [name, bundle] : bundles) {
        std::string key = name;
        // The key changes with the bundle's name, any asset's key or their order.
        for (const Source* source : bundle.sources) key += "\n" + cache.assets.at(source->path).key;
        bundle.file = outputs.Put(bundle.Path(), KeyOf(key), [&] { return MakeBundle(bundle); });
        if (bundle.file.size > 32 << 20) mistakes.Warning({name, 0, "is a bundle of more than 32 MB, which takes long to open"});
    }
}

std::string Build::MakeBundle(const Bundle& bundle) const {
    std::vector<Asset> assets(bundle.sources.size());
    // Each job fills only its own slot, so this needs no lock and keeps the order of the sources.
    Jobs::ParallelFor(static_cast<int>(assets.size()), 1, [&](int i) { assets[i] = store.Load(bundle.sources[i]->path); }).Complete();
    BundleWriter writer(bundle.name);
    for (Asset& asset : assets) writer.Add(bundle.isOfLevels ? asset.TakeLevels() : std::move(asset));
    return writer.Finish([this](const std::string& asset) { return store.BundleOf(asset); });
}

} // namespace Builder

/*
 * Finds the sources that have to be built again, and builds them. `Update` compares two digests:
 * `ImportKey` covers a source's own files and settings, `Key` also what it refers to, copies and
 * consists of. Changed sources get a `Work` that goes through `Import` and, once the catalog is
 * filled, `Make`; the others keep their cached entries. Importing and writing files run in
 * parallel, while `Make` handles one asset at a time. `CheckClips` and `Load` need the results of
 * `Update`.
 */
#include "builder/cache/AssetStore.h"

#include "builder/bundles/Bytes.h"
#include "builder/importers/Importer.h"
#include "builder/importers/ShaderCheck.h"
#include "builder/textassets/AssetReader.h"
#include "engine/animation/AnimationClip.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/jobs/Jobs.h"
#include "engine/object/text/Suggestion.h"

#include <algorithm>

namespace Builder {

AssetStore::AssetStore(const std::vector<Source>& sources, Cache& cache, Mistakes& mistakes)
    : sources(sources), cache(cache), mistakes(mistakes) {
    // Counts the errors reported before this point; later ones don't change it.
    catalog.areBundlesKnown = mistakes.ErrorCount() == 0;
    // Captures `this`, so the store has to stay where it is.
    catalog.describe = [this](const std::string& path) { return Describe(path); };
}

void AssetStore::Update() {
    // Not `std::vector<bool>`, whose elements share bytes: several threads write here at once.
    std::vector<uint8_t> isChanged(sources.size());
    Jobs::ParallelFor(static_cast<int>(sources.size()), 32, [&](int i) {
        const auto known = cache.assets.find(sources[i].path);
        isChanged[i] = known == cache.assets.end() || known->second.importKey != ImportKey(sources[i], known->second.files);
    }).Complete();
    std::vector<const Source*> changed;
    for (size_t i = 0; i < sources.size(); ++i)
        if (isChanged[i]) changed.push_back(&sources[i]);
    Import(changed);
    FillCatalog();

    // Finds unchanged sources that refer to changed ones, or copy them.
    changed.clear();
    // `Key` reads the catalog, so that has to be filled first. The import key is the cached one,
    // so a difference comes from a looked-up asset, a template or a type.
    for (const Source& source : sources)
        if (!works.contains(source.path) && Key(cache.assets.at(source.path)) != cache.assets.at(source.path).key)
            changed.push_back(&source);
    if (!changed.empty()) {
        Import(changed);
        FillCatalog();
    }

    for (const Source& source : sources)
        if (!works.contains(source.path))
            for (const Mistake& warning : cache.assets.at(source.path).warnings) mistakes.Warning(warning);

    const size_t gone = std::erase_if(cache.assets, [this](const auto& asset) { return !catalog.assets.contains(asset.first); });
    cache.isChanged |= gone > 0 || !works.empty();
    // `Describe` can add to `works` during this loop, which leaves the iterators of a map valid. A
    // template added before the current path isn't made: its artefact stays empty, so no file is
    // written for it below, and its cached entry remains.
    for (const auto& [path, work] : works) Make(*work);
    std::vector<Work*> all;
    for (const auto& [path, work] : works) all.push_back(work.get());
    Jobs::ParallelFor(static_cast<int>(all.size()), 1, [&](int i) {
        if (!all[i]->artefact.empty()) FileWriter::Write(cache.folder / all[i]->entry.key, all[i]->artefact);
    }).Complete();
}

void AssetStore::CheckClips() const {
    std::map<std::string, std::pair<Authored, std::vector<std::string_view>>> clips; // by import file: its settings, and what they are for
    for (const Source& source : sources)
        for (const Authored& settings : source.settings.For("clips")) {
            // Sources that share an import file share one entry. If one model has the clip `walk`
            // and another has `run`, settings for both names give no warning.
            auto& names = clips.try_emplace(settings.GetFile(), settings, std::vector<std::string_view>()).first->second.second;
            for (const auto& [name, type] : catalog.assets.at(source.path).objects)
                if (type == &AnimationClip::StaticType()) names.push_back(name);
        }
    for (const auto& [file, entry] : clips)
        for (const auto& [name, unused] : entry.first->items())
            if (!std::ranges::count(entry.second, name))
                entry.first[name].Warning("no model there has such a clip" + Suggest(name, entry.second));
}

void AssetStore::Import(const std::vector<const Source*>& changed) {
    std::vector<Work*> added;
    // Fills `works` before the threads start, so that none of them changes the map.
    for (const Source* source : changed) added.push_back((works[source->path] = std::make_unique<Work>(*source, mistakes)).get());
    Jobs::ParallelFor(static_cast<int>(added.size()), 1, [&](int i) { Import(*added[i]); }).Complete();
}

void AssetStore::Import(Work& work) {
    Builder::Import import(work.source, work.mistakes);
    try {
        work.source.importer->run(import);
    } catch (const std::exception& error) {
        import.Error(error.what());
    }
    work.objects = std::move(import.objects);
    for (const std::filesystem::path& file : import.filesRead) work.entry.files.push_back(file);
    work.entry.importKey = ImportKey(work.source, work.entry.files);
    for (const Described& object : work.objects) work.entry.objects.emplace_back(object.name, object.type->fullName);
}

void AssetStore::FillCatalog() {
    for (const Source& source : sources) {
        // Starts the entry afresh, as `Update` can come here twice and the names would otherwise
        // be added again.
        AssetCatalog::Entry& entry = catalog.assets[source.path] = {source.bundle, {}};
        const auto work = works.find(source.path);
        entry.isBroken = work != works.end() && work->second->mistakes.ErrorCount() > 0;
        for (const auto& [name, typeName] : EntryOf(source.path).objects)
            if (const Type* type = Type::Find(typeName)) entry.objects.emplace_back(name, type); // types may have been removed since
    }
}

const Cache::Asset& AssetStore::EntryOf(const std::string& path) const {
    const auto work = works.find(path);
    return work == works.end() ? cache.assets.at(path) : work->second->entry;
}

// Templates that are copied into other assets are needed even if they are unchanged.
std::vector<Described> AssetStore::Describe(const std::string& path) {
    // The cache keeps only names and types of objects, so their descriptions need a new import.
    // The search expects `sources` in order of path, and `path` to be one of them.
    if (!works.contains(path)) Import({&*std::ranges::lower_bound(sources, path, {}, &Source::path)});
    return works.at(path)->objects;
}

void AssetStore::Make(Work& work) {
    const size_t mistakesBefore = mistakes.ErrorCount(); // in files that many sources share: import settings, templates
    MadeAsset made;
    try {
        made = AssetReader::Read(work.source.path, work.objects, catalog);
    } catch (const std::exception& error) { // raised by an object that checks itself as a whole
        work.mistakes.Error(work.source.file.string(), 0, error.what());
    }
    Objects::Sweep();
    const auto known = cache.assets.find(work.source.path); // if it is unchanged, it compiled before
    if (work.source.path.ends_with(".shader") && !work.objects.empty() &&
        (known == cache.assets.end() || known->second.importKey != work.entry.importKey))
        CheckShader(work.source, work.objects[0].fields->value("text", ""), work.mistakes);
    if (made.asset.scene) made.asset.scene = work.source.scene;
    // Sets drop duplicates and sort, so the lists in the entry don't depend on the order of the
    // records.
    std::set<std::string> types, links;
    for (const Record& record : made.asset.objects) {
        for (const Record::Part& part : record.parts) types.emplace(part.type->fullName);
        for (const Link& link : record.links) links.insert(link.asset);
    }
    work.entry.hasLevels = !made.asset.levels.empty();
    work.entry.lookUps.assign(made.lookUps.begin(), made.lookUps.end());
    work.entry.templates.assign(made.templates.begin(), made.templates.end());
    work.entry.links.assign(links.begin(), links.end());
    work.entry.types.assign(types.begin(), types.end());
    work.entry.files.insert(work.entry.files.end(), made.files.begin(), made.files.end());
    // The next `Update` digests everything in `files`, so the files that were added here have to
    // be in the key too.
    if (!made.files.empty()) work.entry.importKey = ImportKey(work.source, work.entry.files);
    // Comes after the lists above, as `Key` reads the look-ups, templates and types of the entry.
    work.entry.key = Key(work.entry);
    work.entry.warnings = work.mistakes.Warnings();

    if (work.mistakes.ErrorCount() == 0 && mistakes.ErrorCount() == mistakesBefore) {
        // Only assets without errors get here. The artefact is written to its file at the end of
        // `Update`.
        cache.assets[work.source.path] = work.entry;
        ByteWriter writer;
        writer(made.asset);
        work.artefact = std::move(writer.bytes);
    } else
        cache.assets.erase(work.source.path); // so that the next build reports the mistakes again
}

// Files enter by name and digest, and one that can't be read by its name alone. Their order
// counts, so `Update` passes the list as it was stored. Since the path is included, equal files at
// two paths have different keys. A new importer version changes the keys of all its sources.
std::string AssetStore::ImportKey(const Source& source, const std::vector<std::string>& files) const {
    std::string text = source.file.string() + "\n" + source.path + "\n" + source.name + "\n" + std::to_string(source.scene) + " " +
                       std::to_string(source.importer->version);
    for (const Authored& settings : source.settings.files) text += "\n" + settings->dump();
    for (const std::string& file : files) text += "\n" + file + " " + cache.files.Of(file);
    return KeyOf(text);
}

std::string AssetStore::Key(const Cache::Asset& entry) const {
    std::string text = entry.importKey;
    for (const std::string& path : entry.lookUps) {
        text += "\n" + path;
        const auto asset = catalog.assets.find(path);
        // A missing asset adds its path alone, so the key changes as soon as there is one.
        if (asset == catalog.assets.end()) continue;
        text += " " + asset->second.bundle;
        // Names and types stand for the asset: a picture with other pixels but the same objects
        // doesn't cause a rebuild of assets that only refer to it.
        for (const auto& [name, type] : asset->second.objects) text += " " + name + ":" + std::string(type->fullName);
    }
    for (const std::string& path : entry.templates) text += "\n" + (catalog.assets.contains(path) ? EntryOf(path).importKey : "");
    for (const std::string& name : entry.types) {
        // A changed field, kind or default gives another description and so another key.
        const Type* type = Type::Find(name);
        text += "\n" + (type ? RecordWriter::Describe(*type) : "");
    }
    return KeyOf(text);
}

// Needs a finished `Update`, which writes the files. Raises an error for a path without a cached
// asset, such as one whose build failed, and for damaged bytes.
Asset AssetStore::Load(const std::string& path) const {
    const std::string artefact = Files::Read(cache.folder / cache.assets.at(path).key);
    Asset asset;
    ByteReader reader(artefact);
    reader(asset);
    return asset;
}

} // namespace Builder

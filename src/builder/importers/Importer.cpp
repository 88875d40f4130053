/*
 * Picks the importer for a source by its file ending and gives importers access to files. Text
 * sources are handled here: they either describe their objects or name a bake that produces them.
 * `Import::Read` lists files in `filesRead`, from which `AssetStore` makes the import key, so a
 * file read in another way wouldn't cause a new import when it changes.
 */
#include "builder/importers/Importer.h"

#include "builder/bakes/Bake.h"
#include "builder/textassets/AssetReader.h"
#include "engine/data/Files.h"
#include "engine/object/text/Suggestion.h"
#include "engine/object/text/Text.h"

#include <algorithm>

namespace Builder {

namespace {

void ImportText(Import& import) {
    const Authored content = Authored::Parse(import.source.file, import.Read(), import.mistakes);
    if (!content->is_object() || !content->contains("bake")) {
        import.objects = DescribeText(import.source.file.filename(), content);
        return;
    }
    const Authored name = content["bake"];
    // A name that isn't a string is treated like an unknown one.
    const AssetBake* bake = name->is_string() ? AssetBake::Find(name->get<std::string>()) : nullptr;
    if (!bake) return name.Error("there is no such bake for a whole asset");
    CheckParameters(content, bake->parameters);
    bake->run(content, import);
}

// The number is the version that goes into import keys; another one has the sources with these
// endings imported again.
constexpr Importer importers[] = {
    {".scene .prefab .asset .material .controller .timeline", 2, ImportText},
    {".png .jpg", 1, ImportPicture},
    {".wav .ogg", 1, ImportSound},
    {".ogv", 1, ImportVideo},
    {".glb .gltf", 5, ImportModel},
    {".ttf .otf .ttc", 1, ImportFont},
    {".font", 1, ImportFontName},
    {".txt .json .csv .xml .bytes", 1, ImportFile},
    {".po", 1, ImportCatalog},
    {".lua", 1, ImportScript},
    {".shader", 1, ImportShader},
};

} // namespace

const Importer* Importer::For(const std::filesystem::path& file) {
    // The table is in lower case, so `.PNG` finds `.png`. An unknown ending gives null.
    const std::string ending = ToLower(file.extension().string());
    for (const Importer& importer : importers)
        if (std::ranges::count(Split(importer.endings, ' '), ending)) return &importer;
    return nullptr;
}

// Looks only at the settings beside the file, such as `hero.glb.import` for `hero.glb`, as others
// may name parts of other files.
void Import::CheckParts(const std::string& key, const std::vector<std::string_view>& parts) const {
    for (const Authored& settings : source.settings.For(key))
        for (const auto& [name, unused] : settings->items())
            if (settings.GetFile() == source.file.string() + ".import" && !std::ranges::count(parts, name))
                mistakes.Warning(settings[name].Describe("the file has no such part" + Suggest(name, parts)));
}

std::string Import::Read(const std::filesystem::path& file) {
    // Comes before the read, so that the file is listed even if reading it raises an error.
    filesRead.push_back(file);
    return Files::Read(file);
}

} // namespace Builder

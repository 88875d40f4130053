#include "builder/importers/Importer.h"

#include "builder/textassets/AssetReader.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"

#include <algorithm>

namespace Builder {

namespace {

void ImportText(Import& import) {
    import.objects = DescribeText(import.source.file.filename(), Authored::Parse(import.source.file, import.Read(), import.mistakes));
}

constexpr Importer importers[] = {
    {".scene .prefab .asset .material .controller .timeline", 1, ImportText},
    {".png .jpg", 1, ImportPicture},
    {".wav .ogg", 1, ImportSound},
    {".ogv", 1, ImportVideo},
    {".glb .gltf", 4, ImportModel},
    {".ttf .otf .ttc", 1, ImportFont},
    {".font", 1, ImportFontName},
    {".txt .json .csv .xml .bytes", 1, ImportFile},
    {".po", 1, ImportCatalog},
    {".lua", 1, ImportScript},
    {".shader", 1, ImportShader},
};

} // namespace

const Importer* Importer::For(const std::filesystem::path& file) {
    const std::string ending = ToLower(file.extension().string());
    for (const Importer& importer : importers)
        if (std::ranges::count(Split(importer.endings, ' '), ending)) return &importer;
    return nullptr;
}

std::string Import::Read(const std::filesystem::path& file) {
    filesRead.push_back(file);
    return Files::Read(file);
}

} // namespace Builder

#include "builder/importers/Importer.h"

#include "builder/AssetReader.h"
#include "engine/data/Files.h"

namespace Builder {

namespace {

void ImportText(Import& import) {
    import.objects = DescribeText(import.source.file.filename(), Authored::Parse(import.source.file, import.Read(), import.mistakes));
}

constexpr Importer importers[] = {
    {".scene", 1, ImportText},      {".prefab", 1, ImportText},   {".asset", 1, ImportText},  {".material", 1, ImportText},
    {".controller", 1, ImportText}, {".timeline", 1, ImportText}, {".png", 1, ImportPicture}, {".jpg", 1, ImportPicture},
    {".wav", 1, ImportWave},        {".ogg", 1, ImportVorbis},    {".ttf", 1, ImportFont},    {".otf", 1, ImportFont},
    {".ttc", 1, ImportFont},        {".font", 1, ImportFontName}, {".txt", 1, ImportFile},    {".json", 1, ImportFile},
    {".csv", 1, ImportFile},        {".xml", 1, ImportFile},      {".bytes", 1, ImportFile},  {".po", 1, ImportCatalog},
    {".lua", 1, ImportScript},
};

} // namespace

const Importer* Importer::For(const std::filesystem::path& file) {
    const std::string ending = file.extension();
    for (const Importer& importer : importers)
        if (importer.ending == ending) return &importer;
    return nullptr;
}

std::string Import::Read(const std::filesystem::path& file) {
    filesRead.push_back(file);
    return Files::Read(file);
}

} // namespace Builder

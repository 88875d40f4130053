#pragma once

#include "builder/project/Source.h"
#include "builder/textassets/AssetCatalog.h"

namespace Builder {

// A source that is being imported. Importers run on any thread. They make no objects, only descriptions of them.
class Import {
public:
    const Source& source;
    const std::string name;                       // of the main object: the file's name without ending
    std::vector<Described> objects;               // the importer's results, the main one first
    std::vector<std::filesystem::path> filesRead; // when one of them changes, the source is imported again

    Import(const Source& source, Mistakes& mistakes) : source(source), name(source.file.stem()), mistakes(mistakes) {}

    // Read the source itself, or another file that it needs. They raise an error if it can't be read.
    std::string Read() { return Read(source.file); }
    std::string Read(const std::filesystem::path& file);
    // The import settings for the type override these fields.
    template <class T> void Add(const std::string& objectName, const json& fields, std::string data) {
        objects.push_back(
            {objectName, &T::StaticType(), Authored::Make(source.file, fields, mistakes), std::move(data), SettingsFor(T::StaticType())});
    }
    // Tells of names below this key of the source's own import settings that aren't among its parts.
    void CheckParts(const std::string& key, const std::vector<std::string_view>& parts) const;
    void Error(std::string_view what, int line = 0) { mistakes.Error(source.file.string(), line, what); }

    Mistakes& mistakes;

private:
    std::vector<Authored> SettingsFor(const Type& type) const { return source.settings.For(std::string(type.name)); }
};

struct Importer {
    std::string_view endings; // ".png .jpg"
    int version;              // raise it when the importer makes something else of the same file
    void (*run)(Import&);     // may raise an error, too

    static const Importer* For(const std::filesystem::path& file); // null for files that aren't sources
};

// Each kind has a source file.
void ImportPicture(Import&);
void ImportSound(Import&);
void ImportVideo(Import&);
void ImportModel(Import&);
void ImportFont(Import&);
void ImportFontName(Import&);
void ImportFile(Import&);
void ImportCatalog(Import&);
void ImportScript(Import&);
void ImportShader(Import&);

} // namespace Builder

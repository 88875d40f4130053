#pragma once

#include "builder/project/Source.h"
#include "builder/textassets/AssetCatalog.h"

namespace Builder {

// A source on its way into the build. Importers run on any thread and make no objects, only descriptions of them.
class Import {
public:
    const Source& source;
    const std::string name;                       // of the main object: the file's name without ending
    std::vector<Described> objects;               // what the importer gives, the main one first
    std::vector<std::filesystem::path> filesRead; // when one of them changes, the source is imported again

    Import(const Source& source, Mistakes& mistakes) : source(source), name(source.file.stem()), mistakes(mistakes) {}

    // The source itself, or another file that it needs. Raises if it cannot be read.
    std::string Read() { return Read(source.file); }
    std::string Read(const std::filesystem::path& file);
    // The settings for the type go over the fields.
    template <class T> void Add(const std::string& objectName, const json& fields, std::string data) {
        objects.push_back(
            {objectName, &T::StaticType(), Authored::Make(source.file, fields, mistakes), std::move(data), SettingsFor(T::StaticType())});
    }
    void Error(std::string_view what, int line = 0) { mistakes.Error(source.file.string(), line, what); }

    Mistakes& mistakes;

private:
    std::vector<Authored> SettingsFor(const Type& type) const { return source.settings.For(std::string(type.name)); }
};

struct Importer {
    std::string_view endings; // ".png .jpg"
    int version;              // raise it when the same file becomes something else
    void (*run)(Import&);     // an error may also be raised

    static const Importer* For(const std::filesystem::path& file); // none for files that are no sources
};

// One source file a kind.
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

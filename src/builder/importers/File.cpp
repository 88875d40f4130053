#include "builder/importers/Importer.h"
#include "engine/content/TextAsset.h"
#include "engine/ui/text/Font.h"

namespace Builder {

void ImportFile(Import& import) { import.Add<TextAsset>(import.name, json::object(), import.Read()); }

void ImportFont(Import& import) { import.Add<Font>(import.name, json::object(), import.Read()); }

// One line that names an installed font, as large ones do not belong into a repository.
void ImportFontName(Import& import) {
    std::string name = import.Read();
    while (!name.empty() && std::isspace(static_cast<unsigned char>(name.back()))) name.pop_back();
    import.Add<Font>(import.name, json::object(), import.Read("/usr/share/fonts" / std::filesystem::path(name)));
}

} // namespace Builder

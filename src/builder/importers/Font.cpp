#include "engine/ui/text/Font.h"
#include "builder/importers/Importer.h"

namespace Builder {

void ImportFont(Import& import) { import.Add<Font>(import.name, json::object(), import.Read()); }

// The file has one line that names an installed font, as large fonts don't belong in a repository.
void ImportFontName(Import& import) {
    std::string name = import.Read();
    while (!name.empty() && std::isspace(static_cast<unsigned char>(name.back()))) name.pop_back();
    import.Add<Font>(import.name, json::object(), import.Read("/usr/share/fonts" / std::filesystem::path(name)));
}

} // namespace Builder

/*
 * Passes the source's bytes on unchanged as a `TextAsset` without fields.
 */
#include "builder/importers/Importer.h"
#include "engine/content/TextAsset.h"

namespace Builder {

void ImportFile(Import& import) { import.Add<TextAsset>(import.name, json::object(), import.Read()); }

} // namespace Builder

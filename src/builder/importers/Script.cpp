/*
 * Compiles a script and adds the result as a TextAsset, or reports a compile error with its line
 * and adds nothing.
 */
#include "builder/importers/Importer.h"
#include "engine/content/TextAsset.h"
#include "script/Compiler.h"

namespace Builder {

void ImportScript(Import& import) {
    const std::string text = import.Read();
    try {
        import.Add<TextAsset>(import.name, json::object(), Script::Compile(text, import.source.name));
    } catch (const Script::CompileError& error) {
        import.Error(error.what(), error.line);
    }
}

} // namespace Builder

/*
 * Turns a shader's source into a single text and adds it as a Shader, or as a ComputeShader if it
 * has kernels. Includer replaces the includes and writes `@from` lines with the name and line
 * where the following text comes from. The asset gets the name that the parser finds in the text,
 * not that of the file.
 */
#include "engine/graphics/Shader.h"
#include "builder/importers/Importer.h"
#include "builder/importers/ShaderCheck.h"
#include "builder/project/Project.h"
#include "engine/graphics/ComputeShader.h"
#include "engine/graphics/shader/ShaderText.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"

#include <algorithm>
#include <set>

namespace Builder {

namespace {

namespace fs = std::filesystem;

// Replaces includes by their texts, once for each stage or kernel, and marks the origin of every line.
class Includer {
public:
    explicit Includer(Import& import) : import(import) {}

    std::string Run() {
        Add(import.Read(), import.source.name, import.source.file);
        return std::move(text);
    }

private:
    Import& import;
    std::string text;
    // Texts that are included already: for all passes, for both stages of this pass, for this stage alone.
    enum Scope { WholeShader, Pass, Stage } scope = WholeShader;
    std::array<std::set<std::string>, 3> included;

    // Forgets the includes of the entered scope and of those within it. A text included under
    // `@vertex` is thus added again under `@fragment`, but one from before the first `@pass` is
    // not.
    void Enter(Scope entered) {
        scope = entered;
        for (size_t inner = entered; inner < included.size(); ++inner) included[inner].clear();
    }

    void Add(const std::string& content, const std::string& name, const fs::path& file) {
        text += Format("@from {0} 1\n", name);
        int line = 1;
        for (const std::string_view lineText : Split(content, '\n')) {
            if (lineText.starts_with("@include"))
                Include(lineText.substr(8), file, line, name);
            else {
                // Included texts pass through here as well, so a directive in them changes the
                // scope for the text that included them.
                if (lineText.starts_with("@pass") || lineText.starts_with("@kernel")) Enter(Pass);
                if (lineText.starts_with("@vertex") || lineText.starts_with("@fragment")) Enter(Stage);
                (text += lineText) += '\n';
            }
            ++line;
        }
    }

    void Include(std::string_view rest, const fs::path& from, int line, const std::string& fromName) {
        // Cuts off a comment: ` Noise.txt // waves` gives `Noise.txt`.
        const std::string name(Trim(rest.substr(0, rest.find("//"))));
        const bool isKnown = std::ranges::any_of(included, [&](const auto& names) { return names.contains(name); });
        if (!isKnown) {
            // Noted before the text is added, so that a text that includes itself finds its own
            // name and stops.
            included[scope].insert(name);
            if (const auto file = Find(name))
                Add(import.Read(*file), name, *file);
            else
                import.mistakes.Error(from.string(), line, "there is no " + name);
        }
        text += Format("@from {0} {1}\n", fromName, line + 1);
    }

    // Finds an included file. The client's own texts are in its content, which is one of the project's roots.
    std::optional<fs::path> Find(const std::string& name) const {
        const Project& project = *import.source.project;
        // The first root that has the file wins, so their order matters.
        for (const std::string& root : project.roots)
            if (const fs::path file = project.folder / root / "shaders" / name; fs::exists(file)) return file;
        return {};
    }
};

} // namespace

void ImportShader(Import& import) {
    // The list may already hold errors of others, so only new ones count. After a missing include,
    // parsing would just report errors that follow from it.
    const size_t before = import.mistakes.ErrorCount();
    const std::string text = Includer(import).Run();
    if (import.mistakes.ErrorCount() > before) return;
    try {
        const ShaderText parsed = ShaderText::Parse(text);
        if (parsed.kernels.empty())
            import.Add<Shader>(parsed.name, {{ "text", text }}, {});
        else
            import.Add<ComputeShader>(parsed.name, {{ "text", text }}, {});
    } catch (const std::exception& error) {
        ReportShader(error.what(), import.source, import.mistakes);
    }
}

} // namespace Builder

/*
 * Compiles the shaders of a project with OpenGL to find their mistakes at build time. CheckShader
 * parses the text, warns of unknown names in states, and gathers the messages for all passes and
 * kernels in one string. It then splits them into lines and passes the first message for each
 * source line to ReportShader, which takes the position out of the text.
 */
#include "builder/importers/ShaderCheck.h"

#include "builder/project/Project.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/shader/Prelude.h"
#include "engine/graphics/shader/ShaderProgram.h"
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"

#include <algorithm>
#include <set>

namespace Builder {

namespace {

using namespace Engine;
using Stage = ShaderProgram::Stage;

// Opens a context without a window, unless a game runs in this process.
struct CompilerContext {
    // Set before the constructor opens anything, so the destructor closes just what this object
    // has opened.
    const bool isOwn = !Context::IsOpen();

    CompilerContext() {
        if (isOwn) Context::Open(false, 0, 0);
    }
    ~CompilerContext() {
        if (isOwn) Context::Close();
    }
};

std::string FindErrors(const ShaderText& shader) {
    std::string errors;
    for (const ShaderText::SubShader& subShader : shader.subShaders)
        for (const ShaderText::Pass& pass : subShader.passes) {
            // Two keywords give three variants; both together are not tried.
            std::vector<std::string> variants = {""};
            for (const std::string& keyword : pass.keywords) variants.push_back("#define " + keyword + " 1\n");
            for (const std::string& defines : variants) {
                const Stage stages[] = {{GL_VERTEX_SHADER, Prelude::Vertex(defines, pass.vertex)},
                                        {GL_FRAGMENT_SHADER, Prelude::Fragment(defines, pass.fragment)}};
                errors += ShaderProgram::FindErrors(stages, shader);
            }
        }
    for (const ShaderText::Kernel& kernel : shader.kernels) {
        const Stage stage{GL_COMPUTE_SHADER, Prelude::Kernel(kernel.text)};
        errors += ShaderProgram::FindErrors({&stage, 1}, shader);
    }
    return errors;
}

// Materials may set what no property names, as the client does for all that is on a canvas.
void CheckStates(const ShaderText& shader, const Source& source, Mistakes& mistakes) {
    for (const ShaderText::SubShader& subShader : shader.subShaders)
        for (const ShaderText::Pass& pass : subShader.passes)
            for (const auto& [part, name] : pass.stateNames)
                if (!name.starts_with('_') && !std::ranges::count(shader.properties, name, &ShaderText::Property::name))
                    mistakes.Warning(
                        {source.file.string(), 0, "a @state has the value " + name + ", which is neither a number nor a property"});
}

} // namespace

void ReportShader(std::string_view error, const Source& source, Mistakes& mistakes) {
    int line = 0;
    if (error.starts_with(source.name + ":")) {
        error.remove_prefix(source.name.size() + 1);
        line = ParseInt(error.substr(0, error.find_first_not_of("0123456789")));
        error.remove_prefix(std::min(error.size(), error.find(": ") + 2));
    }
    mistakes.Error(source.file.string(), line, error);
}

void CheckShader(const Source& source, const std::string& text, Mistakes& mistakes) {
    const auto fromProject = source.file.lexically_normal().lexically_relative(source.project->folder.lexically_normal());
    // A file outside the project's folder has a relative path that starts with `..`, or none at
    // all. The comparison looks at the paths alone, not at the disk.
    if (fromProject.empty() || *fromProject.begin() == "..") return;
    try {
        // Has to be open before FindErrors compiles, and closes at the end of the block, also
        // after an exception.
        const CompilerContext context;
        const ShaderText shader = ShaderText::Parse(text);
        CheckStates(shader, source, mistakes);
        const std::string errors = FindErrors(shader);
        std::set<std::string_view> lines; // the first error of a line mostly causes the others
        // The text before the bracket is the key, such as `Stripes.shader:12`, so errors in other
        // columns of that line are dropped.
        for (const std::string_view error : Split(errors, '\n'))
            if (!error.empty() && lines.insert(error.substr(0, error.find('('))).second) ReportShader(error, source, mistakes);
    } catch (const std::exception& error) {
        // Only a warning, so a failure to open a context doesn't count as an error in the shader.
        mistakes.Warning({source.file, 0, std::string("could not be compiled here: ") + error.what()});
    }
}

} // namespace Builder

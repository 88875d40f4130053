/*
 * Runs the builder from the command line, either to build a project or to tell what text files can
 * say. The exit code is 0 for success, 1 for a failed build or question and 2 for wrong arguments.
 * Messages go to stderr, so stdout has only the answer to a question.
 */
#include "builder/Build.h"
#include "builder/textassets/FieldList.h"
#include "builder/textassets/ObjectReader.h"
#include "core/scene/GameLayers.h"

#include <cstdio>

using namespace Builder;

namespace {

constexpr const char* usage = "builder FOLDER --out DIR [--key FILE] [--sign KEYFILE] [--developer]\n"
                              "Turns a project into what ships with the client (DIR/package) and what its server hands out (DIR/server).\n"
                              "builder --fields [TYPE]\n"
                              "Tells what a component or data asset can say in a text file, or the names of all of them.\n";

bool ReadOptions(int count, char** arguments, BuildOptions& options) {
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        // An option that needs a value but stands last matches no branch for it, so it ends in the
        // refusal below, as do unknown options and a second folder.
        const bool hasValue = i + 1 < count;
        if (argument == "--developer")
            options.isForDevelopers = true;
        else if (argument == "--out" && hasValue)
            options.out = arguments[++i];
        else if (argument == "--key" && hasValue)
            options.cipherKey = arguments[++i];
        else if (argument == "--sign" && hasValue)
            options.signingKey = arguments[++i];
        else if (!argument.starts_with("--") && options.project.empty())
            options.project = argument;
        else
            return false;
    }
    return !options.project.empty() && !options.out.empty();
}

// An empty name asks for the list of all types. An unknown one is an error, told with the reason.
bool TellFields(const std::string& name) {
    const Type* type = name.empty() ? nullptr : Type::Find(name);
    if (!name.empty() && !type) return std::fprintf(stderr, "%s\n", WhyUnknown(name, Object::StaticType()).c_str()), false;
    std::fputs((type ? ListFields(*type) : ListTypes()).c_str(), stdout);
    return true;
}

bool BuildAndTell(const BuildOptions& options) {
    Build build(options);
    const bool isBuilt = build.Run();
    // Warnings are told after a successful build, too, and don't change the exit code.
    for (const Mistake& warning : build.mistakes.Warnings()) std::fprintf(stderr, "%s (warning)\n", warning.Text().c_str());
    for (const std::string& error : build.mistakes.Errors()) std::fprintf(stderr, "%s\n", error.c_str());
    return isBuilt;
}

} // namespace

int main(int count, char** arguments) {
    BuildOptions options;
    // Allows "--fields" with at most one type after it. With more, ReadOptions meets "--fields",
    // refuses it, and the usage is shown.
    const bool isQuestion = count > 1 && count < 4 && std::string_view(arguments[1]) == "--fields";
    if (!isQuestion && !ReadOptions(count, arguments, options)) return std::fputs(usage, stderr), 2;
    Type::Seal();
    Client::GameLayers::Name();
    // Whatever is raised outside the collected mistakes ends here as one line and exit code 1.
    try {
        return (isQuestion ? TellFields(count > 2 ? arguments[2] : "") : BuildAndTell(options)) ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

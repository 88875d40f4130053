/*
 * Compiles a message catalogue with the `msgfmt` program. ImportCatalog has Run start it with its
 * two output streams tied to files in memory, and neither is read before the program has ended. On
 * success the compiled bytes become a text asset. Otherwise the complaints that begin with the
 * source's path become import errors.
 */
#include "builder/importers/Importer.h"
#include "engine/content/TextAsset.h"

#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>

namespace Builder {

namespace {

// The output of a program, kept in memory.
class Output {
public:
    ~Output() { close(handle); }
    int Handle() const { return handle; }
    std::string Take() const {
        std::string text(static_cast<size_t>(lseek(handle, 0, SEEK_END)), '\0');
        // pread ignores the position that lseek has moved to the end. The text shrinks to what was
        // read, or to nothing if reading fails.
        return text.resize(static_cast<size_t>(std::max<ssize_t>(0, pread(handle, text.data(), text.size(), 0)))), text;
    }

private:
    // Closed on exec, but the copies that dup2 makes as the program's stdout and stderr stay open.
    int handle = memfd_create("output", MFD_CLOEXEC);
};

// Runs the program, waits for it and returns its exit code. No shell interprets the arguments.
int Run(std::vector<std::string> command, const Output& output, const Output& errors) {
    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, output.Handle(), STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, errors.Handle(), STDERR_FILENO);
    pid_t process;
    const int failure = posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (failure) throw std::runtime_error(command[0] + " is not installed");
    int status = 0;
    waitpid(process, &status, 0);
    return status;
}

} // namespace

void ImportCatalog(Import& import) {
    import.Read();
    const Output output, errors;
    const std::string file = std::filesystem::absolute(import.source.file);
    if (Run({"msgfmt", "--endianness=little", "-o", "-", file}, output, errors) == 0)
        return import.Add<TextAsset>(import.name, json::object(), output.Take());
    std::istringstream lines(errors.Take());
    // With the file `/a/de.po` of 8 characters, `/a/de.po:12: message` has its number at 9 and its
    // text at 13.
    for (std::string line; std::getline(lines, line);) // "/path/de.po:12: message"
        if (line.starts_with(file + ":"))
            import.Error(line.substr(line.find(": ", file.size()) + 2), std::atoi(line.c_str() + file.size() + 1));
}

} // namespace Builder

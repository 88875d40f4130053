#pragma once

#include "builder/Build.h"

namespace Builder {

// Writes the lists of bundles, and fills the folder that ships with the client.
class Packager {
public:
    Packager(const Project& project, const BuildOptions& options, const std::map<std::string, Bundle>& bundles, Outputs& outputs,
             Mistakes& mistakes);
    void Run();

private:
    const Project& project;
    const BuildOptions& options;
    Outputs& outputs;
    std::vector<const Bundle*> content, scripts; // by name; neither has the built-in resources
    std::string cipherKey, signingKey;           // bytes; empty = none

    void WriteServerLists();
    std::string MakeManifest() const;
    void WriteScriptList(const std::string& path);
    json Settings() const;

    using Entries = std::vector<std::pair<std::string, std::string>>; // of an archive: each name, and the output stored under it
    void PackBundles();
    void PackArchive(const std::string& path, const Entries& entries);
    void PackFolder();

    // Writes a file into the package, encrypted if the project says so.
    void Pack(const std::string& path, const std::string& key, const std::function<std::string()>& make);
    void Pack(const std::string& path, const std::string& bytes);
    void PackCopy(const std::string& path, const std::string& output);
};

} // namespace Builder

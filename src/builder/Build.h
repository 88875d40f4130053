#pragma once

#include "builder/cache/AssetStore.h"
#include "builder/outputs/Bundle.h"
#include "builder/outputs/Outputs.h"
#include "builder/project/Project.h"

namespace Builder {

struct BuildOptions {
    std::filesystem::path project, out;
    std::filesystem::path cipherKey;  // file with the key of packaged files; empty: they aren't encrypted
    std::filesystem::path signingKey; // file with the private key that signs the scripts; made if it is missing
    bool isForDevelopers = false;     // the server gets the scripts' texts, too
};

// One run of the builder: it turns sources into assets, assets into bundles, and fills the folders for the package and the content server.
class Build {
public:
    explicit Build(const BuildOptions& options);
    bool Run(); // false after mistakes; then nothing is written out
    Mistakes mistakes;

private:
    BuildOptions options;
    Project project;
    std::vector<Source> sources;
    Cache cache;
    AssetStore store;
    Outputs outputs;
    std::map<std::string, Bundle> bundles; // by name

    void FormBundles();
    void WarnOfNamesakes(const Bundle& bundle);
    void WriteBundles();
    std::string MakeBundle(const Bundle& bundle) const;
};

} // namespace Builder

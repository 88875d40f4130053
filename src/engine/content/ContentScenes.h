#pragma once

#include "engine/content/AssetBundle.h"
#include "engine/scene/SceneManager.h"

namespace Engine {

// Scenes of bundles, found by path or by file name without extension: the build's own first, then those of the bundle opened last.
struct ContentScenes : SceneManager::Source {
    std::string NameOf(int number) override;
    SceneManager::Source::Read Open(const std::string& name) override;
    Ref<AsyncOperation> Prepare(const std::string& name) override;

private:
    struct Entry {
        AssetBundle* bundle = nullptr;
        uint32_t asset = 0;

        uint32_t Object() const { return bundle->file->assets[asset].firstObject; }
        std::string Path() const; // with the capitals of the file's name
    };
    static Entry Find(const std::string& name);
};

} // namespace Engine

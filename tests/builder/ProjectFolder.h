/*
 * Sets up a small project in a temporary folder, runs the builder over it and hands back the
 * outcome as text or as loaded assets. A test first writes its sources, then calls Build, and only
 * then reads the mistakes, the warnings, the map of outputs or an asset out of a bundle. The
 * folder and the options that point into it are shared by all these steps, so several builds in
 * one test work on the same files.
 */
#pragma once

#include "builder/Build.h"
#include "engine/content/AssetBundle.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <stb/stb_image_write.h>

// A project of a few files in a folder of its own.
struct ProjectFolder : testing::Test {
    const TemporaryFolder folder;
    // Must stay below `folder`: members are initialised in the order they are declared, and both
    // paths are taken from it.
    Builder::BuildOptions options{.project = folder.path, .out = folder / "out"};
    std::string mistakes, warnings; // of the last build

    ProjectFolder() { Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["assets"] })"); }
    ~ProjectFolder() override {
        // This body runs before the members are destroyed, so bundles are unloaded while the
        // folder is still there.
        Engine::AssetBundle::UnloadAllAssetBundles(true);
        Engine::Objects::Sweep();
    }

    void Write(const std::string& path, std::string_view text) { Engine::FileWriter::Write(folder / path, text); }

    using Pixel = std::array<uint8_t, 4>;
    // From the top row down.
    void WritePicture(const std::string& path, int width, const std::vector<Pixel>& pixels) {
        // The PNG writer opens the file but makes no folders, so they have to exist first.
        std::filesystem::create_directories((folder / path).parent_path());
        // The height follows from the count: 6 pixels at width 3 make 2 rows. Pixels must fill
        // whole rows, and the width must not be 0. The last 0 means rows without padding.
        stbi_write_png((folder / path).c_str(), width, static_cast<int>(pixels.size()) / width, 4, pixels.data(), 0);
    }

    // One channel of silence, 1000 samples a second.
    void WriteWave(const std::string& path, uint32_t samples) {
        const auto number = [](uint32_t value, int bytes) {
            std::string text;
            // Lowest byte first, as RIFF wants it: 1000 in two bytes becomes E8 03.
            for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
            return text;
        };
        // The size after "RIFF" counts what follows it: 4 bytes of "WAVE", 24 of the format chunk,
        // 8 of the data header and 2 for each sample. Ten samples give 56, with 20 in the data
        // header.
        Write(path, "RIFF" + number(36 + 2 * samples, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(1000, 4) +
                        number(2000, 4) + number(2, 2) + number(16, 2) + "data" + number(2 * samples, 4) + std::string(2 * samples, '\0'));
    }

    bool Build() {
        Builder::Build build(options);
        const bool isBuilt = build.Run();
        mistakes.clear(), warnings.clear();
        const auto add = [this](std::string& to, const std::string& line) {
            // Cutting off the project folder lets tests compare whole messages, whatever the
            // temporary folder is called.
            to += Engine::Replace(line, folder.path.string() + "/", "") + "\n";
        };
        for (const std::string& error : build.mistakes.Errors()) add(mistakes, error);
        for (const Builder::Mistake& warning : build.mistakes.Warnings()) add(warnings, warning.Text());
        return isBuilt;
    }

    // All that was handed out, by path, but for the time of the build.
    std::map<std::string, std::string> Outputs() const {
        std::map<std::string, std::string> outputs;
        for (const auto& file : std::filesystem::recursive_directory_iterator(options.out)) {
            const std::string path = file.path().lexically_relative(options.out);
            if (file.is_regular_file() && !path.starts_with("cache/") && !path.ends_with("auto_build_time.txt"))
                outputs[path] = Engine::Files::Read(file.path());
        }
        return outputs;
    }

    template <class T> Engine::Ref<T> Load(const std::string& bundle, const std::string& asset) {
        Engine::AssetBundle* open = Engine::AssetBundle::FindOpen(bundle);
        // A bundle that is already open is taken as it is, even if a later build has written it
        // anew.
        const Engine::Ref<Engine::AssetBundle> opened = open ? open : Engine::AssetBundle::LoadFromFile(options.out / "server" / bundle);
        return opened ? opened->LoadAsset<T>(asset) : nullptr;
    }
};

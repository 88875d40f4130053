#pragma once

#include <filesystem>
#include <string_view>

namespace Engine {

// Writes a file beside its final place and renames it when it is complete, so that nobody ever sees half of it. Makes missing folders.
class FileWriter {
public:
    explicit FileWriter(const std::filesystem::path& path);
    ~FileWriter(); // without `Finish` nothing remains
    FileWriter(const FileWriter&) = delete;

    void Write(std::string_view bytes); // raises when the disk is full, say
    void Finish();

    static void Write(const std::filesystem::path& path, std::string_view bytes);

private:
    std::filesystem::path path, beside;
    int handle;

    bool Open(int number);
    [[noreturn]] void Fail() const;
};

} // namespace Engine

#pragma once

#include <filesystem>
#include <string_view>

namespace Engine {

// Writes a file beside its final place and renames it when it is complete, so that nobody ever sees half of it. Makes missing folders.
class FileWriter {
public:
    // With a mark, such as the digest that the file will have, what is written stays also without `Finish`, and the next writer with the
    // same mark goes on there. Nothing stays on a full disk.
    explicit FileWriter(const std::filesystem::path& path, const std::string& mark = "");
    ~FileWriter(); // without `Finish` nothing else remains
    FileWriter(const FileWriter&) = delete;

    const std::filesystem::path& GetPath() const { return beside; } // before `Finish`
    int64_t GetSize() const;
    bool HasRoom(int64_t size) const;   // for a file of so many bytes
    void NeedRoom(int64_t size);        // raises if there is none
    void Write(std::string_view bytes); // raises when the disk is full, say
    void CutTo(int64_t size);
    void Finish();

    static void Write(const std::filesystem::path& path, std::string_view bytes);

private:
    std::filesystem::path path, beside;
    bool stays;
    int handle;

    bool Open(const std::string& mark);
    [[noreturn]] void Fail();
};

} // namespace Engine

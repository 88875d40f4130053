#pragma once

#include "engine/object/text/DateTime.h"

#include <deque>
#include <filesystem>
#include <string>

struct zip;
struct zip_source;

namespace Engine {

// Collects the entries of an archive. Only `Finish` writes the file, beside its place first. With a password all entries are encrypted, in
// the way that common programs can read. Levels run from 0, stored as it is, to 9, smallest.
class ZipWriter {
public:
    explicit ZipWriter(const std::filesystem::path& path, std::string password = "");
    ~ZipWriter();
    ZipWriter(const ZipWriter&) = delete;

    void Add(const std::string& name, std::string bytes, const DateTime& time, int level = 6);
    void AddFile(const std::string& name, const std::filesystem::path& path, int level = 6); // which is read by `Finish`
    void Finish();

    struct Content {
        std::string bytes;
        std::time_t time;
        size_t taken = 0;
    };

private:
    std::filesystem::path path;
    std::string password;
    zip* archive;
    std::deque<Content> contents; // wait here for `Finish`

    void AddSource(const std::string& name, zip_source* source, int level);
};

} // namespace Engine

#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct zip;

namespace Engine {

// An open archive, which may be a packaged file. Raises "No password provided" or "Wrong password provided" for encrypted entries, and at
// damaged data.
class ZipReader {
public:
    class Entry {
    public:
        std::string name; // ends with "/" for a folder
        uint64_t size = 0;

        std::string Read() const;
        void ExtractTo(const std::filesystem::path& path) const; // nothing remains if it fails
        bool IsSafe() const; // the name leads out of no folder: it is neither absolute nor has ".." parts

    private:
        friend class ZipReader;
        zip* archive = nullptr;
        uint64_t index = 0;

        template <class F> void ReadPieces(F take) const;
    };

    explicit ZipReader(const std::filesystem::path& path, const std::string& password = "");

    std::span<const Entry> Entries() const { return entries; } // in the archive's order; good while the reader lives

private:
    std::unique_ptr<zip, void (*)(zip*)> archive;
    std::vector<Entry> entries;
};

} // namespace Engine

#include "engine/data/ZipReader.h"

#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/PackagedFiles.h"

#include <algorithm>
#include <zip.h>

namespace Engine {

namespace {

struct Error : zip_error_t {
    Error() { zip_error_init(this); }
    ~Error() { zip_error_fini(this); }
};

} // namespace

ZipReader::ZipReader(const std::filesystem::path& path, const std::string& password) : archive(nullptr, &zip_discard) {
    const PackagedFiles::OpenFile file = PackagedFiles::Open(path);
    Error error;
    zip_source_t* source = zip_source_filep_create(fdopen(file.handle, "rb"), file.offset, static_cast<zip_int64_t>(file.length), &error);
    archive.reset(zip_open_from_source(source, ZIP_RDONLY, &error));
    if (!archive) {
        zip_source_free(source);
        throw std::runtime_error(zip_error_strerror(&error) + (": " + path.string()));
    }
    if (!password.empty()) zip_set_default_password(archive.get(), password.c_str());

    entries.resize(static_cast<size_t>(zip_get_num_entries(archive.get(), 0)));
    for (Entry& entry : entries) {
        entry.archive = archive.get();
        entry.index = static_cast<uint64_t>(&entry - entries.data());
        zip_stat_t info;
        zip_stat_index(archive.get(), entry.index, 0, &info);
        entry.name = info.name;
        entry.size = info.size;
    }
}

// Reads to the end, as only there a damaged entry shows.
template <class F> void ZipReader::Entry::ReadPieces(F take) const {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(archive, index, 0), &zip_fclose);
    if (!file) throw std::runtime_error(zip_strerror(archive));
    std::string piece(std::min<uint64_t>(size + 1, 256 * 1024), '\0');
    while (const zip_int64_t count = zip_fread(file.get(), piece.data(), piece.size())) {
        if (count < 0) throw std::runtime_error(zip_file_strerror(file.get()) + (": " + name));
        take(std::string_view(piece).substr(0, static_cast<size_t>(count)));
    }
}

std::string ZipReader::Entry::Read() const {
    std::string content;
    ReadPieces([&](std::string_view piece) { content += piece; });
    return content;
}

void ZipReader::Entry::ExtractTo(const std::filesystem::path& path) const {
    FileWriter writer(path);
    ReadPieces([&](std::string_view piece) { writer.Write(piece); });
    writer.Finish();
}

bool ZipReader::Entry::IsSafe() const { return Files::IsSafeName(name); }

} // namespace Engine

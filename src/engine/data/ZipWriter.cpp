#include "engine/data/ZipWriter.h"

#include "engine/data/FileWriter.h"

#include <ctime>
#include <utility>
#include <zip.h>

namespace Engine {

// The library's own source for bytes in memory lets the time be set only afterwards. The check of the password is then made with another
// time than the one in the archive, and nobody can open the entry.
static zip_int64_t Serve(void* source, void* data, zip_uint64_t size, zip_source_cmd_t command) {
    auto& content = *static_cast<ZipWriter::Content*>(source);
    switch (command) {
    case ZIP_SOURCE_SUPPORTS:
        return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE, ZIP_SOURCE_STAT, ZIP_SOURCE_ERROR,
                                              ZIP_SOURCE_FREE, -1);
    case ZIP_SOURCE_OPEN: content.taken = 0; return 0;
    case ZIP_SOURCE_READ: {
        const size_t count = content.bytes.copy(static_cast<char*>(data), size, content.taken);
        content.taken += count;
        return static_cast<zip_int64_t>(count);
    }
    case ZIP_SOURCE_STAT: {
        auto& info = *static_cast<zip_stat_t*>(data);
        zip_stat_init(&info);
        info.size = content.bytes.size();
        info.mtime = content.time;
        info.valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
        return sizeof info;
    }
    default: return 0;
    }
}

ZipWriter::ZipWriter(const std::filesystem::path& path, std::string password) : path(path), password(std::move(password)) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!archive) throw std::runtime_error("cannot write the archive " + path.string());
}

ZipWriter::~ZipWriter() {
    if (archive) zip_discard(archive);
}

void ZipWriter::Add(const std::string& name, std::string bytes, const DateTime& time, int level) {
    const DateTime::Parts at = time.GetParts();
    std::tm local{at.second, at.minute, at.hour, at.day, at.month - 1, at.year - 1900};
    local.tm_isdst = -1;
    Content& content = contents.emplace_back(Content{std::move(bytes), std::mktime(&local)});
    AddSource(name, zip_source_function(archive, &Serve, &content), level);
}

void ZipWriter::AddFile(const std::string& name, const std::filesystem::path& file, int level) {
    AddSource(name, zip_source_file(archive, file.c_str(), 0, -1), level);
}

void ZipWriter::AddSource(const std::string& name, zip_source* source, int level) {
    const zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) {
        zip_source_free(source);
        throw std::runtime_error(zip_strerror(archive) + (": " + name));
    }
    const auto entry = static_cast<uint64_t>(index);
    zip_set_file_compression(archive, entry, level == 0 ? ZIP_CM_STORE : ZIP_CM_DEFLATE, static_cast<zip_uint32_t>(level));
    if (!password.empty()) zip_file_set_encryption(archive, entry, ZIP_EM_TRAD_PKWARE, password.c_str());
}

void ZipWriter::Finish() {
    if (zip_get_num_entries(archive, 0) == 0) {
        // The library would write no file.
        using namespace std::string_view_literals;
        return FileWriter::Write(path, "PK\5\6\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"sv);
    }
    if (zip_close(archive) < 0) throw std::runtime_error(zip_strerror(archive) + (": " + path.string()));
    archive = nullptr;
}

} // namespace Engine

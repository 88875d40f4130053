#include "engine/data/TemporaryFile.h"

#include <cerrno>
#include <stdlib.h>
#include <unistd.h>

namespace Engine {

TemporaryFile::TemporaryFile() : path(std::filesystem::temp_directory_path() / "clientXXXXXX") {
    const int handle = mkstemp(path.data());
    if (handle < 0) throw std::filesystem::filesystem_error("cannot make a file", path, {errno, std::generic_category()});
    close(handle);
    stream.exceptions(std::ios::failbit | std::ios::badbit);
    stream.open(path, std::ios::binary);
}

TemporaryFile::~TemporaryFile() { unlink(path.c_str()); }

void TemporaryFile::Write(std::string_view bytes) {
    stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    stream.flush();
}

} // namespace Engine

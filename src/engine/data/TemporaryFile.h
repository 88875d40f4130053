#pragma once

#include <filesystem>
#include <fstream>
#include <string_view>

namespace Engine {

// A file that is deleted with this object. Whoever has opened it by then can go on reading.
class TemporaryFile {
public:
    TemporaryFile();
    ~TemporaryFile();
    TemporaryFile(const TemporaryFile&) = delete;

    void Write(std::string_view bytes); // raises when the disk is full, say
    const std::string& GetPath() const { return path; }

private:
    std::string path;
    std::ofstream stream;
};

} // namespace Engine

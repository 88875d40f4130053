/*
 * Reads and lists packaged files, tidying what the package reader returns.
 */
#include "core/files/StreamingAssets.h"

#include <algorithm>

namespace Kestrom {

using Engine::PackagedFiles;

std::string StreamingAssets::ReadAllText(const std::string& path) {
    std::string text = PackagedFiles::Read(path);
    std::ranges::replace_if(
        text, [](char c) { return c & 0x80; }, '?');
    return text;
}

std::set<std::string> StreamingAssets::GetFilesInDir(const std::string& folder) {
    const std::vector<std::string> names = PackagedFiles::List(folder);
    return {names.begin(), names.end()};
}

} // namespace Kestrom

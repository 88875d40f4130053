#pragma once

#include "engine/object/Actions.h"

#include <string>

namespace Client {

// Packs files into standard zip archives, and unpacks archives into the data folder. Failures raise errors; the action is called only on
// success. "\" in paths counts as "/".
struct ZipUtils {
    static constexpr int defaultLevel = 6; // from 0, stored as it is, to 9, smallest

    // Makes zipedPath/zipedFileName.zip, named like its content unless a name is given. It is encrypted with the setting `archivePassword`,
    // if that is set.
    static void ZipFile(const std::string& fileToZip, const std::string& zipedPath, const std::string& zipedFileName,
                        const Sys::Action<>& complete = {}, int compressionLevel = defaultLevel, bool isEncrypt = false);
    static void ZipDirectory(const std::string& directoryToZip, const std::string& zipedPath, const std::string& zipedFileName,
                             const Sys::Action<>& complete = {}, bool isEncrypt = false);

    // Skips files that would lie outside the folder.
    static void UnZip(const std::string& zipFile, const std::string& targetDirectory, const Sys::Action<>& complete = {},
                      const std::string& password = "", bool overWrite = true);
};

} // namespace Client

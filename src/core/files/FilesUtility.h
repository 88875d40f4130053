#pragma once

#include "engine/object/Object.h"

#include <filesystem>
#include <span>
#include <vector>

namespace SrpEngine {

enum class TextEncoding { UTF8, UTF16LittleEndian, UTF16BigEndian };

// Works with files and folders. Reading a missing file returns nothing. All other failures raise `std::filesystem::filesystem_error`.
struct FilesUtility {
    using Path = std::filesystem::path;

    // "\" counts as "/", and relative paths begin at the current folder.
    static std::string FormatPath(std::string_view path);
    static std::string RelativePath(std::string_view directory, std::string_view file); // raises unless the file lies in the folder
    static std::string FileRelativePath(std::string_view from, std::string_view to);    // from file to file: "../b/to.txt"

    // Cuts at the given number of "/", counted from the left or from the right; at the last one if there are fewer.
    static std::string_view GetL2RDirPath(std::string_view path, int depth); // "a/b/c/d.txt", 1: "a"
    static std::string_view GetR2LDirPath(std::string_view path, int depth); // "a/b/c/d.txt", 1: "a/b/c"
    static std::string_view GetR2LDirName(std::string_view path, int depth); // "a/b/c/d.txt", 1: "c"

    static std::string GetDirectoryName(const Path& path) { return path.parent_path(); }
    static std::string GetFileName(const Path& path) { return path.filename(); }
    static bool IsFileExists(const Path& filePath) { return std::filesystem::is_regular_file(filePath); }
    static bool IsDirectoryExists(const Path& directoryPath) { return std::filesystem::is_directory(directoryPath); }
    static void CreateDirectory(const Path& directoryPath) { std::filesystem::create_directories(directoryPath); }
    static void InsureDirectory(const Path& path); // the folder of a file
    static void DeleteFile(const Path& filePath) { std::filesystem::remove(filePath); }
    static void DeleteDirectory(const Path& directoryPath, bool includeRootDir);                  // deletes links, but not their targets
    static void CopyFile(const Path& sourceFilePath, const Path& destFilePath, bool overwritten); // raises for an existing file otherwise
    // Copies sub-folders, too; the pattern is for files. Goes on with the next folder after a failure. Returns and logs the failures.
    static std::vector<std::string> CopyDirectory(const Path& sourceFolder, const Path& destFolder, bool overwritten,
                                                  const std::string& searchPattern = "*");
    static std::vector<std::string> GetFiles(const Path& directoryPath, const std::string& searchPattern, bool allDirectories);
    static std::vector<std::string> GetAllFiles(const Path& directoryPath, bool allDirectories);

    // Text is written as UTF-8 without a byte-order mark; reading respects one.
    static std::string ReadAllText(const Path& path);
    static std::string ToText(std::string bytes);
    static std::vector<std::string> ReadAllLines(const Path& path);
    static std::string ReadAllBytes(const Path& path);
    static void WriteAllText(const Path& path, std::string_view contents); // bytes, too; makes missing folders
    static void WriteAllLines(const Path& path, std::span<const std::string> lines);

    static float GetFileSize(const Path& filePath, std::string_view unit); // "kb": whole ones; "mb": with fractions; else bytes
    static bool TryDelBom(const Path& path);                               // returns whether there is a byte-order mark, which stays
    static bool IsUTF8Bytes(std::string_view data);                        // raises if the last character is cut off
    static TextEncoding GetType(const Path& file);                         // a guess
};

} // namespace SrpEngine

namespace Client {

// The text of serialised assets.
struct SrpFileUti {
    static void SetReadable(std::string& fileString, bool readable);
    static std::string OpenFile(const std::filesystem::path& filePath);
    static void SaveFile(const std::filesystem::path& filePath, std::string_view fileString); // raises unless the file exists
};

} // namespace Client

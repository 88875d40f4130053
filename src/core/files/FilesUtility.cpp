/*
 * Handles paths, folders, files and text encodings for the rest of the program. Paths are compared
 * only after FormatPath has made them absolute and uniform. Reading goes from ReadAllBytes through
 * ToText, which removes byte-order marks and converts UTF-16, to ReadAllLines, which also unifies
 * line ends. Writing text and copying files both end in FileWriter. CopyDirectory calls itself for
 * sub-folders and gathers failures instead of raising them.
 */
#include "core/files/FilesUtility.h"

#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Debug.h"

#include <bit>

namespace SrpEngine {

namespace fs = std::filesystem;

static const std::string_view utf8Mark = "\xEF\xBB\xBF";

// Resolves "." and ".." in the text alone, without following links: "/a/b/../c" becomes "/a/c".
// The path needn't exist.
std::string FilesUtility::FormatPath(std::string_view path) { return fs::absolute(Replace(path, "\\", "/")).lexically_normal(); }

std::string FilesUtility::RelativePath(std::string_view directory, std::string_view file) {
    std::string folder = FormatPath(directory), full = FormatPath(file);
    // Without the closing slash, "/a/bc/x" would seem to lie in "/a/b".
    if (!folder.ends_with('/')) folder += '/';
    if (!full.starts_with(folder)) throw std::invalid_argument(Format("{0} does not lie in {1}", full, folder));
    return full.substr(folder.size());
}

std::string FilesUtility::FileRelativePath(std::string_view from, std::string_view to) {
    return fs::path(FormatPath(to)).lexically_relative(fs::path(FormatPath(from)).parent_path());
}

std::string_view FilesUtility::GetL2RDirPath(std::string_view path, int depth) {
    // A depth of 0 keeps the whole path. For "a/b/c/d.txt" and 2, the cut moves from the first
    // slash to the second, which gives "a/b". The result is a view into the caller's text and must
    // not outlive it.
    size_t cut = depth ? path.find('/') : path.npos;
    for (size_t next; --depth > 0 && (next = path.find('/', cut + 1)) != path.npos;) cut = next;
    return path.substr(0, cut);
}

std::string_view FilesUtility::GetR2LDirPath(std::string_view path, int depth) {
    for (size_t cut; depth > 0 && (cut = path.rfind('/')) != path.npos; --depth) path = path.substr(0, cut);
    return path;
}

std::string_view FilesUtility::GetR2LDirName(std::string_view path, int depth) {
    const std::string_view folder = GetR2LDirPath(path, depth);
    const size_t cut = folder.rfind('/');
    // A folder directly below the root keeps its slash: "/a/b.txt" with a depth of 1 gives "/a".
    return cut == 0 || cut == folder.npos ? folder : folder.substr(cut + 1);
}

void FilesUtility::InsureDirectory(const Path& path) {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
}

void FilesUtility::DeleteDirectory(const Path& directoryPath, bool includeRootDir) {
    const bool isLink = includeRootDir && fs::is_symlink(directoryPath); // a link is deleted alone
    // The link is tested first because exists follows links and is false for one whose target is
    // gone; such a link must still be deleted.
    if (!isLink && !fs::exists(directoryPath)) return;
    if (!isLink)
        for (const fs::directory_entry& entry : fs::directory_iterator(directoryPath)) Files::DeleteFolder(entry.path());
    // With this error code, failing to remove the folder itself is only logged. Failing to list
    // its contents above still raises.
    std::error_code error;
    if (includeRootDir) fs::remove(directoryPath, error);
    if (error) Debug::LogError(Format("[FilesUtility]DeleteDirectory, {0}: {1}", directoryPath.native(), error.message()));
}

void FilesUtility::CopyFile(const Path& sourceFilePath, const Path& destFilePath, bool overwritten) {
    if (!overwritten && fs::exists(destFilePath))
        throw fs::filesystem_error("cannot copy", sourceFilePath, destFilePath, std::make_error_code(std::errc::file_exists));
    FileWriter::Write(destFilePath, Files::Read(sourceFilePath));
}

std::vector<std::string> FilesUtility::CopyDirectory(const Path& sourceFolder, const Path& destFolder, bool overwritten,
                                                     const std::string& searchPattern) {
    std::vector<std::string> errors;
    // Each level catches its own failures. One that occurs here ends the work on this folder,
    // including sub-folders not yet reached, but the calling level goes on with its next one.
    try {
        std::vector<Path> folders; // listed first, as the destination may lie inside
        // Links to folders are left out, so a link that leads back up can't cause endless
        // recursion.
        for (const fs::directory_entry& entry : fs::directory_iterator(sourceFolder))
            if (entry.is_directory() && !entry.is_symlink()) folders.push_back(entry.path());
        fs::create_directories(destFolder);
        for (const Path& file : Files::List(sourceFolder, searchPattern)) {
            const Path target = destFolder / file.filename();
            // Existing files are skipped silently if they may not be overwritten, so they don't
            // count as failures.
            if (overwritten || !fs::exists(target)) CopyFile(file, target, overwritten);
        }
        for (const Path& folder : folders)
            for (std::string& error : CopyDirectory(folder, destFolder / folder.filename(), overwritten, searchPattern))
                errors.push_back(std::move(error));
    } catch (const std::exception& error) {
        Debug::LogError(Format("[FilesUtility]CopyDirectory, {0}", error.what()));
        errors.push_back(error.what());
    }
    return errors;
}

std::vector<std::string> FilesUtility::GetFiles(const Path& directoryPath, const std::string& searchPattern, bool allDirectories) {
    if (!fs::is_directory(directoryPath)) return {};
    const auto files = Files::List(directoryPath, searchPattern, allDirectories);
    return {files.begin(), files.end()};
}

std::vector<std::string> FilesUtility::GetAllFiles(const Path& directoryPath, bool allDirectories) {
    return GetFiles(directoryPath, "*", allDirectories);
}

std::string FilesUtility::ReadAllBytes(const Path& path) { return fs::exists(path) ? Files::Read(path) : std::string(); }

std::string FilesUtility::ReadAllText(const Path& path) { return ToText(ReadAllBytes(path)); }

std::string FilesUtility::ToText(std::string bytes) {
    if (bytes.starts_with(utf8Mark)) return bytes.substr(utf8Mark.size());
    const bool isLittle = bytes.starts_with("\xFF\xFE");
    if (!isLittle && !bytes.starts_with("\xFE\xFF")) return bytes;
    std::u16string units;
    // Joins two bytes to a unit, with the mark deciding which is the high one: 41 00 behind FF FE
    // and 00 41 behind FE FF both give 0x0041. A single byte left at the end is dropped.
    for (size_t i = 2; i + 1 < bytes.size(); i += 2)
        units += static_cast<char16_t>(static_cast<uint8_t>(bytes[i + isLittle]) << 8 | static_cast<uint8_t>(bytes[i + !isLittle]));
    return Text16::FromUnits(units);
}

std::vector<std::string> FilesUtility::ReadAllLines(const Path& path) {
    // Pairs must be replaced first, or "\r\n" would become two line ends.
    const std::string text = Replace(Replace(ReadAllText(path), "\r\n", "\n"), "\r", "\n");
    const auto lines = Split(text, '\n');
    // "a\nb\n" thus gives two lines, and an empty or missing file none.
    return {lines.begin(), lines.end() - lines.back().empty()}; // leaves out the empty text after the last line end
}

void FilesUtility::WriteAllText(const Path& path, std::string_view contents) { FileWriter::Write(path, contents); }

void FilesUtility::WriteAllLines(const Path& path, std::span<const std::string> lines) {
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    WriteAllText(path, text);
}

float FilesUtility::GetFileSize(const Path& filePath, std::string_view unit) {
    if (!fs::exists(filePath)) return 0;
    const uintmax_t size = fs::file_size(filePath);
    // Divides as integers before the cast: 1536 bytes are 1 kb.
    if (unit == "kb") return static_cast<float>(size / 1024);
    return unit == "mb" ? static_cast<float>(size) / 1024 / 1024 : static_cast<float>(size);
}

bool FilesUtility::TryDelBom(const Path& path) { return Files::Read(path).starts_with(utf8Mark); }

bool FilesUtility::IsUTF8Bytes(std::string_view data) {
    int missing = 0;
    for (const char c : data) {
        // The leading one bits tell a byte's role: none for ASCII, one for a continuation byte,
        // two to six for the start of a sequence of that length. E2 82 AC begins with three, so
        // two continuation bytes must follow, and missing runs from 2 to 0.
        const int ones = std::countl_one(static_cast<uint8_t>(c));
        if (missing > 0 ? ones != 1 : ones == 1 || ones > 6) return false;
        missing = missing > 0 ? missing - 1 : std::max(ones - 1, 0);
    }
    if (missing > 0) throw FormatError("非预期的byte格式");
    return true;
}

TextEncoding FilesUtility::GetType(const Path& file) {
    const std::string bytes = Files::Read(file);
    // FE and FF have more than six leading ones, so UTF-16 with a mark at its start fails here and
    // reaches the comparisons below. If the text ends within a sequence, the exception passes on
    // to the caller.
    if (IsUTF8Bytes(bytes)) return TextEncoding::UTF8;
    // The length is given because the zero byte would otherwise end the literal.
    if (bytes.starts_with(std::string_view("\xFE\xFF\0", 3))) return TextEncoding::UTF16BigEndian;
    return bytes.starts_with("\xFF\xFE\x41") ? TextEncoding::UTF16LittleEndian : TextEncoding::UTF8;
}

} // namespace SrpEngine

namespace Client {

void SrpFileUti::SetReadable(std::string& fileString, bool readable) {
    // Changes the text in memory only; SaveFile has to store it. Text without the opposite setting
    // stays as it is.
    constexpr std::string_view no = "m_IsReadable: 0", yes = "m_IsReadable: 1";
    fileString = readable ? Replace(fileString, no, yes) : Replace(fileString, yes, no);
}

std::string SrpFileUti::OpenFile(const std::filesystem::path& filePath) { return Files::Read(filePath); }

void SrpFileUti::SaveFile(const std::filesystem::path& filePath, std::string_view fileString) {
    // Checked first because the writer would otherwise create the file.
    if (!std::filesystem::exists(filePath))
        throw std::filesystem::filesystem_error("cannot save", filePath, std::make_error_code(std::errc::no_such_file_or_directory));
    FileWriter::Write(filePath, fileString);
}

} // namespace Client

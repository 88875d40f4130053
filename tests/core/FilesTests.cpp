#include "core/extensions/MiscUtilities.h"
#include "core/extensions/PlayerPrefHelper.h"
#include "core/files/Encrypter.h"
#include "core/files/FilesUtility.h"
#include "core/files/MD5.h"
#include "core/files/PathUtilities.h"
#include "core/files/ZipUtils.h"
#include "engine/data/Files.h"
#include "engine/data/ZipReader.h"
#include "engine/data/ZipWriter.h"
#include "engine/object/text/Numbers.h"
#include "engine/platform/Application.h"
#include "engine/platform/Settings.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Client;
using Kestrom::Encrypter;
using SrpEngine::FilesUtility;
namespace fs = std::filesystem;

namespace {

struct FilesTest : testing::Test {
    const TemporaryFolder root;
    const fs::path& folder = root.path;
};

TEST(PathUtilities, TakePathsApart) {
    EXPECT_EQ(PathUtilities::Open("a/", "/b"), "a/b");
    EXPECT_EQ(PathUtilities::Open("", "b"), "b");
    EXPECT_EQ(PathUtilities::Open("a//", "//"), "a");
    EXPECT_EQ(PathUtilities::MoveUp("a/b/c/"), "a/b");
    EXPECT_EQ(PathUtilities::MoveUp("abc//"), "abc");
    EXPECT_EQ(PathUtilities::GetFirstFolder("/a/b"), "a");
    EXPECT_EQ(PathUtilities::SkipFirstFolder("/a/b"), "/b");
    EXPECT_EQ(PathUtilities::SkipFirstFolder("abc"), "abc");
    EXPECT_EQ(PathUtilities::RemoveAllExtension("name.tar.gz"), "name");
    EXPECT_EQ(PathUtilities::GetTextHash("abc"), "900150983cd24fb0d6963f7d28e17f72");

    const struct {
        int start, length;
        std::string_view result;
    } table[] = {{2, 2, "abXef"}, {5, 1, "abcdeX"},  {4, 1, "abcdXf"},  {0, 0, "Xabcdef"},
                 {0, 6, "X"},     {6, 0, "abcdefX"}, {9, 9, "abcdefX"}, {2, std::numeric_limits<int>::max(), "abX"}};
    for (const auto& row : table) EXPECT_EQ(PathUtilities::ReplaceByIndex("abcdef", "X", row.start, row.length), row.result) << row.start;
}

TEST_F(FilesTest, AssetPathsBeginAtTheContentRoot) {
    Application::Start({.package = folder, .data = folder / "data", .settings = {"dataPath=/game/content"}});
    EXPECT_EQ(PathUtilities::FileToAssetPath("\\game\\content\\ui\\a.txt"), "Assets/ui/a.txt");
    EXPECT_EQ(PathUtilities::FileToAssetPath("/game/contents/a.txt"), "/game/contents/a.txt");
    EXPECT_EQ(PathUtilities::AssetToFilePath("Assets/ui/a.txt"), "\\game\\content\\ui\\a.txt");
    Application::Start({.package = folder, .data = folder / "data"});
    EXPECT_EQ(PathUtilities::FileToAssetPath("/game/content/a.txt"), "/game/content/a.txt");
}

TEST_F(FilesTest, ArchivesGoThereAndBack) {
    Application::Start({.package = folder, .data = folder / "data", .settings = {"archivePassword=secret"}});
    FilesUtility::WriteAllText(folder / "in/a/x.txt", "x");
    FilesUtility::WriteAllText(folder / "in/b/c/y.bin.txt", "y");
    static int calls;
    calls = 0;
    const Sys::Action<> count = +[] { ++calls; };
    for (int times = 0; times < 2; ++times) ZipUtils::ZipDirectory(folder / "in", folder / "in", "", count, true);
    ZipUtils::ZipFile(folder / "in\\b\\c\\y.bin.txt", folder, "", count);
    EXPECT_EQ(Engine::ZipReader(folder / "y.bin.zip").Entries().front().name, "y.bin.txt");

    const fs::path archive = folder / "in/in.zip", out = folder / "data/out";
    EXPECT_EQ(Engine::ZipReader(archive, "secret").Entries().size(), 2u) << "the old archive is no part of the new one";
    fs::create_directories(out / "a");
    FilesUtility::WriteAllText(out / "a/x.txt", "old");
    for (const char* password : {"", "wrong"}) EXPECT_ANY_THROW(ZipUtils::UnZip(archive, out, count, password)) << password;
    ZipUtils::UnZip(archive, out, count, "secret", false);
    EXPECT_EQ(FilesUtility::ReadAllText(out / "a/x.txt") + FilesUtility::ReadAllText(out / "b/c/y.bin.txt"), "oldy");
    ZipUtils::UnZip(archive, out, count, "secret");
    EXPECT_EQ(FilesUtility::ReadAllText(out / "a/x.txt"), "x");
    EXPECT_EQ(calls, 5);

    Engine::ZipWriter climbing(folder / "climbing.zip");
    for (const char* name : {"../../x.txt", "/x.txt", "good.txt"}) climbing.Add(name, "z", Engine::DateTime::Now());
    climbing.Finish();
    ZipUtils::UnZip(folder / "climbing.zip", out);
    EXPECT_TRUE(fs::exists(out / "good.txt") && !fs::exists(folder / "x.txt"));
    EXPECT_ANY_THROW(ZipUtils::UnZip(folder / "climbing.zip", folder)) << "scripts may not write there";
    EXPECT_ANY_THROW(ZipUtils::UnZip(archive, folder / "data/none"));
    Engine::ZipWriter settings(folder / "settings.zip");
    settings.Add("settings.json", R"({"audio": "none"})", Engine::DateTime::Now());
    settings.Finish();
    EXPECT_ANY_THROW(ZipUtils::UnZip(folder / "settings.zip", folder / "data"));
    EXPECT_FALSE(fs::exists(folder / "data/settings.json"));
}

TEST(FilesUtility, CutsPathsFromBothEnds) {
    const std::string_view path = "a/b/c/d.txt";
    const struct {
        int depth;
        std::string_view fromLeft, fromRight, name;
    } table[] = {{0, path, path, "d.txt"}, {1, "a", "a/b/c", "c"}, {2, "a/b", "a/b", "b"}, {3, "a/b/c", "a", "a"}, {9, "a/b/c", "a", "a"}};
    for (const auto& row : table) {
        EXPECT_EQ(FilesUtility::GetL2RDirPath(path, row.depth), row.fromLeft) << row.depth;
        EXPECT_EQ(FilesUtility::GetR2LDirPath(path, row.depth), row.fromRight) << row.depth;
        EXPECT_EQ(FilesUtility::GetR2LDirName(path, row.depth), row.name) << row.depth;
    }
    EXPECT_EQ(FilesUtility::GetL2RDirPath("none", 2), "none");
    EXPECT_EQ(FilesUtility::RelativePath("/x/y/", "/x\\y/z/w.txt"), "z/w.txt");
    EXPECT_THROW(FilesUtility::RelativePath("/x/y", "/x/yz/w.txt"), std::invalid_argument);
    EXPECT_EQ(FilesUtility::FileRelativePath("/x/y/a.txt", "/x/z/b.txt"), "../z/b.txt");
}

TEST_F(FilesTest, FoldersAreDeletedWithoutWhatTheirLinksLeadTo) {
    FilesUtility::WriteAllText(folder / "outside/kept.txt", "kept");
    FilesUtility::WriteAllText(folder / "inside/deep/gone.txt", "gone");
    fs::permissions(folder / "inside/deep/gone.txt", fs::perms::owner_read);
    fs::create_directory_symlink(folder / "outside", folder / "inside/link");
    FilesUtility::DeleteDirectory(folder / "inside", false);
    EXPECT_TRUE(fs::is_empty(folder / "inside"));
    EXPECT_EQ(FilesUtility::ReadAllText(folder / "outside/kept.txt"), "kept");
    fs::create_directory_symlink(folder / "outside", folder / "link");
    FilesUtility::DeleteDirectory(folder / "link", true);
    EXPECT_FALSE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(FilesUtility::ReadAllText(folder / "outside/kept.txt"), "kept");
    FilesUtility::DeleteDirectory(folder / "inside", true);
    FilesUtility::DeleteDirectory(folder / "inside", true);
    EXPECT_FALSE(fs::exists(folder / "inside"));
}

TEST_F(FilesTest, CopiesKeepWhatIsThereAndTellWhatFailed) {
    FilesUtility::WriteAllText(folder / "from/a.txt", "new");
    FilesUtility::WriteAllText(folder / "from/sub/b.txt", "new");
    FilesUtility::WriteAllText(folder / "from/sub/c.log", "new");
    FilesUtility::WriteAllText(folder / "to/a.txt", "old");
    EXPECT_TRUE(FilesUtility::CopyDirectory(folder / "from", folder / "to", false, "*.txt").empty());
    EXPECT_EQ(FilesUtility::ReadAllText(folder / "to/a.txt"), "old");
    EXPECT_EQ(FilesUtility::GetAllFiles(folder / "to", true), (std::vector<std::string>{folder / "to/a.txt", folder / "to/sub/b.txt"}));
    EXPECT_TRUE(FilesUtility::CopyDirectory(folder / "from", folder / "to", true).empty());
    EXPECT_EQ(FilesUtility::ReadAllText(folder / "to/a.txt"), "new");
    EXPECT_TRUE(FilesUtility::CopyDirectory(folder / "from", folder / "from/sub", true).empty()) << "into itself";
    EXPECT_THROW(FilesUtility::CopyFile(folder / "from/a.txt", folder / "to/a.txt", false), fs::filesystem_error);

    FilesUtility::WriteAllText(folder / "other/sub", "a file where a folder must go");
    EXPECT_EQ(FilesUtility::CopyDirectory(folder / "from", folder / "other", true).size(), 1u);
    EXPECT_TRUE(fs::exists(folder / "other/a.txt"));
    EXPECT_EQ(FilesUtility::CopyDirectory(folder / "missing", folder / "other", true).size(), 1u);
}

TEST_F(FilesTest, TextsAreReadWhateverTheirMark) {
    const fs::path file = folder / "text";
    EXPECT_EQ(FilesUtility::ReadAllText(file), "");
    FilesUtility::WriteAllLines(file, std::vector<std::string>{"a", "", "b"});
    EXPECT_EQ(FilesUtility::ReadAllLines(file), (std::vector<std::string>{"a", "", "b"}));
    for (std::string_view bytes : {std::string_view("\xEF\xBB\xBF\xC3\xA4\r\nx\ry"), std::string_view("\xFF\xFE\xE4\0\n\0x\0\n\0y\0", 12),
                                   std::string_view("\xFE\xFF\0\xE4\0\n\0x\0\n\0y", 12)}) {
        FilesUtility::WriteAllText(file, bytes);
        EXPECT_EQ(FilesUtility::ReadAllLines(file), (std::vector<std::string>{"ä", "x", "y"}));
    }
    EXPECT_EQ(FilesUtility::GetType(file), SrpEngine::TextEncoding::UTF16BigEndian);
    FilesUtility::WriteAllText(file, std::string_view("\xFF\xFE\x42\0", 4));
    EXPECT_EQ(FilesUtility::GetType(file), SrpEngine::TextEncoding::UTF8);
    EXPECT_TRUE(FilesUtility::IsUTF8Bytes("\xC3\xA9"));
    EXPECT_FALSE(FilesUtility::IsUTF8Bytes("\x80") || FilesUtility::IsUTF8Bytes("\xFE") || FilesUtility::IsUTF8Bytes("\xC3z"));
    EXPECT_THROW(FilesUtility::IsUTF8Bytes("\xC3"), FormatError);

    FilesUtility::WriteAllText(file, std::string(1536, 'x'));
    EXPECT_EQ(FilesUtility::GetFileSize(file, "kb"), 1);
    EXPECT_EQ(FilesUtility::GetFileSize(file, "mb"), 0.00146484375f);
    EXPECT_EQ(FilesUtility::GetFileSize(file, "KB"), 1536);
}

TEST_F(FilesTest, DigestsAreFoldedLowByteFirst) {
    FilesUtility::WriteAllText(folder / "abc", "abc");
    EXPECT_EQ(MD52::GetMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(MD5::GetMD5FromString("abc"), 2555380112u);
    EXPECT_EQ(MD5::GetMD5FromFile(folder / "abc"), 2555380112u);
    EXPECT_EQ(SrpEngine::MD5::GetMD5XFromFile(folder / "abc"), "900150983CD24FB0D6963F7D28E17F72");
    try {
        MD5::GetMD5FromFile(folder / "missing");
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_TRUE(std::string_view(error.what()).starts_with("GetMD5FromFile fail:"));
    }
}

TEST_F(FilesTest, ScrambledFilesNeedTheirKey) {
    Settings::Clear();
    EXPECT_THROW(Encrypter::Encrypt("text"), std::runtime_error);
    EXPECT_THROW(Encrypter::Decrypt("\x4A\xDF\x92\xECtext"), std::runtime_error);
    Settings::Override("fileKey=0123456789abcde");
    EXPECT_EQ(Encrypter::Encrypt("@@"), "\x4A\xDF\x92\xECpq");
    for (const std::string& text : {std::string(), std::string(40, 'x')}) EXPECT_EQ(Encrypter::Decrypt(Encrypter::Encrypt(text)), text);
    for (const std::string_view plain : {"", "ab", "\x4A\xDF\x92", "plain text"}) EXPECT_EQ(Encrypter::Decrypt(plain), plain);

    FilesUtility::WriteAllText(folder / "plain", "text");
    Encrypter::EncryptFile(folder / "plain", folder / "new/scrambled");
    EXPECT_EQ(Encrypter::Decrypt(Files::Read(folder / "new/scrambled")), "text");
    Settings::Clear();
}

TEST(PlayerPrefHelper, AnyNumberButZeroIsTrue) {
    PlayerPrefHelper::SetInt("switch", 5);
    EXPECT_TRUE(PlayerPrefHelper::GetBool("switch"));
    PlayerPrefHelper::SetBool("switch", false);
    EXPECT_FALSE(PlayerPrefHelper::GetBool("switch", true));
    PlayerPrefHelper::DeleteKey("switch");
    EXPECT_TRUE(PlayerPrefHelper::GetBool("switch", true));
}

TEST(MiscUtilities, LeaveTheRestOfAListAlone) {
    std::vector<int> list{9, 5, 4, 3, 2, 1, 0};
    MiscUtilities::PartialSort(list, 1, 4);
    EXPECT_EQ(list, (std::vector<int>{9, 2, 3, 4, 5, 1, 0}));
    MiscUtilities::PartialShuffle(list, 3, 3);
    EXPECT_EQ(list, (std::vector<int>{9, 2, 3, 4, 5, 1, 0}));
    Random::Seed(1);
    MiscUtilities::PartialShuffle(list, 1, 4);
    EXPECT_NE(list, (std::vector<int>{9, 2, 3, 4, 5, 1, 0}));
    MiscUtilities::PartialSort(list, 1, 4);
    EXPECT_EQ(list, (std::vector<int>{9, 2, 3, 4, 5, 1, 0}));
    EXPECT_EQ(MiscUtilities::FindIndex(list, 4), 3);
    EXPECT_EQ(MiscUtilities::FindIndex(list, 7), -1);
}

TEST(MiscUtilities, FindTheBracketThatBelongs) {
    EXPECT_EQ(MiscUtilities::GetContentInBracket("cfg = { a = { 1 }, b = 2 } tail", "cfg", '{', '}'), "{ a = { 1 }, b = 2 }");
    EXPECT_EQ(MiscUtilities::GetContentInBracket("cfg = { a = { 1 }, b = 2", "cfg", '{', '}'), "");
    EXPECT_EQ(MiscUtilities::GetContentInBracket("{} cfg", "cfg", '{', '}'), "");
}

} // namespace

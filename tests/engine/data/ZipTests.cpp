/*
 * Writes archives with one class, reads them back with the other and compares content, sizes and
 * errors. For encryption the programs zip and unzip stand at the other end, so both sides cannot
 * share the same mistake unnoticed. The tests work in a temporary folder, and an archive can be
 * opened only after Finish has put it in place.
 */
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/ZipReader.h"
#include "engine/data/ZipWriter.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <set>

using namespace Engine;

namespace {

const DateTime someDay(DateTime::Parts{2024, 2, 29, 13, 20, 10});

struct ZipTests : testing::Test {
    const TemporaryFolder folder;
    // No test creates the folder "new", so writing the archive has to.
    const std::string archive = folder / "new/archive.zip";

    // What an entry's reading says: its content, or the error.
    static std::string ReadOrError(const ZipReader::Entry& entry) {
        try {
            return entry.Read();
        } catch (const std::exception& error) {
            return error.what();
        }
    }
    // The command runs inside the folder, so its paths are relative and its messages land in a
    // file "output" there. A failing cd counts as a failure too.
    bool Runs(const std::string& command) const {
        return std::system(("cd " + folder.path.string() + " && " + command + " >output 2>&1").c_str()) == 0;
    }
};

} // namespace

TEST_F(ZipTests, ComesBackAsWritten) {
    const std::string large(700'000, 'x');
    FileWriter::Write(folder / "file", large);
    ZipWriter writer(archive);
    writer.Add("战斗/音乐.txt", "text", someDay, 0);
    writer.Add("empty", "", someDay);
    writer.AddFile("sub/large", folder / "file", 9);
    // A refused duplicate must leave the writer usable: the reader below finds exactly three
    // entries.
    EXPECT_THROW(writer.Add("empty", "", someDay), std::runtime_error);
    EXPECT_FALSE(std::filesystem::exists(archive));
    writer.Finish();
    // The limit covers the whole archive, so the 700,000 equal bytes must really have been
    // compressed.
    EXPECT_LT(std::filesystem::file_size(archive), 2000u);

    const ZipReader reader(archive);
    ASSERT_EQ(reader.Entries().size(), 3u);
    EXPECT_EQ(reader.Entries()[0].name, "战斗/音乐.txt");
    EXPECT_EQ(reader.Entries()[0].Read(), "text");
    EXPECT_EQ(reader.Entries()[1].Read(), "");
    EXPECT_EQ(reader.Entries()[2].size, large.size());
    reader.Entries()[2].ExtractTo(folder / "out/large");
    EXPECT_EQ(Files::Read(folder / "out/large"), large);
}

TEST_F(ZipTests, AnEmptyArchiveIsOneToo) {
    ZipWriter(archive).Finish();
    EXPECT_TRUE(ZipReader(archive).Entries().empty());
}

TEST_F(ZipTests, OtherProgramsReadWhatWeEncrypt) {
    ZipWriter writer(archive, "secret");
    writer.Add("a.txt", "our text", someDay);
    writer.Finish();
    EXPECT_TRUE(Runs("unzip -P secret new/archive.zip"));
    EXPECT_EQ(Files::Read(folder / "a.txt"), "our text");
    // By now a.txt exists, and without -o unzip would stop to ask whether to replace it.
    EXPECT_FALSE(Runs("unzip -o -P wrong new/archive.zip"));
}

TEST_F(ZipTests, WeReadWhatOtherProgramsEncrypt) {
    FileWriter::Write(folder / "a.txt", std::string(5000, 'a'));
    ASSERT_TRUE(Runs("zip -P secret new.zip a.txt"));
    const std::string file = folder / "new.zip";
    EXPECT_EQ(ReadOrError(ZipReader(file, "secret").Entries()[0]), std::string(5000, 'a'));
    EXPECT_EQ(ReadOrError(ZipReader(file).Entries()[0]), "No password provided");
    std::set<std::string> errors; // the format lets one wrong password in 256 pass at first
    // A password that slips through adds some other text to the set, so one clear refusal is
    // enough. All three slip through about once in 16 million runs.
    for (const char* wrong : {"wrong", "false", "none"}) errors.insert(ReadOrError(ZipReader(file, wrong).Entries()[0]));
    EXPECT_TRUE(errors.contains("Wrong password provided"));
}

TEST_F(ZipTests, DamageShows) {
    FileWriter::Write(folder / "text", "no archive");
    EXPECT_THROW(ZipReader(folder / "text"), std::runtime_error);
    EXPECT_THROW(ZipReader(folder / "missing"), std::runtime_error);

    ZipWriter writer(archive);
    writer.Add("a", std::string(1000, 'a'), someDay, 0);
    writer.Finish();
    std::string bytes = Files::Read(archive);
    // At level 0 the content is stored as it is behind a short header, so byte 500 falls among the
    // 1000 letters. The archive still opens, and the damage shows when the entry is read.
    bytes[500] = 'b';
    FileWriter::Write(archive, bytes);
    const ZipReader reader(archive);
    EXPECT_THROW(reader.Entries()[0].Read(), std::runtime_error);
    EXPECT_THROW(reader.Entries()[0].ExtractTo(folder / "a"), std::runtime_error);
    // A failed extraction must not leave a half-written file behind.
    EXPECT_FALSE(std::filesystem::exists(folder / "a"));
}

TEST_F(ZipTests, NamesThatLeadOutside) {
    // What counts is a whole part named "..", not dots within a name. "a/.." is refused as well,
    // though it leads no further than the folder itself.
    const std::pair<const char*, bool> cases[] = {{"a/b", true},   {"a..b/..c", true},   {"../x", false},
                                                  {"/etc", false}, {"a/../../x", false}, {"a/..", false}};
    ZipWriter writer(archive);
    for (const auto& [name, isSafe] : cases) writer.Add(name, "", someDay);
    writer.Finish();
    const ZipReader reader(archive);
    for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(reader.Entries()[i].IsSafe(), cases[i].second) << cases[i].first;
}

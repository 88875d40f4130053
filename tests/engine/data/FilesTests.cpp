/*
 * Checks that FileWriter puts a file in place only as a whole and that Files reads, lists and
 * deletes as its callers expect. Writers are made to compete, are left unfinished, are killed in
 * child processes and meet a full disk; the names left in the folder then show whether a part file
 * stayed behind. The flock defined here replaces the system's for this program, and hasLocks
 * switches it off for one test.
 */
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Gives paths relative to the folder, so that expectations do not depend on where the temporary
// folder lies.
std::vector<std::string> NamesIn(const fs::path& folder, const std::string& pattern = "*", bool deep = false) {
    std::vector<std::string> names;
    for (const fs::path& file : Files::List(folder, pattern, deep)) names.push_back(file.lexically_relative(folder));
    return names;
}
using Names = std::vector<std::string>;

bool hasLocks = true;

} // namespace

// In place of the system's, for file systems without locks.
extern "C" int flock(int file, int how) noexcept {
    // Only matters when locks are off: the caller then gets -1 with this error. A real call that
    // fails sets its own.
    errno = ENOLCK;
    return hasLocks ? static_cast<int>(syscall(SYS_flock, file, how)) : -1;
}

TEST(FileWriter, ReplacesAFileOnlyWhenComplete) {
    const TemporaryFolder folder;
    const fs::path file = folder / "new/sub/file";
    FileWriter::Write(file, "old");
    {
        // Two writers of one file must not share a part. The first is never finished, so its text
        // is dropped at the end of the block and the file keeps what the other wrote.
        FileWriter writer(file), other(file);
        writer.Write("half");
        other.Write("another");
        other.Finish();
        EXPECT_EQ(Files::Read(file), "another");
    }
    EXPECT_EQ(Files::Read(file), "another");
    EXPECT_EQ(NamesIn(file.parent_path()), Names{"file"});

    // A folder takes up a name that a part could have, so the writer has to get by with another
    // one.
    fs::create_directory(folder / "new/sub/other.1.part");
    FileWriter::Write(folder / "new/sub/other", "beside a folder");
    EXPECT_EQ(Files::Read(folder / "new/sub/other"), "beside a folder");

    fs::create_directory(folder / "taken");
    FileWriter::Write(folder / "taken/x", "");
    // A folder with something in it cannot be replaced by a file.
    EXPECT_THROW(FileWriter::Write(folder / "taken", "text"), fs::filesystem_error);
    // The parent is a file here, so the failure comes on construction, before anything is written.
    EXPECT_THROW(FileWriter(file / "below"), fs::filesystem_error);
}

TEST(FileWriter, ManyWritersOfOneFile) {
    const TemporaryFolder folder;
    std::vector<std::thread> threads;
    for (char letter : {'a', 'b', 'c', 'd'})
        threads.emplace_back([&folder, letter] {
            for (int i = 0; i < 50; ++i) FileWriter::Write(folder / "file", std::string(10000, letter));
        });
    for (auto& thread : threads) thread.join();
    const std::string content = Files::Read(folder / "file");
    // One letter throughout means that no two writers were mixed. For an empty file content[0] is
    // the zero character, and the comparison fails as it should.
    EXPECT_EQ(content, std::string(10000, content[0]));
    EXPECT_EQ(NamesIn(folder.path), Names{"file"});
}

TEST(FileWriter, GoesOnWhereOneWithTheSameMarkHasEnded) {
    const TemporaryFolder folder;
    const fs::path file = folder / "file";
    const pid_t child = fork();
    if (child == 0) {
        FileWriter writer(file, "a");
        writer.Write("killed, ");
        // Nothing is cleaned up after this signal, no destructor runs, and what was written has to
        // be in the part already.
        kill(getpid(), SIGKILL);
    }
    waitpid(child, nullptr, 0);
    {
        FileWriter first(file, "a"), second(file, "a"), other(file, "b");
        // The 8 characters of "killed, " are taken over by the first writer with that mark. The
        // second cannot have them while the first is alive, and the mark b has a part of its own.
        EXPECT_EQ(first.GetSize(), 8);
        EXPECT_EQ(second.GetSize() + other.GetSize(), 0);
        first.Write("ended, ");
        second.Write("has no place to stay");
    }
    // An unfinished writer with a mark leaves its part for the next one. The second had to write
    // elsewhere, and that is dropped.
    EXPECT_EQ(NamesIn(folder.path), Names{"file.a.part"});
    FileWriter last(file, "a");
    last.Write("done");
    last.Finish();
    EXPECT_EQ(Files::Read(file), "killed, ended, done");
    EXPECT_EQ(NamesIn(folder.path), Names{"file"});
    // 240 letters, the mark of 15 and the endings exceed the 255 bytes that a file name may
    // usually have. The writer has to cope with that.
    EXPECT_NO_THROW(FileWriter(folder / std::string(240, 'x'), "a mark too many"));
}

TEST(FileWriter, LeavesNothingOnAFullDisk) {
    const TemporaryFolder folder;
    {
        const FullDisk full(1000);
        // A part with a mark would normally stay when its writer ends, but not after a failed
        // write, as the empty folder shows below.
        EXPECT_THROW(FileWriter(folder / "file", "mark").Write(std::string(2000, 'x')), fs::filesystem_error);
    }
    EXPECT_EQ(NamesIn(folder.path), Names());
}

TEST(FileWriter, NeedsNoLocks) {
    const TemporaryFolder folder;
    hasLocks = false;
    // Without locks nobody can tell whether this part is still in use, so the writers must leave
    // it alone and choose other names.
    std::ofstream(folder / "file.1.part") << "what a killed process has left, or one that still writes";
    {
        FileWriter writer(folder / "file"), other(folder / "file"), marked(folder / "file", "mark");
        // Is not finished and, despite its mark, leaves no part behind.
        marked.Write("it could never be used again");
        writer.Write("first");
        other.Write("second");
        writer.Finish();
        EXPECT_EQ(Files::Read(folder / "file"), "first");
        // Whoever finishes last wins, here the second writer.
        other.Finish();
    }
    hasLocks = true;
    EXPECT_EQ(Files::Read(folder / "file"), "second");
    EXPECT_EQ(NamesIn(folder.path), (Names{"file", "file.1.part"}));
}

// A child process replaces the file again and again, until it is killed at some moment.
TEST(FileWriter, AKilledProcessLeavesAWholeFile) {
    const TemporaryFolder folder;
    const size_t size = 3'000'000;
    FileWriter::Write(folder / "file", std::string(size, 'a'));
    for (int round = 0; round < 20; ++round) {
        const pid_t child = fork();
        // The child loops until it is killed, so it never gets to the lines below or back into the
        // test program.
        if (child == 0)
            for (char letter = 'b';; letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1))
                FileWriter::Write(folder / "file", std::string(size, letter));
        // The wait grows from 3 ms to almost 17 ms, so that the signal falls on different moments
        // of writing and replacing.
        std::this_thread::sleep_for(std::chrono::microseconds(3000 + 731 * round));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string content = Files::Read(folder / "file");
        // Compares within ASSERT_TRUE, so a failure does not print three million letters.
        ASSERT_TRUE(content == std::string(size, content[0])) << "round " << round;
    }
    EXPECT_LE(NamesIn(folder.path).size(), 2u); // what each has left is used up by the next
    // Also uses up what the last child may have left, so that only the file remains.
    FileWriter::Write(folder / "file", "last");
    EXPECT_EQ(NamesIn(folder.path), Names{"file"});
}

TEST(Files, ReadsWhatTheSystemTellsToo) {
    // Files under /proc report a size of 0, so reading by size would give nothing.
    EXPECT_NE(Files::Read("/proc/self/status").find("Pid:"), std::string::npos);
    EXPECT_THROW(Files::Read("/nowhere"), fs::filesystem_error);
    // A folder can be opened for reading, but not read as a file, and that must not pass for an
    // empty text.
    EXPECT_THROW(Files::Read("/tmp"), fs::filesystem_error);
}

TEST(Files, ListsByNameAndPattern) {
    const TemporaryFolder folder;
    // Created out of order, so that the sorted lists below are the work of Files::List.
    for (const char* name : {"b.lua", "a.lua", "a.lua.bytes", "sub/c.lua", "sub/deep/a.lua", "sub/图[1].bytes", ".hidden"})
        FileWriter::Write(folder / name, "");
    EXPECT_EQ(NamesIn(folder.path), (Names{".hidden", "a.lua", "a.lua.bytes", "b.lua"}));
    // The pattern is for the name alone, not for the folders before it, and has to fit to the end:
    // a.lua.bytes is left out.
    EXPECT_EQ(NamesIn(folder.path, "*.lua", true), (Names{"a.lua", "b.lua", "sub/c.lua", "sub/deep/a.lua"}));
    EXPECT_EQ(NamesIn(folder.path, "?.lua"), (Names{"a.lua", "b.lua"}));
    EXPECT_EQ(NamesIn(folder.path, "*?[1]*s", true), Names{"sub/图[1].bytes"});
    EXPECT_THROW(Files::List(folder / "missing"), fs::filesystem_error);
}

TEST(Files, DeleteFolderStaysInside) {
    const TemporaryFolder folder;
    FileWriter::Write(folder / "outside/kept", "");
    FileWriter::Write(folder / "cache/locked/file", "");
    fs::create_directory_symlink(folder / "outside", folder / "cache/link");
    fs::permissions(folder / "cache/locked/file", fs::perms::owner_read);
    // Without the right to write, nothing in this folder can be deleted, so DeleteFolder has to
    // grant it first.
    fs::permissions(folder / "cache/locked", fs::perms::owner_read | fs::perms::owner_exec);

    Files::DeleteFolder(folder / "cache");
    EXPECT_FALSE(fs::exists(folder / "cache"));
    // Now the folder to delete is itself a link: the link goes and what it leads to stays.
    fs::create_directory_symlink(folder / "outside", folder / "link");
    Files::DeleteFolder(folder / "link");
    // symlink_status looks at the link itself, which exists() alone would follow.
    EXPECT_FALSE(fs::exists(fs::symlink_status(folder / "link")));
    EXPECT_TRUE(fs::exists(folder / "outside/kept"));
    EXPECT_NO_THROW(Files::DeleteFolder(folder / "missing"));
}

TEST(Files, DeleteFolderGoesOnAfterAFailure) {
    const TemporaryFolder folder;
    fs::permissions(folder.path, fs::perms::all);
    for (const char* name : {"all/a/file", "all/b/kept", "all/c/file"}) FileWriter::Write(folder / name, "");
    // b is left out, so another user cannot delete what is in it.
    for (const char* name : {"all", "all/a", "all/c"}) fs::permissions(folder / name, fs::perms::all);
    constexpr uid_t nobody = 65534;
    // Only root can take on another user here, and root could delete everything, so the test needs
    // both. Anyone else skips it.
    if (seteuid(nobody) != 0) GTEST_SKIP() << "whoever runs this owns all files";
    EXPECT_THROW(Files::DeleteFolder(folder / "all"), fs::filesystem_error);
    // Has to be undone before the checks, and for the temporary folder to be removed at the end.
    ASSERT_EQ(seteuid(0), 0);
    // c comes after b by name and is empty as well, so the failure in b did not stop the rest.
    EXPECT_EQ(NamesIn(folder / "all", "*", true), Names{"b/kept"});
}

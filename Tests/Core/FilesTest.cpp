/*
 * Exercises file access, directory operations, standard folders and path names, mostly against the
 * real file system. The fixture makes a fresh temporary folder the base directory, so a relative
 * name such as "a" lies inside it. Its helpers write and read whole files through the functions
 * under test, and the failure tests compare the reports gathered by TakeReports. The path name
 * tests at the end work on text alone.
 */
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Files/StandardFolders.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using testing::ElementsAre;

/// Gives each test an empty folder of its own as the base directory.
struct FilesTest : testing::Test {
    FilesTest() { SetCurrentDirectory(m_Folder); }
    // The base directory is global and would outlast the fixture, so it is reset here, before the
    // members are destroyed.
    ~FilesTest() override { SetCurrentDirectory(""); }
    // Must stay declared before m_Folder, whose initializer reads its path.
    const TemporaryFolder m_Temporary;
    const std::string m_Folder = m_Temporary.path;
    void Write(std::string_view name, std::string_view text) {
        EXPECT_TRUE(WriteBytesToFile(text.data(), text.size(), name));
    }
    std::string Read(std::string_view name) {
        std::string text;
        EXPECT_TRUE(ReadTextFile(text, name));
        return text;
    }
};

TEST_F(FilesTest, RelativePathsLieInTheBaseDirectory) {
    EXPECT_EQ(MakeAbsolutePath("/var/a"), "/var/a");
    EXPECT_EQ(MakeAbsolutePath("Level2"), m_Folder + "/Level2");
    // An empty path means the base directory itself, with no slash added.
    EXPECT_EQ(MakeAbsolutePath(""), m_Folder);
    Write("a", "text");
    EXPECT_TRUE(IsFileCreated(m_Folder + "/a"));
}

TEST_F(FilesTest, ReadsAndWritesAtPositions) {
    Write("a", "0123456789");
    File file;
    ASSERT_TRUE(file.Open("a", kReadWriteFile));
    char buffer[20];
    EXPECT_EQ(file.Read(6, buffer, 20), 4u); // stops at the file's end
    EXPECT_EQ(std::string_view(buffer, 4), "6789");
    // The position advances by the bytes that were read, 6 + 4 = 10, not by the 20 requested.
    EXPECT_EQ(file.GetPosition(), 10u);
    EXPECT_EQ(file.Read(2, buffer, 2), 2u);
    // The read from 2 ended at position 4, so this replaces "45" there and the text becomes
    // "0123xy6789".
    EXPECT_TRUE(file.Write("xy", 2)); // right after a read
    EXPECT_EQ(file.Read(4, buffer, 3), 3u);
    EXPECT_EQ(std::string_view(buffer, 3), "xy6");
    // Writing at 9 replaces the last digit and extends the file from 10 to 12 bytes.
    EXPECT_TRUE(file.Write(9, "end", 3));

    // The cast wraps -5 to a huge offset, which must give an empty read instead of touching the
    // buffer.
    EXPECT_EQ(file.Read(size_t(-5), buffer, 1), 0u);
    EXPECT_FALSE(file.Write("lost", 4)); // the position is unknown after the failed read
    // A write that names its position works again, because it does not depend on the lost one.
    EXPECT_TRUE(file.Write(0, "A", 1));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(Read("a"), "A123xy678end");

    ASSERT_TRUE(file.Open("a", kAppendToFile));
    // Appending starts at the end, after the 12 bytes written above.
    EXPECT_EQ(file.GetPosition(), 12u);
    EXPECT_TRUE(file.Write("!", 1));
    file.Close();
    EXPECT_EQ(Read("a"), "A123xy678end!");
}

TEST_F(FilesTest, FailuresAreReported) {
    File file;
    char byte;
    EXPECT_FALSE(file.Open("none", kReadFile));
    EXPECT_FALSE(file.Open("none", kReadFile, kSilentOpen));
    EXPECT_FALSE(file.Open("none", FileMode(4), kSilentOpen));
    EXPECT_EQ(file.Read(0, &byte, 1), 0u);
    EXPECT_FALSE(file.Write(0, "a", 1));
    // The two silent opens leave nothing here. The plain open, the read and the write leave one
    // report apiece, in the order of the calls.
    EXPECT_THAT(TakeReports(),
                ElementsAre("Failed to open file at path: none", "Reading failed because the file was not opened",
                            "Writing failed because the file was not opened"));

    // On Linux this device can be opened, but writing to it fails for lack of space.
    EXPECT_FALSE(WriteBytesToFile("a", 1, "/dev/full")); // fails only when the stream's buffer is flushed
    EXPECT_THAT(TakeReports(), ElementsAre("Closing file /dev/full"));
}

TEST_F(FilesTest, WholeFiles) {
    Write("a", "some text");
    char buffer[10];
    EXPECT_EQ(GetFileLength("a"), 9u);
    EXPECT_TRUE(ReadFileIntoBuffer("a", buffer, 4));
    EXPECT_EQ(std::string_view(buffer, 4), "some");
    // Asking for 10 bytes of a 9-byte file is a failure, not a short read.
    EXPECT_FALSE(ReadFileIntoBuffer("a", buffer, 10));

    // Starts with content, so that the last check shows that failed reads leave the text empty.
    std::string text = "old";
    EXPECT_EQ(GetFileLength("none"), 0u);
    EXPECT_FALSE(ReadTextFile(text, "none"));
    EXPECT_EQ(GetFileLength(m_Folder), 0u); // a directory can be opened too, but has no length
    EXPECT_FALSE(ReadTextFile(text, m_Folder));
    EXPECT_EQ(text, "");
}

TEST_F(FilesTest, Directories) {
    EXPECT_FALSE(CreateDirectory("a/b")) << "its parent is missing";
    EXPECT_TRUE(CreateDirectoryRecursive("a/b/c"));
    EXPECT_TRUE(CreateDirectoryRecursive(m_Folder + "/a/b/c/"));
    // A directory that already exists counts as success, while a file of that name, as tested
    // below, does not.
    EXPECT_TRUE(CreateDirectory("a/b"));
    EXPECT_TRUE(IsDirectoryCreated("a/b/c"));
    Write("a/b/file", "");
    EXPECT_FALSE(CreateDirectory("a/b/file"));
    EXPECT_FALSE(CreateDirectoryRecursive("a/b/file"));
    EXPECT_FALSE(CreateDirectoryRecursive("a/b/file/d"));
    EXPECT_TRUE(IsFileCreated("a/b/file"));
    EXPECT_FALSE(IsFileCreated("a/b"));

    Write("kept", "");
    // The link lies inside the folder that is deleted, but its target lies outside. Deleting must
    // remove the link itself and not follow it, or "kept" would be lost.
    std::filesystem::create_symlink(m_Folder + "/kept", m_Folder + "/a/link");
    EXPECT_TRUE(RenameFile(m_Folder + "/a", m_Folder + "/z"));
    EXPECT_TRUE(DeleteFileOrDirectory("z"));
    EXPECT_FALSE(DeleteFileOrDirectory("z"));
    EXPECT_TRUE(IsFileCreated("kept"));
}

TEST_F(FilesTest, FolderContentsLeaveOutHiddenAndTemporaryFiles) {
    for (const char* name : {"a", ".hidden", "b~", "x.TMP", "y.tmpl"}) Write(name, "");
    CreateDirectory("CVS");
    std::set<std::string> paths;
    EXPECT_TRUE(GetFolderContents(m_Folder, paths));
    // A leading dot, a trailing tilde and the extension "tmp" in either case hide a file, and the
    // CVS directory is left out too. "y.tmpl" stays, since its extension merely begins with "tmp".
    EXPECT_THAT(paths, ElementsAre(m_Folder + "/a", m_Folder + "/y.tmpl"));
    EXPECT_FALSE(GetFolderContents("none", paths));
    // A folder that can't be read leaves the earlier paths in the set.
    EXPECT_EQ(paths.size(), 2u);
}

TEST_F(FilesTest, LockedFilesAreInUse) {
    CreateDirectoryRecursive("a/b");
    File file;
    ASSERT_TRUE(file.Open("a/b/__lock", kWriteNewFile));
    // Being open is not enough to be in use; the lock makes the difference.
    EXPECT_FALSE(IsFileOrDirectoryInUse("a"));
    EXPECT_TRUE(file.Lock());
    EXPECT_TRUE(IsFileOrDirectoryInUse("a/b/__lock"));
    // The search goes down through "a/b" to find the locked file.
    EXPECT_TRUE(IsFileOrDirectoryInUse("a"));
    file.Close();
    EXPECT_FALSE(IsFileOrDirectoryInUse("a"));
    EXPECT_FALSE(IsFileOrDirectoryInUse("none"));
}

TEST(StandardFolders, AreCreatedWhenMissing) {
    const TemporaryFolder folder;
    const std::string home = folder / "home";
    // Neither "home" nor the folders below it exist yet, so asking for a path has to create
    // several levels.
    setenv("XDG_DATA_HOME", (home + "/data").c_str(), 1);
    setenv("XDG_CACHE_HOME", (home + "/cache").c_str(), 1);
    EXPECT_EQ(GetPersistentDataPath(), home + "/data/test_Core");
    EXPECT_EQ(GetTemporaryCachePath(), home + "/cache/test_Core");
    EXPECT_TRUE(IsDirectoryCreated(home + "/data/test_Core"));
    EXPECT_TRUE(GetAppDataFolder().ends_with("/Data"));

    EXPECT_TRUE(DeleteFileOrDirectory(home));
    WriteBytesToFile("", 0, home); // a file where the folder should be
    // When the folder can't be created, the path comes back empty.
    EXPECT_EQ(GetPersistentDataPath(), "");
    DeleteFileOrDirectory(home);
}

TEST(PathNames, JoinAndSplit) {
    EXPECT_EQ(AppendPathName("a/", "/b"), "a/b");
    EXPECT_EQ(AppendPathName("a", "b"), "a/b");
    // An empty first part adds no separator and leaves the second part's slash alone.
    EXPECT_EQ(AppendPathName("", "/b"), "/b");
    EXPECT_EQ(AppendPathName("a/", ""), "a/");
    EXPECT_EQ(AppendPathNameExtension("a", "b"), "a.b");
    EXPECT_EQ(AppendPathNameExtension("a", ""), "a");
    EXPECT_EQ(GetPathNameExtension("archive.tar.gz"), "gz");
    // The dot belongs to the directory, so it starts no extension.
    EXPECT_EQ(GetPathNameExtension("dir.d/file"), "");
    EXPECT_EQ(DeletePathNameExtension("dir.d/file"), "dir.d/file");
    EXPECT_EQ(DeletePathNameExtension("dir.d/file.a.b"), "dir.d/file.a");
    EXPECT_EQ(GetLastPathNameComponent("a/b"), "b");
    EXPECT_EQ(GetLastPathNameComponent("b"), "b");
    EXPECT_EQ(DeleteLastPathNameComponent("a/b/c"), "a/b");
    EXPECT_EQ(DeleteLastPathNameComponent("c"), "");
}

TEST(PathNames, Normalized) {
    // One input with its expected results for both values of the flag: with false a leading slash
    // is kept, with true it is removed.
    struct Case {
        const char *path, *fromRoot, *relative;
    };
    // A ".." removes the part before it, so "a/./b//c/../d" loses "c". Drive, server and device
    // prefixes are dropped, as is everything up to a colon: "a/b:c" gives "c". A trailing slash
    // survives after a name.
    for (Case c : {
             Case{"a/./b//c/../d", "a/b/d", "a/b/d"},
             {"/x/../y/", "/y/", "y/"},
             {"../a", "../a", "a"},
             {"../../a", "a", "a"},
             {"a/../../../b", "b", "b"},
             {"/", "", ""},
             {"C:\\dir\\file", "/dir/file", "dir/file"},
             {"\\\\server\\share\\dir", "/dir", "dir"},
             {"\\\\?\\C:\\dir", "/dir", "dir"},
             {"\\\\?\\UNC\\server\\share\\dir", "/dir", "dir"},
             {"\\\\.\\device\\dir", "/dir", "dir"},
             {"//?/", "", ""},
             {"a/b:c", "c", "c"},
         }) {
        EXPECT_EQ(NormalizePathName(c.path, false), c.fromRoot) << c.path;
        EXPECT_EQ(NormalizePathName(c.path, true), c.relative) << c.path;
    }
}

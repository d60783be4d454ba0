/*
 * Checks the binary format byte by byte, then reading it back, damaged input, and the memory and
 * file streams beneath. Reader and writer work through the position of the stream they are given,
 * so a test that writes and then reads must rewind in between. Over and the two text helpers keep
 * the cases short.
 */
#include "ScriptCore/BinaryReader.h"
#include "ScriptCore/BinaryWriter.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/FileStream.h"
#include "ScriptCore/MemoryStream.h"
#include "Tests/Support/TemporaryFolder.h"
#include <gmock/gmock.h>

using namespace Script;
using testing::ElementsAre;

namespace {
Ref<Stream> Over(Bytes bytes) { return New<MemoryStream>(std::move(bytes)); }
void WriteText(Stream& stream, const char* text) { stream.Write(text, int(strlen(text))); }
// ReadAll returns the whole content wherever the position stands, so callers needn't rewind after
// writing.
std::string ReadText(Stream& stream) {
    Bytes bytes = stream.ReadAll();
    return {bytes.begin(), bytes.end()};
}
} // namespace

TEST(BinaryWriter, LowestByteFirst) {
    auto stream = New<MemoryStream>();
    BinaryWriter writer(stream);
    writer.Write(true);
    writer.Write(int16_t(-2));
    writer.Write(0x01020304);
    writer.Write(1.0f);
    writer.Write(u'ü');
    writer.Write("ü");
    // In order: true, -2, the integer from its lowest byte, 1.0f as 0x3F800000, the character in
    // UTF-8, then the string with its length in bytes, 2, in front.
    EXPECT_THAT(stream->ToArray(), ElementsAre(1, 0xFE, 0xFF, 4, 3, 2, 1, 0, 0, 0x80, 0x3F, 0xC3, 0xBC, 2, 0xC3, 0xBC));
    EXPECT_THROW(writer.Write(String()), ArgumentNullException);
    // Half of a surrogate pair has no UTF-8 form of its own.
    EXPECT_THROW(writer.Write(char16_t(0xD800)), ArgumentException);
}

TEST(BinaryReader, ReadsBackWhatWasWritten) {
    // Longer than 127 bytes, so the length takes two bytes of seven bits each: 300 is 0xAC, 0x02.
    String large(u'x', 300);
    auto stream = New<MemoryStream>();
    BinaryWriter writer(stream);
    writer.Write(uint8_t(7));
    writer.Write(INT64_MIN);
    writer.Write(0.1);
    writer.Write(u'€');
    writer.Write(large);
    writer.Write(Bytes{1, 2});
    stream->SetPosition(0);
    BinaryReader reader(stream);
    EXPECT_EQ(reader.Read<uint8_t>(), 7);
    EXPECT_EQ(reader.Read<int64_t>(), INT64_MIN);
    EXPECT_EQ(reader.Read<double>(), 0.1);
    EXPECT_EQ(reader.Read<char16_t>(), u'€');
    EXPECT_EQ(reader.ReadString(), large);
    // ReadBytes returns what is left, 2 of 100, whereas Read throws when its value is incomplete.
    EXPECT_THAT(reader.ReadBytes(100), ElementsAre(1, 2));
    EXPECT_THROW(reader.Read<uint8_t>(), EndOfStreamException);
}

TEST(BinaryReader, DamagedData) {
    EXPECT_THROW(BinaryReader(Over({1, 2})).Read<int32_t>(), EndOfStreamException);
    EXPECT_THROW(BinaryReader(Over({5, 'a'})).ReadString(), EndOfStreamException);
    // Four times seven set bits and 7 << 28 make 2147483647, a length with no text behind it.
    const Bytes lengthOf2GB{0xFF, 0xFF, 0xFF, 0xFF, 0x07};
    EXPECT_THROW(BinaryReader(Over(lengthOf2GB)).ReadString(), EndOfStreamException);
    EXPECT_THROW(BinaryReader(Over({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 1})).ReadString(), FormatException);
    // A byte that can't occur in UTF-8 reads as the replacement character instead of throwing.
    EXPECT_EQ(BinaryReader(Over({0xFF})).Read<char16_t>(), 0xFFFD);
    EXPECT_EQ(BinaryReader(Over({1, 2})).ReadBytes(INT32_MAX).Count(), 2);
    EXPECT_THROW(BinaryReader(Over({1, 2})).ReadBytes(-1), ArgumentOutOfRangeException);
}

TEST(MemoryStream, GrowsUnlessItIsOverGivenBytes) {
    MemoryStream stream;
    WriteText(stream, "abc");
    // Going past the end is allowed; the next write fills bytes 3 and 4 with zeros.
    stream.SetPosition(5);
    WriteText(stream, "d");
    EXPECT_EQ(ReadText(stream), std::string("abc\0\0d", 6));
    stream.SetLength(2);
    EXPECT_EQ(stream.Position(), 2);
    EXPECT_THROW(stream.SetPosition(-1), ArgumentOutOfRangeException);
    MemoryStream fixed(Bytes{1, 2});
    fixed.Write("x", 1);
    // The position is 1 after the first write, so two more bytes would need a third place. Nothing
    // is written, and the 2 stays.
    EXPECT_THROW(fixed.Write("yz", 2), NotSupportedException);
    EXPECT_THAT(fixed.ToArray(), ElementsAre('x', 2));
}

TEST(FileStream, CreateOpenAppend) {
    const TemporaryFolder folder;
    String path = folder / "file";
    {
        FileStream file(path, FileMode::Create);
        WriteText(file, "hello world");
        file.SetPosition(6);
        char read[5];
        EXPECT_EQ(file.Read(read, 5), 5);
        EXPECT_EQ(std::string(read, 5), "world");
        file.SetPosition(0);
        WriteText(file, "J");
        file.Close();
        EXPECT_THROW(file.Length(), Exception);
    }
    { WriteText(*New<FileStream>(path, FileMode::Append), "!"); }
    {
        FileStream file(path, FileMode::Open);
        // "hello world" has 11 bytes; the J replaced one in place and Append added one.
        EXPECT_EQ(file.Length(), 12);
        EXPECT_EQ(ReadText(file), "Jello world!");
        file.SetLength(5);
        EXPECT_EQ(ReadText(file), "Jello");
    }
    EXPECT_EQ(FileStream(path, FileMode::Create).Length(), 0);
    EXPECT_THROW(FileStream(folder / "none", FileMode::Open), FileNotFoundException);
    EXPECT_THROW(FileStream(folder / "none/file", FileMode::Create), DirectoryNotFoundException);
    EXPECT_THROW(FileStream(folder.path, FileMode::Create), IOException);
    // This Linux device refuses written data as if the disk were full. The single byte waits in a
    // buffer, so the error must surface from Close.
    FileStream full("/dev/full", FileMode::Open);
    WriteText(full, "x");
    EXPECT_THROW(full.Close(), IOException);
}

/*
 * Checks that a damaged container ends in a definite error and never in a crash. One test cuts or
 * overwrites a plain and a compressed container at computed offsets, loads each variant through
 * LoadedContainer and compares the error, the finished state and the reports. The other sends many
 * small damages through the fuzzer's entry point, which is why the fuzz source itself is included
 * here.
 */
#include "Tests/Fuzz/WebContainerFuzz.cpp"
#include "Tests/Support/Reports.h"
#include "Tests/WebContainer/LoadedContainer.h"
#include "Tests/WebContainer/TestDownloadCache.h"
#include <gmock/gmock.h>

static const std::vector<WebContainerFile> kFiles = {{"first", "some text and some text"}, {"second", "and more"}};

// Overwrites bytes in place. The length stays the same as long as the new bytes end within the
// text, so later offsets remain valid.
static std::string Replace(std::string text, size_t offset, const std::string& with) {
    return text.replace(offset, with.size(), with);
}

TEST(DamagedContainers, EachGivesItsOwnError) {
    std::string plain = WriteWebContainer(kFiles, {.compressed = false}), packed = WriteWebContainer(kFiles);
    // The body starts with the number of files and the first name, which can be found only in the
    // plain form. The same offset is then used for the compressed form, so both headers must be
    // equally long.
    size_t headerSize = plain.find(BigEndian(2) + "first"), fileSize = headerSize - 8;
    // Skips the file count and the name. sizeof counts the terminating zero as well, so this is
    // where the position of the first file is stored.
    size_t firstFile = headerSize + 4 + sizeof "first";
    std::string header = packed.substr(0, headerSize);

    struct {
        const char* what;
        std::string bytes;
        const char* error;
        std::vector<std::string> reports = {};
    } cases[] = {
        {"nothing at all", "", "Invalid Ulmar Web File (Can't parse header)."},
        {"a header cut off", plain.substr(0, 40), "Invalid Ulmar Web File (Can't parse header)."},
        {"a plain body smaller than nothing", Replace(plain, fileSize, BigEndian(5)),
         "Invalid Ulmar Web File (Its size is smaller than its header)."},
        {"a body cut off", plain.substr(0, plain.size() - 1), "Bad file length."},
        {"a body too long", plain + "x", "Bad file length.", {"Processing more than expected, 69 < 68"}},
        {"more files than bytes", Replace(plain, headerSize, BigEndian(0xFFFFFFFF)),
         "Invalid Ulmar Web File (Can't read Directory)."},
        {"a file beyond the end", Replace(plain, firstFile, BigEndian(0xFFFFFFFF)),
         "Invalid Ulmar Web File (Can't read Directory)."},
        {"an LZMA header cut off", packed.substr(0, headerSize + 12),
         "Invalid Ulmar Web File (LZMA header to short, got 12, needed 13)."},
        {"nothing but an LZMA header", packed.substr(0, headerSize + 13), "Bad file length."},
        {"unknown LZMA properties", Replace(packed, headerSize, "\xe1"),
         "Invalid Ulmar Web File (Couldn't Decode LZMA Header, Error 4, props: e100008000)"},
        {"a dictionary of 4 GB", Replace(packed, headerSize + 1, "\xff\xff\xff\xff"),
         "Invalid Ulmar Web File (Couldn't Decode LZMA Header, Error 2, props: 5dffffffff)"},
        {"compressed data cut off", packed.substr(0, packed.size() - 20), "Bad file length."},
        {"damaged compressed data", Replace(packed, headerSize + 20, std::string(30, '\xff')),
         "Invalid Ulmar Web File (Decompression Failure)."},
        {"4 GB promised", Replace(packed, headerSize + 5, "\xff\xff\xff\xff"),
         "Invalid Ulmar Web File (Decompression Failure)."},
    };
    // The directory takes 4 + 14 + 15 = 33 bytes, padded to 36. The 23 bytes of the first file end
    // at 59, the second starts at 60 and ends at 68. One byte more gives the reported "69 < 68".
    for (auto& [what, bytes, error, reports] : cases) {
        LoadedContainer container;
        container.Load(bytes);
        EXPECT_EQ(container.loader.GetError(), error) << what;
        EXPECT_TRUE(container.loader.IsDone()) << what;
        EXPECT_EQ(TakeReports(), reports) << what;
    }
    // The high half of the decoded size is ignored.
    LoadedContainer container;
    container.Load(Replace(packed, headerSize + 9, "\1"));
    EXPECT_EQ(container.GetFiles(), kFiles);
}

TEST(DamagedContainers, CauseNoCrash) {
    for (bool compressed : {false, true}) {
        std::string good = WriteWebContainer(kFiles, {.compressed = compressed});
        auto fuzz = [](const std::string& bytes) {
            LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
        };
        for (size_t i = 0; i < good.size(); ++i) {
            fuzz(good.substr(0, i));
            // The masks flip the lowest bit, the highest bit and all bits of one byte, so lengths
            // and offsets become slightly wrong as well as huge.
            for (char mask : {1, 0x80, 0xff}) fuzz(Replace(good, i, std::string(1, char(good[i] ^ mask))));
        }
    }
    TakeReports(); // of bodies that are longer than announced
}

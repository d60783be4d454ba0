/*
 * Checks the header parser on its own, without a loader. Written containers of three format
 * versions must give back their fields, and each shorter piece of their headers must ask for more
 * bytes. Handmade headers then show which contradictions are refused at once.
 */
#include "Runtime/WebContainer/WebContainerHeader.h"
#include "Tests/Support/WebContainerWriter.h"
#include <gtest/gtest.h>

static WebContainerParseResult Parse(const std::string& bytes, WebContainerHeader& header) {
    auto* start = reinterpret_cast<const uint8_t*>(bytes.data());
    return ParseWebContainerHeader(header, start, start + bytes.size());
}

TEST(WebContainerHeader, TellsWhatTheBodyHolds) {
    for (uint32_t version : {1, 2, 3}) {
        std::string container = WriteWebContainer(
            {{"a", "12345"}, {"b", "678"}, {"c", ""}},
            {.compressed = false, .formatVersion = version, .levelsToDownload = 1, .filesOfLevel = {1, 2}});
        WebContainerHeader header;
        ASSERT_EQ(Parse(container, header), kWebContainerParsed);
        EXPECT_TRUE(header.parsed);
        EXPECT_FALSE(header.compressed);
        EXPECT_EQ(header.formatVersion, version);
        EXPECT_EQ(header.engineVersion, "4.6.7f1");
        EXPECT_EQ(header.levelsToDownload, 1);
        ASSERT_EQ(header.levels.size(), 2);
        // The file count takes 4 bytes. Each of the 3 entries takes 10: a letter, its zero, and
        // two numbers of 4 bytes. That makes 34, padded to 36.
        const uint32_t firstFile = 4 + 3 * 10 + 2; // each starts at a multiple of 4
        EXPECT_EQ(header.levels[0].end, firstFile + 5);
        // "b" starts at 44 and ends at 47. The empty "c" starts and ends at the next multiple of
        // 4, so the level ends at 48.
        EXPECT_EQ(header.levels[1].end, firstFile + 8 + 4);
        EXPECT_EQ(header.completeFileSize, version == 1 ? 0 : container.size());

        for (size_t length = 0; length < header.headerSize; ++length) {
            WebContainerHeader part;
            EXPECT_EQ(Parse(container.substr(0, length), part), kWebContainerIncomplete) << length;
        }
    }
}

TEST(WebContainerHeader, RefusesWhatIsNoContainer) {
    // The explicit length keeps the zeros inside the literal. These 19 bytes and three numbers of
    // 4 bytes make 31, the smallest size that such a header can truthfully state.
    const std::string start = std::string("UlmarWeb\0\0\0\0\1\0\0\0\0\0\0", 19), headerSize = BigEndian(31);
    struct {
        const char* what;
        std::string bytes;
        WebContainerParseResult result;
    } cases[] = {
        {"a page", "<html>", kNotAWebContainer},
        {"another signature", std::string("UlmarZip\0", 9), kNotAWebContainer},
        {"more levels to download than there are", start + headerSize + BigEndian(3) + BigEndian(2), kNotAWebContainer},
        {"a level table larger than the header", start + headerSize + BigEndian(0) + BigEndian(0xFFFFFFFF),
         kNotAWebContainer},
        {"a header smaller than its fields", start + BigEndian(20) + BigEndian(0) + BigEndian(0), kNotAWebContainer},
        {"no levels", start + headerSize + BigEndian(0) + BigEndian(0), kWebContainerParsed},
    };
    for (auto& [what, bytes, result] : cases) {
        WebContainerHeader header;
        EXPECT_EQ(Parse(bytes, header), result) << what;
        EXPECT_EQ(header.parsed, result == kWebContainerParsed) << what;
    }
}

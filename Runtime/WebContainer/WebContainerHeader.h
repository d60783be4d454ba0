#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// The header of a web container, the single file in which asset bundles are downloaded. The body follows it: a
/// directory and the packed files, as they are or LZMA-compressed. Numbers are big-endian, texts end with a zero byte:
///     text signature, u32 formatVersion, text playerVersion, text engineVersion, u32 sizeHint, u32 headerSize,
///     u32 levelsToDownload, u32 level count, the levels, u32 completeFileSize (from version 2), u32 unused (from 3)
struct WebContainerHeader {
    struct Level {
        uint32_t hint; // not used
        uint32_t end;  // the level is complete with this many bytes of the decoded body
    };
    uint32_t formatVersion = 0;
    std::string playerVersion, engineVersion; // of the tool that wrote it; not checked
    uint32_t sizeHint = 0;                    // not used
    uint32_t headerSize = 0;
    uint32_t completeFileSize = 0; // in bytes, with the header; 0 before version 2
    uint32_t levelsToDownload = 0; // the download is ready once this many levels are complete
    std::vector<Level> levels;
    bool parsed = false;
    bool compressed = false;
};

enum WebContainerParseResult { kWebContainerParsed, kWebContainerIncomplete, kNotAWebContainer };

WebContainerParseResult ParseWebContainerHeader(WebContainerHeader& header, const uint8_t* start, const uint8_t* end);

// The values of headers and directories. Both functions return false and leave the cursor if the value isn't complete.
bool ReadCString(const uint8_t*& cursor, const uint8_t* end, std::string& text);
bool ReadBigEndian(const uint8_t*& cursor, const uint8_t* end, uint32_t& value);

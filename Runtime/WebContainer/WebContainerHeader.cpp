#include "Runtime/WebContainer/WebContainerHeader.h"
#include <algorithm>
#include <cstddef>

using namespace std::string_view_literals;

bool ReadCString(const uint8_t*& cursor, const uint8_t* end, std::string& text) {
    const uint8_t* terminator = std::find(cursor, end, 0);
    if (terminator == end) return false;
    text.assign(cursor, terminator);
    cursor = terminator + 1;
    return true;
}

bool ReadBigEndian(const uint8_t*& cursor, const uint8_t* end, uint32_t& value) {
    if (end - cursor < 4) return false;
    value = uint32_t(cursor[0]) << 24 | uint32_t(cursor[1]) << 16 | uint32_t(cursor[2]) << 8 | cursor[3];
    cursor += 4;
    return true;
}

WebContainerParseResult ParseWebContainerHeader(WebContainerHeader& header, const uint8_t* start, const uint8_t* end) {
    header = {};
    constexpr std::string_view kCompressed = "UlmarWeb\0"sv, kPlain = "UlmarRaw\0"sv;
    std::string_view signature(reinterpret_cast<const char*>(start), std::min<size_t>(end - start, kPlain.size()));
    if (!kCompressed.starts_with(signature) && !kPlain.starts_with(signature)) return kNotAWebContainer;
    if (signature.size() < kPlain.size()) return kWebContainerIncomplete;
    header.compressed = signature == kCompressed;

    const uint8_t* cursor = start + signature.size();
    if (!ReadBigEndian(cursor, end, header.formatVersion) || !ReadCString(cursor, end, header.playerVersion) ||
        !ReadCString(cursor, end, header.engineVersion) || !ReadBigEndian(cursor, end, header.sizeHint) ||
        !ReadBigEndian(cursor, end, header.headerSize) || header.headerSize > end - start)
        return kWebContainerIncomplete;

    end = start + header.headerSize; // the header is complete, so a field beyond its end is an error
    uint32_t levelCount, unused;
    if (!ReadBigEndian(cursor, end, header.levelsToDownload) || !ReadBigEndian(cursor, end, levelCount) ||
        header.levelsToDownload > levelCount || levelCount > (end - cursor) / 8)
        return kNotAWebContainer;
    header.levels.resize(levelCount);
    for (WebContainerHeader::Level& level : header.levels) {
        ReadBigEndian(cursor, end, level.hint);
        ReadBigEndian(cursor, end, level.end);
    }
    if (header.formatVersion >= 2 && !ReadBigEndian(cursor, end, header.completeFileSize)) return kNotAWebContainer;
    if (header.formatVersion >= 3 && !ReadBigEndian(cursor, end, unused)) return kNotAWebContainer;
    header.parsed = true;
    return kWebContainerParsed;
}

/*
 * Builds in memory a single file that holds a set of named files, packed with LZMA if asked.
 * WriteWebContainer first lays out the body, a directory followed by the contents, then compresses
 * it, and only then writes the header, as that states the size of the finished body. Offsets in
 * the directory count from the start of the unpacked body, so they hold with and without
 * compression.
 */
#pragma once
#include <algorithm>
#include <cstdint>
#include <lzma.h>
#include <string>
#include <vector>

struct WebContainerFile {
    std::string name;
    std::string content;
    bool operator==(const WebContainerFile&) const = default;
};

struct WebContainerOptions {
    bool compressed = true;
    uint32_t formatVersion = 3;
    uint32_t levelsToDownload = 1;
    std::vector<uint32_t> filesOfLevel = {UINT32_MAX}; // new files with each level; by default the first has them all
};

// The highest byte goes first on any machine: 0x01020304 gives the bytes 1, 2, 3, 4.
inline std::string BigEndian(uint32_t value) {
    return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
}

/// The LZMA-alone format with its decoded size, as containers hold it.
inline std::string CompressLzma(const std::string& data) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, 0); // the fastest
    options.dict_size = 8 << 20;   // the usual dictionary, which this preset shrinks
    lzma_stream stream = LZMA_STREAM_INIT;
    // One call has to take the whole input, so there is room even for data that grows. Were it too
    // small, the stream would not reach its end and the result would be empty.
    std::string result(data.size() + data.size() / 2 + 65536, 0);
    if (lzma_alone_encoder(&stream, &options) != LZMA_OK) return {};
    stream.next_in = reinterpret_cast<const uint8_t*>(data.data());
    stream.avail_in = data.size();
    stream.next_out = reinterpret_cast<uint8_t*>(result.data());
    stream.avail_out = result.size();
    lzma_ret end = lzma_code(&stream, LZMA_FINISH);
    result.resize(end == LZMA_STREAM_END ? stream.total_out : 0);
    lzma_end(&stream);
    // The encoder marks the size as unknown. It lies after one byte of properties and four of
    // dictionary size, lowest byte first: 300 becomes 0x2C, 0x01 and six zeros.
    for (size_t i = 0; i < 8 && !result.empty(); ++i) result[5 + i] = char(uint64_t(data.size()) >> 8 * i);
    return result;
}

/// The single file in which asset bundles are downloaded. For tests, benchmarks and samples.
inline std::string WriteWebContainer(const std::vector<WebContainerFile>& files,
                                     const WebContainerOptions& options = {}) {
    auto align = [](size_t size) { return (size + 3) & ~size_t(3); }; // as serialized files expect it
    std::string body = BigEndian(uint32_t(files.size()));
    size_t offset = body.size();
    // Besides its name, an entry takes 9 bytes: the name's closing zero and two numbers of 4.
    for (const WebContainerFile& file : files) offset += file.name.size() + 9;
    std::vector<uint32_t> ends = {uint32_t(offset)}; // where each file ends; first, the directory
    for (const WebContainerFile& file : files) {
        // A single file "a" with 5 bytes: the directory ends at 4 + 1 + 9 = 14, the content starts
        // at 16 and ends at 21.
        offset = align(offset);
        body += file.name + '\0' + BigEndian(uint32_t(offset)) + BigEndian(uint32_t(file.content.size()));
        ends.push_back(uint32_t(offset += file.content.size()));
    }
    for (const WebContainerFile& file : files) {
        // Must pad just as the offsets above were rounded, or the directory would point beside the
        // contents.
        body.resize(align(body.size()));
        body += file.content;
    }
    if (options.compressed) body = CompressLzma(body);

    std::string start = options.compressed ? "UlmarWeb" : "UlmarRaw";
    start += '\0' + BigEndian(options.formatVersion) + "4.6.7f1" + '\0' + "4.6.7f1" + '\0' +
             BigEndian(uint32_t(body.size()));
    std::string end = BigEndian(options.levelsToDownload) + BigEndian(uint32_t(options.filesOfLevel.size()));
    size_t fileCount = 0;
    for (uint32_t count : options.filesOfLevel) {
        // Capped at the number of files: with three files, {1, 5} gives 1 and then 3.
        fileCount = std::min(fileCount + count, files.size());
        end += BigEndian(0) + BigEndian(ends[fileCount]);
    }
    size_t sizeFields = options.formatVersion >= 3 ? 8 : options.formatVersion == 2 ? 4 : 0;
    // The header's size counts its own field too, which is the 4.
    uint32_t headerSize = uint32_t(start.size() + 4 + end.size() + sizeFields);
    end += (BigEndian(uint32_t(headerSize + body.size())) + BigEndian(0)).substr(0, sizeFields);
    return start + BigEndian(headerSize) + end + body;
}

#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/Codecs/DXTBlock.h"
#include "Runtime/Images/Codecs/ETC2Block.h"
#include "Runtime/Images/Codecs/PVRTCDecoder.h"
#include "Runtime/Threads/JobBatch.h"
#include <algorithm>
#include <bit>
#include <cstring>

/// Calls decode(first, end) for ranges of rows, as parallel jobs if the image is large. Returns when all have ended.
static void ForRows(int rowCount, int64_t pixelCount, auto decode) {
    constexpr int64_t kPixelsPerJob = 128 * 128;
    constexpr int kJobsPerThread = 4;
    const JobScheduler* scheduler = GetJobScheduler();
    const int mostJobs = scheduler ? kJobsPerThread * (scheduler->GetWorkerCount() + 1) : 1;
    const int jobCount = int(std::min({int64_t(rowCount), int64_t(mostJobs), pixelCount / kPixelsPerJob}));
    if (jobCount <= 1) return decode(0, rowCount);

    struct Range {
        decltype(decode)* run;
        int first, end;
    };
    const JobFunction decodeRange = [](void* data) -> void* {
        const Range& range = *static_cast<Range*>(data);
        (*range.run)(range.first, range.end);
        return nullptr;
    };
    TempVector<Range> ranges;
    for (int i = 0; i < jobCount; ++i)
        ranges.push_back({&decode, int(int64_t(rowCount) * i / jobCount), int(int64_t(rowCount) * (i + 1) / jobCount)});
    JobBatch jobs(jobCount);
    for (Range& range : ranges) jobs.Run(decodeRange, &range);
}

/// Decodes the formats with blocks of 4x4 pixels. Blocks at the edge are written whole where the destination has room.
static void DecodeBlocks(TextureFormat format, int width, int height, const uint8_t* source, int roomWidth,
                         int roomHeight, ColorRGBA32* pixels) {
    auto decodeBlock = IsDXTFormat(format) ? DecodeDXTBlock : DecodeETC2Block;
    size_t blockSize = size_t(CalculateImageSize(4, 4, format)), rowSize = size_t(CalculateImageSize(width, 4, format));
    ForRows((height + 3) / 4, int64_t(width) * height, [=](int firstRow, int endRow) {
        for (int y = 4 * firstRow; y < std::min(4 * endRow, roomHeight); y += 4)
            for (int x = 0; x < std::min(width, roomWidth); x += 4) {
                ColorRGBA32 block[16];
                decodeBlock(format, source + size_t(y / 4) * rowSize + size_t(x / 4) * blockSize, block);
                for (int row = 0; row < std::min(4, roomHeight - y); ++row)
                    memcpy(pixels + ptrdiff_t(y + row) * roomWidth + x, block + 4 * row,
                           size_t(std::min(4, roomWidth - x)) * sizeof *block);
            }
    });
}

bool DecompressImage(TextureFormat format, int width, int height, const uint8_t* source, int destinationWidth,
                     int destinationHeight, void* destination) {
    auto* pixels = static_cast<ColorRGBA32*>(destination);
    if (IsDXTFormat(format) || format == ETC2_RGB || format == ETC2_RGBA1 || format == ETC2_RGBA8) {
        DecodeBlocks(format, width, height, source, destinationWidth, destinationHeight, pixels);
        return true;
    }
    bool isPVRTC = format >= PVRTC_RGB2 && format <= PVRTC_RGBA4;
    if (!isPVRTC || !std::has_single_bit(unsigned(width)) || !std::has_single_bit(unsigned(height))) return false;
    PVRTCDecoder decoder(format, width, height, source);
    ForRows(decoder.GetRowCount(), int64_t(width) * height, [&](int firstRow, int endRow) {
        decoder.DecodeRows(firstRow, endRow, std::min(width, destinationWidth), std::min(height, destinationHeight),
                           pixels, destinationWidth);
    });
    return true;
}

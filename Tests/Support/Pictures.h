#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// A PNG file's pixels, to be compared with another's.
struct TestPicture {
    /// Empty when the file can't be read. One of another size is scaled.
    static TestPicture Load(const std::string& path, int width, int height);

    /// Devices round a little differently, and edges may fall on the next pixel: neither counts. 1 when either is
    /// empty.
    double GetShareUnlike(const TestPicture& expected) const;

    int width = 0, height = 0;
    std::vector<uint8_t> bytes; // four to a pixel
};

constexpr double kMostUnlikeShare = 0.02;

/// After a change that is meant, KEEP_PICTURE=1 makes the new pictures the ones to compare with.
void KeepPictureIfAsked(const std::string& picture, const std::string& reference);

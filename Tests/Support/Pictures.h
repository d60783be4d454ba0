#pragma once
#include <cstdint>
#include <string>
#include <vector>

/// A PNG file's pixels, to be compared with another's.
struct TestPicture {
    /// Scales the file's picture to this size. Empty if the file can't be read.
    static TestPicture Load(const std::string& path, int width, int height);

    /// The share of pixels that differ, from 0 to 1. Ignores small differences of rounding, and edges that are off by a
    /// pixel. 1 if either picture is empty.
    double GetShareUnlike(const TestPicture& expected) const;

    int width = 0, height = 0;
    std::vector<uint8_t> bytes; // four per pixel
};

constexpr double kMostUnlikeShare = 0.02;

/// Replaces the reference picture if KEEP_PICTURE is set, which is for intended changes.
void KeepPictureIfAsked(const std::string& picture, const std::string& reference);

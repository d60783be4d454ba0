#pragma once
#include <string>

/// A movie file of two seconds: frame n is filled with red 10 n, and its sound is a ramp from 0 to 1/2. A recording
/// doesn't say how long it is, and shows other colours.
struct TestMovie {
    static constexpr int kWidth = 32, kHeight = 16, kFramesPerSecond = 10, kSeconds = 2, kRedPerFrame = 10;
    explicit TestMovie(bool hasVideo = true, bool isRecording = false);
    ~TestMovie();
    const std::string path;
};

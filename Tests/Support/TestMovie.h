#pragma once
#include "Tests/Support/TemporaryFolder.h"

struct TestMovieOptions {
    bool hasVideo = true;
    bool isRecording = false; // like a live recording: states no duration, and has other colours
    int soundDelay = 0;       // in frames
    int pixelAspect = 1;      // width by height
    int quarterTurns = 0;     // clockwise, from how it is stored to how it is shown
};

/// A movie file of two seconds: frame n is filled with red 10 n, and its sound is a ramp from 0 to 1/2. The left half
/// of one that is turned is blue too.
struct TestMovie {
    static constexpr int kWidth = 32, kHeight = 16, kFramesPerSecond = 10, kSeconds = 2, kRedPerFrame = 10;
    explicit TestMovie(const TestMovieOptions& options = {});
    const TemporaryFolder folder;
    const std::string path;
};

#pragma once
#include "Tests/Support/TemporaryFolder.h"

/// An MPEG transport stream of two seconds in high definition, which doesn't name its colour space. Only its first
/// frame is a key frame. Frame n has the blue 10 n + 5; its green is less by 17, or by 26 with the colours of older
/// television.
struct TestBroadcast {
    static constexpr int kWidth = 1280, kHeight = 720, kFramesPerSecond = 10, kFrames = 20;
    TestBroadcast();
    const TemporaryFolder folder;
    const std::string path = folder / "broadcast.ts";
};

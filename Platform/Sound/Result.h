#pragma once

namespace SoundKit {
enum class Result : int {
    Ok = 0,
    NoFreeChannel = 10,
    FileBad = 19,
    CannotSeek = 20,
    EndOfFile = 22,
    FileNotFound = 23,
    UnsupportedFormat = 25,
    InvalidHandle = 36, // also returned for a channel that has ended
    InvalidParameter = 37,
    OutOfMemory = 43,
    NotReady = 54,
    OutputFailed = 60,
    Uninitialized = 79
};

/// A sentence that ends in a blank, so that another may follow.
const char* GetErrorText(Result result);
} // namespace SoundKit

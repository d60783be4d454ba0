#pragma once
#include <string>

namespace Media {
/// A movie's properties, as its file states them. Its URL is a path, or begins with "file://", "http://" or "https://".
struct Asset {
    std::string url;
    std::string error;                       // why it can't be opened; empty when it can
    bool hasVideo = false, hasAudio = false; // tracks that can be decoded
    int width = 0, height = 0;
    double duration = 0; // seconds

    bool IsPlayable() const { return hasVideo || hasAudio; }
};

bool IsFileURL(const std::string& url);
Asset LoadAsset(const std::string& url); // blocks until the file or the server has answered
} // namespace Media

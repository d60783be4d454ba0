/*
 * Compares two pictures pixel by pixel with some tolerance. Load draws a file onto a canvas of the
 * size asked for, so that pictures of different resolutions can be compared, and GetShareUnlike
 * counts the pixels whose colour doesn't occur near the same place.
 */
#include "Tests/Support/Pictures.h"
#include "Platform/App/Canvas.h"
#include <algorithm>
#include <filesystem>

TestPicture TestPicture::Load(const std::string& path, int width, int height) {
    const auto picture = App::Picture::Load(path);
    if (!picture) return {};
    App::Canvas canvas(width, height, 1);
    canvas.DrawPicture(*picture, {0, 0, double(width), double(height)});
    const auto pixels = canvas.GetPixels();
    return {width, height, {pixels.begin(), pixels.end()}};
}

/// Whether the value could be a blend of that pixel and its neighbours: OpenGL ES 2 draws without multisampling.
static bool IsFoundAround(const TestPicture& picture, int x, int y, int channel, int value) {
    constexpr int kChannelTolerance = 24;
    // Starts as an inverted range, so that the first neighbour sets both ends. The pixel itself is
    // among them, even in a corner.
    int lowest = 255, highest = 0;
    for (int row = std::max(y - 1, 0); row <= std::min(y + 1, picture.height - 1); ++row)
        for (int column = std::max(x - 1, 0); column <= std::min(x + 1, picture.width - 1); ++column) {
            const int neighbour = picture.bytes[(row * picture.width + column) * 4 + channel];
            lowest = std::min(lowest, neighbour);
            highest = std::max(highest, neighbour);
        }
    // With neighbours from 100 to 180, values from 76 to 204 pass.
    return value >= lowest - kChannelTolerance && value <= highest + kChannelTolerance;
}

double TestPicture::GetShareUnlike(const TestPicture& expected) const {
    // A file that couldn't be read has no bytes and counts as wholly different.
    if (bytes.empty() || bytes.size() != expected.bytes.size()) return 1;
    int count = 0;
    for (int i = 0; i < width * height; ++i) {
        const auto differs = [&](int channel) {
            return !IsFoundAround(*this, i % width, i / width, channel, expected.bytes[i * 4 + channel]);
        };
        // A pixel counts once, however many of its channels differ. Alpha isn't compared.
        count += differs(0) || differs(1) || differs(2);
    }
    return double(count) / (width * height);
}

void KeepPictureIfAsked(const std::string& picture, const std::string& reference) {
    if (getenv("KEEP_PICTURE"))
        std::filesystem::copy_file(picture, reference, std::filesystem::copy_options::overwrite_existing);
}

#include "Samples/Gallery/Gallery.h"
#include "Classes/Main.h"
#include "Platform/App/Canvas.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Player/Player.h"
#include "Samples/Harbour/Harbour.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

static constexpr int kWidth = 216, kHeight = 144;

static std::vector<uint8_t> LoadPixels(const std::string& path) {
    const auto picture = App::Picture::Load(path);
    if (!picture) return {};
    App::Canvas canvas(kWidth, kHeight, 1);
    canvas.DrawPicture(*picture, {0, 0, kWidth, kHeight});
    const auto pixels = canvas.GetPixels();
    return {pixels.begin(), pixels.end()};
}

/// The sample game as a person at the desk gets it: packed, loaded, played and saved as a picture.
struct GalleryPicture : testing::TestWithParam<const char*> {
    GalleryPicture() {
        for (const char* name : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"}) setenv(name, folder.c_str(), 1);
        GetPlayerAreas().push_back(RegisterGallery);
        GetPlayerAreas().push_back(RegisterHarbour);
    }
    ~GalleryPicture() override {
        GetPlayerAreas().resize(GetPlayerAreas().size() - 2);
        std::filesystem::remove_all(folder);
    }
    const std::string folder = testing::TempDir() + "ulmar-gallery-" + std::to_string(getpid());
    const std::string picture = folder + "/picture.png";
};

INSTANTIATE_TEST_SUITE_P(Versions, GalleryPicture, testing::Values("es2", "es3"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(GalleryPicture, LooksAsItDid) {
    // The graphics driver's threads would not survive the next fork.
    ASSERT_EXIT(exit(!PackGame(folder + "/Data", GetHarbourLevels())), testing::ExitedWithCode(0), "");
    const std::string size = std::to_string(kWidth) + "x" + std::to_string(kHeight);
    const char* arguments[] = {"ulmar",  "--data",     folder.c_str(), "--api", GetParam(),  "--off-screen",
                               "--size", size.c_str(), "--frames",     "60",    "--picture", picture.c_str()};
    // The player lives once in a process.
    EXPECT_EXIT(exit(UlmarMain(int(std::size(arguments)), const_cast<char**>(arguments))), testing::ExitedWithCode(0),
                "");

    // After a change that is meant, KEEP_PICTURE=1 makes the new picture the one to compare with.
    const std::string reference = "Samples/Gallery/Reference.png";
    if (getenv("KEEP_PICTURE"))
        std::filesystem::copy_file(picture, reference, std::filesystem::copy_options::overwrite_existing);
    const std::vector<uint8_t> pixels = LoadPixels(picture), expected = LoadPixels(reference);
    ASSERT_EQ(pixels.size(), size_t(kWidth * kHeight * 4));
    ASSERT_EQ(expected.size(), pixels.size());

    // Devices round a little differently, and edges may fall on the next pixel.
    int different = 0;
    for (size_t i = 0; i < pixels.size(); i += 4)
        different += std::abs(pixels[i] - expected[i]) > 16 || std::abs(pixels[i + 1] - expected[i + 1]) > 16 ||
                     std::abs(pixels[i + 2] - expected[i + 2]) > 16;
    EXPECT_LT(different, kWidth * kHeight / 100) << "pixels; look at the picture: ./play --frames 60 --picture FILE";
}

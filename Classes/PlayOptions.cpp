#include "Classes/PlayOptions.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

const char* GetPlayHelp() {
    return R"(Plays a game at 30 frames a second, in a window or, without a display, off screen.

  --data FOLDER       the game: a folder "Data", or the one that it lies in
  --level NAME        start with this level in place of the first
  --api es2 | es3     draw with OpenGL ES 2 or 3
  --api metal         draw with the Metal device, on an emulation of Metal over OpenGL ES 3
  --threaded          draw on a second thread, while the game goes on
  --size 960x640      of the window
  --off-screen        no window, even with a display; each frame is 1/30 s of the game, however fast it is drawn
  --frames 300        end after so many frames: so many without a window, unless you say otherwise
  --picture FILE.png  save the last frame
  --touch 30:100,200                  touch the screen in frame 30, at this point from the upper left corner
  --touch 30-60:100,200               hold the finger there until frame 60
  --touch 30-60:100,200-300,200       move it from the first point to the second until frame 60
  -h, --help

In the window the mouse's left button is a finger. Its other buttons, keys, the wheel and game pads work too.
)";
}

/// sscanf that succeeds only if it reads all values and uses up the whole text.
template <class... Values> static bool Scan(const std::string& text, const char* format, Values*... values) {
    int end = -1;
    const std::string whole = std::string(format).append("%n");
    return sscanf(text.c_str(), whole.c_str(), values..., &end) == int(sizeof...(values)) && end == int(text.size());
}

static bool ParseTouch(const std::string& text, PlayOptions::Touch& touch) {
    auto& [first, last, from, to] = touch;
    if (Scan(text, "%d:%lf,%lf", &first, &from.x, &from.y)) {
        last = first + 1;
        to = from;
    } else if (Scan(text, "%d-%d:%lf,%lf", &first, &last, &from.x, &from.y)) {
        to = from;
    } else if (!Scan(text, "%d-%d:%lf,%lf-%lf,%lf", &first, &last, &from.x, &from.y, &to.x, &to.y)) {
        return false;
    }
    return first > 0 && last > first;
}

/// Sets bundleFolder to the folder with "Data", which may be the given one or its parent; otherwise sets the error.
static void FindGame(std::filesystem::path folder, PlayOptions& options) {
    std::error_code error;
    folder = std::filesystem::absolute(folder, error).lexically_normal();
    if (!folder.has_filename()) folder = folder.parent_path(); // "Data/"
    for (const auto& bundle : {folder, folder.parent_path()}) {
        if (bundle != folder && folder.filename() != "Data") continue;
        if (!std::filesystem::is_regular_file(bundle / "Data" / "mainData", error)) continue;
        options.bundleFolder = bundle;
        return;
    }
    options.error = "There is no game in " + folder.string() + ": it has no file Data/mainData.";
}

// Each takes an option's value, and returns false if it makes no sense.

static bool TakeFolder(const std::string& folder, PlayOptions& options) {
    FindGame(folder, options);
    return true; // FindGame says what is wrong
}

static bool TakeLevel(const std::string& name, PlayOptions& options) {
    options.level = name;
    return true;
}

static bool TakeAPI(const std::string& name, PlayOptions& options) {
    options.highestAPI = name == "es2"     ? kRenderingAPIOpenGLES2
                         : name == "es3"   ? kRenderingAPIOpenGLES3
                         : name == "metal" ? kRenderingAPIMetal
                                           : 0;
    return options.highestAPI != 0;
}

static bool TakeSize(const std::string& text, PlayOptions& options) {
    constexpr double kLargest = 16384;
    const auto isPossible = [](double side) { return side >= 1 && side <= kLargest; };
    auto& [width, height] = options.size;
    return Scan(text, "%lfx%lf", &width, &height) && isPossible(width) && isPossible(height);
}

static bool TakeFrames(const std::string& text, PlayOptions& options) {
    return Scan(text, "%d", &options.frames) && options.frames > 0;
}

static bool TakePicture(const std::string& path, PlayOptions& options) {
    options.picture = path;
    return path.ends_with(".png") || path.ends_with(".PNG");
}

static bool TakeTouch(const std::string& text, PlayOptions& options) {
    return ParseTouch(text, options.touches.emplace_back());
}

namespace {
struct OptionWithValue {
    std::string_view name;
    bool (*take)(const std::string& value, PlayOptions& options);
};
constexpr OptionWithValue kOptionsWithValue[] = {
    {"--data", TakeFolder},   {"--level", TakeLevel},     {"--api", TakeAPI},    {"--size", TakeSize},
    {"--frames", TakeFrames}, {"--picture", TakePicture}, {"--touch", TakeTouch}};
} // namespace

PlayOptions ParsePlayOptions(int argc, const char* const* argv) {
    PlayOptions options;
    for (int i = 1; i < argc && options.error.empty(); ++i) {
        const std::string name = argv[i];
        if (name == "--help" || name == "-h") {
            options.help = true;
        } else if (name == "--off-screen") {
            options.offScreen = true;
        } else if (name == "--threaded") {
            options.threaded = true;
        } else if (!name.starts_with('-')) {
            options.error = "\"" + name + "\" is no option. A game's folder is named with --data FOLDER.";
        } else if (!name.starts_with("--")) { // one of the engine's, with any number of values
            while (i + 1 < argc && argv[i + 1][0] != '-') ++i;
        } else if (const auto* option = std::ranges::find(kOptionsWithValue, name, &OptionWithValue::name);
                   option != std::end(kOptionsWithValue)) {
            const std::string value = ++i < argc ? argv[i] : "";
            if (value.empty() || !option->take(value, options))
                options.error = name + " can't be \"" + value + "\"; --help shows how it is written.";
        } else {
            options.error = "There is no option " + name + "; --help lists them.";
        }
    }
    if (options.bundleFolder.empty() && options.error.empty() && !options.help) {
        FindGame(GetBundleFolder(), options);
        if (!options.error.empty()) options.error += " Say with --data where it is.";
    }
    return options;
}

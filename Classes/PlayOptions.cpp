#include "Classes/PlayOptions.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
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
  --touch 30-60:100,200-300,200       touch it in frame 30, and move the finger until frame 60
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
        return first > 0;
    }
    return Scan(text, "%d-%d:%lf,%lf-%lf,%lf", &first, &last, &from.x, &from.y, &to.x, &to.y) && first > 0 &&
           last > first;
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

PlayOptions ParsePlayOptions(int argc, const char* const* argv) {
    PlayOptions options;
    for (int i = 1; i < argc && options.error.empty(); ++i) {
        std::string_view name = argv[i];
        if (name == "--help" || name == "-h") {
            options.help = true;
            continue;
        }
        if (!name.starts_with('-')) {
            options.error = "\"" + std::string(name) + "\" is no option. A game's folder is named with --data FOLDER.";
            break;
        }
        if (!name.starts_with("--")) {
            while (i + 1 < argc && argv[i + 1][0] != '-') ++i;
            continue;
        }
        if (name == "--off-screen") {
            options.offScreen = true;
            continue;
        }
        if (name == "--threaded") {
            options.threaded = true;
            continue;
        }
        std::string value = i + 1 < argc ? argv[i + 1] : "";
        bool valid = !value.empty(), known = true;
        if (name == "--data") {
            if (valid) FindGame(value, options);
        } else if (name == "--api") {
            options.highestAPI = value == "es2"   ? kRenderingAPIOpenGLES2
                                 : value == "es3" ? kRenderingAPIOpenGLES3
                                                  : kRenderingAPIMetal;
            valid = value == "es2" || value == "es3" || value == "metal";
        } else if (name == "--size") {
            valid = Scan(value, "%lfx%lf", &options.size.width, &options.size.height) && options.size.width >= 1 &&
                    options.size.height >= 1 && options.size.width <= 16384 && options.size.height <= 16384;
        } else if (name == "--frames") {
            valid = Scan(value, "%d", &options.frames) && options.frames > 0;
        } else if (name == "--level") {
            options.level = value;
        } else if (name == "--picture") {
            options.picture = value;
            valid = value.ends_with(".png") || value.ends_with(".PNG");
        } else if (name == "--touch") {
            valid = ParseTouch(value, options.touches.emplace_back());
        } else {
            known = false;
        }
        if (!known)
            options.error = "There is no option " + std::string(name) + "; --help lists them.";
        else if (!valid)
            options.error = std::string(name) + " can't be \"" + value + "\"; --help shows how it is written.";
        ++i;
    }
    if (options.bundleFolder.empty() && options.error.empty() && !options.help) {
        FindGame(GetBundleFolder(), options);
        if (!options.error.empty()) options.error += " Say with --data where it is.";
    }
    return options;
}

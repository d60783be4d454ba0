#pragma once
#include "Platform/App/Geometry.h"
#include <string>
#include <vector>

/// The player's options on the command line.
struct PlayOptions {
    /// A finger that goes down in one frame, moves evenly, and is lifted in another.
    struct Touch {
        int firstFrame = 0, lastFrame = 0;
        App::Point from, to;
    };

    std::string bundleFolder; // holds "Data"
    std::string level;        // name of the level to start with; empty means the game's first
    std::string picture;      // path of a PNG file that gets the last frame; empty for none
    int highestAPI = 0;       // the highest RenderingAPI to try; 0 means any
    int frames = 0;           // number of frames to play; 0 means no limit
    App::Size size = {960, 640};
    bool offScreen = false;
    bool threaded = false; // draws on a worker thread
    std::vector<Touch> touches;

    bool help = false;
    std::string error; // a sentence for the user; empty if the command line is valid
};

/// Skips options with a single dash, and their arguments: the engine reads those itself.
PlayOptions ParsePlayOptions(int argc, const char* const* argv);
const char* GetPlayHelp();

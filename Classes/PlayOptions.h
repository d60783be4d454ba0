#pragma once
#include "Platform/App/Geometry.h"
#include <string>
#include <vector>

/// What the person at the desk asks for on the command line.
struct PlayOptions {
    /// A finger that goes down in one frame, moves evenly, and is lifted in another.
    struct Touch {
        int firstFrame = 0, lastFrame = 0;
        App::Point from, to;
    };

    std::string bundleFolder; // holds "Data"
    std::string level;        // to start with; empty for the first
    std::string picture;      // a PNG file for the last frame
    int highestAPI = 0;       // a RenderingAPI; 0 for the best
    int frames = 0;           // to play; 0 for no end
    App::Size size = {960, 640};
    bool offScreen = false;
    bool threaded = false; // a worker thread draws
    std::vector<Touch> touches;

    bool help = false;
    std::string error; // a sentence; empty when all is well
};

/// Options of one dash are the engine's own, and are left to it with the words that follow them.
PlayOptions ParsePlayOptions(int argc, const char* const* argv);
const char* GetPlayHelp();

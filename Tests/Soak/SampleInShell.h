#pragma once
#include "Platform/App/SteppedMachine.h"
#include <memory>

class UlmarAppController;

/// Plays the packed sample in the real shell, on a machine that the test steps, and quits when it is destroyed. Make
/// one in each PlayInChild. A point of the screen is a pixel.
class SampleInShell {
public:
    struct Options {
        std::string level = {}; // empty for the title screen
        App::Size size = {96, 64};
        int api = 3; // a RenderingAPI
        bool threaded = false;
    };
    SampleInShell() : SampleInShell(Options()) {}
    explicit SampleInShell(const Options& options);
    ~SampleInShell();

    void RunFrames(int count = 1);           // until so many were presented; throws if none comes, as in a paused game
    void LoadLevel(const std::string& name); // takes a frame

    App::SteppedMachine machine;

private:
    std::unique_ptr<UlmarAppController> m_Controller;
};

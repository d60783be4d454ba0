#pragma once
#include "Platform/App/SteppedMachine.h"
#include <memory>

class UlmarAppController;

/// The packed sample in the real shell, on a machine that the test steps. It quits as it goes out of scope. One for
/// each PlayInChild. A point of the screen is a pixel.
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

    void RunFrames(int count = 1);           // until so many more were presented: not while the game is paused
    void LoadLevel(const std::string& name); // takes a frame

    App::SteppedMachine machine;

private:
    std::unique_ptr<UlmarAppController> m_Controller;
};

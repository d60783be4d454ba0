#pragma once

class UlmarAppController;

/// The whole life of the process: reads the command line, finds a display, and runs the game until it ends. The
/// program's own main registers what belongs to the game, and then calls this.
int UlmarMain(int argc, char** argv);

/// Runs the game with its own controller, derived from UlmarAppController: UlmarMain<MyController>(argc, argv).
int UlmarMain(int argc, char** argv, UlmarAppController* (*newController)());
template <class Controller> int UlmarMain(int argc, char** argv) {
    return UlmarMain(argc, argv, []() -> UlmarAppController* { return new Controller; });
}

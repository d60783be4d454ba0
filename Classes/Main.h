#pragma once

/// The whole life of the process: reads the command line, finds a display, and runs the game until it ends. The
/// program's own main registers what belongs to the game, and then calls this.
int UlmarMain(int argc, char** argv);

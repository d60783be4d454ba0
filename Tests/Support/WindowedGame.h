#pragma once
#include "Packer/GamePacker.h"
#include "ScriptApi/Math/Vector2.h"
#include <memory>

/// A game that is packed and played as a user plays it: by the application shell, in a real window on a hidden display,
/// with a real mouse and keyboard.
///     WindowedGame game({{"Form", MakeForm}});
///     game.Click({100, 40});
///     game.Type("Ada");
///     game.PressKey("Return");
/// Points are pixels from the window's upper left corner. Each action runs the frames in which the game sees it. The
/// clock is the real one. Leaks aren't searched for in programs that use this, so give its tests a folder of their own.
class WindowedGame {
public:
    using Point = UlmarEngine::Vector2;
    struct Options {
        int width = 480, height = 480;
        void (*registerScripts)() = nullptr; // an area of the test's own
    };
    explicit WindowedGame(const std::vector<LevelSource>& levels) : WindowedGame(levels, Options()) {}
    WindowedGame(const std::vector<LevelSource>& levels, Options options);
    ~WindowedGame();

    void RunFrames(int count = 1);

    void MoveMouse(Point point);
    void MoveMouseBy(Point movement); // also where the cursor is locked
    void Click(Point point);
    void RightClick(Point point);
    void Drag(Point from, Point to);
    void TurnWheel(int steps); // above 0 is away from the user
    void Type(std::string_view ascii);
    /// By their names in X: PressKey("Home"), PressKey("a", "Control_L").
    void PressKey(const char* key, const char* modifier = nullptr);
    void SetKeyboardLayout(const char* name); // such as "ru"
    void CrashDisplay();                      // from then on the process can only end

private:
    struct Running;
    std::unique_ptr<Running> m_Running;
};

#pragma once
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/TextLayout/TextMeshGenerator.h"
#include "ScriptCore/Delegate.h"
#include <memory>

class GUIState;
class Texture;
struct GUIContentRecord;
struct GUIStyle;

/// What scripts set for the controls that follow.
struct GUIAppearance {
    ColorRGBAf color = {1, 1, 1, 1}, backgroundColor = {1, 1, 1, 1}, contentColor = {1, 1, 1, 1};
    bool enabled = true;
};

/// A window's hold on script objects, from its declaration to the end of that event.
struct GUIWindowHandles {
    Script::Delegate<void(int32_t windowID)> function;
    Script::AnyRef skin, style;
    const GUIStyle* styleRecord = nullptr; // the engine's half of the style
};

struct GUIWindow {
    explicit GUIWindow(int32_t id) : id(id) {}

    const int32_t id;
    GUIControlIDList controlIDs;
    Rectf rect;
    UTF16String title;
    PPtr<Texture> titleImage{0};
    bool used = false;      // declared since this event's Layout began
    bool laidOut = false;   // since then
    bool moved = false;     // its layout has changed the rectangle, which wins over the next declaration
    bool forceRect = false; // its layout has the rectangle's size
    GUIWindowHandles handles;
    GUIAppearance appearance; // as they were at the declaration
    Matrix4x4f matrix;
};

/// The rectangles that float above the behaviours' GUI. OnGUI only declares them; their functions run later in the same
/// event, between BeginWindows and EndWindows. One that a Layout event doesn't declare again is gone. A modal window
/// takes all input.
class GUIWindowList {
public:
    /// Runs a window's function, and keeps what it throws to itself. False when it threw.
    static inline bool (*callFunction)(const GUIWindow& window) = nullptr;

    /// Gives the rectangle that the window has.
    Rectf DoWindow(GUIState& state, int32_t id, const Rectf& rect, const GUIContentRecord& title,
                   GUIWindowHandles handles, bool forceRect, bool modal);
    void MoveWindow(int32_t id, const Rectf& rect);
    Rectf GetWindowRect(int32_t id) const; // empty for an unknown one

    // For the manager. Each begins and ends the clip stack itself.
    void BeginWindows(GUIState& state); // hands an input event to the window that it concerns
    void EndWindows(GUIState& state);   // lays out or draws all of them, but doesn't draw the modal one
    void DrawModalWindow(GUIState& state);
    void ReleaseWindowHandles();

    bool HasModalWindow() const { return m_ModalWindow != nullptr; }
    GUIWindow* FindFocusedWindow() const { return m_FocusedWindow; }

private:
    bool IsEmpty() const { return m_Windows.empty() && !m_ModalWindow; }
    GUIWindow* Find(int32_t id) const;
    GUIWindow* FindUnderPointer(GUIState& state) const;
    GUIWindow* ChooseInputTarget(GUIState& state);
    void MoveToFront(GUIWindow& window);
    GUIWindow* FindNextToLayOut() const;
    void DropWithoutLayout();
    void Call(GUIState& state, GUIWindow& window);

    std::vector<std::unique_ptr<GUIWindow>> m_Windows; // the front one first
    std::unique_ptr<GUIWindow> m_ModalWindow;          // not among them
    GUIWindow* m_FocusedWindow = nullptr;
    size_t m_NewWindowCount = 0; // at the front, in the order of their declarations
};

#pragma once
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/TextLayout/TextMeshGenerator.h"
#include "ScriptCore/Delegate.h"
#include <memory>

class Font;
class GUIState;
class Texture;
struct GUIContentRecord;
struct GUIStyle;

/// Colours and enabled state that scripts set for the controls that follow.
struct GUIAppearance {
    ColorRGBAf color = {1, 1, 1, 1}, backgroundColor = {1, 1, 1, 1}, contentColor = {1, 1, 1, 1};
    bool enabled = true;
};

/// Script objects of a window, held from its declaration to the end of the event.
struct GUIWindowHandles {
    Script::Delegate<void(int32_t windowID)> function;
    Script::AnyRef skin, style;
    const GUIStyle* styleRecord = nullptr; // the style's record on the engine side
};

struct GUIWindow {
    explicit GUIWindow(int32_t id) : id(id) {}

    const int32_t id;
    GUIControlIDList controlIDs;
    Rectf rect;
    UTF16String title;
    PPtr<Texture> titleImage{0};
    PPtr<Font> titleFont{0}; // of the skin, for a style without one
    bool used = false;       // declared since this event's Layout pass began; a modal one, since its function ran
    bool laidOut = false;    // its function has run in this Layout pass
    bool moved = false;      // rectangle changed by its own layout, which overrides the next declaration
    bool forceRect = false;  // its layout uses the rectangle's size
    GUIWindowHandles handles;
    GUIAppearance appearance; // as at the declaration
    Matrix4x4f matrix;
};

/// Windows that float above the GUI of the behaviours. OnGUI only declares them; their functions run later in the same
/// event, in BeginWindows or EndWindows. A window that isn't declared in a Layout event is removed. A modal window
/// takes all input.
class GUIWindowList {
public:
    /// Runs a window's function. Catches exceptions, and returns false if there was one. Set by the script bindings.
    static inline bool (*callFunction)(const GUIWindow& window) = nullptr;

    /// Declares a window. Returns its actual rectangle, which its layout or MoveWindow may have changed.
    Rectf DoWindow(GUIState& state, int32_t id, const Rectf& rect, const GUIContentRecord& title,
                   GUIWindowHandles handles, bool forceRect, bool modal);
    void MoveWindow(int32_t id, const Rectf& rect);
    Rectf GetWindowRect(int32_t id) const; // empty for an unknown window

    // Called by the GUIManager, outside of a clip pass: each begins and ends its own.
    void BeginWindows(GUIState& state); // sends an input event to the window that it is for
    void EndWindows(GUIState& state);   // lays out all windows, or draws all but the modal one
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

    std::vector<std::unique_ptr<GUIWindow>> m_Windows; // front to back
    std::unique_ptr<GUIWindow> m_ModalWindow;          // not in m_Windows
    GUIWindow* m_FocusedWindow = nullptr;
    size_t m_NewWindowCount = 0; // new ones are at the front, in order of declaration
};

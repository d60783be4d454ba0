#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptCore/Dictionary.h"

namespace UlmarEngine {

class GUISkin;

/// Only Keyboard controls take the keyboard focus and a place in the Tab order.
enum class FocusType { Native, Keyboard, Passive };

/// Thrown to leave OnGUI at once; nothing is logged.
struct ExitGUIException : Exception {
    using Exception::Exception;
};

/// What controls remember between events: one object for each control ID, kept until the engine ends.
class GUIStateObjects {
public:
    static void Describe(Description<GUIStateObjects>& type);
    /// Replaces an object of another type.
    static Ref<ScriptObject> GetStateObject(const Type* type, int32_t controlID);

private:
    static inline Dictionary<int32_t, Ref<ScriptObject>> s_StateCache;
};

/// What controls are written with. A control asks for its ID in every event, acts on Event::current(), and draws itself
/// during Repaint.
class GUIUtility {
public:
    static void Describe(Description<GUIUtility>& type);

    /// Returns the same ID in every event if controls ask in the same order with the same hints; -1 during Used.
    static int32_t GetControlID(FocusType focus) { return GetControlID(0, focus); }
    static int32_t GetControlID(int32_t hint, FocusType focus);
    static int32_t GetControlID(int32_t hint, FocusType focus, const Rect& position);
    static Ref<ScriptObject> GetStateObject(const Type* type, int32_t controlID) {
        return GUIStateObjects::GetStateObject(type, controlID);
    }
    template <class T> static Ref<T> GetStateObject(int32_t controlID) {
        return Ref<T>(GetStateObject(&TypeOf<T>(), controlID));
    }

    static int32_t hotControl(); ///< the control that owns the pointer while a button is pressed; 0 for none
    static void SetHotControl(int32_t controlID);
    static int32_t keyboardControl(); ///< the control that gets the keys; 0 for none
    static void SetKeyboardControl(int32_t controlID);
    static void SetMouseUsed(bool used); ///< true keeps mouse messages from the colliders under the pointer

    static String systemCopyBuffer(); ///< the game's own, not shared with other applications
    static void SetSystemCopyBuffer(const String& text);

    static void CheckOnGUI(); ///< throws ArgumentException outside OnGUI
    static Ref<GUISkin> GetDefaultSkin();

    // The engine's calls around each OnGUI
    enum LayoutType : int32_t { kNoLayout, kGameLayout, kFullScreenLayout };
    static void BeginGUI(int32_t skinMode, int32_t instanceID, int32_t useGUILayout);
    static void EndGUI(int32_t layoutType);
    /// True for an ExitGUIException, which isn't an error.
    static bool EndGUIFromException(const std::exception_ptr& exception);

private:
    static inline int32_t s_SkinMode = 0, s_OriginalID = 0;
};

/// The stack of clip rectangles for drawing and the pointer. The corner of the innermost one is the origin.
struct GUIClip {
    static void Push(const Rect& screenRect, const Vector2& scrollOffset, const Vector2& renderOffset,
                     bool resetOffset);
    static void Pop();
};

} // namespace UlmarEngine

#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// An overlay with the last lines that were logged to it and, on request, the event camera's state. Its object is made
/// on first use and outlasts levels.
class BrixDebug : public ScriptBehaviour {
public:
    static void Describe(Description<BrixDebug>& type);

    static bool debugRaycast() { return mRayDebug; }
    static void SetDebugRaycast(bool on);
    static void CreateInstance();
    static void Log(const List<Value>& objs); ///< joins the values to one line
    static void LogString(const String& text);
    static const List<String>& lines() { return mLines; }
    static void Clear() { mLines.Clear(); }
    static void DrawBounds(const Bounds& b);

private:
    void OnGUI();

    static inline bool mRayDebug = false;
    static inline List<String> mLines; ///< the oldest first
    static inline Ref<BrixDebug> mInstance;
};

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// The base of every script component. AddComponent and loading make them. The engine calls the methods that their
/// descriptions name, private or not: Awake, OnEnable, Start, FixedUpdate, Update, LateUpdate, OnDisable, OnDestroy and
/// the messages of other components. One that returns a Coroutine starts it.
class ScriptBehaviour : public Behaviour {
public:
    static void Describe(Description<ScriptBehaviour>& type);

    void Invoke(const String& methodName, float time);
    void InvokeRepeating(const String& methodName, float time, float repeatRate); ///< a rate of 0 calls once
    void CancelInvoke(const String& methodName);

    /// Runs the first step at once, and later ones as the yielded values ask. The coroutine ends when the game object
    /// is deactivated or the script is destroyed. Returns null if nothing is left to run.
    Coroutine StartCoroutine(const Coroutine& routine);
    Coroutine StartCoroutine(const String& methodName, const Value& value = {});
    void StopCoroutine(const Coroutine& routine);
    void StopCoroutine(const String& methodName); ///< stops all coroutines that were started by this name

    /// False spares OnGUI the Layout events and gives it input first, but it can't use GUILayout or windows then.
    bool useGUILayout() const { return m_UseGUILayout; }
    void SetUseGUILayout(bool use) { m_UseGUILayout = use; }

private:
    bool m_UseGUILayout = true;
};

} // namespace UlmarEngine

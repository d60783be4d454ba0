#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Behaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/Corners.h"
#include <optional>

namespace UlmarEngine {
class AudioClip;
class AudioListener;
class BoxCollider;
class BoxCollider2D;
} // namespace UlmarEngine

namespace UlmarEngine::Brix {

class UIAtlas;
class UIPanel;
class UISprite;
class UIWidget;

/// Helpers of the toolkit and of games for objects, widgets, cameras, sound and files.
class BrixTools {
public:
    static void Describe(Description<BrixTools>& type);
    static constexpr int kNextDepth = INT32_MAX; ///< puts a new widget above the existing ones

    // Making things. A child gets its parent's place and layer; `undo` is for editors only.
    static Ref<GameObject> AddChild(const Ref<GameObject>& parent, bool undo = true);
    static Ref<GameObject> AddChild(const Ref<GameObject>& parent, const Ref<GameObject>& prefab);
    template <class T> static Ref<T> AddChild(const Ref<GameObject>& parent, bool undo = true) {
        const Ref<GameObject> child = AddChild(parent, undo);
        child->SetName(GetTypeName<T>());
        return child->AddComponent<T>();
    }
    template <class T> static Ref<T> AddWidget(const Ref<GameObject>& go, int depth = kNextDepth) {
        return Ref<T>(AddWidget(go, TypeOf<T>(), depth));
    }
    static Ref<UISprite> AddSprite(const Ref<GameObject>& go, const Ref<UIAtlas>& atlas, const String& spriteName,
                                   int depth = kNextDepth);
    template <class T> static Ref<T> AddMissingComponent(const Ref<GameObject>& go) {
        const Ref<T> found = go->GetComponent<T>();
        return found ? found : go->AddComponent<T>();
    }
    /// Returns the panel of a UI on that layer. If there is none, root, camera and panel are created. The transform's
    /// hierarchy is put below it. Layer -1 is the toolkit's own; advanced3D asks for a perspective camera.
    static Ref<UIPanel> CreateUI(bool advanced3D, int layer = -1) { return CreateUI(nullptr, advanced3D, layer); }
    static Ref<UIPanel> CreateUI(Ref<Transform> trans, bool advanced3D, int layer);
    static void ImmediatelyCreateDrawCalls(const Ref<GameObject>& root); ///< at once, not over the next frames

    // Destroying, at the end of the frame. A game object or transform leaves its parent at once.
    static void Destroy(const Ref<Object>& obj);
    static void DestroyChildren(const Ref<Transform>& t);
    static void DestroyImmediate(const Ref<Object>& obj); ///< immediate in an editor only

    // Activation. In compatibility mode, an object whose children are all switched off gets them switched on.
    static bool GetActive(const Ref<GameObject>& go) { return go && go->activeInHierarchy(); }
    static bool GetActive(const Ref<Behaviour>& mb) { return mb && mb->isActiveAndEnabled(); }
    static bool IsActive(const Ref<Behaviour>& mb) { return GetActive(mb); }
    static void SetActive(const Ref<GameObject>& go, bool state, bool compatibilityMode = true);
    static void SetActiveSelf(const Ref<GameObject>& go, bool state) { go->SetActive(state); }
    static void SetActiveChildren(const Ref<GameObject>& go, bool state);
    static void Activate(const Ref<Transform>& t, bool compatibilityMode = false);
    static void Deactivate(const Ref<Transform>& t) { t->gameObject()->SetActive(false); }
    static void CallCreatePanel(const Ref<Transform>& t);

    // The hierarchy
    static bool IsChild(const Ref<Transform>& parent, Ref<Transform> child); ///< true also for the parent itself
    static Ref<GameObject> GetRoot(const Ref<GameObject>& go);
    static String GetHierarchy(const Ref<GameObject>& obj); ///< the path of names
    static void SetLayer(const Ref<GameObject>& go, int layer);
    static void SetChildLayer(const Ref<Transform>& t, int layer);
    /// False while a scale of 0, from which windows grow, leaves nothing to measure in.
    static bool HasSpace(const Ref<Transform>& t);
    static void MarkParentAsChanged(const Ref<GameObject>& go); ///< tells the rects after a move to another parent
    static void MakePixelPerfect(const Ref<Transform>& t);
    static Vector3 Round(const Vector3& v) { return {Mathf::Round(v.x), Mathf::Round(v.y), Mathf::Round(v.z)}; }

    // Searching
    template <class T> static Array<Ref<T>> FindActive() {
        Array<Ref<T>> found;
        for (const Ref<Object>& object : Object::FindObjectsOfType(&TypeOf<T>())) found.Add(Ref<T>(object));
        return found;
    }
    /// Finds a component on the object or the nearest one above it, active or not.
    template <class T> static Ref<T> FindInParents(const Ref<GameObject>& go) {
        return Ref<T>(FindInParents(go, TypeOf<T>()));
    }
    /// Finds a component on the transform or the nearest one above it, among active objects only.
    template <class T> static Ref<T> FindInParents(const Ref<Transform>& trans) {
        return trans ? trans->GetComponentInParent<T>() : nullptr;
    }
    static Ref<Camera> FindCameraForLayer(int layer); ///< prefers event cameras

    // Names and messages
    static String GetTypeName(const Ref<Object>& obj); ///< "Sprite" for a UISprite, "Camera" for the engine's
    template <class T> static String GetTypeName() { return GetTypeName(TypeOf<T>()); }
    static String GetFuncName(const Ref<ScriptObject>& obj, const String& method);
    /// Sends a message to every active game object.
    static void Broadcast(const String& funcName, const Value& param = {});
    /// Calls the described method of that name on each T of the object; ExecuteAll, on those below it too.
    template <class T> static void Execute(const Ref<GameObject>& go, const String& funcName) {
        Execute(go, TypeOf<T>(), funcName);
    }
    template <class T> static void ExecuteAll(const Ref<GameObject>& root, const String& funcName) {
        ExecuteAll(root, TypeOf<T>(), funcName);
    }

    // Depths
    enum DepthsAdjusted { kNothing, kPanels, kWidgets };
    static int CalculateRaycastDepth(const Ref<GameObject>& go);
    static int CalculateNextDepth(const Ref<GameObject>& go, bool ignoreChildrenWithColliders = false);
    static DepthsAdjusted AdjustDepth(const Ref<GameObject>& go, int adjustment);
    static void BringForward(const Ref<GameObject>& go);
    static void PushBack(const Ref<GameObject>& go);
    // These number depths from 0, without gaps.
    static void NormalizeDepths();
    static void NormalizeWidgetDepths();
    static void NormalizeWidgetDepths(const Ref<GameObject>& go);
    static void NormalizeWidgetDepths(List<Ref<UIWidget>> list);
    static void NormalizePanelDepths();

    // Box colliders that cover an object's widget, or all widgets below it
    static void AddWidgetCollider(const Ref<GameObject>& go, bool considerInactive = false);
    static void UpdateWidgetCollider(const Ref<GameObject>& go, bool considerInactive = false);
    static void UpdateWidgetCollider(const Ref<BoxCollider>& box, bool considerInactive);
    static void UpdateWidgetCollider(const Ref<BoxCollider2D>& box, bool considerInactive);

    // What a camera sees at a depth, by default halfway between its clip planes. In world space if relativeTo is null.
    static Vector2 screenSize();
    static Sides GetSides(const Ref<Camera>& cam, const Ref<Transform>& relativeTo = nullptr);
    static Sides GetSides(const Ref<Camera>& cam, float depth, const Ref<Transform>& relativeTo = nullptr);
    static Corners GetWorldCorners(const Ref<Camera>& cam, const Ref<Transform>& relativeTo = nullptr);
    static Corners GetWorldCorners(const Ref<Camera>& cam, float depth, const Ref<Transform>& relativeTo = nullptr);

    // Sound
    static float soundVolume(); ///< kept in the preferences
    static void SetSoundVolume(float volume);
    /// Null when nothing plays, as when the same clip was asked for a moment ago.
    static Ref<AudioSource> PlaySound(const Ref<AudioClip>& clip, float volume = 1, float pitch = 1);
    static int RandomRange(int min, int max); ///< from min to max, both included

    // Colours and text
    static Color ApplyPMA(const Color& c) { return {c.r * c.a, c.g * c.a, c.b * c.a, c.a}; }
    static String EncodeColor(const Color& c); ///< "RRGGBB"
    static Color ParseColor(const String& text, int offset);
    static String StripSymbols(const String& text);
    static String clipboard();
    static void SetClipboard(const String& text);

    // Keys
    static constexpr int kKeyCount = 145;
    static const std::array<KeyCode, kKeyCount> keys; ///< the keys that the event camera polls
    static String KeyToCaption(KeyCode key);          ///< null for a key that has none

    // Files in the game's data folder. Names that lead out of it are refused; failures are logged.
    static bool fileAccess();
    static bool Save(const String& fileName, const Array<uint8_t>* bytes); ///< all or nothing; null deletes the file
    static std::optional<Array<uint8_t>> Load(const String& fileName);

    // For editors
    static void RegisterUndo(const Ref<Object>&, const String&) {}
    static void SetDirty(const Ref<Object>&) {}

private:
    static Ref<Component> AddWidget(const Ref<GameObject>& go, const Type& type, int depth);
    static Ref<Component> FindInParents(const Ref<GameObject>& go, const Type& type);
    static String GetTypeName(const Type& type);
    static void Execute(const Ref<GameObject>& go, const Type& type, const String& funcName);
    static void ExecuteAll(const Ref<GameObject>& root, const Type& type, const String& funcName);
    static void FindListener();

    static inline Ref<AudioListener> mListener;
    static inline bool mLoaded = false; ///< mGlobalVolume was read from the preferences
    static inline float mGlobalVolume = 1;
    static inline float mLastTimestamp = 0;
    static inline Ref<AudioClip> mLastClip;
};

} // namespace UlmarEngine::Brix

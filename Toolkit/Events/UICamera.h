#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Object/LayerMask.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Physics/RaycastHit.h"
#include "Toolkit/Core/BetterList.h"

namespace UlmarEngine::Brix {

/// The toolkit's event system; it sits beside a Camera. Once a frame the enabled one with the highest camera depth
/// reads touches, mouse, keys and axes, raycasts each pointer through all event cameras into colliders, and sends
/// messages by name to what it hits:
///     OnHover(bool)  OnPress(bool)  OnSelect(bool)  OnTooltip(bool)  OnClick()  OnDoubleClick()  OnLongPress()
///     OnDragStart()  OnDrag(Vector2)  OnDragEnd()  OnDragOver / OnDragOut / OnDrop(GameObject dragged)
///     OnScroll(float)  OnKey(KeyCode)  OnNavigate(KeyCode)  OnPan(Vector2)
/// Each message but OnLongPress also has a static callback. Receivers find details in the static state (currentTouch,
/// currentCamera, currentScheme), which all event cameras share. Distances are screen pixels, times are unscaled
/// seconds.
class UICamera : public ScriptBehaviour {
public:
    enum class ControlScheme { Mouse, Touch, Controller };
    enum class ClickNotification {
        None,        ///< a release never clicks
        Always,      ///< a release clicks however far the pointer has moved
        BasedOnDelta ///< a release clicks if the pointer has stayed within the click threshold
    };
    enum class EventType {
        World_3D, ///< the nearest collider is hit
        UI_3D,    ///< the collider of the topmost visible widget is hit
        World_2D,
        UI_2D ///< 2D physics drops boxes thinner than 0.05, which is a fortieth of the screen's height
    };

    /// The value of currentTouchID for the controller, and without a pointer. Mouse button b has -1 - b, fingers have
    /// numbers from 0.
    static constexpr int kNoTouchID = -100;
    static constexpr int kMouseButtonCount = 3;

    /// One pointer: a finger, a mouse button or the controller.
    class MouseOrTouch : public ScriptObject {
    public:
        static void Describe(Description<MouseOrTouch>& type);
        float deltaTime() const; ///< the time since the press
        bool isOverUI() const;

        KeyCode key = KeyCode::None;
        Vector2 pos;
        Vector2 lastPos;    ///< not kept up to date: the pointer was at pos - delta
        Vector2 delta;      ///< movement since the last update
        Vector2 totalDelta; ///< movement since the press
        Ref<Camera> pressedCam;
        Ref<GameObject> last, current; ///< the objects under the pointer, previously and now
        Ref<GameObject> pressed, dragged;
        float pressTime = 0, clickTime = 0;
        Ref<GameObject> clicked; ///< another click on it soon after clickTime is a double click
        ClickNotification clickNotification = ClickNotification::Always;
        bool touchBegan = true, pressStarted = false, dragStarted = false;
        int ignoreDelta = 0; ///< for this many frames the mouse reports no movement
    };

    /// A touch from a game's own GetInputTouch.
    struct Touch {
        int fingerId = 0;
        TouchPhase phase = TouchPhase::Began;
        Vector2 position;
        int tapCount = 0;
    };

    /// A hit of a raycast into widgets.
    struct DepthEntry {
        int depth = 0;
        RaycastHit hit;
        Vector3 point;
        Ref<GameObject> go;
    };

    using GetKeyStateFunc = Delegate<bool(KeyCode key)>;
    using GetAxisFunc = Delegate<float(const String& name)>;
    using GetAnyKeyFunc = Delegate<bool()>;
    using GetTouchCountCallback = Delegate<int()>;
    using GetTouchCallback = Delegate<Touch(int index)>;
    using OnScreenResize = Delegate<void()>;
    using OnCustomInput = Delegate<void()>;
    using OnSchemeChange = Delegate<void()>;
    using MoveDelegate = Delegate<void(Vector2 delta)>;
    using VoidDelegate = Delegate<void(const Ref<GameObject>& go)>;
    using BoolDelegate = Delegate<void(const Ref<GameObject>& go, bool state)>;
    using FloatDelegate = Delegate<void(const Ref<GameObject>& go, float delta)>;
    using VectorDelegate = Delegate<void(const Ref<GameObject>& go, Vector2 delta)>;
    using ObjectDelegate = Delegate<void(const Ref<GameObject>& go, const Ref<GameObject>& obj)>;
    using KeyCodeDelegate = Delegate<void(const Ref<GameObject>& go, KeyCode key)>;

    static void Describe(Description<UICamera>& type);
    UICamera();

    // --- Settings
    EventType eventType = EventType::UI_3D;
    /// False sends world hits to the rigid body above the collider. For World_3D, the first event camera decides.
    bool eventsGoToColliders = false;
    LayerMask eventReceiverMask = -1;
    bool debug = false;
    bool useMouse = true, useTouch = true, allowMultiTouch = true, useKeyboard = true, useController = true;
    bool stickyTooltip = true;     ///< a tooltip stays while the mouse moves within its object
    float tooltipDelay = 1;        ///< also the duration of a long press
    bool longPressTooltip = false; ///< a long press shows the tooltip
    float mouseDragThreshold = 4, mouseClickThreshold = 10;
    float touchDragThreshold = 40, touchClickThreshold = 40; ///< also for the controller
    float rangeDistance = -1; ///< the rays' length; up to 0, the distance between the clip planes
    String horizontalAxisName, verticalAxisName, horizontalPanAxisName, verticalPanAxisName, scrollAxisName;
    // The event camera ignores commandClick and the cancel keys: controls read them.
    bool commandClick = true;
    KeyCode submitKey0 = KeyCode::Return, submitKey1 = KeyCode::JoystickButton0;
    KeyCode cancelKey0 = KeyCode::Escape, cancelKey1 = KeyCode::JoystickButton1;
    bool autoHideCursor = true; ///< hides the system's cursor while the scheme is Controller. Off if the game hides it

    // --- The event cameras
    static inline BetterList<Ref<UICamera>> list; ///< the enabled event cameras, the highest camera depth first
    static Ref<UICamera> first();
    static Ref<UICamera> eventHandler(); ///< the first active event camera, which reads the input
    static Ref<Camera> mainCamera();     ///< the event handler's Camera
    static Ref<UICamera> FindCameraForLayer(int layer);
    static int CompareFunc(const Ref<UICamera>& a, const Ref<UICamera>& b);
    bool handlesEvents() const;
    const Ref<Camera>& cachedCamera();
    bool stickyPress() const { return true; }

    // --- Input sources: the engine's, unless a game sets its own
    static inline GetKeyStateFunc GetKeyDown, GetKeyUp, GetKey;
    static inline GetAxisFunc GetAxis;
    static inline GetAnyKeyFunc GetAnyKeyDown;
    static inline GetTouchCountCallback GetInputTouchCount;
    static inline GetTouchCallback GetInputTouch;
    static bool disableController(); ///< always false while a popup list is open
    static void SetDisableController(bool disable) { mDisableController = disable; }

    // --- The event that is being delivered
    static inline Ref<UICamera> current;
    static inline Ref<Camera> currentCamera; ///< during a press, the camera that the press began on
    static inline Ref<MouseOrTouch> currentTouch;
    static inline int currentTouchID;
    static inline bool isDragging; ///< true while drag messages are delivered
    static inline Vector3 lastWorldPosition;
    static inline RaycastHit lastHit;
    static Ray currentRay();
    static ControlScheme currentScheme() { return mLastScheme; } ///< follows the current key
    static void SetCurrentScheme(ControlScheme scheme);
    static KeyCode currentKey() { return mCurrentKey; }
    static void SetCurrentKey(KeyCode key);
    static Vector2 lastTouchPosition() { return mLastPos; }
    static void SetLastTouchPosition(Vector2 position) { mLastPos = position; }
    static Vector2 lastEventPosition(); ///< for the controller, the centre of the hovered object
    static void SetLastEventPosition(Vector2 position) { mLastPos = position; }

    // --- Hover, selection and tooltip. Setting them sends the messages.
    static Ref<GameObject> hoveredObject();
    static void SetHoveredObject(Ref<GameObject> go);
    static Ref<GameObject> selectedObject();
    static void SetSelectedObject(Ref<GameObject> go);
    static Ref<GameObject> controllerNavigationObject();
    static void SetControllerNavigationObject(Ref<GameObject> go);
    static bool IsHighlighted(const Ref<GameObject>& go) { return hoveredObject() == go; }
    static bool inputHasFocus(); ///< true while an input field is selected
    static inline bool showTooltips;
    static Ref<GameObject> tooltipObject() { return mTooltip; }
    static bool ShowTooltip(Ref<GameObject> go); ///< returns false if it is shown already
    static bool HideTooltip() { return ShowTooltip(nullptr); }

    // --- Pointers
    static inline Ref<MouseOrTouch> controller;
    static inline List<Ref<MouseOrTouch>> activeTouches;
    static Ref<MouseOrTouch> GetMouse(int button);
    static Ref<MouseOrTouch> GetTouch(int id, bool createIfMissing = false); ///< finds a pointer by its currentTouchID
    static void RemoveTouch(int id);
    static bool IsPressed(const Ref<GameObject>& go);
    static int CountInputSources(); ///< the number of pointers that press an object
    static int touchCount() { return CountInputSources(); }
    static int dragCount();
    static bool isOverUI();

    // --- Delivery
    static inline Ref<GameObject> fallThrough; ///< gets the events of pointers that hit nothing
    static Ref<GameObject> genericEventHandler() { return mGenericHandler; } ///< gets a copy of every message
    static void SetGenericEventHandler(const Ref<GameObject>& go) { mGenericHandler = go; }
    /// Sends a message to an active object. Its handlers may send further ones, up to ten levels deep; what is deeper
    /// is dropped.
    static void Notify(Ref<GameObject> go, const String& funcName, const Value& obj = {});

    static inline VoidDelegate onClick, onDoubleClick, onDragStart, onDragEnd;
    static inline BoolDelegate onHover, onPress, onSelect, onTooltip;
    static inline FloatDelegate onScroll;
    static inline VectorDelegate onDrag, onPan;
    static inline ObjectDelegate onDragOver, onDragOut, onDrop;
    static inline KeyCodeDelegate onKey, onNavigate;
    static inline MoveDelegate onMouseMove;
    static inline OnScreenResize onScreenResize;
    static inline OnCustomInput onCustomInput; ///< called once a frame, after the pointers were processed
    static inline OnSchemeChange onSchemeChange;

    // --- Raycasts
    /// Casts a screen position through the event cameras, in the order of their list, until something is hit.
    static bool Raycast(const Vector3& inPos);
    static void Raycast(const Ref<MouseOrTouch>& touch);
    /// Whether no panel above the object clips the point.
    static bool IsVisible(const Vector3& worldPoint, const Ref<GameObject>& go);
    static bool IsVisible(const DepthEntry& de) { return IsVisible(de.point, de.go); }
    static Ref<Rigidbody> FindRootRigidbody(Ref<Transform> trans); ///< the search ends at a panel
    static Ref<Rigidbody2D> FindRootRigidbody2D(Ref<Transform> trans);
    static bool HasCollider(const Ref<GameObject>& go); ///< an enabled one; a 2D collider counts only without a 3D one

    // --- The passes of a frame
    void ProcessTouches(); ///< processes the mouse while no finger is down
    void ProcessMouse();
    void ProcessFakeTouches(); ///< lets a game treat the left mouse button as a finger
    void ProcessOthers();      ///< processes keys and axes
    void ProcessTouch(bool pressed, bool released);
    void ProcessPress(bool pressed, float click, float drag); ///< click and drag are squared thresholds
    void ProcessRelease(bool isMouse, float drag);
    // These return 1 for up, right or a positive axis, -1 for the opposite, else 0, and update the current key.
    static int GetDirection(KeyCode up, KeyCode down);
    static int GetDirection(KeyCode up0, KeyCode up1, KeyCode down0, KeyCode down1);
    static int GetDirection(const String& axis); ///< a held stick repeats four times a second
    bool TakesKeys() const { return (useKeyboard || useController) && !disableController(); }
    /// Whether the query, such as GetKeyDown, holds for a submit key, which then becomes the current key.
    bool ReadSubmitKey(const GetKeyStateFunc& query);

private:
    class BorrowedPointer;

    void Awake();
    void OnEnable();
    void OnDisable();
    void Start();
    void Update();
    void LateUpdate();
    static void ResetStatics(); ///< gives all static members their initial values

    void ProcessFinger(const Touch& touch);
    bool ReadMouseMovement(bool& hasMoved);
    void RaycastMouse();
    void PutOffTooltip();
    void ProcessMouseButtons();
    void ProcessHoveredObject();
    KeyCode ProcessNavigation();
    void ProcessPan();
    void ProcessKeys(KeyCode navigationKey);
    void ProcessLongPress(MouseOrTouch& touch);
    static ControlScheme FindScheme(KeyCode key);
    static Ref<GameObject> TakeOverWithController();
    static void BeginPress(MouseOrTouch& touch);
    static void ProcessMovement(MouseOrTouch& touch, float click, float drag);
    static void Click(MouseOrTouch& touch);
    static void KeepPressedCamera(MouseOrTouch& touch, bool pressed);
    static void ReplaceSelection(const Ref<GameObject>& go);
    static void AnnounceSelection();
    static void UseMouseButton(int button);
    static float ReadAxis(const String& name);
    template <class P> static int CountPointers(P matches);

    Ref<Camera> mCam;
    float mNextRaycast = 0; ///< when a resting mouse is raycast again

    static inline bool mDisableController, mInputFocus;
    static inline bool mUsingTouchEvents; ///< true if the last frame had touches, which also move the mouse
    static inline bool mHidesCursor;
    static inline Vector2 mLastPos;
    static inline ControlScheme mLastScheme;
    static inline KeyCode mCurrentKey;
    static inline Ref<MouseOrTouch> mMouse[kMouseButtonCount];
    static inline List<int> mTouchIDs; ///< parallel to activeTouches
    static inline int mWidth, mHeight; ///< the screen's size in the last LateUpdate
    static inline Ref<GameObject> mGenericHandler, mTooltip, mRayHitObject, mHover, mSelected;
    static inline float mTooltipTime;      ///< when a tooltip or a long press is due; 0 means never
    static inline float mNextEvent;        ///< when an axis may navigate again
    static inline String mSteeringAxis;    ///< the axis that navigated last
    static inline GetAxisFunc mEngineAxis; ///< the default of GetAxis
    static inline int mNotifying;          ///< the nesting depth of messages
};

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Core/BetterList.h"

namespace UlmarEngine::Brix {

/// Makes its game object reachable by arrow keys, a controller and Tab. A key press hovers the neighbour that is set
/// for its direction or, if that can't be used, the nearest control within 45 degrees of the direction.
class UIKeyNavigation : public ScriptBehaviour {
public:
    static void Describe(Description<UIKeyNavigation>& type);

    /// The directions in which neighbours are searched. A control with Explicit neither searches nor is found.
    enum class Constraint { None, Vertical, Horizontal, Explicit };

    static inline BetterList<Ref<UIKeyNavigation>> list; ///< the enabled components, in the order of enabling
    static Ref<UIKeyNavigation> current();               ///< the component of the hovered object

    Constraint constraint = Constraint::None;
    Ref<GameObject> onUp, onDown, onLeft, onRight, onClick, onTab;
    bool startsSelected = false;

    bool isColliderEnabled() const;
    void NoteVisit() { mLastVisit = ++mVisits; } ///< by the highlight
    int lastVisit() const { return mLastVisit; } ///< a later one is higher; 0 if there was none since the enabling
    Ref<GameObject> GetLeft() const;
    Ref<GameObject> GetRight() const;
    Ref<GameObject> GetUp() const;
    Ref<GameObject> GetDown() const;
    /// Finds the nearest control in a local direction. x and y weight the horizontal and the vertical distance.
    Ref<GameObject> Get(const Vector3& myDir, float x = 1, float y = 1) const;

    // In each frame, only the first of these calls on any object has an effect.
    virtual void OnNavigate(KeyCode key);
    virtual void OnKey(KeyCode key);

protected:
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void OnClick();
    static Vector3 GetCenter(const Ref<GameObject>& go); ///< in screen space, if an event camera sees it

private:
    void Start();
    static bool ClaimFrame();
    Ref<GameObject> GetNeighbour(const Ref<GameObject>& named, const Vector3& direction) const;
    Ref<GameObject> GetTabTarget() const;

    static inline int mLastFrame = 0, mVisits = 0;
    int mLastVisit = 0;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix

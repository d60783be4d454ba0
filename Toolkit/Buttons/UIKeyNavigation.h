#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Core/BetterList.h"

namespace UlmarEngine::Brix {

/// Makes its game object reachable by arrow keys, a controller and Tab. A move goes to the neighbour named here or,
/// when that is unusable, to the nearest control within 45 degrees of the direction; it makes that the hovered object.
class UIKeyNavigation : public ScriptBehaviour {
public:
    static void Describe(Description<UIKeyNavigation>& type);

    /// Which directions are searched. An Explicit one doesn't search and isn't found by others.
    enum class Constraint { None, Vertical, Horizontal, Explicit };

    static inline BetterList<Ref<UIKeyNavigation>> list; ///< the enabled ones, in the order of enabling
    static Ref<UIKeyNavigation> current();               ///< on the hovered object

    Constraint constraint = Constraint::None;
    Ref<GameObject> onUp, onDown, onLeft, onRight, onClick, onTab;
    bool startsSelected = false;

    bool isColliderEnabled() const;
    Ref<GameObject> GetLeft() const;
    Ref<GameObject> GetRight() const;
    Ref<GameObject> GetUp() const;
    Ref<GameObject> GetDown() const;
    /// The nearest in a local direction, by a distance whose horizontal and vertical parts are weighted by x and y.
    Ref<GameObject> Get(const Vector3& myDir, float x = 1, float y = 1) const;

    // Of all these calls, on any object, only the first of a frame acts.
    virtual void OnNavigate(KeyCode key);
    virtual void OnKey(KeyCode key);

protected:
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void OnClick();
    static Vector3 GetCenter(const Ref<GameObject>& go); ///< on the screen, when an event camera sees it

private:
    void Start();
    static bool ClaimFrame();
    Ref<GameObject> GetNeighbour(const Ref<GameObject>& named, const Vector3& direction) const;
    Ref<GameObject> GetTabTarget() const;

    static inline int mLastFrame = 0;
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix

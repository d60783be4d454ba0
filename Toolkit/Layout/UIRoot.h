#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

/// The top of a UI. It scales its object so that activeHeight units, the UI's virtual pixels, fill the height of an
/// orthographic camera of size 1.
class UIRoot : public ScriptBehaviour {
public:
    static void Describe(Description<UIRoot>& type);

    enum class Scaling { Flexible, Constrained, ConstrainedOnMobiles };
    enum class Constraint { Fit, Fill, FitWidth, FitHeight };

    static inline List<Ref<UIRoot>> list; ///< the enabled roots
    /// The handler is called when the screen changes its size, and when a root's units do so on it.
    static void AddScreenHandler(const Delegate<void()>& handler);
    static void RemoveScreenHandler(const Delegate<void()>& handler);
    /// Sends a message to everything below every root.
    static void Broadcast(const String& funcName);
    static void Broadcast(const String& funcName, const Value& param);

    Scaling scalingStyle = Scaling::Flexible;
    // For Scaling::Constrained: the size that the UI was designed for, and which sides of it must fit the screen.
    int manualWidth = 1280, manualHeight = 720;
    bool fitWidth = false, fitHeight = true;
    // For Scaling::Flexible: a unit is a pixel while the screen's height is between these limits.
    int minimumHeight = 320, maximumHeight = 1536;
    bool adjustByDPI = false;
    bool shrinkPortraitUI = false;

    Constraint constraint() const;
    Scaling activeScaling() const;
    int activeHeight() const;
    float pixelSizeAdjustment() const;                              ///< the number of units in a pixel of the screen
    float GetPixelSizeAdjustment(int height) const;                 ///< for a screen of that height
    static float GetPixelSizeAdjustment(const Ref<GameObject>& go); ///< for the root above the object, else 1
    void UpdateScale(bool updateAnchors = true);

protected:
    virtual void Awake();
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void Start();

private:
    void Update() { UpdateScale(true); }
    int FlexibleHeight(const Vector2& screen) const;
    int ConstrainedHeight(const Vector2& screen) const;

    static inline Delegate<void()> onUnitsChanged;
    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix

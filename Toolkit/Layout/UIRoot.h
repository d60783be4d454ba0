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

    static inline List<Ref<UIRoot>> list; ///< those that are enabled
    /// Sends a message to everything below every root.
    static void Broadcast(const String& funcName);
    static void Broadcast(const String& funcName, const Value& param);

    Scaling scalingStyle = Scaling::Flexible;
    // Constrained: the size that the UI was designed for
    int manualWidth = 1280, manualHeight = 720;
    bool fitWidth = false, fitHeight = true;
    // Flexible: a unit is a pixel, between these heights
    int minimumHeight = 320, maximumHeight = 1536;
    bool adjustByDPI = false;
    bool shrinkPortraitUI = false;

    Constraint constraint() const;
    Scaling activeScaling() const;
    int activeHeight() const;
    float pixelSizeAdjustment() const;                              ///< units for each pixel of the screen
    float GetPixelSizeAdjustment(int height) const;                 ///< on a screen of that height
    static float GetPixelSizeAdjustment(const Ref<GameObject>& go); ///< of the root above it; 1 without one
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

    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix

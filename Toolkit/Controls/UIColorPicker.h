#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
namespace UlmarEngine {
class AnimationCurve;
class Texture2D;
} // namespace UlmarEngine

namespace UlmarEngine::Brix {

class EventDelegate;
class UICamera;
class UITexture;
class UIWidget;

/// Paints a field of colours into the UITexture beside it, and lets the user pick one. The hue changes from left to
/// right, the brightness from black at the bottom to white at the top. Points of the field go from 0 to 1 on both axes.
class UIColorPicker : public ScriptBehaviour {
public:
    static void Describe(Description<UIColorPicker>& type);

    static inline Ref<UIColorPicker> current; ///< the picker whose handlers are running

    Color value = Color::white();
    Ref<UIWidget> selectionWidget; ///< marks the picked point
    List<Ref<EventDelegate>> onChange;

    static Color Sample(float x, float y);
    void Select(Vector2 v);
    /// Sets exactly this colour, and returns the nearest point. It compares every texel, which is too slow for each
    /// frame.
    Vector2 Select(Color c);

private:
    void Start();
    void Update();
    void OnDestroy();
    void OnPress(bool pressed);
    void OnDrag();
    void OnPan(Vector2 delta);

    static Vector3 GetHue(float x);
    Vector2 GetTexelPoint(int index) const;
    Array<Color> PaintField() const;
    void Sample(); ///< picks the colour under the pointer
    void PlaceMarker(bool flatten);
    void Pick(const Color& color);

    static inline Ref<AnimationCurve> mRed, mGreen, mBlue;
    Ref<Transform> mTrans;
    Ref<UITexture> mUITex;
    Ref<Texture2D> mTex;
    Ref<UICamera> mCam;
    Vector2 mPos;
    bool mMarkerWaits = false;   ///< until the window that holds the field has grown from nothing
    int mWidth = 0, mHeight = 0; ///< the size of the field in texels
};

} // namespace UlmarEngine::Brix

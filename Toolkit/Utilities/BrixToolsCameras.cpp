// Finding cameras, what they see, and building a UI around one.
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Media/AudioListener.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// Clip planes are in world units, the camera's place in the root's.
constexpr float kFlatNear = -10, kFlatFar = 10;
// In world units, the camera's distance of 700 root units stays within the far plane only while
// the root's scale is at most 4 / 700, about 0.0057.
constexpr float kPerspectiveNear = 0.1f, kPerspectiveFar = 4;
constexpr Vector3 kPerspectivePosition{0, 0, -700};

// Layer 5 gives 32. The shift is unsigned so that layer 31 can use the top bit, and the mask keeps
// it within 0 to 31.
static int32_t MaskOf(int layer) { return int32_t(1u << (layer & 31)); }

// Event cameras come first, then the main camera, then the first enabled one that draws the layer.
// The result is null if there is none, which callers must expect.
Ref<Camera> BrixTools::FindCameraForLayer(int layer) {
    const auto draws = [layer](const Ref<Camera>& camera) { return camera && (camera->cullingMask() & MaskOf(layer)); };
    for (const Ref<UICamera>& events : UICamera::list)
        if (events && draws(events->cachedCamera())) return events->cachedCamera();
    if (const Ref<Camera> main = Camera::main(); draws(main)) return main;

    Array<Ref<Camera>> cameras;
    // GetAllCameras fills the array that it is given, so this must have its size beforehand. The
    // test in draws passes over entries that are null.
    cameras.resize(size_t(Camera::allCamerasCount()));
    if (!cameras.empty()) Camera::GetAllCameras(cameras);
    for (const Ref<Camera>& camera : cameras)
        if (draws(camera) && camera->enabled()) return camera;
    return nullptr;
}

// What a camera sees

Vector2 BrixTools::screenSize() { return {float(Screen::width()), float(Screen::height())}; }

// Planes at -10 and 10 give 0; planes at 0.1 and 4 give 2.05.
static float GetMiddleDepth(const Camera& cam) { return Mathf::Lerp(cam.nearClipPlane(), cam.farClipPlane(), 0.5f); }

/// Converts points of the viewport (0 to 1, with the depth in z) to world space. For an orthographic camera the
/// screen's current size counts.
static Corners ViewportToWorld(const Camera& cam, Corners points) {
    // In perspective, the visible area grows with depth, so the camera converts each point itself.
    if (!cam.orthographic()) {
        for (Vector3& point : points) point = cam.ViewportToWorldPoint(point);
        return points;
    }
    const Vector2 screen = BrixTools::screenSize();
    const Rect viewport = cam.rect();
    const float halfHeight = cam.orthographicSize();
    // The orthographic size is half the height of the view, and the width follows from the shape
    // of the screen and the viewport. A full viewport on 1920 by 1080 with size 1 has a half width
    // of about 1.78.
    const float halfWidth = screen.x / screen.y * (viewport.width / viewport.height) * halfHeight;
    const Ref<Transform> eye = cam.transform();
    const Quaternion rotation = eye->rotation();
    const Vector3 position = eye->position();
    // Viewport 0 to 1 becomes -1 to 1 around the middle, so x = 0.5 lies on the camera's axis.
    // Only rotation and position are applied, which keeps the scale of the camera's object out of
    // the result.
    for (Vector3& point : points)
        point = rotation * Vector3{(point.x * 2 - 1) * halfWidth, (point.y * 2 - 1) * halfHeight, point.z} + position;
    return points;
}

Sides BrixTools::GetSides(const Ref<Camera>& cam, const Ref<Transform>& relativeTo) {
    // The camera must not be null, since its clip planes are read here.
    return GetSides(cam, GetMiddleDepth(*cam), relativeTo);
}

Sides BrixTools::GetSides(const Ref<Camera>& cam, float depth, const Ref<Transform>& relativeTo) {
    Sides sides = ViewportToWorld(*cam, SidesOf({0, 0, 1, 1}, depth));
    if (cam->orthographic()) { // the middle of an odd screen lies inside a pixel
        const int width = Screen::width(), height = Screen::height();
        // A screen 801 wide moves all sides left by 1/801 of a world unit, and an odd height moves
        // them up in the same way. Even sizes add nothing. This happens in world space, before the
        // conversion to relativeTo.
        const Vector3 shift{width % 2 ? -1 / float(width) : 0, height % 2 ? 1 / float(height) : 0, 0};
        for (Vector3& side : sides) side += shift;
    }
    return ToLocal(sides, relativeTo);
}

Corners BrixTools::GetWorldCorners(const Ref<Camera>& cam, const Ref<Transform>& relativeTo) {
    return GetWorldCorners(cam, GetMiddleDepth(*cam), relativeTo);
}

Corners BrixTools::GetWorldCorners(const Ref<Camera>& cam, float depth, const Ref<Transform>& relativeTo) {
    return ToLocal(ViewportToWorld(*cam, CornersOf({0, 0, 1, 1}, depth)), relativeTo);
}

// Building a UI

template <class T> static Ref<T> FindOnLayer(const List<Ref<T>>& list, int layer, bool mayBeHidden) {
    // The first match in the order of the list wins. Without mayBeHidden, an entry counts only if
    // its object has no hide flags at all.
    for (const Ref<T>& entry : list) {
        const Ref<GameObject> go = entry->gameObject();
        if (go->layer() == layer && (mayBeHidden || go->hideFlags() == HideFlags())) return entry;
    }
    return nullptr;
}

static bool HasOtherProjection(const UIRoot& root, bool advanced3D) {
    const Ref<UICamera> events = root.GetComponentInChildren<UICamera>();
    // advanced3D asks for perspective, so an orthographic camera is the wrong one exactly when
    // both are true or both are false. A root without an event camera is accepted.
    return events && events->cachedCamera()->orthographic() == advanced3D;
}

static Ref<UIRoot> MakeRoot(bool advanced3D, int layer) {
    // NameToLayer gives -1 for an unknown name, so the second line tries the fallback only if the
    // toolkit's own layer isn't defined.
    if (layer == -1) layer = LayerMask::NameToLayer(FixedTexts::kToolkitPrefix);
    if (layer == -1) layer = LayerMask::NameToLayer(FixedTexts::kFallbackLayer);
    const Ref<GameObject> go = New<GameObject>(advanced3D ? FixedTexts::k3DRootName : FixedTexts::kFlatRootName);
    go->SetLayer(layer);
    const Ref<UIRoot> root = go->AddComponent<UIRoot>();
    root->scalingStyle = advanced3D ? UIRoot::Scaling::Constrained : UIRoot::Scaling::Flexible;
    return root;
}

/// The new camera draws after all others, and is the only one that draws the root's layer.
static void MakeCamera(const Ref<GameObject>& root, bool advanced3D) {
    const int32_t mask = MaskOf(root->layer());
    // Starting at -1 gives the new camera depth 0 when there is no other. With others at 0 and 3,
    // it gets 4.
    float depth = -1;
    bool isColorCleared = false;
    for (const Ref<Camera>& other : BrixTools::FindActive<Camera>()) {
        const CameraClearFlags clears = other->clearFlags();
        // If another camera already clears the colour, the new one clears depth only, or it would
        // wipe out the picture below the UI. If none does, it has to clear the colour itself.
        isColorCleared |= clears == CameraClearFlags::Skybox || clears == CameraClearFlags::SolidColor;
        depth = Mathf::Max(depth, other->depth());
        // Only this layer's bit is removed. The loop runs before the new camera is created, which
        // therefore keeps the bit.
        other->SetCullingMask(other->cullingMask() & ~mask);
    }

    const Ref<Camera> camera = BrixTools::AddChild<Camera>(root);
    camera->SetClearFlags(isColorCleared ? CameraClearFlags::Depth : CameraClearFlags::SolidColor);
    camera->SetBackgroundColor(Color::grey());
    camera->SetCullingMask(mask);
    camera->SetDepth(depth + 1);
    if (advanced3D) {
        camera->transform()->SetLocalPosition(kPerspectivePosition);
    } else {
        camera->SetOrthographic(true);
        // The view is 2 world units high, whatever the screen's resolution.
        camera->SetOrthographicSize(1);
    }
    camera->SetNearClipPlane(advanced3D ? kPerspectiveNear : kFlatNear);
    camera->SetFarClipPlane(advanced3D ? kPerspectiveFar : kFlatFar);
    // The list of event cameras is sorted by camera depth when one is added, so the depth is set first.
    camera->gameObject()->AddComponent<UICamera>();
    // One listener is enough for a scene, so an existing one is kept.
    if (!Object::FindObjectOfType<AudioListener>()) camera->gameObject()->AddComponent<AudioListener>();
}

static Ref<UIPanel> PutBelow(const Ref<UIPanel>& panel, const Ref<Transform>& trans) {
    // The whole hierarchy that contains the transform is moved, not just the transform.
    const Ref<Transform> top = BrixTools::GetRoot(trans->gameObject())->transform();
    // If the panel lies within that hierarchy, the top object gets a panel of its own, unless it
    // has one, and that is returned.
    if (BrixTools::IsChild(top, panel->cachedTransform())) // it can't become its own descendant
        return BrixTools::AddMissingComponent<UIPanel>(top->gameObject());
    top->SetParent(panel->cachedTransform());
    // Scale and position are relative to the new parent, so they are reset after the move.
    top->SetLocalScale(Vector3::one());
    top->SetLocalPosition(Vector3::zero());
    // The moved objects take over the panel's layer, so that the camera that draws the panel draws
    // them too. This covers everything below the panel.
    BrixTools::SetChildLayer(panel->cachedTransform(), panel->cachedGameObject()->layer());
    return panel;
}

Ref<UIPanel> BrixTools::CreateUI(Ref<Transform> trans, bool advanced3D, int layer) {
    // A root above the transform comes first, whatever its layer. Only then is the layer searched,
    // hidden roots included.
    Ref<UIRoot> root = trans ? FindInParents<UIRoot>(trans->gameObject()) : nullptr;
    if (!root) root = FindOnLayer(UIRoot::list, layer, true);
    // A panel may stand without a root. Here the transform itself goes below it, not the top of
    // its hierarchy as in PutBelow, and its layer isn't changed.
    if (const Ref<UIPanel> rootless = root ? nullptr : FindOnLayer(UIPanel::list, layer, false)) {
        if (trans) {
            trans->SetParent(rootless->cachedTransform());
            trans->SetLocalScale(Vector3::one());
        }
        return rootless;
    }
    // A root of the wrong projection is left alone and a new one is made. The transform is dropped
    // too, so it stays where it is.
    if (root && HasOtherProjection(*root, advanced3D)) {
        root = nullptr;
        trans = nullptr;
    }
    if (!root) root = MakeRoot(advanced3D, layer);

    Ref<UIPanel> panel = root->GetComponentInChildren<UIPanel>();
    // A root that already has a panel is used as it is, without a new camera. Otherwise it gets
    // both, and MakeCamera takes the layer from the root, which must be set by then.
    if (!panel) {
        MakeCamera(root->gameObject(), advanced3D);
        panel = root->gameObject()->AddComponent<UIPanel>();
    }
    return trans ? PutBelow(panel, trans) : panel;
}

} // namespace UlmarEngine::Brix

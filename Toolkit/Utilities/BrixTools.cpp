// Objects and their hierarchy.
#include "Toolkit/Utilities/BrixTools.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/Snapshot.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"

namespace UlmarEngine::Brix {

// Used for both width and height, so that a new widget has an area from the start.
constexpr int kNewWidgetSize = 100;

void BrixTools::Describe(Description<BrixTools>& type) {
    type.Struct("BrixTools");
    // These values must match the initial ones in the class. Clearing mLoaded makes the volume
    // count as not yet read from the preferences.
    type.ResetStatics([] {
        mListener = nullptr;
        mLoaded = false;
        mGlobalVolume = 1;
        mLastTimestamp = 0;
        mLastClip = nullptr;
    });
}

/// Visits each child once, except those that an earlier visit has destroyed or moved elsewhere.
template <class Visit> static void ForEachChild(Ref<Transform> parent, Visit visit) {
    if (!parent) return;
    // The visits go over a copy, because a visit such as Destroy takes the child out of the
    // parent, which would disturb a walk over the live children.
    for (const Ref<Transform>& child : Snapshot(*parent))
        if (child->parent() == parent) visit(child);
}

// Making things

static void Adopt(const Ref<GameObject>& parent, const Ref<GameObject>& child) {
    // If either is null, nothing is changed, so AddChild without a parent leaves the new object at
    // the top of the scene with its own layer.
    if (!parent || !child) return;
    const Ref<Transform> t = child->transform();
    t->SetParent(parent->transform());
    // Local values refer to the parent, so they are reset after the object is attached. Otherwise,
    // attaching could leave values that keep its old place in the world.
    t->SetLocalPosition(Vector3::zero());
    t->SetLocalRotation(Quaternion::identity());
    t->SetLocalScale(Vector3::one());
    // This sets the layer of the child alone. Objects below it, as in a prefab, are not visited.
    child->SetLayer(parent->layer());
}

Ref<GameObject> BrixTools::AddChild(const Ref<GameObject>& parent, bool) {
    const Ref<GameObject> child = New<GameObject>();
    Adopt(parent, child);
    return child;
}

Ref<GameObject> BrixTools::AddChild(const Ref<GameObject>& parent, const Ref<GameObject>& prefab) {
    const Ref<GameObject> child = Object::Instantiate(prefab);
    Adopt(parent, child);
    return child;
}

Ref<Component> BrixTools::AddWidget(const Ref<GameObject>& go, const Type& type, int depth) {
    // The depth is worked out before the child exists, so that the new widget can't count itself.
    if (depth == kNextDepth) depth = CalculateNextDepth(go);
    const Ref<GameObject> child = AddChild(go);
    child->SetName(GetTypeName(type));
    // The type must be a UIWidget, as the cast result is used without a check.
    const Ref<UIWidget> widget = child->AddComponent(&type).As<UIWidget>();
    widget->SetWidth(kNewWidgetSize);
    widget->SetHeight(kNewWidgetSize);
    widget->SetDepth(depth);
    return widget;
}

Ref<UISprite> BrixTools::AddSprite(const Ref<GameObject>& go, const Ref<UIAtlas>& atlas, const String& spriteName,
                                   int depth) {
    // The sprite's data is looked up only to choose the type: a border makes it sliced. With a
    // null atlas or an unknown name, it is simple.
    const Ref<UISpriteData> data = atlas ? atlas->GetSprite(spriteName) : nullptr;
    const Ref<UISprite> sprite = AddWidget<UISprite>(go, depth);
    sprite->SetType(data && data->hasBorder() ? UISprite::Type::Sliced : UISprite::Type::Simple);
    sprite->SetAtlas(atlas);
    sprite->SetSpriteName(spriteName);
    return sprite;
}

void BrixTools::ImmediatelyCreateDrawCalls(const Ref<GameObject>& root) {
    // Everything gets the start message before anything gets the update message, and within each
    // pass widgets come before panels. The panels are then updated with the widgets already
    // prepared.
    for (const char* message : {FixedTexts::kStartMessage, FixedTexts::kUpdateMessage}) {
        ExecuteAll<UIWidget>(root, message);
        ExecuteAll<UIPanel>(root, message);
    }
    UIPanel::UpdateAllNow();
}

// Destroying

void BrixTools::Destroy(const Ref<Object>& obj) {
    if (!obj) return;
    Ref<GameObject> go = obj.As<GameObject>();
    // A transform can't be destroyed alone, so its game object goes instead. Any other component
    // is destroyed by itself.
    if (const Ref<Transform> t = obj.As<Transform>()) go = t->gameObject();
    const Ref<Object> doomed = go ? Ref<Object>(go) : obj;
    // Deferred destruction needs a running game, so outside play mode the object goes immediately.
    if (!Application::isPlaying()) return Object::DestroyImmediate(doomed);
    // Until the frame ends, the object still exists. Detached, it no longer appears among its old
    // parent's children when they are counted or laid out.
    if (go) go->transform()->SetParent(nullptr);
    Object::Destroy(doomed);
}

void BrixTools::DestroyChildren(const Ref<Transform>& t) { ForEachChild(t, Destroy); }

// Unlike Destroy, this passes the object on as it is: a transform is not exchanged for its game
// object, and nothing is detached.
void BrixTools::DestroyImmediate(const Ref<Object>& obj) {
    if (!obj) return;
    if (Application::isEditor())
        Object::DestroyImmediate(obj);
    else
        Object::Destroy(obj);
}

// Activation

void BrixTools::SetActive(const Ref<GameObject>& go, bool state, bool compatibilityMode) {
    if (!go) return;
    const Ref<Transform> t = go->transform();
    // Switching off needs no walk, because children of an inactive object are inactive too.
    if (!state) return Deactivate(t);
    Activate(t, compatibilityMode);
    // Panels are created after activation, once the widgets are active in the hierarchy.
    if (t) CallCreatePanel(t);
}

void BrixTools::SetActiveChildren(const Ref<GameObject>& go, bool state) {
    // Only direct children are switched; what lies below them keeps its own state.
    ForEachChild(go->transform(), [state](const Ref<Transform>& child) { child->gameObject()->SetActive(state); });
}

void BrixTools::Activate(const Ref<Transform>& t, bool compatibilityMode) {
    t->gameObject()->SetActive(true);
    if (!compatibilityMode || !t) return;
    // One child that is switched on ends the matter. With A on and B off, B stays off; with both
    // off, both are switched on, and the same test then runs for each one's children.
    for (const Ref<Transform>& child : *t)
        if (child->gameObject()->activeSelf()) return;
    ForEachChild(t, [](const Ref<Transform>& child) { Activate(child, true); });
}

void BrixTools::CallCreatePanel(const Ref<Transform>& t) {
    // A widget gets its panel before the widgets below it ask for theirs.
    if (const Ref<UIWidget> widget = t->GetComponent<UIWidget>()) widget->CreatePanel();
    ForEachChild(t, CallCreatePanel);
}

// The hierarchy

bool BrixTools::IsChild(const Ref<Transform>& parent, Ref<Transform> child) {
    // The climb starts at the child itself. If either is null, the answer is false.
    for (; parent && child; child = child->parent())
        if (child == parent) return true;
    return false;
}

Ref<GameObject> BrixTools::GetRoot(const Ref<GameObject>& go) {
    // An object without a parent is its own root.
    Ref<Transform> top = go->transform();
    while (const Ref<Transform> above = top->parent()) top = above;
    return top->gameObject();
}

String BrixTools::GetHierarchy(const Ref<GameObject>& obj) {
    if (!obj) return "";
    String path = obj->name();
    // The climb goes upwards, so each name is put in front of the path: Button, then Window and
    // Button, then Root, Window and Button.
    for (Ref<Transform> above = obj->transform()->parent(); above; above = above->parent())
        path = above->name() + FixedTexts::kHierarchySeparator + path;
    return path;
}

void BrixTools::SetLayer(const Ref<GameObject>& go, int layer) {
    go->SetLayer(layer);
    // SetLayer and SetChildLayer call each other and so reach the whole hierarchy below the
    // object.
    SetChildLayer(go->transform(), layer);
}

void BrixTools::SetChildLayer(const Ref<Transform>& t, int layer) {
    for (const Ref<Transform>& child : *t) SetLayer(child->gameObject(), layer);
}

bool BrixTools::HasSpace(const Ref<Transform>& t) {
    constexpr float kLeastScale = 1e-6f; // a tween to 0 may pass 1e-9, where positions in the world are too coarse
    // A null transform counts as having space. Absolute values let mirrored objects pass, and z is
    // ignored because widgets are flat.
    const Vector3 scale = t ? t->lossyScale() : Vector3::one();
    return Mathf::Abs(scale.x) > kLeastScale && Mathf::Abs(scale.y) > kLeastScale;
}

void BrixTools::MarkParentAsChanged(const Ref<GameObject>& go) {
    for (const Ref<UIRect>& rect : go->GetComponentsInChildren<UIRect>())
        if (rect) rect->ParentHasChanged();
}

void BrixTools::MakePixelPerfect(const Ref<Transform>& t) {
    // The widget adjusts itself first, so the rounding below also covers the position and scale
    // that it leaves.
    if (const Ref<UIWidget> widget = t->GetComponent<UIWidget>()) widget->MakePixelPerfect();
    // Objects with an anchor or a root keep their values. Rounding would turn a small scale such
    // as 0.003 into 0.
    if (!t->GetComponent<UIAnchor>() && !t->GetComponent<UIRoot>()) {
        t->SetLocalPosition(Round(t->localPosition()));
        t->SetLocalScale(Round(t->localScale()));
    }
    ForEachChild(t, MakePixelPerfect);
}

Ref<Component> BrixTools::FindInParents(const Ref<GameObject>& go, const Type& type) {
    // The object itself is tried first. A null object gives null.
    for (Ref<Transform> t = go ? go->transform() : nullptr; t; t = t->parent())
        if (const Ref<Component> found = t->GetComponent(&type)) return found;
    return nullptr;
}

// Names and messages

String BrixTools::GetTypeName(const Ref<Object>& obj) {
    return obj ? GetTypeName(obj->GetType()) : FixedTexts::kNullObject;
}

String BrixTools::GetTypeName(const Type& type) {
    const std::string_view name = type.name;
    // The first matching prefix is taken off, and no second one after it.
    for (const std::string_view prefix : {FixedTexts::kToolkitPrefix, FixedTexts::kEnginePrefix})
        if (name.starts_with(prefix)) return name.substr(prefix.size());
    return name;
}

String BrixTools::GetFuncName(const Ref<ScriptObject>& obj, const String& method) {
    if (!obj) return FixedTexts::kNullFunction;
    String name = obj->GetType().name;
    // Only the part after the last slash is kept, so Outer/Inner becomes Inner.
    if (const int slash = name.LastIndexOf(u'/'); slash > 0) name = name.Substring(slash + 1);
    return String::IsNullOrEmpty(method) ? name : name + FixedTexts::kPathSeparator + method;
}

void BrixTools::Broadcast(const String& funcName, const Value& param) {
    // The objects are collected before the first message goes out, so those that a receiver
    // creates don't get it. The check passes over any that a receiver has destroyed.
    for (const Ref<GameObject>& go : FindActive<GameObject>())
        if (go) go->SendMessage(funcName, param, SendMessageOptions::DontRequireReceiver);
}

void BrixTools::Execute(const Ref<GameObject>& go, const Type& type, const String& funcName) {
    const std::string name = funcName.Utf8();
    for (const Ref<Component>& component : go->GetComponentsInternal(&type, false, true, false)) {
        if (!component) continue;
        // The lookup uses the component's actual type and an empty parameter list, so an overload
        // with parameters isn't called. A component without such a method is passed over.
        if (const Method* method = component->GetType().FindMethod(name, {})) method->Invoke(&*component, {});
    }
}

void BrixTools::ExecuteAll(const Ref<GameObject>& root, const Type& type, const String& funcName) {
    // The transform is fetched before any method runs, since one of them may destroy the root. The
    // children are visited after the root itself.
    const Ref<Transform> t = root->transform();
    Execute(root, type, funcName);
    ForEachChild(t, [&](const Ref<Transform>& child) { ExecuteAll(child->gameObject(), type, funcName); });
}

} // namespace UlmarEngine::Brix

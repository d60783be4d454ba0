/*
 * Looks through the toolkit's scripts for widgets that don't show and controls that can't be
 * pressed. AddToolkitHints first checks labels, input fields, sprites and whole screens, then the
 * controls, which are picked out from all scripts by type. FindScripts gives each script together
 * with the object that owns it, and the hints are listed under the owner's name. For screens, a
 * smaller GameContents is built from one root's hierarchy.
 */
#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/BoxCollider.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include <algorithm>

using namespace UlmarEngine::Brix;

/// An empty name stands for the atlas's first picture or, without an atlas, for what a script will show, such as the
/// things in a bag.
static bool LacksPicture(const UISprite& sprite) {
    if (UlmarEngine::String::IsNullOrEmpty(sprite.spriteName())) return false;
    return !sprite.atlas() || !sprite.atlas()->GetSprite(sprite.spriteName());
}

// The widget's position is taken into the camera's own space, where z points forwards. A widget
// level with its camera has z = 0, so it passes a near plane of -10 but not one of 0.3. The mask
// is shifted down by the layer, so layer 8 needs bit 8. An eye without a Camera passes and so
// causes no hint. The far plane and the sides of the view aren't tested.
static bool Shows(const GameObject& eye, const GameObject& widget) {
    const auto* camera = eye.FindComponent<Camera>();
    const Vector3f inView = eye.GetTransform()->InverseTransformPoint(widget.GetTransform()->GetPosition());
    return !camera || (inView.z > camera->GetNear() && (camera->GetCullingMask() >> widget.GetLayer() & 1));
}

/// False when all widgets of a screen are hidden from its own cameras.
static bool ShowsAnyWidget(const GameObject& root) {
    Vector<Component*> scripts;
    root.CollectComponentsInHierarchy(true, ScriptBehaviour::kClassID, scripts);
    const GameContents screen({scripts.begin(), scripts.end()});
    const auto cameras = screen.FindScripts<UICamera>();
    const auto widgets = screen.FindScripts<UIWidget>();
    // A screen without cameras or without widgets of its own gives nothing to compare, so it
    // counts as shown.
    return cameras.empty() || widgets.empty() || std::ranges::any_of(widgets, [&](const auto& widget) {
               return std::ranges::any_of(cameras, [&](const auto& eye) { return Shows(eye.owner, widget.owner); });
           });
}

/// Controls are of no use unless they can be pressed.
static bool IsControl(UlmarEngine::ScriptBehaviour& script) {
    return dynamic_cast<UIButton*>(&script) || dynamic_cast<UIToggle*>(&script) || dynamic_cast<UIInput*>(&script) ||
           dynamic_cast<UIPopupList*>(&script) || dynamic_cast<UIDragScrollView*>(&script);
}

static void AddWidgetHints(const GameContents& game, PackingHints& hints) {
    for (const auto& [label, owner] : game.FindScripts<UILabel>())
        if (!label.ambigiousFont()) hints.Add("No font, so these texts aren't shown", owner.GetName());
    for (const auto& [field, owner] : game.FindScripts<UIInput>())
        if (!field.label) hints.Add("No label, so these fields don't show what is typed", owner.GetName());
    for (const auto& [sprite, owner] : game.FindScripts<UISprite>())
        if (LacksPicture(sprite))
            hints.Add("No picture of that name in an atlas, so these sprites aren't shown",
                      std::string(owner.GetName()) + " (" + sprite.spriteName().Utf8() + ")");
    for (const auto& [root, owner] : game.FindScripts<UIRoot>())
        if (!ShowsAnyWidget(owner))
            hints.Add("No widget of these screens is in view: their camera needs a \"near clip plane\" below 0, and "
                      "their layer in its culling mask",
                      owner.GetName());
}

static void AddControlHints(const GameContents& game, PackingHints& hints) {
    const bool hasEvents = !game.FindScripts<UICamera>().empty();
    for (const auto& [control, owner] : game.FindScripts<UlmarEngine::ScriptBehaviour>()) {
        if (!IsControl(control)) continue;
        if (!hasEvents) hints.Add("No UICamera in the game, so these controls answer to no press", owner.GetName());
        // Either kind of collider will do, so both must be missing.
        if (!HasBelow<Collider>(owner) && !HasBelow<Collider2D>(owner))
            hints.Add("No collider, so these objects can't be pressed", owner.GetName());
        const auto* box = owner.FindComponent<BoxCollider>();
        const auto widget = control.GetComponent<UIWidget>();
        // A box of exactly (1, 1, 1) is taken for one that was never sized. Widgets that resize
        // their collider themselves are left out.
        if (box && box->GetSize() == Vector3f{1, 1, 1} && widget && !widget->autoResizeBoxCollider)
            hints.Add("A collider of one unit, so presses miss these objects: set its \"m_Size\"", owner.GetName());
    }
}

void AddToolkitHints(const GameContents& game, PackingHints& hints) {
    AddWidgetHints(game, hints);
    AddControlHints(game, hints);
}

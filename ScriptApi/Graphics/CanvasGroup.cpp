/*
 * Reads the group's three switches from the engine and registers the group as a raycast filter.
 */
#include "ScriptApi/Graphics/CanvasGroup.h"

namespace UlmarEngine {
namespace {
Native<bool(const CanvasGroup*)> getInteractable{"UlmarEngine.CanvasGroup::get_interactable"};
Native<bool(const CanvasGroup*)> getBlocksRaycasts{"UlmarEngine.CanvasGroup::get_blocksRaycasts"};
Native<bool(const CanvasGroup*)> getIgnoreParentGroups{"UlmarEngine.CanvasGroup::get_ignoreParentGroups"};
} // namespace

void CanvasGroup::Describe(Description<CanvasGroup>& type) {
    type.Class<Component>("UlmarEngine.CanvasGroup");
    // Registered in addition to the C++ base class, so that the type description lists the
    // interface too.
    type.Implements<ICanvasRaycastFilter>();
}
bool CanvasGroup::interactable() const { return getInteractable(this); }
// Also the whole answer of IsRaycastLocationValid, which ignores the point and the camera.
bool CanvasGroup::blocksRaycasts() const { return getBlocksRaycasts(this); }
bool CanvasGroup::ignoreParentGroups() const { return getIgnoreParentGroups(this); }

} // namespace UlmarEngine

/*
 * Registers the GUI layer class and forwards its hit test to the engine, which does the search; no
 * state is kept here.
 */
#include "ScriptApi/Graphics/GUILayer.h"

namespace UlmarEngine {
namespace {
Native<Ref<GUIElement>(const GUILayer*, const Vector3&)> hitTest{"UlmarEngine.GUILayer::INTERNAL_CALL_HitTest"};
} // namespace

void GUILayer::Describe(Description<GUILayer>& type) { type.Class<Behaviour>("UlmarEngine.GUILayer"); }
Ref<GUIElement> GUILayer::HitTest(const Vector3& screenPosition) const { return hitTest(this, screenPosition); }

} // namespace UlmarEngine

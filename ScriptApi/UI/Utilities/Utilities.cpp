/*
 * Filters component lists, destroys objects in the way that suits a player or an editor, and
 * computes the colours of a fade. These helpers share no state; TweenRunner drives the fade by
 * calling TweenValue with a growing fraction.
 */
#include "ScriptApi/Object/Behaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/UI/Utilities/ColorTween.h"
#include "ScriptApi/UI/Utilities/Misc.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"

namespace UlmarEngine::UI {

void StripDisabledBehavioursFromList(List<Ref<Component>>& components) {
    components.RemoveAll([](const Ref<Component>& component) {
        // Null for a component of another kind, which therefore stays in the list.
        const auto behaviour = component.As<Behaviour>();
        return behaviour && !(behaviour->enabled() && behaviour->isActiveAndEnabled());
    });
}

void Misc::Destroy(const Ref<Object>& object) {
    if (!object) return;
    if (!Application::isPlaying()) return Object::DestroyImmediate(object);
    // Object::Destroy takes effect later, so without this the parent would still list the object
    // as a child.
    if (auto gameObject = object.As<GameObject>()) gameObject->transform()->SetParent(nullptr);
    Object::Destroy(object);
}
void Misc::DestroyImmediate(const Ref<Object>& object) {
    if (!object) return;
    if (Application::isEditor())
        Object::DestroyImmediate(object);
    else
        Object::Destroy(object);
}

void CoroutineTween::ColorTween::TweenValue(float floatPercentage) const {
    if (!ValidTarget()) return;
    Color color = Color::Lerp(startColor, targetColor, floatPercentage);
    // Lerp blends all four channels, so those outside the mode are put back to their start values.
    if (tweenMode == ColorTweenMode::RGB) color.a = startColor.a;
    if (tweenMode == ColorTweenMode::Alpha) color = {startColor.r, startColor.g, startColor.b, color.a};
    m_Target(color);
}

} // namespace UlmarEngine::UI

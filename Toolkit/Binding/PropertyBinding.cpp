/*
 * Keeps two members in step by copying a value from one PropertyReference to the other. Start
 * copies once, and the frame methods copy again if theirs is the chosen condition. For
 * BiDirectional, both sides are compared with the shared mLastValue, which shows the side that has
 * changed.
 */
#include "Toolkit/Binding/PropertyBinding.h"
#include "ScriptApi/Object/Attributes.h"

namespace UlmarEngine::Brix {

void PropertyBinding::Describe(Description<PropertyBinding>& type) {
    type.Class<ScriptBehaviour>("PropertyBinding", ExecuteInEditMode(),
                                AddComponentMenu{"Brix/Internal/Property Binding"});
    type.Field("source", &PropertyBinding::source);
    type.Field("target", &PropertyBinding::target);
    type.Field("direction", &PropertyBinding::direction);
    type.Field("update", &PropertyBinding::update);
    type.Field("editMode", &PropertyBinding::editMode);
    type.Method("UpdateTarget", &PropertyBinding::UpdateTarget);
    type.Method("Start", &PropertyBinding::Start);
    type.Method("Update", &PropertyBinding::Update);
    type.Method("LateUpdate", &PropertyBinding::LateUpdate);
    type.Method("FixedUpdate", &PropertyBinding::FixedUpdate);
    type.Method("OnValidate", &PropertyBinding::OnValidate);
}

void PropertyBinding::Start() {
    UpdateTarget();
    // No frame method matches OnStart, so staying enabled would only cost calls.
    if (update == UpdateCondition::OnStart) SetEnabled(false);
}

void PropertyBinding::UpdateIf(UpdateCondition condition) {
    if (update == condition) UpdateTarget();
}

// An edit may have changed the component or the name, which a cached member wouldn't notice.
void PropertyBinding::OnValidate() {
    if (source) source->Reset();
    if (target) target->Reset();
}

void PropertyBinding::UpdateTarget() {
    const Ref<PropertyReference> from = source, to = target; // kept, since a setter may replace both
    if (!from || !to || !from->isValid() || !to->isValid()) return;
    if (direction == Direction::SourceUpdatesTarget)
        to->Set(from->Get());
    else if (direction == Direction::TargetUpdatesSource)
        from->Set(to->Get());
    else if (&from->GetPropertyType() == &to->GetPropertyType() && !CopyIfChanged(*from, *to))
        CopyIfChanged(*to, *from);
}

// With both sides and mLastValue at 1, a target set to 5 makes the first call return false and the
// second copy 5 to the source. At the start mLastValue is null, so the source is copied.
bool PropertyBinding::CopyIfChanged(PropertyReference& from, PropertyReference& to) {
    const Value current = from.Get();
    if (mLastValue != nullptr && mLastValue.Equals(current)) return false;
    mLastValue = current;
    to.Set(current);
    return true;
}

} // namespace UlmarEngine::Brix

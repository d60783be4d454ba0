#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Binding/PropertyReference.h"

namespace UlmarEngine::Brix {

/// Copies one component's field or property to another's, once or in every frame.
class PropertyBinding : public ScriptBehaviour {
public:
    enum class Direction {
        SourceUpdatesTarget,
        TargetUpdatesSource,
        BiDirectional ///< copies the changed one; needs members of one type, and prefers the source
    };
    enum class UpdateCondition { OnStart, OnUpdate, OnLateUpdate, OnFixedUpdate };

    static void Describe(Description<PropertyBinding>& type);
    void UpdateTarget();

    Ref<PropertyReference> source, target;
    Direction direction = Direction::SourceUpdatesTarget;
    UpdateCondition update = UpdateCondition::OnUpdate;
    bool editMode = true; ///< read only by editors

private:
    void Start();
    void Update() { UpdateIf(UpdateCondition::OnUpdate); }
    void LateUpdate() { UpdateIf(UpdateCondition::OnLateUpdate); }
    void FixedUpdate() { UpdateIf(UpdateCondition::OnFixedUpdate); }
    void OnValidate();
    void UpdateIf(UpdateCondition condition);
    bool CopyIfChanged(PropertyReference& from, PropertyReference& to);

    Value mLastValue; ///< the value that BiDirectional copied last
};

} // namespace UlmarEngine::Brix

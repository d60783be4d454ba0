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
        BiDirectional ///< between members of one type; when both change, the source wins
    };
    enum class UpdateCondition { OnStart, OnUpdate, OnLateUpdate, OnFixedUpdate };

    static void Describe(Description<PropertyBinding>& type);
    void UpdateTarget();

    Ref<PropertyReference> source, target;
    Direction direction = Direction::SourceUpdatesTarget;
    UpdateCondition update = UpdateCondition::OnUpdate;
    bool editMode = true; ///< for editors

private:
    void Start();
    void Update() { UpdateIf(UpdateCondition::OnUpdate); }
    void LateUpdate() { UpdateIf(UpdateCondition::OnLateUpdate); }
    void FixedUpdate() { UpdateIf(UpdateCondition::OnFixedUpdate); }
    void OnValidate();
    void UpdateIf(UpdateCondition condition);
    bool CopyIfChanged(PropertyReference& from, PropertyReference& to);

    Value mLastValue; ///< that was copied in either direction
};

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Examples/Inventory/InvBaseItem.h"

namespace UlmarEngine::Brix {

/// The place on a character where the item of one slot is shown.
class InvAttachmentPoint : public ScriptBehaviour {
public:
    static void Describe(Description<InvAttachmentPoint>& type);

    InvBaseItem::Slot slot = InvBaseItem::Slot::None;

    Ref<GameObject> Attach(const Ref<GameObject>& prefab); ///< shows an instance of the prefab, and returns it

private:
    Ref<GameObject> mPrefab, mChild;
};

} // namespace UlmarEngine::Brix

/*
 * Makes one item for each listed ID when the component starts and passes it to the character's
 * InvEquipment, which is added if missing.
 */
#include "Toolkit/Examples/Inventory/EquipItems.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvEquipment.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void EquipItems::Describe(Description<EquipItems>& type) {
    type.Class<ScriptBehaviour>("EquipItems");
    type.Field("itemIDs", &EquipItems::itemIDs);
    type.Method("Start", &EquipItems::Start);
}

void EquipItems::Start() {
    // This comes first so that the early return removes the component too. The lines below still
    // use this object, so they rely on the removal being deferred.
    Destroy(this);
    if (itemIDs.empty()) return;
    const Ref<InvEquipment> equipment = BrixTools::AddMissingComponent<InvEquipment>(gameObject());
    for (const int id : itemIDs) {
        const Ref<InvBaseItem> design = InvDatabase::FindByID(id);
        // Equip warns of an unknown ID.
        equipment->Equip(design ? InvGameItem::MakeRandom(id, design) : New<InvGameItem>(id));
    }
}

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Equips its character with items of random quality and level at the start, and then removes itself.
class EquipItems : public ScriptBehaviour {
public:
    static void Describe(Description<EquipItems>& type);

    Array<int> itemIDs; ///< IDs for InvDatabase::FindByID

private:
    void Start();
};

} // namespace UlmarEngine::Brix

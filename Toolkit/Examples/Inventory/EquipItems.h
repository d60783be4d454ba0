#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Dresses its character at the start, in items of random quality and level, and then removes itself.
class EquipItems : public ScriptBehaviour {
public:
    static void Describe(Description<EquipItems>& type);

    Array<int> itemIDs; ///< as InvDatabase::FindByID takes them

private:
    void Start();
};

} // namespace UlmarEngine::Brix

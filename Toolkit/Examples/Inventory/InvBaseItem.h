#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/GameObject.h"
#include "Toolkit/Examples/Inventory/InvStat.h"

namespace UlmarEngine::Brix {

class UIAtlas;

/// The design of an item, stored inside its database. An InvGameItem is an item of that design in the game.
class InvBaseItem : public ScriptObject {
public:
    static void Describe(Description<InvBaseItem>& type);

    enum class Slot { None, Weapon, Shield, Body, Shoulders, Bracers, Boots, Trinket, _LastDoNotUse };

    int id16 = 0; ///< unique within the database
    String name, description;
    Slot slot = Slot::None;
    int minItemLevel = 1, maxItemLevel = 50;
    List<InvStat> stats;          ///< the stats at a multiplier of 1
    Ref<GameObject> attachment;   ///< the prefab that is shown on the wearer
    Color color = Color::white(); ///< the attachment's colour
    Ref<UIAtlas> iconAtlas;
    String iconName = "";
};

void Describe(EnumDescription<InvBaseItem::Slot>& type);

} // namespace UlmarEngine::Brix

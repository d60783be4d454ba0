#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/GameObject.h"
#include "Toolkit/Examples/Inventory/InvStat.h"

namespace UlmarEngine::Brix {

class UIAtlas;

/// An item as it was designed, stored inside its database. InvGameItem is one that exists in the game.
class InvBaseItem : public ScriptObject {
public:
    static void Describe(Description<InvBaseItem>& type);

    enum class Slot { None, Weapon, Shield, Body, Shoulders, Bracers, Boots, Trinket, _LastDoNotUse };

    int id16 = 0; ///< within the database
    String name, description;
    Slot slot = Slot::None;
    int minItemLevel = 1, maxItemLevel = 50;
    List<InvStat> stats;          ///< at a multiplier of 1
    Ref<GameObject> attachment;   ///< the prefab that its wearer shows
    Color color = Color::white(); ///< of that
    Ref<UIAtlas> iconAtlas;
    String iconName = "";
};

void Describe(EnumDescription<InvBaseItem::Slot>& type);

} // namespace UlmarEngine::Brix

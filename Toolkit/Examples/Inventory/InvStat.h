#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// One effect of an item on its wearer.
struct InvStat {
    static void Describe(Description<InvStat>& type);

    enum class Identifier { Strength, Constitution, Agility, Intelligence, Damage, Crit, Armor, Health, Mana, Other };
    enum class Modifier { Added, Percent };

    Identifier id = Identifier::Strength;
    Modifier modifier = Modifier::Added;
    int amount = 0;

    static String GetName(Identifier i);
    static String GetDescription(Identifier i); ///< returns null for Other
    // These sort armor and damage first, in this or the opposite order, then bonuses, percentages and penalties.
    static int CompareArmor(const InvStat& a, const InvStat& b);
    static int CompareWeapon(const InvStat& a, const InvStat& b);
};

void Describe(EnumDescription<InvStat::Identifier>& type);

} // namespace UlmarEngine::Brix

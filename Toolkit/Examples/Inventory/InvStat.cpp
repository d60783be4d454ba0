/*
 * Describes stats, gives their display texts and orders them for lists. Both comparisons share
 * CompareStats and differ in which of Armor and Damage leads. They look at a stat's kind, modifier
 * and sign but not at the size of its amount.
 */
#include "Toolkit/Examples/Inventory/InvStat.h"

namespace UlmarEngine::Brix {

void Describe(EnumDescription<InvStat::Identifier>& type) {
    using enum InvStat::Identifier;
    type.Enum("InvStat+Identifier", {{"Strength", Strength},
                                     {"Constitution", Constitution},
                                     {"Agility", Agility},
                                     {"Intelligence", Intelligence},
                                     {"Damage", Damage},
                                     {"Crit", Crit},
                                     {"Armor", Armor},
                                     {"Health", Health},
                                     {"Mana", Mana},
                                     {"Other", Other}});
}

void InvStat::Describe(Description<InvStat>& type) {
    type.Struct("InvStat", Serializable());
    type.Field("id", &InvStat::id);
    type.Field("modifier", &InvStat::modifier);
    type.Field("amount", &InvStat::amount);
}

String InvStat::GetName(Identifier i) { return Value(i).ToString(); }

String InvStat::GetDescription(Identifier i) {
    switch (i) {
    case Identifier::Strength: return "Strength makes blows land harder";
    case Identifier::Constitution: return "Constitution adds to health";
    case Identifier::Agility: return "Agility helps to dodge";
    case Identifier::Intelligence: return "Intelligence adds to mana";
    case Identifier::Damage: return "Damage is dealt with every hit";
    case Identifier::Crit: return "Crit makes critical hits more likely";
    case Identifier::Armor: return "Armor lessens the damage taken";
    case Identifier::Health: return "Health is how much damage can be taken";
    case Identifier::Mana: return "Mana is spent on spells";
    // Other has no description and ends up here, as does a value outside the enum.
    default: return nullptr;
    }
}

// Gives each stat one number, where the lower number comes first, and compares the two.
static int CompareStats(const InvStat& a, const InvStat& b, InvStat::Identifier first, InvStat::Identifier second) {
    // The steps are far enough apart not to mix while identifiers stay below 100. With Armor
    // first, a negative Armor percentage has -10000 + 1000 + 100 = -8900 plus its identifier,
    // still ahead of Damage at about -5000. Among the other stats, plain gains come first, then
    // percentage gains, then plain losses and percentage losses.
    constexpr int kFirst = -10000, kSecond = -5000, kPenalty = 1000, kPercentage = 100;
    const auto key = [&](const InvStat& stat) {
        const int rank = stat.id == first ? kFirst : stat.id == second ? kSecond : 0;
        return int(stat.id) + rank + (stat.amount < 0 ? kPenalty : 0) +
               (stat.modifier == InvStat::Modifier::Percent ? kPercentage : 0);
    };
    // Equal keys give 0, so two stats that differ just in the size of their amounts count as
    // equal.
    return key(a) < key(b) ? -1 : int(key(a) > key(b));
}

int InvStat::CompareArmor(const InvStat& a, const InvStat& b) {
    return CompareStats(a, b, Identifier::Armor, Identifier::Damage);
}
// The same order as CompareArmor, but with Damage ahead of Armor.
int InvStat::CompareWeapon(const InvStat& a, const InvStat& b) {
    return CompareStats(a, b, Identifier::Damage, Identifier::Armor);
}

} // namespace UlmarEngine::Brix

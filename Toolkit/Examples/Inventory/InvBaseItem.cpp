/*
 * Registers the slots and the fields of an item's design under the names by which the script
 * system knows them.
 */
#include "Toolkit/Examples/Inventory/InvBaseItem.h"
#include "Toolkit/Images/UIAtlas.h"

namespace UlmarEngine::Brix {

void Describe(EnumDescription<InvBaseItem::Slot>& type) {
    using enum InvBaseItem::Slot;
    // _LastDoNotUse is left out because it marks the end of the slots and is no slot itself. A new
    // slot has to be added here as well as in the enum, before that marker.
    type.Enum("InvBaseItem+Slot", {{"None", None},
                                   {"Weapon", Weapon},
                                   {"Shield", Shield},
                                   {"Body", Body},
                                   {"Shoulders", Shoulders},
                                   {"Bracers", Bracers},
                                   {"Boots", Boots},
                                   {"Trinket", Trinket}});
}

void InvBaseItem::Describe(Description<InvBaseItem>& type) {
    type.Class<ScriptObject>("InvBaseItem", Serializable());
    // The names are given separately from the members, so renaming a member in C++ leaves its
    // registered name as it was.
    type.Field("id16", &InvBaseItem::id16);
    type.Field("name", &InvBaseItem::name);
    type.Field("description", &InvBaseItem::description);
    type.Field("slot", &InvBaseItem::slot);
    type.Field("minItemLevel", &InvBaseItem::minItemLevel);
    type.Field("maxItemLevel", &InvBaseItem::maxItemLevel);
    type.Field("stats", &InvBaseItem::stats);
    type.Field("attachment", &InvBaseItem::attachment);
    type.Field("color", &InvBaseItem::color);
    type.Field("iconAtlas", &InvBaseItem::iconAtlas);
    type.Field("iconName", &InvBaseItem::iconName);
}

} // namespace UlmarEngine::Brix

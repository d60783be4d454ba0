#pragma once
#include "Toolkit/Examples/Inventory/InvBaseItem.h"

namespace UlmarEngine::Brix {

/// An item in the game: a design, with a quality and a level that scale its stats.
class InvGameItem : public ScriptObject {
public:
    static void Describe(Description<InvGameItem>& type);

    enum class Quality {
        Broken,
        Cursed,
        Damaged,
        Worn,
        Sturdy,
        Polished,
        Improved,
        Crafted,
        Superior,
        Enchanted,
        Epic,
        Legendary,
        _LastDoNotUse
    };

    explicit InvGameItem(int id = 0, Ref<InvBaseItem> bi = nullptr) : mBaseItemID(id), mBaseItem(std::move(bi)) {}
    static Ref<InvGameItem> MakeRandom(int id, const Ref<InvBaseItem>& bi); ///< has a random quality and level

    Quality quality = Quality::Sturdy;
    int itemLevel = 1;

    int baseItemID() const { return mBaseItemID; }
    Ref<InvBaseItem> baseItem(); ///< the design, or null while no active database has it
    String name();               ///< for example "Sturdy Boots"
    float statMultiplier() const;
    Color color() const;            ///< the colour of the quality
    List<InvStat> CalculateStats(); ///< the design's stats, scaled, merged and sorted

private:
    int mBaseItemID;
    Ref<InvBaseItem> mBaseItem;
};

void Describe(EnumDescription<InvGameItem::Quality>& type);

} // namespace UlmarEngine::Brix

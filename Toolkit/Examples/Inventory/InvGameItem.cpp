/*
 * Turns a design, a quality and a level into a named, coloured item with scaled stats. The item
 * looks its design up by ID when it is first needed, so name and CalculateStats call baseItem
 * before they touch mBaseItem. The quality gives a factor, which the level scales into the
 * multiplier for the design's stats.
 */
#include "Toolkit/Examples/Inventory/InvGameItem.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void Describe(EnumDescription<InvGameItem::Quality>& type) {
    using enum InvGameItem::Quality;
    type.Enum("InvGameItem+Quality", {{"Broken", Broken},
                                      {"Cursed", Cursed},
                                      {"Damaged", Damaged},
                                      {"Worn", Worn},
                                      {"Sturdy", Sturdy},
                                      {"Polished", Polished},
                                      {"Improved", Improved},
                                      {"Crafted", Crafted},
                                      {"Superior", Superior},
                                      {"Enchanted", Enchanted},
                                      {"Epic", Epic},
                                      {"Legendary", Legendary}});
}

void InvGameItem::Describe(Description<InvGameItem>& type) {
    type.Class<ScriptObject>("InvGameItem", Serializable());
    // The ID is described but the cached design isn't, so an item restored from its described
    // fields finds its design again through baseItem.
    type.Field("mBaseItemID", &InvGameItem::mBaseItemID, SerializeField());
    type.Field("quality", &InvGameItem::quality);
    type.Field("itemLevel", &InvGameItem::itemLevel);
}

Ref<InvGameItem> InvGameItem::MakeRandom(int id, const Ref<InvBaseItem>& bi) {
    const Ref<InvGameItem> item = New<InvGameItem>(id, bi);
    // The upper bound is excluded, so Legendary is the highest result. Each quality is equally
    // likely.
    item->quality = Quality(Random::Range(0, int(Quality::_LastDoNotUse)));
    // The design is read here without a check, so callers must not pass null.
    item->itemLevel = BrixTools::RandomRange(bi->minItemLevel, bi->maxItemLevel);
    return item;
}

Ref<InvBaseItem> InvGameItem::baseItem() {
    // A failed lookup is tried again at the next call, as a database may be enabled by then. A
    // design that was found is kept from then on.
    if (!mBaseItem) mBaseItem = InvDatabase::FindByID(mBaseItemID);
    return mBaseItem;
}

String InvGameItem::name() { return baseItem() ? Format("{0} {1}", quality, mBaseItem->name) : String(); }

namespace {
struct QualityTraits {
    float factor;
    Color color;
};
} // namespace

static QualityTraits GetTraits(InvGameItem::Quality quality) {
    using enum InvGameItem::Quality;
    switch (quality) {
    case Broken: return {0, {0.4f, 0.2f, 0.2f}};
    // The negative factor turns a design's bonuses into losses. Broken's 0 leaves no stats at all,
    // since CalculateStats drops amounts of 0.
    case Cursed: return {-1, Color::red()};
    case Damaged: return {0.25f, {0.4f, 0.4f, 0.4f}};
    case Worn: return {0.9f, {0.7f, 0.7f, 0.7f}};
    case Sturdy: return {1, Color::white()};
    case Polished: return {1.1f, BrixMath::HexToColor(0xE0FFBEFF)};
    case Improved: return {1.25f, BrixMath::HexToColor(0x93D749FF)};
    case Crafted: return {1.5f, BrixMath::HexToColor(0x4EFF00FF)};
    case Superior: return {1.75f, BrixMath::HexToColor(0x00BAFFFF)};
    case Enchanted: return {2, BrixMath::HexToColor(0x7376FDFF)};
    case Epic: return {2.5f, BrixMath::HexToColor(0x9600FFFF)};
    case Legendary: return {3, BrixMath::HexToColor(0xFF9000FF)};
    default: return {0, Color::white()};
    }
}

Color InvGameItem::color() const { return GetTraits(quality).color; }

float InvGameItem::statMultiplier() const {
    constexpr float kFullLevel = 50;
    const float level = float(itemLevel) / kFullLevel;
    // The mean of the level and its square grows slowly at first. Level 25 gives (0.5 + 0.25) / 2
    // = 0.375, and level 50 gives 1, which leaves the quality's factor as it is.
    return GetTraits(quality).factor * ((level + level * level) / 2);
}

List<InvStat> InvGameItem::CalculateStats() {
    List<InvStat> stats;
    if (!baseItem()) return stats;
    const float multiplier = statMultiplier();
    // Each stat is a copy, so scaling it doesn't change the design that other items share.
    for (InvStat stat : mBaseItem->stats) {
        // Rounding comes before merging: at 0.375, two stats of 1 both round to 0 and vanish,
        // though their sum of 0.75 would round to 1.
        stat.amount = Mathf::RoundToInt(multiplier * float(stat.amount));
        if (stat.amount == 0) continue;
        // The modifier has to match too, as a percentage can't be added to a plain amount.
        const int same = stats.FindIndex(
            [&](const InvStat& other) { return other.id == stat.id && other.modifier == stat.modifier; });
        if (same >= 0)
            stats[same].amount += stat.amount;
        else
            stats.Add(stat);
    }
    stats.Sort(InvStat::CompareArmor);
    return stats;
}

} // namespace UlmarEngine::Brix

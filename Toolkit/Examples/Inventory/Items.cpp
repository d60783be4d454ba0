/*
 * Turns item designs into items with their own quality and level, and works out what they do for
 * the wearer. An InvGameItem keeps a packed number, which InvDatabase splits into a database and
 * an entry to find the InvBaseItem design; the item then holds on to that design. Quality and
 * level make one multiplier, which scales copies of the design's stats, so items that share a
 * design don't affect each other. InvDatabase keeps a static list of the active databases, which
 * is rebuilt on the next use after one has been enabled or disabled.
 */
#include "ScriptApi/Math/Random.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Examples/Inventory/InvGameItem.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// --- InvStat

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
    default: return nullptr;
    }
}

// Gives each stat a number and puts the lower one first. The offsets are far enough apart not to
// mix, since ids stay below 10. For CompareArmor, Armor gets 6 - 10000 = -9994, Damage 4 - 5000 =
// -4996, Strength 0 and a Crit percentage 5 + 100 = 105. Even an Armor penalty in percent, at
// -8894, still comes before Damage.
static int CompareStats(const InvStat& a, const InvStat& b, InvStat::Identifier first, InvStat::Identifier second) {
    constexpr int kFirst = -10000, kSecond = -5000, kPenalty = 1000, kPercentage = 100;
    const auto key = [&](const InvStat& stat) {
        const int rank = stat.id == first ? kFirst : stat.id == second ? kSecond : 0;
        // Between stats of the same kind the declared order of Identifier decides, so moving an
        // enumerator also moves its line in the tooltip.
        return int(stat.id) + rank + (stat.amount < 0 ? kPenalty : 0) +
               (stat.modifier == InvStat::Modifier::Percent ? kPercentage : 0);
    };
    return key(a) < key(b) ? -1 : int(key(a) > key(b));
}

int InvStat::CompareArmor(const InvStat& a, const InvStat& b) {
    return CompareStats(a, b, Identifier::Armor, Identifier::Damage);
}
int InvStat::CompareWeapon(const InvStat& a, const InvStat& b) {
    return CompareStats(a, b, Identifier::Damage, Identifier::Armor);
}

// --- InvBaseItem

void Describe(EnumDescription<InvBaseItem::Slot>& type) {
    using enum InvBaseItem::Slot;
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

// --- InvGameItem

void Describe(EnumDescription<InvGameItem::Quality>& type) {
    using enum InvGameItem::Quality;
    // _LastDoNotUse is not registered, because it is the bound for MakeRandom and not a quality.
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
    // Only the number is registered, not the design, so a loaded item finds its design again
    // through baseItem().
    type.Field("mBaseItemID", &InvGameItem::mBaseItemID, SerializeField());
    type.Field("quality", &InvGameItem::quality);
    type.Field("itemLevel", &InvGameItem::itemLevel);
}

// bi must not be null, as its level limits are read here.
Ref<InvGameItem> InvGameItem::MakeRandom(int id, const Ref<InvBaseItem>& bi) {
    const Ref<InvGameItem> item = New<InvGameItem>(id, bi);
    item->quality = Quality(Random::Range(0, int(Quality::_LastDoNotUse)));
    item->itemLevel = BrixTools::RandomRange(bi->minItemLevel, bi->maxItemLevel);
    return item;
}

// Looks the design up on first use and keeps it. A failed lookup leaves mBaseItem null, so the
// next call tries again and can succeed once the right database is enabled.
Ref<InvBaseItem> InvGameItem::baseItem() {
    return mBaseItem ? mBaseItem : mBaseItem = InvDatabase::FindByID(mBaseItemID);
}
// baseItem() has to run first, since it fills the mBaseItem that is read after it. An item without
// a design has an empty name.
String InvGameItem::name() { return baseItem() ? Format("{0} {1}", quality, mBaseItem->name) : String(); }

namespace {
struct QualityTraits {
    float factor;
    Color color;
};
} // namespace

// The sign of the factor matters: Cursed turns bonuses into penalties and penalties into bonuses.
// The 0 of Broken makes every amount 0, so CalculateStats returns an empty list. A value without a
// case also gets 0, but in white.
static QualityTraits GetTraits(InvGameItem::Quality quality) {
    using enum InvGameItem::Quality;
    switch (quality) {
    case Broken: return {0, {0.4f, 0.2f, 0.2f}};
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

// Grows faster than the level, and equals the quality's factor at level 50. With a factor of 1,
// level 25 gives (0.5 + 0.25) / 2 = 0.375, and level 100 gives (2 + 4) / 2 = 3.
float InvGameItem::statMultiplier() const {
    constexpr float kFullLevel = 50;
    const float level = float(itemLevel) / kFullLevel;
    return GetTraits(quality).factor * ((level + level * level) / 2);
}

// Scales the design's stats, merges those of the same kind and sorts the result. The list is built
// anew on each call, so it follows changes of quality and level.
List<InvStat> InvGameItem::CalculateStats() {
    List<InvStat> stats;
    if (!baseItem()) return stats;
    const float multiplier = statMultiplier();
    // The loop variable is a copy; with a reference, the scaling would change the design for all
    // its items.
    for (InvStat stat : mBaseItem->stats) {
        // Each entry is rounded before it is merged. At a multiplier of 0.375 an amount of 10
        // becomes 4, while two entries of 1 both round to 0 and are dropped, although their sum
        // would have rounded to 1.
        stat.amount = Mathf::RoundToInt(multiplier * float(stat.amount));
        if (stat.amount == 0) continue;
        // A flat bonus and a percentage on the same id stay apart. Merging +3 and -3 leaves an
        // entry with amount 0, so callers have to expect one.
        const int same = stats.FindIndex(
            [&](const InvStat& other) { return other.id == stat.id && other.modifier == stat.modifier; });
        if (same >= 0)
            stats[same].amount += stat.amount;
        else
            stats.Add(stat);
    }
    // Sorting comes after merging because the key depends on the sign of the final amount. By then
    // each pair of id and modifier occurs once, so no two keys are equal.
    stats.Sort(InvStat::CompareArmor);
    return stats;
}

// --- InvDatabase

static constexpr int kItemBits = 16, kItemMask = 0xFFFF;

void InvDatabase::Describe(Description<InvDatabase>& type) {
    type.Class<ScriptBehaviour>("InvDatabase");
    type.Field("databaseID", &InvDatabase::databaseID);
    type.Field("items", &InvDatabase::items);
    type.Field("iconAtlas", &InvDatabase::iconAtlas);
    type.Method("OnEnable", &InvDatabase::MarkListDirty);
    type.Method("OnDisable", &InvDatabase::MarkListDirty);
    // The flag has to go back to true along with the emptied list, or list() would keep returning
    // nothing until a database is enabled or disabled.
    type.ResetStatics([] {
        mList = {};
        mIsDirty = true;
    });
}

const Array<Ref<InvDatabase>>& InvDatabase::list() {
    // The flag is cleared as it is read, so one search serves all calls until a database marks the
    // list again.
    if (std::exchange(mIsDirty, false)) mList = BrixTools::FindActive<InvDatabase>();
    // A database that is destroyed while it is disabled doesn't mark the list.
    mList.RemoveAll([](const Ref<InvDatabase>& database) { return !database; });
    return mList;
}

// If two active databases share an ID, the first in the list hides the other.
Ref<InvDatabase> InvDatabase::GetDatabase(int dbID) {
    for (const Ref<InvDatabase>& database : list())
        if (database->databaseID == dbID) return database;
    return nullptr;
}

Ref<InvBaseItem> InvDatabase::GetItem(int id16) const {
    for (const Ref<InvBaseItem>& item : items)
        if (item->id16 == id16) return item;
    return nullptr;
}

// The upper 16 bits name the database and the lower 16 the item: 131077 is 2 * 65536 + 5, so item
// 5 of database 2. The result is null if either is not found.
Ref<InvBaseItem> InvDatabase::FindByID(int id32) {
    const Ref<InvDatabase> database = GetDatabase(id32 >> kItemBits);
    return database ? database->GetItem(id32 & kItemMask) : nullptr;
}

// Returns the first match in list order, so a name that occurs twice gives only the earlier item.
Ref<InvBaseItem> InvDatabase::FindByName(const String& exact) {
    for (const Ref<InvDatabase>& database : list())
        for (const Ref<InvBaseItem>& item : database->items)
            if (item->name == exact) return item;
    return nullptr;
}

// The inverse of FindByID. It needs an id16 from 0 to 65535, as a larger one would spill into the
// database's bits. The -1 for an unknown item splits into database -1 and item 65535 when it is
// looked up.
int InvDatabase::FindItemID(const Ref<InvBaseItem>& item) {
    for (const Ref<InvDatabase>& database : list())
        if (database->items.Contains(item)) return database->databaseID << kItemBits | item->id16;
    return -1;
}

} // namespace UlmarEngine::Brix

/*
 * Finds item designs across the active databases by ID or by name. Lookups go through list(),
 * which searches the scene again only after a database was enabled or disabled. Where several
 * databases match, the first in the list wins.
 */
#include "Toolkit/Examples/Inventory/InvDatabase.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// Database 2 and item 5 make 2 << 16 | 5 = 131077. Shifting that right by 16 gives 2 again, and
// the mask gives 5.
static constexpr int kItemBits = 16, kItemMask = 0xFFFF;

void InvDatabase::Describe(Description<InvDatabase>& type) {
    type.Class<ScriptBehaviour>("InvDatabase");
    type.Field("databaseID", &InvDatabase::databaseID);
    type.Field("items", &InvDatabase::items);
    type.Field("iconAtlas", &InvDatabase::iconAtlas);
    // Both events just set the flag, so several databases that are enabled together cost one
    // search, at the next call of list().
    type.Method("OnEnable", &InvDatabase::MarkListDirty);
    type.Method("OnDisable", &InvDatabase::MarkListDirty);
    type.ResetStatics([] {
        mList = {};
        // The flag has to be set along with emptying the list, or list() would stay empty until
        // some database was enabled or disabled.
        mIsDirty = true;
    });
}

const Array<Ref<InvDatabase>>& InvDatabase::list() {
    if (std::exchange(mIsDirty, false)) mList = BrixTools::FindActive<InvDatabase>();
    // A database that is destroyed while it is disabled doesn't mark the list.
    mList.RemoveAll([](const Ref<InvDatabase>& database) { return !database; });
    return mList;
}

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

Ref<InvBaseItem> InvDatabase::FindByID(int id32) {
    // The -1 that FindItemID returns for an unknown item shifts to database -1, so it finds
    // nothing unless a database has that ID.
    const Ref<InvDatabase> database = GetDatabase(id32 >> kItemBits);
    return database ? database->GetItem(id32 & kItemMask) : nullptr;
}

Ref<InvBaseItem> InvDatabase::FindByName(const String& exact) {
    for (const Ref<InvDatabase>& database : list())
        for (const Ref<InvBaseItem>& item : database->items)
            if (item->name == exact) return item;
    return nullptr;
}

int InvDatabase::FindItemID(const Ref<InvBaseItem>& item) {
    for (const Ref<InvDatabase>& database : list())
        if (database->items.Contains(item)) return database->databaseID << kItemBits | item->id16;
    return -1;
}

} // namespace UlmarEngine::Brix

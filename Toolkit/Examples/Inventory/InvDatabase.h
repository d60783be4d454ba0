#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Examples/Inventory/InvBaseItem.h"

namespace UlmarEngine::Brix {

/// A set of designed items, which can be found while its game object is active. An item's ID holds the database's ID in
/// its upper 16 bits and the item's own in the lower.
class InvDatabase : public ScriptBehaviour {
public:
    static void Describe(Description<InvDatabase>& type);

    int databaseID = 0;
    List<Ref<InvBaseItem>> items;
    Ref<UIAtlas> iconAtlas;

    Ref<InvBaseItem> GetItem(int id16) const;

    static const Array<Ref<InvDatabase>>& list();
    static Ref<InvDatabase> GetDatabase(int dbID);
    static Ref<InvBaseItem> FindByID(int id32);
    static Ref<InvBaseItem> FindByName(const String& exact);
    static int FindItemID(const Ref<InvBaseItem>& item); ///< returns -1 if no database has the item

private:
    void MarkListDirty() { mIsDirty = true; }

    static inline Array<Ref<InvDatabase>> mList;
    static inline bool mIsDirty = true;
};

} // namespace UlmarEngine::Brix

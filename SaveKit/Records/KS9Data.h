#pragma once
#include "SaveKit/Format/Shape.h"
#include "SaveKit/Records/NamedLoads.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::SaveKit {

/// All values of a save, read in one pass by KS9::LoadAll. A tag that is not there is logged, and gives an empty value.
class KS9Data : public NamedLoads<KS9Data> {
public:
    /// A collection as it was read. Load converts its items to the type that the caller names.
    struct Collection {
        Key kind;
        Array<Value> items = {}; ///< in their stored order; of a dictionary, each key and then its value
        std::optional<std::pair<int, int>> lengths = {}; ///< rows and columns of a two-dimensional array
    };
    Dictionary<String, Value> loadedData;

    void Add(const String& tag, Value value) { loadedData.Set(tag, std::move(value)); }
    bool TagExists(const String& tag) const { return loadedData.ContainsKey(tag); }
    Array<String> GetTags() const {
        Array<String> tags;
        for (auto [tag, value] : loadedData) tags.Add(tag);
        return tags;
    }

    template <class C> C Load(const String& tag) const; ///< a single value or a collection (see Shape)

private:
    template <class C> static C Convert(const Collection& stored);
};

template <class C> C KS9Data::Load(const String& tag) const {
    const Value* value = loadedData.Find(tag);
    if (!value) {
        Debug::LogError("Save kit: the loaded data has no tag '" + tag + "'.");
        return C{};
    }
    if constexpr (SingleValue<C>) {
        return Unbox<C>(*value);
    } else {
        if (value->Is<C>()) return value->Get<C>(); // the game has added it in this type
        const Collection* stored = value->Is<Collection>() ? &value->Get<Collection>() : nullptr;
        if (!stored || stored->kind != Shape<C>::kCollection || stored->lengths.has_value() != RowsOfItems<C>)
            throw NullReferenceException("The tag '" + tag + "' doesn't hold that kind of collection.");
        return Convert<C>(*stored);
    }
}

template <class C> C KS9Data::Convert(const Collection& stored) {
    using Item = typename Shape<C>::Item;
    C items;
    if constexpr (RowsOfItems<C>)
        items = C(stored.lengths->first, stored.lengths->second, Convert<Array<Item>>(stored));
    else if constexpr (KeyedItems<C>)
        for (int i = 0; i < stored.items.Count(); i += 2)
            items.Add(Unbox<typename Shape<C>::ItemKey>(stored.items[i]), Unbox<Item>(stored.items[i + 1]));
    else
        for (const Value& item : stored.items) Shape<C>::Add(items, Unbox<Item>(item));
    return items;
}

} // namespace UlmarEngine::SaveKit

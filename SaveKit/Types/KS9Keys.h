#pragma once
#include "SaveKit/Types/KS9TypeManager.h"
#include <array>

/// A record's type as three key bytes: of the collection, the value and a dictionary's key. For tools that show saves.
namespace UlmarEngine::SaveKit::KS9Keys {

using Keys = std::array<Key, 3>;

inline Key KeyFromKS9Type(const Ref<KS9Type>& type) { return type ? Key(type->key) : Key::_Null; }
inline Keys KeysFromType(Key collectionType, Key valueType, Key keyType) {
    return {collectionType, valueType, keyType};
}
inline Keys KeysFromKS9Type(const KS9Types& types, Key collectionType = Key::_Null) {
    return {collectionType, KeyFromKS9Type(types.value), KeyFromKS9Type(types.key)};
}

String TypeFromKeys(Key collection, Key value, Key key); ///< such as "System.Int32[]" or "_List<System.String>"

} // namespace UlmarEngine::SaveKit::KS9Keys

/*
 * Turns the three key bytes of a record into a readable type name, by looking them up among the
 * registered serialisers.
 */
#include "SaveKit/Types/KS9Keys.h"

namespace UlmarEngine::SaveKit::KS9Keys {

static String GetCollectionName(Key collection) {
    constexpr const char* kNames[] = {"_Dictionary", "_List", "_HashSet", "_Queue", "_Stack"};
    // A key below _Dictionary wraps round to a huge index, so the one comparison catches both ends
    // and the number is shown instead.
    const size_t index = size_t(collection) - size_t(Key::_Dictionary);
    return index < std::size(kNames) ? kNames[index] : std::to_string(int(collection));
}

String TypeFromKeys(Key collection, Key value, Key key) {
    String valueName = "", keyName = "";
    // Runs to the end, so of several types with one key the last names it.
    for (auto [type, serialiser] : KS9TypeManager::GetTypes()) {
        if (Key(serialiser->key) == value) valueName = type->name;
        if (Key(serialiser->key) == key) keyName = type->name;
    }
    if (collection == Key::_Null) return valueName;
    if (keyName != "") return "Dictionary<" + keyName + ", " + valueName + ">";
    return collection == Key::_NativeArray ? valueName + "[]" : GetCollectionName(collection) + "<" + valueName + ">";
}

} // namespace UlmarEngine::SaveKit::KS9Keys

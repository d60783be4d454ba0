#pragma once
#include "SaveKit/Settings/KS9Settings.h"
#include <optional>

// Saved data is a row of records, with no header or index before them. Numbers are little-endian.
//
//     _Tag, the tag as a text, int32 length of all that follows
//     [_Encrypt or _Obfuscate] [collection key] 255, int32 hash of the value's type [, that of a dictionary's key type]
//     the body, or int32 length and the encrypted body
//     _Terminator
//
// Older data names a type by its key byte, up to 80, in place of 255 and the hash. A 0 in place of _Tag ends the data.

namespace UlmarEngine::SaveKit {

enum class Key : uint8_t {
    _NativeArray = 81, ///< int32 count, the items; or int32 2, both upper bounds, the items row by row
    _Dictionary = 82,  ///< two reserved bytes, int32 count, each key and its value
    _List = 83,        ///< a reserved byte, int32 count, the items; likewise the next three
    _HashSet = 84,
    _Queue = 85,
    _Stack = 86, ///< from the bottom item to the top
    _Obfuscate = 121,
    _Size = 122, ///< never written
    _Terminator = 123,
    _Null = 124,     ///< a single value, no collection; never written
    _Settings = 125, ///< never written
    _Tag = 126,
    _Encrypt = 127,
};
constexpr uint8_t kLastTypeKey = 80, kLastCollectionKey = 100, kHashMarker = 255;
constexpr int32_t kRankOf2DArray = 2;
constexpr int CountReservedBytes(Key collection) {
    return collection == Key::_NativeArray ? 0 : collection == Key::_Dictionary ? 2 : 1;
}

/// Where a record lies, in byte offsets: its start, its header, and the record after it.
struct KS9Tag {
    String tag = "";
    int64_t position = 0, settingsPosition = 0, nextTagPosition = 0;
    bool isNull = false; ///< true if there is no such record
};

struct KS9Header {
    Key collectionType = Key::_Null;
    int32_t keyType = 0, valueType = 0; ///< hashes of the types' names; a keyType of 0 means no dictionary
    std::optional<EncryptionType> encryption;
};

struct KS9InvalidDataException : Exception {
    explicit KS9InvalidDataException(const String& detail) : Exception("The saved data is damaged: " + detail + ".") {}
};

/// Reads the start of the record at `record.nextTagPosition` into `record`. False at a 0 byte, which ends the data.
bool ReadRecordStart(const Ref<Stream>& stream, KS9Tag& record);

} // namespace UlmarEngine::SaveKit

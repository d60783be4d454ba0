#pragma once
#include "SaveKit/Format/PlainValues.h"
#include "SaveKit/Format/Shape.h"
#include "SaveKit/Legacy/KS9OldSettings.h"
#include <array>

// Legacy data has the records of KS9Format.h, with types named by key bytes alone, and its own cipher.

namespace UlmarEngine::SaveKit::Legacy {

struct KS9OldKeys {
    static Keys KeyFromType(const Type& type); ///< mNull for a type without a key
    static const Type* TypeFromKey(Keys key);  ///< null for an unknown key

    /// Keys of the collection, of its items or a dictionary's keys, and of a dictionary's values.
    template <class C> static std::array<Keys, 3> KeysFromType() {
        const Keys item = KeyFromType(TypeOf<typename Shape<C>::Item>());
        if constexpr (KeyedItems<C>)
            return {Keys::mDictionary, KeyFromType(TypeOf<typename Shape<C>::ItemKey>()), item};
        return {Keys(Shape<C>::kCollection), item, Keys::mNull};
    }
};

/// Goes through the records once, from the first on.
class PelvaneOldReader {
public:
    static PelvaneOldReader Create(const KS9OldSettings& settings); ///< reads a file or a preference
    PelvaneOldReader(Ref<Stream> stream, const KS9OldSettings& settings)
        : settings(settings),
          reader(std::move(stream)) {}
    explicit PelvaneOldReader(Bytes bytes, const KS9OldSettings& settings = {});
    void Dispose() { reader.Close(); }

    KS9OldSettings settings;
    KS9Tag currentTag;

    bool Next();
    bool ScanToTag(const String& tag); ///< from the current record on
    bool ScanToTag() { return ScanToTag(settings.tag()); }
    void ReadHeader(Keys expectedType, Keys expectedCollection); ///< throws KS9InvalidDataException for other types
    void ReadHeader(const std::array<Keys, 3>& keys) { ReadHeader(keys[1], keys[0]); }
    void ReadFooter();
    Bytes ReadRaw() { return reader.ReadBytes(INT32_MAX); }
    Bytes GetDecryptedBytes();

    /// Numbers, texts, vectors, colours and textures.
    template <class T> T Read() { return settings.encrypt ? ReadEncrypted<T>() : ReadPlain<T>(reader); }
    template <class T> T ReadEncrypted() { return PelvaneOldReader(GetDecryptedBytes()).Read<T>(); }

    /// Moves to the value of the record with the settings' tag, or throws. If no record has an empty tag, that finds
    /// the last one.
    void FindValue(const std::array<Keys, 3>& keys);

private:
    BinaryReader reader;
};

struct PelvaneOldLoad {
    template <class T> static T Load(const KS9OldSettings& settings) {
        PelvaneOldReader reader = PelvaneOldReader::Create(settings);
        reader.FindValue(KS9OldKeys::KeysFromType<T>());
        return reader.Read<T>();
    }
};

struct KS9Old {
    template <class T> static T Load(const String& identifier, const KS9OldSettings& settings) {
        return PelvaneOldLoad::Load<T>(settings.Clone(identifier));
    }
};

} // namespace UlmarEngine::SaveKit::Legacy

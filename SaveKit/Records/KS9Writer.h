#pragma once
#include "SaveKit/Format/PlainValues.h"
#include "SaveKit/Storage/KS9Stream.h"
#include "SaveKit/Types/KS9TypeManager.h"

namespace UlmarEngine {
class BoxCollider;
class CapsuleCollider;
class Material;
class Mesh;
class MeshCollider;
class SkinnedMeshRenderer;
class SphereCollider;
class Sprite;
class Transform;
} // namespace UlmarEngine

namespace UlmarEngine::SaveKit {

/// Writes one batch of records, which Save then stores in one step:
///     KS9Writer writer = KS9Writer::Create("harbour.sav");
///     writer.Write(gold, "gold");
///     writer.Write(boats, "boats");
///     writer.Save();
/// The stored data then has these records first, and behind them all its others, byte for byte; but a preference keeps
/// its others only when the identifier has a tag. A record that fails is left out whole, and a Save that fails may be
/// tried again.
class KS9Writer {
public:
    explicit KS9Writer(const KS9Settings& settings);
    static KS9Writer Create(const KS9Settings& settings) { return KS9Writer(settings); }
    static KS9Writer Create(const String& identifier) { return KS9Writer(KS9Settings(identifier)); }
    static KS9Writer Create(const String& identifier, const KS9Settings& settings) {
        return KS9Writer(settings.Clone(identifier));
    }

    KS9Settings settings;
    std::unique_ptr<KS9Stream> stream;

    // Write a record with a single value or a collection (see Shape). Without a serialiser for it they throw
    // NullReferenceException and write nothing.
    template <class C> void Write(const C& param, const String& tag) { Write(param, tag, FindTypes(param)); }
    template <class C> void Write(const C& param, const String& tag, const KS9Types& types);

    // Write a body without a header, for a value inside another. It is encrypted if the settings say so.
    template <class C> void Write(const C& param) { WriteBody(param, FindTypes(param)); }
    template <class C> void WriteBody(const C& param, const KS9Types& types);
    template <class C> void WriteEncrypted(const C& param, const KS9Types& types);

    // Single values, never encrypted. Serialisers are made of these.
#define KS9_DECLARE(name, T)                                                                                           \
    void Write(const T& value) { WritePlain(writer, value); }
    KS9_PLAIN_TYPES(KS9_DECLARE)
#undef KS9_DECLARE
    void Write(const Ref<Material>& material);
    void Write(const Ref<Mesh>& mesh);
    void Write(const Ref<Sprite>& sprite);
    void Write(const Ref<Transform>& transform);
    void Write(const Ref<BoxCollider>& collider);
    void Write(const Ref<CapsuleCollider>& collider);
    void Write(const Ref<SphereCollider>& collider);
    void Write(const Ref<MeshCollider>& collider);
    void Write(const Ref<SkinnedMeshRenderer>& renderer);
    void WriteRaw(std::span<const uint8_t> bytes);

    // To write a record by hand: the header, its body, the terminator, the length.
    void WriteHeader(const String& tag, Key collectionType, const KS9Types& types);
    void WriteHeader(Key collectionType, const KS9Types& types) { WriteHeader(settings.tag(), collectionType, types); }
    void WriteTerminator() { Write(uint8_t(Key::_Terminator)); }
    void WriteLength();

    KS9Writer CreateEncryptedWriter() const;               ///< in memory, for a body that is to be encrypted
    Bytes GetEncryptedBytes(const String& password) const; ///< encrypts all that was written

    void Delete(const String& tag) { tagsToDelete.Add(tag); } ///< takes effect with Save
    /// Copies the stored records in, except those to delete. Returns whether there were any to delete.
    bool Delete();
    /// Copies the stored records in, with that one renamed, for Save(false). Returns false, with nothing to save, if
    /// there is no such record. Save soon after this or Delete(): what another copy of the game saves between is lost.
    bool Rename(const String& oldTag, const String& newTag);
    bool Rename(const String& newTag) { return Rename(settings.tag(), newTag); }

    void Save(bool checkForOverwrite = true); ///< false leaves the stored records out
    void Dispose() { writer.Close(); }        ///< the destructor does the same

private:
    template <class C> static KS9Types FindTypes(const C& param);
    void WriteValue(const Value& value, const Ref<KS9Type>& type);
    void WriteCount(Key collection, int32_t count);
    void WriteWhole(const auto& write); // if `write` throws, removes what it has written
    void TakeBack(int64_t length);      // cuts the stream to this length
    // `copy` makes a reader copy stored records into a writer. Both return whether it has changed any record.
    bool TakeIn(const auto& copy);
    bool ChangeTakenIn(const auto& copy);

    BinaryWriter writer;
    HashSet<String> tagsToDelete;   // stored records that are still to be dropped
    int64_t lengthPosition = 0;     // where an unfinished record's length goes; 0 means there is no such record
    bool m_HoldsStoredData = false; // Delete or Rename has copied the stored records in
    int64_t m_StoredStart = 0, m_StoredEnd = 0; // the range of that data in the stream
};

/// Serialisers for the dynamic type of a single value, or for the static type of a collection's items.
template <class C> KS9Types KS9Writer::FindTypes(const C& param) {
    if constexpr (SingleValue<C>) {
        const Value value(param);
        if (IsNull(value)) throw NullReferenceException("What is null or destroyed can't be saved.");
        return KS9TypeManager::GetKS9Type(*value.GetType());
    } else {
        return KS9Types::Of<C>();
    }
}

void KS9Writer::WriteWhole(const auto& write) {
    const int64_t start = stream->stream->Position();
    try {
        write();
    } catch (...) {
        TakeBack(start);
        throw;
    }
}

template <class C> void KS9Writer::Write(const C& param, const String& tag, const KS9Types& types) {
    WriteWhole([&] {
        WriteHeader(tag, Shape<C>::kCollection, types);
        WriteBody(param, types);
        WriteTerminator();
        WriteLength();
    });
    tagsToDelete.Add(tag);
}

template <class C> void KS9Writer::WriteBody(const C& param, const KS9Types& types) {
    if (settings.encrypt) return WriteEncrypted(param, types);
    using Item = typename Shape<C>::Item;
    if constexpr (SingleValue<C>) {
        WriteValue(Value(param), types.value);
    } else if constexpr (KeyedItems<C>) {
        WriteCount(Key::_Dictionary, param.Count());
        for (auto [key, item] : param) {
            WriteValue(Value(key), types.key);
            WriteValue(Value(item), types.value);
        }
    } else {
        if constexpr (RowsOfItems<C>)
            for (int32_t number : {kRankOf2DArray, param.GetLength(0) - 1, param.GetLength(1) - 1}) Write(number);
        else
            WriteCount(Shape<C>::kCollection, param.Count());
        for (const auto& item : param) WriteValue(Value(Item(item)), types.value);
    }
}

template <class C> void KS9Writer::WriteEncrypted(const C& param, const KS9Types& types) {
    KS9Writer inner = CreateEncryptedWriter();
    inner.WriteBody(param, types);
    WriteBlock(writer, inner.GetEncryptedBytes(settings.encryptionPassword));
}

} // namespace UlmarEngine::SaveKit

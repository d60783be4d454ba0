#pragma once
#include "SaveKit/Records/KS9Data.h"
#include "SaveKit/Records/KS9Writer.h"
#include "SaveKit/Storage/KS9Cache.h"
#include <cassert>

namespace UlmarEngine::SaveKit {

/// Reads records from stored data:
///     KS9Reader reader = KS9Reader::Create("harbour.sav");
///     gold = reader.Read<int>("gold");
///     boats = reader.ReadList<String>("boats");
/// A tag that is not there is a KeyNotFoundException. A record of another type is logged, and its bytes are read as the
/// type that was asked for; if they are too few, that is an EndOfStreamException. A record says itself whether and how
/// it is encrypted; the settings bring the password.
class KS9Reader {
public:
    explicit KS9Reader(const KS9Settings& settings);
    KS9Reader(Bytes bytes, const KS9Settings& settings);
    static KS9Reader Create(const KS9Settings& settings) { return KS9Reader(settings); }
    static KS9Reader Create(const String& identifier) { return KS9Reader(KS9Settings(identifier)); }
    static KS9Reader Create(const String& identifier, const KS9Settings& settings) {
        return KS9Reader(settings.Clone(identifier));
    }
    static KS9Reader Create(Bytes bytes, const KS9Settings& settings) { return KS9Reader(std::move(bytes), settings); }
    void Dispose() { reader.Close(); } ///< the destructor does the same

    KS9Settings settings; ///< reading a mesh sets its mesh flags to those stored with it
    std::unique_ptr<KS9Stream> stream;
    KS9Tag currentTag;
    int32_t Length() const { return int32_t(m_Length); }

    // Stepping from record to record
    void Reset();
    bool Next();
    bool ScanToTag(const String& tag); ///< finds the first of that name; in a cached file, the last
    bool TagExists(const String& tag);
    bool TagExists() { return TagExists(settings.tag()); }
    KS9Header ReadHeader();

    // A single value or a collection (see Shape): from the record with that tag, or from the current position, where
    // its body lies without a header.
    template <class C> C Read(const String& tag);
    template <class C> C Read() { return Read<C>(KS9Types::Of<C>()); }
    template <class C> C Read(const KS9Types& types);
    template <class T> Array<T> ReadArray(const auto&... from) { return Read<Array<T>>(from...); }
    template <class T> Array2D<T> Read2DArray(const auto&... from) { return Read<Array2D<T>>(from...); }
    template <class K, class V> Dictionary<K, V> ReadDictionary(const auto&... from) {
        return Read<Dictionary<K, V>>(from...);
    }
    template <class T> List<T> ReadList(const auto&... from) { return Read<List<T>>(from...); }
    template <class T> HashSet<T> ReadHashSet(const auto&... from) { return Read<HashSet<T>>(from...); }
    template <class T> Queue<T> ReadQueue(const auto&... from) { return Read<Queue<T>>(from...); }
    template <class T> Stack<T> ReadStack(const auto&... from) { return Read<Stack<T>>(from...); }

    // Fill a component that exists, or an array or list of them.
    template <class C> void ReadInto(const String& tag, const C& c);
    template <class C> void ReadInto(const C& c) { ReadInto(KS9Types::Of<C>(), c); }
    template <class C> void ReadInto(const KS9Types& types, const C& c);

    // Single values, never encrypted. Serialisers are made of these.
#define KS9_DECLARE(name, T)                                                                                           \
    T Read_##name() { return ReadPlain<T>(reader); }
    KS9_PLAIN_TYPES(KS9_DECLARE)
#undef KS9_DECLARE
    Ref<Material> Read_Material();
    Ref<Mesh> Read_Mesh();
    Ref<Sprite> Read_Sprite();
    void Read_Transform(const Ref<Transform>& transform);
    void Read_BoxCollider(const Ref<BoxCollider>& collider);
    void Read_CapsuleCollider(const Ref<CapsuleCollider>& collider);
    void Read_SphereCollider(const Ref<SphereCollider>& collider);
    void Read_MeshCollider(const Ref<MeshCollider>& collider);
    void Read_SkinnedMeshRenderer(const Ref<SkinnedMeshRenderer>& renderer);

    // All records. Where some share a tag, the last one counts.
    KS9Data ReadAll();
    Dictionary<String, KS9Header> ReadAllHeaders();
    Array<String> GetTags(); ///< of the records from the current position on
    Bytes ReadRaw() { return reader.ReadBytes(Length()); }
    void CacheFile();

    // Copy the stored records into a writer, for its Delete and Rename. Return false if none had such a tag.
    bool DeleteTags(const HashSet<String>& tags, KS9Writer& writer);
    bool RenameTag(const String& oldTag, const String& newTag, KS9Writer& writer);

private:
    /// During its lifetime the record's header says whether bodies are encrypted; otherwise the settings do.
    struct InRecord {
        InRecord(KS9Reader& reader, const KS9Header& header) : reader(reader) {
            assert(!reader.m_Header && "Records don't nest.");
            reader.m_Header = header;
        }
        ~InRecord() { reader.m_Header.reset(); }
        KS9Reader& reader;
    };
    KS9Header ProcessHeader(Key expectedCollectionType, const KS9Types& expected, const String& tag);
    void CheckEnd() const; ///< throws if the value was read on into the next record
    std::optional<EncryptionType> GetEncryption() const;
    KS9Reader GetEncryptedReader();

    template <class T> T ReadItem(const Ref<KS9Type>& type) {
        if (type) return Unbox<T>(type->Read(*this));
        LogMissingSerialiser(TypeOf<T>());
        return T{};
    }
    static void LogMissingSerialiser(const Type& type);
    int32_t ReadCount(Key collection);
    std::pair<int32_t, int32_t> ReadLengths(); // rows and columns
    int64_t CountBytesLeft() const { return m_Length - stream->stream->Position(); }

    Value ReadAnyBody(const KS9Header& header, int64_t end);
    KS9Data::Collection ReadItems(Key collection, const KS9Types& types);
    KS9Data::Collection ReadAnyArray(const KS9Types& types, int64_t end);
    void Copy(int64_t start, int64_t end, KS9Writer& writer);

    BinaryReader reader;
    const int64_t m_Length;
    Ref<KS9CachedFile> cachedFile;
    std::optional<KS9Header> m_Header;
};

template <class C> C KS9Reader::Read(const String& tag) {
    const KS9Types types = KS9Types::Of<C>();
    const InRecord inRecord(*this, ProcessHeader(Shape<C>::kCollection, types, tag));
    C value = Read<C>(types);
    CheckEnd();
    return value;
}

template <class C> C KS9Reader::Read(const KS9Types& types) {
    if (GetEncryption()) return GetEncryptedReader().Read<C>(types);
    using Item = typename Shape<C>::Item;
    if constexpr (SingleValue<C>) {
        return ReadItem<C>(types.value);
    } else if constexpr (RowsOfItems<C>) {
        const auto [rows, columns] = ReadLengths();
        Array<Item> items;
        while (items.Count() < rows * columns) items.Add(ReadItem<Item>(types.value));
        return C(rows, columns, std::move(items));
    } else {
        C items;
        for (int32_t left = ReadCount(Shape<C>::kCollection); left > 0; --left) {
            if constexpr (KeyedItems<C>) {
                const auto key = ReadItem<typename Shape<C>::ItemKey>(types.key);
                items.Add(key, ReadItem<Item>(types.value));
            } else {
                Shape<C>::Add(items, ReadItem<Item>(types.value));
            }
        }
        return items;
    }
}

template <class C> void KS9Reader::ReadInto(const String& tag, const C& c) {
    const KS9Types types = KS9Types::Of<C>();
    const InRecord inRecord(*this, ProcessHeader(Shape<C>::kCollection, types, tag));
    ReadInto(types, c);
    CheckEnd();
}

template <class C> void KS9Reader::ReadInto(const KS9Types& types, const C& c) {
    if (GetEncryption()) return GetEncryptedReader().ReadInto(types, c);
    if constexpr (!SingleValue<C>)
        for (int32_t i = 0, count = ReadCount(Shape<C>::kCollection); i < count; ++i) ReadInto(types, c[i]);
    else if (types.value)
        types.value->Read(*this, c);
    else
        LogMissingSerialiser(TypeOf<typename C::Class>());
}

} // namespace UlmarEngine::SaveKit

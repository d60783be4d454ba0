// Reads records whose types are known only from their headers.
#include "SaveKit/Records/KS9Reader.h"

namespace UlmarEngine::SaveKit {

KS9Data KS9Reader::ReadAll() {
    KS9Data data;
    for (Reset(); Next();) {
        const KS9Header header = ReadHeader();
        if (header.collectionType > Key::_Stack && header.collectionType != Key::_Null) continue;
        const InRecord inRecord(*this, header);
        data.Add(currentTag.tag, ReadAnyBody(header, currentTag.nextTagPosition - int64_t(sizeof Key::_Terminator)));
    }
    return data;
}

Value KS9Reader::ReadAnyBody(const KS9Header& header, int64_t end) {
    if (GetEncryption()) {
        KS9Reader inner = GetEncryptedReader();
        return inner.ReadAnyBody(header, inner.m_Length);
    }
    KS9Types types = KS9TypeManager::GetKS9Type(header.valueType);
    if (header.collectionType == Key::_Dictionary) types.key = KS9TypeManager::GetKS9Type(header.keyType);
    if (header.collectionType == Key::_Null || !types.value) return ReadItem<Value>(types.value);
    return header.collectionType == Key::_NativeArray ? ReadAnyArray(types, end)
                                                      : ReadItems(header.collectionType, types);
}

KS9Data::Collection KS9Reader::ReadItems(Key collection, const KS9Types& types) {
    KS9Data::Collection result = {collection};
    for (int32_t left = ReadCount(collection); left > 0; --left) {
        if (collection == Key::_Dictionary) result.items.Add(ReadItem<Value>(types.key));
        result.items.Add(ReadItem<Value>(types.value));
    }
    return result;
}

static void DestroyIfEngineObject(const Value& value) {
    if (!value.Is<AnyRef>()) return;
    const Ref<Object> object = Ref<ScriptObject>(value.Get<AnyRef>()).As<Object>();
    const Ref<Component> component = object.As<Component>();
    Object::DestroyImmediate(component ? Ref<Object>(component->gameObject()) : object);
}

/// Arrays of one and of two dimensions share a key, and the rank of the latter looks like a count of two items. It is a
/// count only if two items fill the body exactly.
KS9Data::Collection KS9Reader::ReadAnyArray(const KS9Types& types, int64_t end) {
    Stream& bytes = *stream->stream;
    const int64_t start = bytes.Position();
    const bool mayHaveRows = end - start >= 3 * int64_t(sizeof(int32_t)) && Read_int() == kRankOf2DArray;
    if (!mayHaveRows) {
        bytes.SetPosition(start);
        return ReadItems(Key::_NativeArray, types);
    }

    KS9Data::Collection pair = {Key::_NativeArray};
    try {
        while (pair.items.Count() < 2) pair.items.Add(ReadItem<Value>(types.value));
        if (bytes.Position() == end) return pair;
    } catch (const Exception&) {} // two upper bounds, read as items of another type
    for (const Value& item : pair.items) DestroyIfEngineObject(item);

    bytes.SetPosition(start);
    const auto rows = Read<Array2D<Value>>(types);
    return {Key::_NativeArray, Array<Value>(rows.begin(), rows.end()), std::pair(rows.GetLength(0), rows.GetLength(1))};
}

} // namespace UlmarEngine::SaveKit

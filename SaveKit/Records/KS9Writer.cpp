/*
 * Builds records in a stream and stores them as one batch, merged with what is already saved. A
 * record goes out as header, body, terminator and length, and lengthPosition is non-zero between
 * WriteHeader and WriteLength. Tags gather in tagsToDelete until Delete or Save copies the stored
 * records in without them. Once Delete or Rename has taken the stored data in, m_StoredStart and
 * m_StoredEnd bound it in the stream, and later changes rewrite it from there.
 */
#include "SaveKit/Records/KS9Writer.h"
#include "SaveKit/Records/KS9Reader.h"
#include "SaveKit/Security/PelvaneSecurity.h"
#include "ScriptApi/Services/Debug.h"
#include <cassert>

namespace UlmarEngine::SaveKit {

// Members are initialised in the order the class declares them. The writer works on the stream's
// inner stream, so it must stay declared after it.
KS9Writer::KS9Writer(const KS9Settings& settings)
    : settings(settings),
      stream(KS9Stream::Create(settings, Operation::Write)),
      writer(stream->stream) {}

// ---- records

void KS9Writer::WriteHeader(const String& tag, Key collectionType, const KS9Types& types) {
    // Checked before the first byte goes out, so a missing serialiser leaves the stream untouched.
    // A dictionary needs one for its keys too.
    if (!types.value || (collectionType == Key::_Dictionary && !types.key))
        throw NullReferenceException("'" + tag +
                                     "' can't be saved: its type has no serialiser. Add one to KS9TypeManager.");
    Write(uint8_t(Key::_Tag));
    Write(tag);
    // The zero written next holds the place until WriteLength fills it in. The key byte and the
    // tag come before it, so this position can't be 0, which is free to mean "no open record".
    lengthPosition = stream->stream->Position();
    Write(int32_t(0));

    if (settings.encrypt)
        Write(uint8_t(settings.encryptionType == EncryptionType::Obfuscate ? Key::_Obfuscate : Key::_Encrypt));
    if (collectionType != Key::_Null) Write(uint8_t(collectionType));
    Write(kHashMarker);
    Write(types.value->hash);
    if (types.key) Write(types.key->hash);
}

void KS9Writer::WriteLength() {
    assert(lengthPosition != 0 && "WriteHeader comes first.");
    Stream& bytes = *stream->stream;
    const int64_t end = bytes.Position();
    bytes.SetPosition(lengthPosition);
    // The length counts what follows its own four bytes: with the field at 10 and the end at 50 it
    // is 50 - 10 - 4 = 36.
    Write(int32_t(end - lengthPosition - int64_t(sizeof(int32_t))));
    bytes.SetPosition(end);
    lengthPosition = 0;
}

void KS9Writer::WriteCount(Key collection, int32_t count) {
    for (int i = 0; i < CountReservedBytes(collection); ++i) Write(uint8_t(0));
    Write(count);
}

void KS9Writer::WriteValue(const Value& value, const Ref<KS9Type>& type) {
    if (type) return type->Write(value, *this);
    Debug::LogError("Save kit: a " + (value == nullptr ? "null" : value.GetType()->name) +
                    " has no serialiser, and is left out.");
}

void KS9Writer::WriteRaw(std::span<const uint8_t> bytes) {
    if (!bytes.empty()) stream->stream->Write(bytes.data(), int(bytes.size()));
}

// ---- encryption

KS9Writer KS9Writer::CreateEncryptedWriter() const {
    KS9Settings inner(SaveLocation::Memory);
    // WriteBody encrypts whenever this flag is set, so an inner writer that kept it would call
    // WriteEncrypted without end.
    inner.encrypt = false;
    // GetEncryptedBytes is called on the inner writer and picks the cipher from that writer's
    // settings.
    inner.encryptionType = settings.encryptionType;
    return KS9Writer(inner);
}

Bytes KS9Writer::GetEncryptedBytes(const String& password) const {
    using namespace PelvaneSecurity;
    if (settings.encryptionType == EncryptionType::Obfuscate)
        return Obfuscator::Obfuscate(stream->ReadAllBytes(), password);
    return AESEncryptor(password, AESBits::BITS128).Encrypt(stream->ReadAllBytes());
}

// ---- the stored data

void KS9Writer::TakeBack(int64_t length) {
    stream->stream->SetLength(length);
    stream->stream->SetPosition(length);
    lengthPosition = 0;
}

bool KS9Writer::TakeIn(const auto& copy) {
    if (m_HoldsStoredData) return ChangeTakenIn(copy);
    const int64_t start = stream->stream->Position();
    bool hasChanged = false;
    // If the copy throws, WriteWhole cuts the stream back and the range below stays unset, so the
    // call can be repeated.
    WriteWhole([&] { hasChanged = copy(KS9Reader(settings), *this); });
    m_StoredStart = start;
    m_StoredEnd = stream->stream->Position();
    return hasChanged;
}

/// Applies `copy` to the stored records that the stream holds. What was written since moves in front of them, as in
/// any save.
bool KS9Writer::ChangeTakenIn(const auto& copy) {
    const Bytes all = stream->ReadAllBytes();
    assert(m_StoredStart <= m_StoredEnd && m_StoredEnd <= all.Count());
    const auto part = [&](int64_t start, int64_t end) { return Bytes(all.begin() + start, all.begin() + end); };
    // The result is built in a separate writer, because the stream must stay as it is if nothing
    // changes or the copy throws.
    KS9Writer changed{KS9Settings(SaveLocation::Memory)};
    if (!copy(KS9Reader(part(m_StoredStart, m_StoredEnd), settings), changed)) return false;

    Stream& bytes = *stream->stream;
    const auto overwrite = [&](int64_t start, const Bytes& first, const Bytes& second) {
        bytes.SetPosition(start);
        WriteRaw(first);
        WriteRaw(second);
        bytes.SetLength(bytes.Position());
    };
    const Bytes later = part(m_StoredEnd, all.Count());
    try {
        // With stored data at 100 to 400, 50 later bytes and a changed copy of 350, the later
        // bytes move to 100 and the copy to 150, ending at 500.
        overwrite(m_StoredStart, later, changed.stream->ReadAllBytes());
    } catch (...) {
        // Puts the whole earlier content back, so that the old range still fits the stream.
        overwrite(0, all, {});
        throw;
    }
    m_StoredStart += later.Count();
    m_StoredEnd = bytes.Position();
    return true;
}

bool KS9Writer::Delete() {
    const bool hasDropped =
        TakeIn([&](KS9Reader stored, KS9Writer& writer) { return stored.DeleteTags(tagsToDelete, writer); });
    // Set only after the copy has succeeded. After an exception the tags are still listed and the
    // next attempt starts afresh.
    m_HoldsStoredData = true;
    tagsToDelete.Clear();
    return hasDropped;
}

bool KS9Writer::Rename(const String& oldTag, const String& newTag) {
    if (tagsToDelete.Count() != 0) Delete(); // a record to delete may have the new name
    const bool isRenamed =
        TakeIn([&](KS9Reader stored, KS9Writer& writer) { return stored.RenameTag(oldTag, newTag, writer); });
    // A rename that finds nothing must not clear the flag that an earlier Delete has set.
    m_HoldsStoredData |= isRenamed;
    return isRenamed;
}

void KS9Writer::Save(bool checkForOverwrite) {
    if (lengthPosition != 0) throw InvalidOperationException("A record is unfinished. Call WriteLength before Save.");
    // Held until the function returns, so that reading the stored records and storing the merged
    // result happen under one lock.
    const auto lock = stream->Lock();
    if (m_HoldsStoredData) {
        if (tagsToDelete.Count() != 0) Delete(); // tags that were written or deleted since
        // The stream already contains the stored records, so it replaces the data whatever
        // settings.fileMode says.
        return stream->Store(KS9FileMode::Create);
    }
    if (!checkForOverwrite || !stream->MayRequireOverwrite()) return stream->Store(settings.fileMode);

    // The stored records are copied in for this call only: by the next Save they may be out of date.
    const int64_t ownLength = stream->stream->Position();
    WriteWhole([&] {
        // tagsToDelete also lists each tag written with Write, so old versions of those records
        // are left out here. The list isn't cleared, as a later Save copies the stored records
        // afresh.
        KS9Reader(settings).DeleteTags(tagsToDelete, *this);
        stream->Store(KS9FileMode::Create);
    });
    TakeBack(ownLength);
}

} // namespace UlmarEngine::SaveKit

#include "SaveKit/Records/KS9Reader.h"
#include "SaveKit/Security/PelvaneSecurity.h"
#include "SaveKit/Settings/KS9GlobalSettings.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::SaveKit {

KS9Reader::KS9Reader(const KS9Settings& settings)
    : settings(settings),
      stream(KS9Stream::Create(settings, Operation::Read)),
      reader(stream->stream),
      m_Length(stream->stream->Length()),
      cachedFile(KS9Cache::GetCachedFile(settings)) {}

KS9Reader::KS9Reader(Bytes bytes, const KS9Settings& settings)
    : settings(settings),
      stream(KS9Stream::Create(std::move(bytes))),
      reader(stream->stream),
      m_Length(stream->stream->Length()) {}

// ---- finding records

void KS9Reader::Reset() {
    stream->stream->SetPosition(0);
    currentTag = {.isNull = true};
}

bool KS9Reader::Next() {
    const int64_t position = currentTag.nextTagPosition;
    if (position >= m_Length) return false;
    if (ReadRecordStart(stream->stream, currentTag)) return true;
    if (position == 0) return false;

    // Values are full of zeros, and a damaged length easily leads to one. Taken for the end, it would hide the records
    // behind it, and the next save would drop them.
    stream->stream->SetPosition(position - 1);
    if (Key(Read_byte()) != Key::_Terminator)
        throw KS9InvalidDataException("the record '" + currentTag.tag + "' doesn't end where it says");
    return false;
}

bool KS9Reader::ScanToTag(const String& tag) {
    if (const KS9Tag cached = cachedFile ? cachedFile->GetTag(tag) : KS9Tag{.isNull = true}; !cached.isNull) {
        currentTag = {.nextTagPosition = cached.position};
        try { // the cache is stale if another program, or another path to the file, has changed it
            if (Next() && currentTag.tag == tag) return true;
        } catch (const Exception&) {}
    }
    for (Reset(); Next();)
        if (currentTag.tag == tag) return true;
    return false;
}

bool KS9Reader::TagExists(const String& tag) {
    const bool exists = ScanToTag(tag);
    Reset();
    return exists;
}

Array<String> KS9Reader::GetTags() {
    Array<String> tags;
    while (Next()) tags.Add(currentTag.tag);
    return tags;
}

void KS9Reader::CacheFile() {
    cachedFile = KS9Cache::AddNewCachedFile(settings);
    for (Reset(); Next();)
        cachedFile->AddOrUpdateTag(currentTag.tag, currentTag.position, currentTag.settingsPosition,
                                   currentTag.nextTagPosition);
}

// ---- headers

static int32_t GetHashOfKey(uint8_t key) {
    const Ref<KS9Type> type = KS9TypeManager::GetKS9Type(key);
    if (!type) throw KS9InvalidDataException("no type has the key " + std::to_string(key));
    return type->hash;
}

KS9Header KS9Reader::ReadHeader() {
    KS9Header header;
    for (;;) {
        const uint8_t byte = Read_byte();
        if (byte == kHashMarker || byte <= kLastTypeKey) { // ends the header; of a dictionary, this is the keys' type
            int32_t& hash = header.collectionType == Key::_Dictionary ? header.keyType : header.valueType;
            hash = byte == kHashMarker ? Read_int() : GetHashOfKey(byte);
            return header;
        }
        if (byte <= kLastCollectionKey) header.collectionType = Key(byte);
        if (Key(byte) == Key::_Dictionary) {
            const uint8_t valueKey = Read_byte();
            header.valueType = valueKey == kHashMarker ? Read_int() : GetHashOfKey(valueKey);
            if (valueKey != kHashMarker) continue;
            header.keyType = Read_int();
            return header;
        }
        if (Key(byte) == Key::_Encrypt)
            header.encryption = EncryptionType::AES128;
        else if (Key(byte) == Key::_Obfuscate)
            header.encryption = EncryptionType::Obfuscate;
        else if (byte > kLastCollectionKey && Key(byte) != Key::_Terminator)
            throw KS9InvalidDataException("the header of '" + currentTag.tag + "' has the byte " +
                                          std::to_string(byte));
    }
}

Dictionary<String, KS9Header> KS9Reader::ReadAllHeaders() {
    Dictionary<String, KS9Header> headers;
    for (Reset(); Next();) headers.Set(currentTag.tag, ReadHeader());
    return headers;
}

KS9Header KS9Reader::ProcessHeader(Key expectedCollectionType, const KS9Types& expected, const String& tag) {
    if (!ScanToTag(tag))
        throw KeyNotFoundException("'" + settings.filenameData.playerPrefsPath + "' has no tag '" + tag +
                                   "'. Ask KS9::Exists first.");
    const KS9Header header = ReadHeader();
    const auto logError = [&](const char* problem) { Debug::LogError("Save kit: the tag '" + tag + "' " + problem); };
    if (!expected.value) logError("is asked for as a type that has no serialiser.");
    if (header.collectionType != expectedCollectionType)
        logError(expectedCollectionType == Key::_Null ? "holds a collection, not a single value."
                                                      : "doesn't hold that kind of collection.");
    if (expected.key && expected.key->hash != header.keyType) logError("has keys of another type.");
    if (expected.value && expected.value->hash != header.valueType) logError("holds another type.");
    return header;
}

void KS9Reader::CheckEnd() const {
    if (stream->stream->Position() >= currentTag.nextTagPosition)
        throw EndOfStreamException("The tag '" + currentTag.tag + "' ends before the value that is asked for.");
}

// ---- bodies

void KS9Reader::LogMissingSerialiser(const Type& type) {
    Debug::LogError("Save kit: a " + type.name + " has no serialiser, and can't be loaded.");
}

std::optional<EncryptionType> KS9Reader::GetEncryption() const {
    if (m_Header) return m_Header->encryption;
    return settings.encrypt ? std::optional(settings.encryptionType) : std::nullopt;
}

KS9Reader KS9Reader::GetEncryptedReader() {
    using namespace PelvaneSecurity;
    KS9Settings inner(SaveLocation::Memory);
    inner.encrypt = false;
    const String& password = settings.encryptionPassword;
    if (GetEncryption() == EncryptionType::Obfuscate)
        return {Obfuscator::Obfuscate(ReadBlock(reader), password), inner};
    return {AESEncryptor(password, AESBits::BITS128).Decrypt(ReadBlock(reader)), inner};
}

// Every item takes at least a byte, so a count that exceeds the bytes left is damage.

int32_t KS9Reader::ReadCount(Key collection) {
    for (int i = 0; i < CountReservedBytes(collection); ++i) Read_byte();
    const int32_t count = Read_int();
    if (count < 0 || count > CountBytesLeft())
        throw KS9InvalidDataException("it can't hold " + std::to_string(count) + " items");
    return count;
}

std::pair<int32_t, int32_t> KS9Reader::ReadLengths() {
    if (const int32_t rank = Read_int(); rank != kRankOf2DArray)
        Debug::LogError("Save kit: an array of two dimensions was asked for, but this one has " + std::to_string(rank) +
                        ".");
    const int64_t rows = int64_t(Read_int()) + 1, columns = int64_t(Read_int()) + 1;
    if (std::min(rows, columns) < 0 || std::max(rows, columns) > INT32_MAX || rows * columns > CountBytesLeft())
        throw KS9InvalidDataException("it can't hold " + std::to_string(rows) + " rows of " + std::to_string(columns));
    return {rows, columns};
}

// ---- copying

void KS9Reader::Copy(int64_t start, int64_t end, KS9Writer& writer) {
    const bool isFast = settings.optimizeMode == OptimizeMode::Fast;
    const int64_t pieceSize = isFast ? INT32_MAX : std::max(KS9GlobalSettings::defaultBufferSize, 1);
    stream->stream->SetPosition(start);
    for (int64_t at = start; at < end; at += pieceSize) {
        const int size = int(std::min(pieceSize, end - at));
        const Bytes piece = reader.ReadBytes(size);
        if (piece.Count() != size) throw EndOfStreamException("The saved data has become shorter while it was copied.");
        writer.WriteRaw(piece);
    }
}

bool KS9Reader::DeleteTags(const HashSet<String>& tags, KS9Writer& writer) {
    bool hasDropped = false;
    int64_t keptStart = 0, keptEnd = 0; // a run of adjacent records, copied in one go
    for (Reset(); Next(); keptEnd = currentTag.nextTagPosition) {
        if (currentTag.nextTagPosition > m_Length)
            throw KS9InvalidDataException("the record '" + currentTag.tag + "' is cut short");
        if (!tags.Contains(currentTag.tag)) continue;
        Copy(keptStart, keptEnd, writer);
        keptStart = currentTag.nextTagPosition;
        hasDropped = true;
    }
    Copy(keptStart, keptEnd, writer);
    return hasDropped;
}

bool KS9Reader::RenameTag(const String& oldTag, const String& newTag, KS9Writer& writer) {
    if (!ScanToTag(oldTag)) return false;
    const int64_t renamed = currentTag.position;
    int64_t keptStart = 0;
    for (Reset(); Next();) {
        if (currentTag.position == renamed) {
            Copy(keptStart, renamed, writer);
            writer.Write(uint8_t(Key::_Tag));
            writer.Write(newTag);
            keptStart = currentTag.settingsPosition -
                        int64_t(sizeof(int32_t)); // the record's length field, which doesn't change
        } else if (currentTag.tag == newTag) {
            Copy(keptStart, currentTag.position, writer); // drops the record that had the new name
            keptStart = currentTag.nextTagPosition;
        }
    }
    Copy(keptStart, m_Length, writer);
    return true;
}

} // namespace UlmarEngine::SaveKit

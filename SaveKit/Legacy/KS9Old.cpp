#include "SaveKit/Legacy/KS9Old.h"
#include "SaveKit/Security/Quorvel.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Base64.h"
#include "ScriptCore/File.h"
#include "ScriptCore/FileStream.h"
#include "ScriptCore/MemoryStream.h"
#include <algorithm>

namespace UlmarEngine::SaveKit::Legacy {

/// The names of types, indexed by their keys.
constexpr std::string_view kTypeNames[] = {"System.Byte",
                                           "System.String",
                                           "System.Int32",
                                           "System.UInt32",
                                           "System.Int16",
                                           "System.UInt16",
                                           "System.Single",
                                           "System.Int64",
                                           "System.Double",
                                           "System.Boolean",
                                           "UlmarEngine.Vector2",
                                           "UlmarEngine.Vector3",
                                           "UlmarEngine.Vector4",
                                           "UlmarEngine.Color",
                                           "UlmarEngine.Quaternion",
                                           "UlmarEngine.Mesh",
                                           "UlmarEngine.Transform",
                                           "UlmarEngine.Texture2D",
                                           "(any object)",
                                           "System.Char",
                                           "System.UInt64",
                                           "UlmarEngine.SphereCollider",
                                           "UlmarEngine.BoxCollider",
                                           "UlmarEngine.CapsuleCollider",
                                           "UlmarEngine.MeshCollider"};
static_assert(std::size(kTypeNames) == size_t(Keys::mMeshCollider) + 1);

Keys KS9OldKeys::KeyFromType(const Type& type) {
    if (type.kind == TypeKind::Array) return Keys::mNativeArray;
    if (type.kind == TypeKind::List) return Keys::mList;
    const auto found = std::ranges::find(kTypeNames, (type.element ? *type.element : type).name);
    return found != std::end(kTypeNames) ? Keys(found - kTypeNames) : Keys::mNull;
}

const Type* KS9OldKeys::TypeFromKey(Keys key) {
    return size_t(key) < std::size(kTypeNames) ? Type::Find(kTypeNames[size_t(key)]) : nullptr;
}

PelvaneOldReader::PelvaneOldReader(Bytes bytes, const KS9OldSettings& settings)
    : PelvaneOldReader(New<MemoryStream>(std::move(bytes)), settings) {}

/// Without the zeros behind the last record: the old writer stored its whole buffer. Zeros within the record's length
/// belong to its value.
static Bytes LoadPreference(const String& key) {
    const Bytes buffer = FromBase64String(PlayerPrefs::GetString(key));
    const Ref<Stream> stream = New<MemoryStream>(buffer);
    KS9Tag record;
    try {
        bool hasRecord = true;
        while (hasRecord && record.nextTagPosition < buffer.Count()) hasRecord = ReadRecordStart(stream, record);
    } catch (const Exception&) {} // damage is reported when a record behind it is looked for
    int length = buffer.Count();
    while (length > record.nextTagPosition && buffer[length - 1] == 0) --length;
    return Bytes(buffer.begin(), buffer.begin() + length);
}

PelvaneOldReader PelvaneOldReader::Create(const KS9OldSettings& settings) {
    const PelvaneOldFilenameData& name = settings.filenameData;
    if (settings.saveLocation == SaveLocation::PlayerPrefs)
        return PelvaneOldReader(LoadPreference(name.playerPrefsPath), settings);
    if (settings.saveLocation != SaveLocation::File)
        throw NullReferenceException("The settings name no save location that there is.");
    name.RequirePlaceOnDisk();
    if (settings.optimizeMode == OptimizeMode::Fast)
        return PelvaneOldReader(File::ReadAllBytes(name.filePath), settings);
    return {New<FileStream>(name.filePath, FileMode::Open), settings};
}

bool PelvaneOldReader::Next() {
    if (currentTag.nextTagPosition >= reader.BaseStream()->Length()) return false;
    if (!ReadRecordStart(reader.BaseStream(), currentTag)) throw KS9InvalidDataException("a record begins with a zero");
    return true;
}

bool PelvaneOldReader::ScanToTag(const String& tag) {
    while (Next())
        if (currentTag.tag == tag) return true;
    return false;
}

void PelvaneOldReader::FindValue(const std::array<Keys, 3>& keys) {
    if (!ScanToTag() && settings.filenameData.HasTag())
        throw KeyNotFoundException("'" + settings.filenameData.playerPrefsPath + "' has no tag '" + settings.tag() +
                                   "'.");
    ReadHeader(keys);
}

void PelvaneOldReader::ReadHeader(Keys expectedType, Keys expectedCollection) {
    bool isEncrypted = false, isOtherCollection = false;
    uint8_t byte = reader.Read<uint8_t>();
    for (; byte > kLastTypeKey; byte = reader.Read<uint8_t>()) {
        if (byte <= kLastCollectionKey) {
            settings.arrayID = Keys(byte);
            isOtherCollection |= settings.arrayID != expectedCollection;
        } else if (Keys(byte) == Keys::mEncrypt) {
            isEncrypted = true;
        } else if (Keys(byte) != Keys::mTerminator) {
            throw KS9InvalidDataException("a header has the byte " + std::to_string(byte));
        }
    }
    settings.typeID = Keys(byte);
    settings.encrypt = isEncrypted;
    if (settings.typeID != expectedType || isOtherCollection)
        throw KS9InvalidDataException("'" + currentTag.tag + "' holds another type");
}

void PelvaneOldReader::ReadFooter() {
    if (Keys(reader.Read<uint8_t>()) != Keys::mTerminator)
        throw KS9InvalidDataException("'" + currentTag.tag + "' has no end");
}

Bytes PelvaneOldReader::GetDecryptedBytes() {
    return Quorvel::AESEncryptor(settings.encryptionPassword, AESBits::BITS128).Decrypt(ReadBlock(reader));
}

} // namespace UlmarEngine::SaveKit::Legacy

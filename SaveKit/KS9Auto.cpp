#include "SaveKit/KS9Auto.h"
#include "SaveKit/KS9.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/SphereCollider.h"
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine::SaveKit {

// Suffixes of the records' tags. Stored saves have them, so they don't change.
constexpr const char *kPosition = "_position", *kRotation = "_rotation", *kScale = "_scale", *kMesh = "_mesh";
constexpr const char *kSphere = "_sphereCollider", *kBox = "_boxCollider", *kCapsule = "_capsuleCollider";
constexpr const char* kMeshCollider = "_meshCollider";

void KS9Auto::Describe(Description<KS9Auto>& type) {
    type.Class<ScriptBehaviour>("KS9Auto");
    type.Field("saveOnDisable", &KS9Auto::saveOnDisable);
    type.Field("saveOnInterval", &KS9Auto::saveOnInterval);
    type.Field("saveInterval", &KS9Auto::saveInterval);
    type.Field("loadOnEnable", &KS9Auto::loadOnEnable);
    type.Field("loadOnAwake", &KS9Auto::loadOnAwake);
    type.Field("loadOnStart", &KS9Auto::loadOnStart);
    type.Field("isPlayMaker", &KS9Auto::isPlayMaker);
    type.Field("uniqueTag", &KS9Auto::uniqueTag);
    type.Field("savePosition", &KS9Auto::savePosition);
    type.Field("saveRotation", &KS9Auto::saveRotation);
    type.Field("saveScale", &KS9Auto::saveScale);
    type.Field("saveMesh", &KS9Auto::saveMesh);
    type.Field("saveSphereCollider", &KS9Auto::saveSphereCollider);
    type.Field("saveBoxCollider", &KS9Auto::saveBoxCollider);
    type.Field("saveCapsuleCollider", &KS9Auto::saveCapsuleCollider);
    type.Field("saveMeshCollider", &KS9Auto::saveMeshCollider);
    type.Field("saveFile", &KS9Auto::saveFile);
    type.Field("saveLocation", &KS9Auto::saveLocation);
    type.Field("encrypt", &KS9Auto::encrypt);
    type.Field("encryptionPassword", &KS9Auto::encryptionPassword);
    type.Field("webUsername", &KS9Auto::webUsername);
    type.Field("webPassword", &KS9Auto::webPassword);
    type.Method("Awake", &KS9Auto::Awake);
    type.Method("OnEnable", &KS9Auto::OnEnable);
    type.Method("Start", &KS9Auto::Start);
    type.Method("OnDisable", &KS9Auto::OnDisable);
    type.Method("OnApplicationQuit", &KS9Auto::OnApplicationQuit);
    type.Method("Save", &KS9Auto::Save);
    type.Method("Load", &KS9Auto::Load);
}

// ---- damage

/// Cuts the stored data off before its first damaged record. All of it is kept under another name.
static void CutOffDamage(KS9Settings storage, const KS9InvalidDataException& damage) {
    storage.SetTag("");
    const String& name = storage.filenameData.playerPrefsPath;
    String aside = name + ".damaged";
    while (KS9::Exists(aside, storage)) aside += "+"; // an earlier one stays
    Debug::LogError("Save kit: '" + name + "' is kept as '" + aside + "', and goes on without what can't be read. " +
                    damage.what());

    const Bytes stored = KS9Reader(storage).ReadRaw();
    KS9::SaveRaw(stored, aside, storage);
    KS9Reader reader(stored, storage);
    int64_t soundLength = 0;
    try {
        while (reader.Next()) {
            const int64_t end = reader.currentTag.nextTagPosition;
            if (end > reader.Length() || Key(stored[int(end - 1)]) != Key::_Terminator) break;
            soundLength = end;
        }
    } catch (const KS9InvalidDataException&) {}
    KS9::SaveRaw(Bytes(stored.begin(), stored.begin() + soundLength), name, storage);
}

/// The saved records, whose tags are found without a scan until the file changes.
static KS9Reader OpenSaved(const KS9Settings& storage) {
    KS9Reader saved(storage);
    try {
        if (!KS9Cache::GetCachedFile(storage)) saved.CacheFile();
    } catch (const KS9InvalidDataException&) {} // the records before the damage are found
    return saved;
}

/// Whether the stored data has all of the writer's records already, byte for byte.
static bool IsStored(const KS9Writer& writer) {
    if (!writer.stream->MayRequireOverwrite()) return false;
    const auto readRecord = [](KS9Reader& reader) {
        reader.stream->stream->SetPosition(reader.currentTag.position);
        return BinaryReader(reader.stream->stream)
            .ReadBytes(int(reader.currentTag.nextTagPosition - reader.currentTag.position));
    };
    try {
        KS9Reader stored = OpenSaved(writer.settings), written(writer.stream->ReadAllBytes(), writer.settings);
        while (written.Next())
            if (!stored.ScanToTag(written.currentTag.tag) || readRecord(stored) != readRecord(written)) return false;
        return true;
    } catch (const KS9InvalidDataException&) { return false; } // Store deals with damage
}

/// Damaged data would keep out every later save, and the game has no code that could mend it.
static void Store(KS9Writer& writer) {
    try {
        writer.Save();
    } catch (const KS9InvalidDataException& damage) {
        CutOffDamage(writer.settings, damage);
        writer.Save();
    }
}

static void LogFailure(const auto& action) {
    try {
        action();
    } catch (const Exception& exception) { Debug::LogException(exception); }
}

// ---- timing

void KS9Auto::Awake() {
    InitializeSettings();
    if (isPlayMaker) return;
    if (saveOnInterval) mRoutine = StartCoroutine(SaveRoutine());
    if (loadOnAwake) Load();
}

void KS9Auto::OnEnable() {
    if (isPlayMaker) return;
    if (saveOnInterval && mRoutine == Coroutine()) mRoutine = StartCoroutine(SaveRoutine());
    if (loadOnEnable) Load();
}

void KS9Auto::Start() {
    m_HasStarted = true;
    if (!isPlayMaker && loadOnStart) Load();
}

void KS9Auto::OnDisable() {
    if (!gameObject()->activeInHierarchy()) mRoutine = nullptr; // deactivating a game object ends its coroutines
    const bool hasYetToLoad = loadOnStart && !m_HasStarted;     // as a window that is closed when the level begins
    if (!isPlayMaker && saveOnDisable && !isQuitting && !hasYetToLoad) SaveTogether();
}

void KS9Auto::OnApplicationQuit() {
    if (isPlayMaker) return;
    isQuitting = true;
    SaveTogether();
}

Coroutine KS9Auto::SaveRoutine() {
    while (!isQuitting) {
        m_DueTime = Time::time() + saveInterval;
        co_yield WaitForSeconds(saveInterval);
        LogFailure([&] { SaveTogether(); }); // and tries again after the next interval
    }
}

// ---- storage

void KS9Auto::InitializeSettings() {
    settings.emplace(saveFile);
    if (saveLocation != SaveLocation::File) settings->saveLocation = saveLocation;
    settings->encrypt = encrypt;
    if (!String::IsNullOrEmpty(encryptionPassword)) settings->encryptionPassword = encryptionPassword;
    if (!String::IsNullOrEmpty(webUsername)) settings->webUsername = webUsername;
    if (!String::IsNullOrEmpty(webPassword)) settings->webPassword = webPassword;
}

const String& KS9Auto::GetUniqueTag() {
    if (String::IsNullOrEmpty(uniqueTag)) uniqueTag = gameObject()->name();
    return uniqueTag;
}

KS9Settings KS9Auto::GetStorage() {
    if (!settings) InitializeSettings();
    KS9Settings storage = settings->Clone(saveFile);
    storage.SetTag("");
    return storage;
}

/// Sets the tag directly: in an identifier, characters of the object's name could be taken for parameters.
KS9Settings KS9Auto::GetSettingsOf(const char* tagExtension) {
    KS9Settings own = GetStorage();
    own.SetTag(GetUniqueTag() + tagExtension);
    return own;
}

// ---- properties

void KS9Auto::WriteProperty(std::optional<KS9Writer>& writer, const auto& value, const char* tagExtension) {
    if (Value(value) == nullptr) return;
    const KS9Settings record = GetSettingsOf(tagExtension);
    if (!writer) writer.emplace(record);
    writer->Write(value, record.tag());
}

void KS9Auto::WriteProperties(std::optional<KS9Writer>& writer) {
    if (savePosition) WriteProperty(writer, transform()->position(), kPosition);
    if (saveRotation) WriteProperty(writer, transform()->rotation(), kRotation);
    if (saveScale) WriteProperty(writer, transform()->localScale(), kScale);
    if (saveMesh && GetComponent<MeshFilter>()) WriteProperty(writer, GetComponent<MeshFilter>()->mesh(), kMesh);
    if (saveSphereCollider) WriteProperty(writer, GetComponent<SphereCollider>(), kSphere);
    if (saveBoxCollider) WriteProperty(writer, GetComponent<BoxCollider>(), kBox);
    if (saveCapsuleCollider) WriteProperty(writer, GetComponent<CapsuleCollider>(), kCapsule);
    if (saveMeshCollider) WriteProperty(writer, GetComponent<MeshCollider>(), kMeshCollider);
}

/// An object with the tag of another one is left out, and saves on its own: the later save of the two counts. So is one
/// that isn't saved at any time, unless it is due now. If it has not started, it may still have to load.
void KS9Auto::WriteOthers(std::optional<KS9Writer>& writer) {
    const KS9Settings storage = GetStorage();
    HashSet<String> tags = {GetUniqueTag()};
    for (const Ref<Object>& each : FindObjectsOfType(&TypeOf<KS9Auto>())) {
        const Ref<KS9Auto> other(each);
        const bool isDue = other->m_DueTime <= Time::time();
        const bool savesNow = other->saveOnInterval && (other->saveOnDisable || isDue) && !other->isPlayMaker;
        if (!savesNow || !other->enabled() || !other->m_HasStarted) continue;
        if (other->GetStorage() == storage && tags.Add(other->GetUniqueTag()))
            LogFailure([&] { other->WriteProperties(writer); });
    }
}

void KS9Auto::SaveObjects(bool takesOthersAlong) {
    std::optional<KS9Writer> writer;
    const auto store = [&] {
        if (!writer || IsStored(*writer)) return;
        if (takesOthersAlong) WriteOthers(writer);
        Store(*writer);
    };
    try {
        WriteProperties(writer);
    } catch (...) {
        store(); // the properties before the one that failed
        throw;
    }
    store();
}

void KS9Auto::Save() { SaveObjects(false); }

/// Each save waits for the disk, and all objects save when a level ends, a blast hides them or their time has come. So
/// the first saves the others too.
void KS9Auto::SaveTogether() { SaveObjects(true); }

template <class T> static Ref<T> GetOrAdd(const Component& sibling) {
    const Ref<T> component = sibling.GetComponent<T>();
    return component ? component : sibling.gameObject()->AddComponent<T>();
}

template <class T> std::optional<T> KS9Auto::LoadProperty(KS9Reader& saved, const char* tagExtension) {
    const String tag = GetUniqueTag() + tagExtension;
    return saved.TagExists(tag) ? std::optional(saved.Read<T>(tag)) : std::nullopt;
}

template <class T> void KS9Auto::LoadComponent(KS9Reader& saved, const char* tagExtension) {
    const String tag = GetUniqueTag() + tagExtension;
    if (saved.TagExists(tag)) saved.ReadInto(tag, GetOrAdd<T>(*this));
}

void KS9Auto::LoadMesh(KS9Reader& saved) {
    const std::optional<Ref<Mesh>> mesh = LoadProperty<Ref<Mesh>>(saved, kMesh); // if this throws, the old mesh stays
    if (!mesh) return;
    const Ref<MeshFilter> filter = GetOrAdd<MeshFilter>(*this);
    Destroy(filter->mesh());
    filter->SetMesh(*mesh);
}

void KS9Auto::LoadPlace() {
    if (!KS9File::Exists(GetStorage())) return;
    KS9Reader saved = OpenSaved(GetStorage());
    if (const auto position = savePosition ? LoadProperty<Vector3>(saved, kPosition) : std::nullopt)
        transform()->SetPosition(*position);
    if (const auto rotation = saveRotation ? LoadProperty<Quaternion>(saved, kRotation) : std::nullopt)
        transform()->SetRotation(*rotation);
    if (const auto scale = saveScale ? LoadProperty<Vector3>(saved, kScale) : std::nullopt)
        transform()->SetLocalScale(*scale);
}

void KS9Auto::Load() {
    m_FrameOfLoad = Time::frameCount();
    // Objects below this one that were restored before it, as a level wakes, would be carried away with it.
    for (const Ref<KS9Auto>& each : gameObject()->GetComponentsInChildren<KS9Auto>(true))
        if (each->m_FrameOfLoad == m_FrameOfLoad) each->LoadPlace();
    if (!KS9File::Exists(GetStorage())) return;
    KS9Reader saved = OpenSaved(GetStorage());
    if (saveMesh) LoadMesh(saved);
    if (saveSphereCollider) LoadComponent<SphereCollider>(saved, kSphere);
    if (saveBoxCollider) LoadComponent<BoxCollider>(saved, kBox);
    if (saveCapsuleCollider) LoadComponent<CapsuleCollider>(saved, kCapsule);
    if (saveMeshCollider) LoadComponent<MeshCollider>(saved, kMeshCollider);
}

} // namespace UlmarEngine::SaveKit

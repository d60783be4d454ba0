#include "SaveKit/Storage/KS9Stream.h"
#include "SaveKit/Storage/KS9Cache.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Base64.h"
#include "ScriptCore/Directory.h"
#include "ScriptCore/File.h"
#include "ScriptCore/FileStream.h"
#include "ScriptCore/MemoryStream.h"

namespace UlmarEngine::SaveKit {
namespace {
struct KS9MemoryStream final : KS9Stream {
    explicit KS9MemoryStream(Ref<Stream> stream = New<MemoryStream>()) : KS9Stream(std::move(stream)) {}
};

class KS9FileStream final : public KS9Stream {
public:
    KS9FileStream(const KS9Settings& settings, Operation operation)
        : KS9Stream(Open(settings, operation)),
          m_Settings(settings),
          m_HasTemporaryFile(operation == Operation::Write && settings.optimizeMode == OptimizeMode::LowMemory) {}

    ~KS9FileStream() override {
        if (m_HasTemporaryFile) std::remove(GetTemporaryPath(m_Settings).Utf8().c_str());
    }

    bool MayRequireOverwrite() override { return File::Exists(m_Settings.filenameData.filePath); }

    void Store(KS9FileMode mode) override {
        const KS9FilenameData& name = m_Settings.filenameData;
        const bool isFast = m_Settings.optimizeMode == OptimizeMode::Fast;
        Bytes buffer(size_t(std::max<int64_t>(isFast ? stream->Length() : m_Settings.bufferSize, 1)));
        const auto nextPiece = [&] {
            return std::span<const uint8_t>(buffer).first(size_t(stream->Read(buffer.data(), buffer.Count())));
        };
        stream->SetPosition(0);
        KS9Cache::DeleteCachedFile(m_Settings);
        if (mode == KS9FileMode::Create) return File::Replace(name.filePath, nextPiece);

        Directory::CreateDirectory(name.directoryPath());
        FileStream file(name.filePath, mode == KS9FileMode::Append ? FileMode::Append : FileMode::Open);
        for (auto piece = nextPiece(); !piece.empty(); piece = nextPiece()) file.Write(piece.data(), int(piece.size()));
        file.Close();
    }

private:
    static String GetTemporaryPath(const KS9Settings& settings) { return settings.filenameData.filePath + ".ks9tmp"; }

    static Ref<Stream> Open(const KS9Settings& settings, Operation operation) {
        const KS9FilenameData& name = settings.filenameData;
        name.RequirePlaceOnDisk();
        if (settings.optimizeMode == OptimizeMode::Fast)
            return operation == Operation::Read ? New<MemoryStream>(File::ReadAllBytes(name.filePath))
                                                : New<MemoryStream>();
        if (operation == Operation::Read) return New<FileStream>(name.filePath, FileMode::Open);
        Directory::CreateDirectory(name.directoryPath());
        return New<FileStream>(GetTemporaryPath(settings), FileMode::Create);
    }

    const KS9Settings m_Settings;
    const bool m_HasTemporaryFile;
};

/// The values reach the disk when the engine writes its preferences.
class KS9PlayerPrefsStream final : public KS9Stream {
public:
    KS9PlayerPrefsStream(const KS9Settings& settings, Operation operation)
        : KS9Stream(operation == Operation::Read ? New<MemoryStream>(LoadStored(settings)) : New<MemoryStream>()),
          m_Settings(settings) {}

    bool MayRequireOverwrite() override {
        return m_Settings.filenameData.HasTag() && PlayerPrefs::HasKey(m_Settings.filenameData.playerPrefsPath);
    }

    void Store(KS9FileMode mode) override {
        Bytes bytes = mode == KS9FileMode::Append ? LoadStored(m_Settings) : Bytes();
        bytes.AddRange(ReadAllBytes());
        KS9Cache::DeleteCachedFile(m_Settings);
        PlayerPrefs::SetString(m_Settings.filenameData.playerPrefsPath, ToBase64String(bytes));
    }

private:
    static Bytes LoadStored(const KS9Settings& settings) {
        return FromBase64String(PlayerPrefs::GetString(settings.filenameData.playerPrefsPath));
    }

    const KS9Settings m_Settings;
};

class KS9ResourcesStream final : public KS9Stream {
public:
    KS9ResourcesStream(const KS9Settings& settings, Operation operation) : KS9Stream(Open(settings, operation)) {}
    void Store(KS9FileMode) override {
        Debug::LogError("Save kit: resources can't be written. Save to a file instead.");
    }

private:
    static Ref<Stream> Open(const KS9Settings& settings, Operation operation) {
        if (operation == Operation::Write) return New<MemoryStream>();
        const Ref<TextAsset> asset = LoadSaveResource(settings);
        if (!asset)
            throw NullReferenceException("There is no text resource '" + settings.filenameData.resourcesPath() + "'.");
        return New<MemoryStream>(asset->bytes());
    }
};
} // namespace

Ref<TextAsset> LoadSaveResource(const KS9Settings& settings) {
    if (settings.filenameData.extension != ".bytes")
        Debug::LogError("Save kit: the name of the resource '" + settings.filenameData.playerPrefsPath +
                        "' should end in .bytes.");
    return Resources::Load<TextAsset>(settings.filenameData.resourcesPath());
}

std::unique_ptr<KS9Stream> KS9Stream::Create(const KS9Settings& settings, Operation operation) {
    switch (settings.filenameData.IsURL() ? SaveLocation::Memory : settings.saveLocation) {
    case SaveLocation::File: return std::make_unique<KS9FileStream>(settings, operation);
    case SaveLocation::PlayerPrefs: return std::make_unique<KS9PlayerPrefsStream>(settings, operation);
    case SaveLocation::Resources: return std::make_unique<KS9ResourcesStream>(settings, operation);
    case SaveLocation::Memory: return std::make_unique<KS9MemoryStream>();
    }
    throw NullReferenceException("The settings name no save location that there is.");
}

std::unique_ptr<KS9Stream> KS9Stream::Create(Bytes bytes) {
    return std::make_unique<KS9MemoryStream>(New<MemoryStream>(std::move(bytes)));
}

} // namespace UlmarEngine::SaveKit

/*
 * Puts the storages behind one stream interface. Create picks the class by save location, and its
 * constructor loads or opens the stored bytes for a reader, or an empty memory stream or temporary
 * file for a writer. The writer fills the stream, and Store then carries it over to the file or
 * the preference. Both of those drop the file's entry in KS9Cache, since its positions describe
 * the old contents. A stream that is destroyed without Store leaves the stored data as it was.
 */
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
// Inherits the Store that does nothing: what was written stays in the stream, for the caller to
// fetch with ReadAllBytes.
struct KS9MemoryStream final : KS9Stream {
    explicit KS9MemoryStream(Ref<Stream> stream = New<MemoryStream>()) : KS9Stream(std::move(stream)) {}
};

class KS9FileStream final : public KS9Stream {
public:
    // The base is built before m_Settings, so the two Open functions are static and work from the
    // parameter.
    KS9FileStream(const KS9Settings& settings, Operation operation)
        : KS9Stream(operation == Operation::Read ? OpenForReading(settings) : OpenForWriting(settings)),
          m_Settings(settings) {}

    // A file counts whether or not the settings have a tag, unlike a preference.
    bool MayRequireOverwrite() override { return File::Exists(m_Settings.filenameData.filePath); }
    std::shared_ptr<void> Lock() const override { return File::Lock(m_Settings.filenameData.filePath); }

    void Store(KS9FileMode mode) override {
        const String& path = m_Settings.filenameData.filePath;
        const bool isFast = m_Settings.optimizeMode == OptimizeMode::Fast;
        // Fast takes the whole stream in one piece, LowMemory goes by bufferSize. With a buffer of
        // 4098, 10000 bytes go over as 4098, 4098 and 1804. The minimum of 1 matters because a
        // read into an empty buffer returns nothing, which would pass for the end of the data.
        Bytes buffer(size_t(std::max<int64_t>(isFast ? stream->Length() : m_Settings.bufferSize, 1)));
        // Each piece is a view of the same buffer and is overwritten by the next call, so it has
        // to be written out first. An empty piece marks the end.
        const NextPiece nextPiece = [&] {
            return std::span<const uint8_t>(buffer).first(size_t(stream->Read(buffer.data(), buffer.Count())));
        };
        // Writing left the position behind the last byte, where there is nothing to read.
        stream->SetPosition(0);
        // Dropped before the file is touched, so that no old positions survive a write that fails
        // halfway.
        KS9Cache::DeleteCachedFile(m_Settings);
        if (mode == KS9FileMode::Open)
            WriteInPlace(path, FileMode::Open, nextPiece);
        else if (mode == KS9FileMode::Append && File::Exists(path))
            Append(path, nextPiece);
        else
            File::Replace(path, nextPiece);
    }

private:
    using NextPiece = std::function<std::span<const uint8_t>()>;

    static void WriteInPlace(const String& path, FileMode mode, const NextPiece& nextPiece) {
        FileStream file(path, mode);
        for (auto piece = nextPiece(); !piece.empty(); piece = nextPiece()) file.Write(piece.data(), int(piece.size()));
        file.Close();
    }

    /// When the disk is full, cuts the file back to its old length: behind half a record nothing more could be saved.
    static void Append(const String& path, const NextPiece& nextPiece) {
        // This stream is a temporary and is gone at the end of the statement, before the file is
        // opened again for appending.
        const int64_t oldLength = FileStream(path, FileMode::Open).Length();
        try {
            WriteInPlace(path, FileMode::Append, nextPiece);
        } catch (const IOException&) {
            FileStream file(path, FileMode::Open);
            // Only ever shortens. If a file of 500 bytes got 120 of 300 new ones, it goes from 620
            // back to 500. The exception is then passed on, so that the caller learns that nothing
            // was saved.
            if (file.Length() > oldLength) file.SetLength(oldLength);
            throw;
        }
    }

    static Ref<Stream> OpenForReading(const KS9Settings& settings) {
        const KS9FilenameData& name = settings.filenameData;
        name.RequirePlaceOnDisk();
        // Fast reads everything now, while LowMemory keeps the file open for as long as the stream
        // lives.
        if (settings.optimizeMode == OptimizeMode::Fast) return New<MemoryStream>(File::ReadAllBytes(name.filePath));
        return New<FileStream>(name.filePath, FileMode::Open);
    }

    static Ref<Stream> OpenForWriting(const KS9Settings& settings) {
        const KS9FilenameData& name = settings.filenameData;
        name.RequirePlaceOnDisk();
        // A file in the place of the persistent folder would keep every later save out.
        if (name.IsFolder()) throw IOException("'" + name.filePath + "' is a folder. Name a file to save to.");
        if (settings.optimizeMode == OptimizeMode::Fast) return New<MemoryStream>();

        // The temporary file is unlinked at once, so that a second writer gets one of its own, and a crash leaves none
        // behind. A crash just before that leaves a name that lists of saves skip (File::IsDraft).
        const String temporaryPath = name.filePath + ".ks9tmp.ulmar-draft";
        // The temporary file lies beside the target, so the folder has to exist before it.
        Directory::CreateDirectory(name.directoryPath());
        // Held only until this function returns. It doesn't cover the later Store; that is what
        // Lock is for.
        const auto lock = File::Lock(name.filePath); // keeps another copy of the game from opening it too
        const Ref<Stream> temporary = New<FileStream>(temporaryPath, FileMode::Create);
        File::Delete(temporaryPath);
        return temporary;
    }

    // A copy, so that Store goes to the place chosen at the start even if the caller changes its
    // settings meanwhile.
    const KS9Settings m_Settings;
};

/// The values reach the disk when the engine writes its preferences.
class KS9PlayerPrefsStream final : public KS9Stream {
public:
    KS9PlayerPrefsStream(const KS9Settings& settings, Operation operation)
        : KS9Stream(operation == Operation::Read ? New<MemoryStream>(LoadStored(settings)) : New<MemoryStream>()),
          m_Settings(settings) {}

    bool MayRequireOverwrite() override {
        const KS9FilenameData& name = m_Settings.filenameData;
        // Without a tag or lost parameters the save replaces the whole value, so there is nothing
        // to keep.
        return (name.HasTag() || name.hasLostParameters) && PlayerPrefs::HasKey(name.playerPrefsPath);
    }

    void Store(KS9FileMode mode) override {
        // Appending decodes the old value and encodes the whole anew, since Base64 texts can't
        // simply be joined: the first may end in padding. Both other modes replace the value.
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
        // Gives the writer something to write to; Store then logs an error and the bytes are
        // dropped.
        if (operation == Operation::Write) return New<MemoryStream>();
        const Ref<TextAsset> asset = LoadSaveResource(settings);
        if (!asset)
            throw NullReferenceException("There is no text resource '" + settings.filenameData.resourcesPath() + "'.");
        return New<MemoryStream>(asset->bytes());
    }
};
} // namespace

Ref<TextAsset> LoadSaveResource(const KS9Settings& settings) {
    // A wrong extension is only logged, and the load is still tried.
    if (settings.filenameData.extension != ".bytes")
        Debug::LogError("Save kit: the name of the resource '" + settings.filenameData.playerPrefsPath +
                        "' should end in .bytes.");
    return Resources::Load<TextAsset>(settings.filenameData.resourcesPath());
}

std::unique_ptr<KS9Stream> KS9Stream::Create(const KS9Settings& settings, Operation operation) {
    // A URL overrides the save location. Its stream starts empty even for reading; bytes already
    // at hand go through the other Create.
    switch (settings.filenameData.IsURL() ? SaveLocation::Memory : settings.saveLocation) {
    case SaveLocation::File: return std::make_unique<KS9FileStream>(settings, operation);
    case SaveLocation::PlayerPrefs: return std::make_unique<KS9PlayerPrefsStream>(settings, operation);
    case SaveLocation::Resources: return std::make_unique<KS9ResourcesStream>(settings, operation);
    case SaveLocation::Memory: return std::make_unique<KS9MemoryStream>();
    }
    // Reached only when saveLocation holds a value outside the cases above.
    throw NullReferenceException("The settings name no save location that there is.");
}

std::unique_ptr<KS9Stream> KS9Stream::Create(Bytes bytes) {
    return std::make_unique<KS9MemoryStream>(New<MemoryStream>(std::move(bytes)));
}

} // namespace UlmarEngine::SaveKit

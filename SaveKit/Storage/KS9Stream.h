#pragma once
#include "SaveKit/Settings/KS9Settings.h"
#include <memory>

namespace UlmarEngine {
class TextAsset;
}

namespace UlmarEngine::SaveKit {

enum class Operation { Read, Write };

/// The bytes under a reader or a writer, from the storage that the settings name: a file, a key of the preferences (as
/// Base64), a text resource, or memory, which also serves web addresses. One for writing starts empty, and the
/// storage changes only with Store.
class KS9Stream {
public:
    static std::unique_ptr<KS9Stream> Create(const KS9Settings& settings, Operation operation);
    static std::unique_ptr<KS9Stream> Create(Bytes bytes); ///< a stream that reads them
    virtual ~KS9Stream() = default;

    virtual void Store(KS9FileMode) {}
    /// Keeps other copies of the game from saving there, so that none of their records are lost between reading the
    /// stored data and Store.
    [[nodiscard]] virtual std::shared_ptr<void> Lock() const { return nullptr; }
    virtual bool MayRequireOverwrite() { return false; } ///< whether there are stored records to keep
    Bytes ReadAllBytes() const { return stream->ReadAll(); }

    const Ref<Stream> stream;

protected:
    explicit KS9Stream(Ref<Stream> stream) : stream(std::move(stream)) {}
};

/// The text resource that the settings name; null when there is none. Logs a wrong extension.
Ref<TextAsset> LoadSaveResource(const KS9Settings& settings);

} // namespace UlmarEngine::SaveKit

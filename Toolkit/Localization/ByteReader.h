#pragma once
#include <optional>
#include <span>

#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/Stream.h"

namespace UlmarEngine::Brix {

/// Reads UTF-8 text from front to back: as lines, as "key = value" lines, or as CSV records (Docs/Toolkit.md).
/// A line ends at a line feed or at a carriage return. A byte-order mark is text like any other.
class ByteReader {
public:
    explicit ByteReader(Bytes bytes) : mBuffer(std::move(bytes)) {}
    explicit ByteReader(const Ref<TextAsset>& asset) : mBuffer(asset->bytes()) {}
    static std::optional<ByteReader> Open(const String& path); ///< none if the file can't be read

    bool canRead() const { return mOffset < mBuffer.size(); }
    /// Null at the end. Skipping passes over all control characters before the line, tabs too.
    String ReadLine(bool skipEmptyLines = true);
    Dictionary<String, String> ReadDictionary();
    /// The fields of the next record, valid until the next call. Null at the end, also if the text ends inside quotes.
    const List<String>* ReadCSV();

private:
    String ReadLineInsideQuotes();

    Bytes mBuffer;
    size_t mOffset = 0;
    List<String> mTemp;
};

} // namespace UlmarEngine::Brix

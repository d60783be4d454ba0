#include "Toolkit/Localization/ByteReader.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Encoding.h"
#include "ScriptCore/FileStream.h"
#include "Toolkit/Core/FixedTexts.h"
#include <cassert>

namespace UlmarEngine::Brix {

static String Unescape(const String& text) {
    return text.Replace(FixedTexts::kEscapedLineBreak, FixedTexts::kLineBreak);
}

std::optional<ByteReader> ByteReader::Open(const String& path) {
    try {
        return ByteReader(FileStream(path, FileMode::Open).ReadAll());
    } catch (const IOException&) { return std::nullopt; }
}

String ByteReader::ReadLine(bool skipEmptyLines) {
    const uint8_t* bytes = mBuffer.data();
    while (skipEmptyLines && canRead() && bytes[mOffset] < ' ') ++mOffset;
    if (!canRead()) return nullptr;

    const size_t start = mOffset;
    while (canRead() && bytes[mOffset] != '\n' && bytes[mOffset] != '\r') ++mOffset;
    const size_t length = mOffset - start;
    ++mOffset; // past the character that ends the line
    return Encoding::UTF8.GetString({bytes + start, length});
}

Dictionary<String, String> ByteReader::ReadDictionary() {
    Dictionary<String, String> dictionary;
    for (String line; (line = ReadLine()) != nullptr;) {
        line = line.TrimStart(u"\uFEFF"); // the byte order mark, with which some editors begin a file
        if (line.View().starts_with(FixedTexts::kCommentPrefix)) continue;
        const int sign = line.IndexOf(u'=');
        if (sign <= 0 || sign == line.Length() - 1) continue;
        dictionary.Set(line.Substring(0, sign).Trim(), Unescape(line.Substring(sign + 1).Trim()));
    }
    return dictionary;
}

/// Empty lines count here, so the line feed of a CR LF pair must not be read as one.
String ByteReader::ReadLineInsideQuotes() {
    assert(mOffset > 0 && "The quotes must have been opened on an earlier line.");
    if (canRead() && mBuffer.data()[mOffset - 1] == '\r' && mBuffer.data()[mOffset] == '\n') ++mOffset;
    return ReadLine(false);
}

const List<String>* ByteReader::ReadCSV() {
    mTemp.Clear();
    const String first = ReadLine();
    if (first == nullptr) return nullptr;

    std::u16string line(Unescape(first).View());
    size_t wordStart = 0;
    bool inQuotes = false;
    const auto wordUpTo = [&](size_t end) {
        return String(std::u16string_view(line).substr(wordStart, end - wordStart));
    };
    for (size_t i = 0; i < line.size() || inQuotes; ++i) {
        if (i == line.size()) {
            const String next = ReadLineInsideQuotes();
            if (next == nullptr) {
                Debug::LogWarning("A quotation mark isn't closed, so a table ends before the row '" + first + "'.");
                return nullptr;
            }
            line += u'\n';
            line += Unescape(next).View();
        }
        if (line[i] == ',' && !inQuotes) {
            mTemp.Add(wordUpTo(i));
            wordStart = i + 1;
        } else if (line[i] != '"') {
            continue;
        } else if (!inQuotes) {
            inQuotes = true;
            wordStart = i + 1;
        } else if (line[i + 1] == '"') {
            ++i;
        } else {
            mTemp.Add(wordUpTo(i).Replace(FixedTexts::kDoubledQuote, FixedTexts::kQuote));
            inQuotes = false;
            i = std::min(line.find(u',', i), line.size()); // text between the closing quote and the comma is dropped
            wordStart = i + 1;
        }
    }
    if (wordStart < line.size()) mTemp.Add(wordUpTo(line.size()));
    return &mTemp;
}

} // namespace UlmarEngine::Brix

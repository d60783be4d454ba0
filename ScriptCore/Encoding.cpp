/*
 * Converts between UTF-16 strings and bytes. UTF-8, UTF-16 and ASCII have their own branches here,
 * and every other encoding goes through an ICU converter opened for that one conversion. An
 * Encoding is just a pointer to its name, and Is compares the pointers, not the letters.
 * GetEncoding therefore has to return the constants themselves for their names.
 */
#include "ScriptCore/Encoding.h"

#include <cstring>
#include <strings.h>
#include <unicode/ucnv.h>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Unicode.h"

namespace Script {

// Initialised at compile time, so the constructors of other static objects can already use them.
constinit const Encoding Encoding::UTF8{"utf-8"}, Encoding::Unicode{"utf-16"}, Encoding::ASCII{"us-ascii"};

Encoding Encoding::GetEncoding(const String& name) {
    // The MIME name is preferred, as the one that a charset uses; the IANA name serves encodings
    // without one.
    for (const char* standard : {"MIME", "IANA"}) {
        UErrorCode status = U_ZERO_ERROR;
        const char* webName = ucnv_getStandardName(name.Utf8().c_str(), standard, &status); // a static string
        // ICU may know a name without having a converter for it, so one is opened as a test.
        if (!webName || !icu::LocalUConverterPointer(ucnv_open(webName, &status)).isValid()) continue;
        // ICU's spelling may differ in case, such as "UTF-8". Returning its pointer would make Is
        // miss the branches for the three constants.
        for (const Encoding& own : {UTF8, Unicode, ASCII})
            if (strcasecmp(webName, own.m_WebName) == 0) return own;
        return Encoding(webName);
    }
    throw ArgumentException("There is no encoding named '" + name + "'.");
}

/// Runs the converter twice: the first call only measures the output.
template <class Output, class Convert> static Output ConvertWith(const char* webName, Convert convert) {
    UErrorCode status = U_ZERO_ERROR;
    const icu::LocalUConverterPointer converter(ucnv_open(webName, &status));
    Output output(size_t(convert(converter.getAlias(), nullptr, 0, &status)), 0);
    // Measuring with no room leaves a buffer overflow error in the status, and ICU functions do
    // nothing when they are handed an error.
    status = U_ZERO_ERROR;
    convert(converter.getAlias(), output.data(), int32_t(output.size()), &status);
    return output;
}

Bytes Encoding::GetBytes(const String& text) const {
    if (text == nullptr) throw ArgumentNullException("A null text has no bytes.");
    if (Is(Unicode)) {
        Bytes bytes(size_t(text.Length()) * 2);
        // Copies the units as they lie in memory, so the little-endian order is that of the
        // processor.
        if (text.Length()) std::memcpy(bytes.data(), text.View().data(), bytes.size());
        return bytes;
    }
    if (Is(UTF8)) {
        std::string utf8 = text.Utf8();
        return Bytes(utf8.begin(), utf8.end());
    }
    if (!Is(ASCII))
        return ConvertWith<Bytes>(m_WebName, [&](UConverter* converter, uint8_t* to, int32_t room, UErrorCode* status) {
            return ucnv_fromUChars(converter, reinterpret_cast<char*>(to), room, text.View().data(), text.Length(),
                                   status);
        });
    Bytes bytes;
    for (char16_t c : text.View()) bytes.Add(c < 0x80 ? uint8_t(c) : '?');
    return bytes;
}
String Encoding::GetString(std::span<const uint8_t> bytes) const {
    if (Is(UTF8)) return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    std::u16string text;
    if (Is(Unicode)) {
        // The low byte comes first: AC 20 gives U+20AC. A single byte left at the end can't form a
        // unit and becomes U+FFFD below.
        for (size_t i = 0; i + 1 < bytes.size(); i += 2) text += char16_t(bytes[i] | bytes[i + 1] << 8);
        if (bytes.size() % 2) text += u'\uFFFD';
    } else if (!Is(ASCII)) {
        text = ConvertWith<std::u16string>(
            m_WebName, [&](UConverter* converter, char16_t* to, int32_t room, UErrorCode* status) {
                return ucnv_toUChars(converter, to, room, reinterpret_cast<const char*>(bytes.data()),
                                     int32_t(bytes.size()), status);
            });
    } else {
        for (uint8_t byte : bytes) text += byte < 0x80 ? char16_t(byte) : u'?';
    }
    return String(text);
}

} // namespace Script

#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// A text or any other bytes, as an asset.
class TextAsset : public Object {
public:
    static void Describe(Description<TextAsset>& type);
    String text() const; ///< up to the first zero byte, with the byte order mark U+FEFF that spreadsheets write first
    Array<uint8_t> bytes() const;
    String ToString() const override { return text(); }
};

} // namespace UlmarEngine

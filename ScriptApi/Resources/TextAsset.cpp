#include "ScriptApi/Resources/TextAsset.h"

namespace UlmarEngine {
namespace {
Native<String(const TextAsset*)> getText{"UlmarEngine.TextAsset::get_text"};
Native<Array<uint8_t>(const TextAsset*)> getBytes{"UlmarEngine.TextAsset::get_bytes"};
} // namespace

void TextAsset::Describe(Description<TextAsset>& type) {
    type.Class<Object>("UlmarEngine.TextAsset");
    type.Property("text", &TextAsset::text);
    type.Property("bytes", &TextAsset::bytes);
}
String TextAsset::text() const { return getText(this); }
Array<uint8_t> TextAsset::bytes() const { return getBytes(this); }

} // namespace UlmarEngine

#pragma once
#include "Runtime/Objects/NamedObject.h"
#include <string>

/// A text or any other bytes, as an asset.
class TextAsset : public NamedObject {
    ENGINE_CLASS(TextAsset, NamedObject, 49)
public:
    static constexpr MemLabel kMemLabel = MemLabel::TextAsset;
    const std::string& GetScript() const { return m_Script; }
    virtual bool SetScript(std::string_view text) {
        m_Script = text;
        return true;
    }
    virtual bool UpdateScript(std::string_view text) { return SetScript(text); } // updates derived data too
    virtual const char* GetDeclaredName() const { return ""; } // the name that the text itself declares, if any

private:
    std::string m_Script, m_PathName;
};

#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/Encoding.h"

namespace UlmarEngine {

/// Fields for a WWW to post, in the order in which they were added. They travel URL-encoded, or as
/// multipart/form-data once there is a file among them.
class WWWForm : public ScriptObject {
public:
    static void Describe(Description<WWWForm>& type);
    WWWForm();

    void AddField(const String& fieldName, const String& value, const Encoding& e = Encoding::UTF8);
    /// A null file name or type is chosen by the content. Throws ArgumentException for a type with a line break.
    void AddBinaryData(const String& fieldName, Bytes contents, String fileName = nullptr, String mimeType = nullptr);

    Dictionary<String, String> headers() const;
    Bytes data() const;

private:
    struct Field {
        String name, fileName, type; // a text has no file name
        Bytes data;
    };
    Bytes GetURLEncodedData() const;
    Bytes GetMultipartData() const;

    List<Field> m_Fields;
    std::string boundary;
    bool containsFiles = false;
};

} // namespace UlmarEngine

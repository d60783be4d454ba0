/*
 * Makes dynamic fonts from a font file that lies beside the packer's default font.
 */
#include "Tests/Support/TestFonts.h"
#include "Packer/DefaultResources/DefaultFont.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Textures/Texture2D.h"

std::string GetTestFontPath(const std::string& face) {
    // "Sans-Bold" gives LiberationSans-Bold.ttf in the default font's folder.
    return AppendPathName(DeleteLastPathNameComponent(GetDefaultFontPath()), "Liberation" + face + ".ttf");
}

Font& MakeDynamicFont(const StoredFields& fields, const std::string& face) {
    std::string file;
    ReadTextFile(file, GetTestFontPath(face));
    auto* font = CreateObjectAsleep<Font>();
    SetFields(font, {{"m_ConvertCase", Font::kDynamicFont},
                     {"m_FontSize", 16},
                     {"m_Texture", CreateObject<Texture2D>()},
                     {"m_FontNames", std::vector<std::string>{"Test"}},
                     {"m_FontData", file}});
    // Set after the defaults, so a caller's m_FontSize replaces the 16, and before the font
    // awakes, so that it awakes with the final values.
    SetFields(font, fields);
    font->AwakeAfterLoad(kAwakeCreated);
    return *font;
}

#include "Runtime/Fonts/SystemFonts/SystemFontTable.h"
#include "Platform/App/Device.h"

namespace {
/// Ranges of system versions that share one set of fonts. kBandVersions has the first version of each.
enum Band { k5, k6, k7, k80, k81, k82 };
constexpr const char* kBandVersions[] = {"0", "6.0", "7.0", "8.0", "8.1", "8.2"};

struct Bands {
    Band first, last;
    bool Contains(Band band) const { return first <= band && band <= last; }
};

constexpr struct {
    Bands bands;
    std::string_view baseNames; // each name is followed by a blank
} kFiles[] = {
    {{k5, k82},
     "AcademyEngraved AppleGothic Arial ArialBold ArialBoldItalic ArialHB ArialItalic ArialRoundedMTBold "
     "BanglaSangamMN Chalkduster Copperplate CourierNew CourierNewBold CourierNewBoldItalic CourierNewItalic "
     "DB_LCD_Temp-Black DevanagariSangamMN EuphemiaCAS Fallback GeezaPro Georgia GeorgiaBold GeorgiaBoldItalic "
     "GeorgiaItalic GujaratiSangamMN GurmukhiMN HKGPW3UI HiraginoMinchoProNW3 HiraginoMinchoProNW6 Kailasa "
     "KannadaSangamMN LastResort LockClock MalayalamSangamMN OriyaSangamMN Papyrus PhoneKeyCaps PhoneKeyCapsTwo "
     "PhonepadTwo STHeiti-Light STHeiti-Medium SinhalaSangamMN TamilSangamMN TeluguSangamMN Thonburi TimesNewRoman "
     "TimesNewRomanBold TimesNewRomanBoldItalic TimesNewRomanItalic TrebuchetMS TrebuchetMSBold "
     "TrebuchetMSBoldItalic TrebuchetMSItalic Verdana VerdanaBold VerdanaBoldItalic VerdanaItalic Zapfino "},
    {{k5, k5},
     "AppleColorEmoji STFangsongCore STKaitiCore STSongCore _UH_AmericanTypewriter _UH_Baskerville "
     "_UH_Bodoni-Ornaments _UH_Bodoni72 _UH_Bodoni72-Book-SmallCaps _UH_Bodoni72-OldStyle _UH_BradleyHand-Bold "
     "_UH_ChalkboardSE _UH_Cochin _UH_Courier _UH_Didot _UH_Futura _UH_GillSans _UH_Helvetica _UH_HelveticaNeue "
     "_UH_HelveticaNeueExtras _UH_HoeflerText _UH_Marion _UH_MarkerFeltThin _UH_MarkerFeltWide _UH_Noteworthy "
     "_UH_Optima _UH_Palatino _UH_PartyLET _UH_SnellRoundhand _UH_ZapfDingbats "},
    {{k5, k6}, "ArialHBBold HiraginoKakuGothicProNW3 HiraginoKakuGothicProNW6 ThonburiBold "},
    {{k5, k7}, "AppleSDGothicNeoBold AppleSDGothicNeoMedium "},
    {{k5, k80}, "GeezaProBold "},
    {{k6, k81},
     "AppleColorEmoji@2x _H_AmericanTypewriter _H_Avenir _H_AvenirNext _H_AvenirNextCondensed _H_Baskerville "
     "_H_Bodoni-Ornaments _H_Bodoni72 _H_Bodoni72-Book-SmallCaps _H_Bodoni72-OldStyle _H_BradleyHand-Bold "
     "_H_ChalkboardSE _H_Cochin _H_Courier _H_Didot _H_Futura _H_GillSans _H_Helvetica _H_HelveticaNeue "
     "_H_HelveticaNeueExtras _H_HoeflerText _H_Marion _H_MarkerFeltThin _H_MarkerFeltWide _H_Noteworthy _H_Optima "
     "_H_Palatino _H_PartyLET _H_SnellRoundhand _H_ZapfDingbats "},
    {{k6, k82}, "Symbol "},
    {{k7, k82},
     "AlNile AppleSDGothicNeo-Light AppleSDGothicNeo-Regular AppleSDGothicNeo-SemiBold AppleSDGothicNeo-Thin "
     "DINAlternate-bold DINCondensed-bold Damascus Farah HiraginoKakuGothicW1 HiraginoKakuGothicW2 "
     "HiraginoKakuGothicW3 HiraginoKakuGothicW6 IowanOldStyle Keycaps KeycapsPad Mishafi PhoneKeyCapsThree "
     "STHeiti-Thin STHeiti-UltraLight Savoye SukhumvitSetUI SuperClarendon "},
    {{k7, k81}, "_H_HelveticaNeueInterface _H_HelveticaNeueLights _H_Menlo "},
    {{k7, k80}, "GeezaProLight "},
    {{k80, k82}, "AppleSDGothicNeo-Bold AppleSDGothicNeo-Medium KhmerSangamMN Kohinoor LaoSangamMN "},
    {{k80, k81}, "AppleSDGothicNeo-UltraLight "},
    {{k82, k82},
     "AmericanTypewriter AppleColorEmoji_1x AppleColorEmoji_2x Avenir AvenirNext AvenirNextCondensed Baskerville "
     "Bodoni-Ornaments Bodoni72 Bodoni72-Book-SmallCaps Bodoni72-OldStyle BradleyHand-Bold ChalkboardSE Cochin "
     "Courier Didot Futura GillSans Helvetica HelveticaNeue HelveticaNeueExtras HelveticaNeueInterface "
     "HelveticaNeueLights HoeflerText Marion MarkerFeltThin MarkerFeltWide Menlo Noteworthy Optima Palatino PartyLET "
     "SanFranciscoDisplay-Black SanFranciscoDisplay-Bold SanFranciscoDisplay-Heavy SanFranciscoDisplay-Light "
     "SanFranciscoDisplay-Medium SanFranciscoDisplay-Regular SanFranciscoDisplay-Semibold SanFranciscoDisplay-Thin "
     "SanFranciscoDisplay-Ultralight SanFranciscoRounded-Black SanFranciscoRounded-Bold SanFranciscoRounded-Heavy "
     "SanFranciscoRounded-Light SanFranciscoRounded-Medium SanFranciscoRounded-Regular SanFranciscoRounded-Semibold "
     "SanFranciscoRounded-Thin SanFranciscoRounded-Ultralight SanFranciscoText-Bold SanFranciscoText-BoldG1 "
     "SanFranciscoText-BoldG2 SanFranciscoText-BoldG3 SanFranciscoText-BoldItalic SanFranciscoText-BoldItalicG1 "
     "SanFranciscoText-BoldItalicG2 SanFranciscoText-BoldItalicG3 SanFranciscoText-Heavy "
     "SanFranciscoText-HeavyItalic SanFranciscoText-Light SanFranciscoText-LightItalic SanFranciscoText-Medium "
     "SanFranciscoText-MediumItalic SanFranciscoText-Regular SanFranciscoText-RegularG1 SanFranciscoText-RegularG2 "
     "SanFranciscoText-RegularG3 SanFranciscoText-RegularItalic SanFranciscoText-RegularItalicG1 "
     "SanFranciscoText-RegularItalicG2 SanFranciscoText-RegularItalicG3 SanFranciscoText-Semibold "
     "SanFranciscoText-SemiboldItalic SanFranciscoText-Thin SanFranciscoText-ThinItalic SnellRoundhand ZapfDingbats "},
};

constexpr struct {
    Bands bands;
    const char* baseName;
    int faceCount;
} kFaceCounts[] = {
    {{k5, k82}, "Arial", 1},          {{k81, k82}, "AlNile", 4},      {{k6, k81}, "_H_Helvetica", 8},
    {{k82, k82}, "Helvetica", 8},     {{k5, k6}, "STHeiti-Light", 5}, {{k7, k7}, "STHeiti-Light", 10},
    {{k80, k82}, "STHeiti-Light", 5},
};

constexpr struct {
    Bands bands;
    const char* baseName;
    int faceIndex;
    SystemFontFace face;
} kFaces[] = {
    {{k5, k82}, "Arial", 0, {"Arial", "Regular", 0, 0x859}},
    {{k5, k82}, "ArialBold", 0, {"Arial", "Bold", 2, 0x859}},
    {{k5, k82}, "ArialItalic", 0, {"Arial", "Italic", 1, 0x859}},
    {{k5, k82}, "ArialBoldItalic", 0, {"Arial", "Bold Italic", 3, 0x859}},
    {{k5, k82}, "Fallback", 0, {".PhoneFallback", "Regular", 0, 0x819}},
    {{k5, k82}, "LastResort", 0, {".LastResort", "Regular", 0, 0x819}},
    {{k5, k82}, "AppleGothic", 0, {"AppleGothic", "Regular", 0, 0x219}},
    {{k5, k82}, "CourierNew", 0, {"Courier New", "Regular", 0, 0x81f}},
    {{k5, k5}, "AppleColorEmoji", 0, {"Apple Color Emoji", "Regular", 0, 0x839}},
    {{k6, k81}, "AppleColorEmoji@2x", 0, {"Apple Color Emoji", "Regular", 0, 0x839}},
    {{k82, k82}, "AppleColorEmoji_1x", 0, {"Apple Color Emoji", "Regular", 0, 0x839}},
    {{k82, k82}, "AppleColorEmoji_2x", 0, {"Apple Color Emoji", "Regular", 0, 0x839}},
    {{k7, k82}, "HiraginoKakuGothicW1", 0, {".Hiragino Kaku Gothic Interface", "W1", 0, 0x39}},
    {{k7, k82}, "HiraginoKakuGothicW3", 0, {"Hiragino Kaku Gothic ProN", "W3", 0, 0x39}},
    {{k7, k82}, "HiraginoKakuGothicW6", 0, {"Hiragino Kaku Gothic ProN", "W6", 2, 0x39}},
    {{k7, k82}, "SukhumvitSetUI", 0, {".Sukhumvit Set UI", "Light", 0, 0x859}},
    {{k7, k82}, "SukhumvitSetUI", 1, {".Sukhumvit Set UI", "Bold", 0, 0x859}},
    {{k7, k82}, "SukhumvitSetUI", 2, {".Sukhumvit Set UI", "Medium", 0, 0x859}},
    {{k5, k6}, "STHeiti-Light", 0, {"Heiti TC", "Light", 0, 0x839}},
    {{k5, k6}, "STHeiti-Light", 1, {"Heiti SC", "Light", 0, 0x839}},
    {{k5, k6}, "STHeiti-Light", 2, {".Heiti GB18030PUA", "Light", 0, 0x839}},
    {{k5, k6}, "STHeiti-Light", 3, {".Heiti K", "Light", 0, 0x839}},
    {{k5, k6}, "STHeiti-Light", 4, {".Heiti J", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 0, {".HeitiUI TC", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 1, {".HeitiUI SC", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 2, {".HeitiUI GB18030PUA", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 3, {".HeitiUI K", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 4, {".HeitiUI J", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 5, {"Heiti TC", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 6, {"Heiti SC", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 7, {".Heiti GB18030PUA", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 8, {".Heiti K", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-Light", 9, {".Heiti J", "Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-Light", 0, {"Heiti TC", "Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-Light", 1, {"Heiti SC", "Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-Light", 2, {".Heiti GB18030PUA", "Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-Light", 3, {".Heiti K", "Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-Light", 4, {".Heiti J", "Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-UltraLight", 0, {".HeitiUI TC", "Ultra Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-UltraLight", 1, {".HeitiUI SC", "Ultra Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-UltraLight", 2, {".HeitiUI GB18030PUA", "Ultra Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-UltraLight", 3, {".HeitiUI K", "Ultra Light", 0, 0x839}},
    {{k7, k7}, "STHeiti-UltraLight", 4, {".HeitiUI J", "Ultra Light", 0, 0x839}},
    {{k80, k82}, "STHeiti-UltraLight", 0, {".HeitiUI TC", "Ultra Light", 0, 0x83b}},
    {{k80, k82}, "STHeiti-UltraLight", 1, {".HeitiUI SC", "Ultra Light", 0, 0x83b}},
    {{k80, k82}, "STHeiti-UltraLight", 2, {".HeitiUI GB18030PUA", "Ultra Light", 0, 0x83b}},
    {{k80, k82}, "STHeiti-UltraLight", 3, {".HeitiUI K", "Ultra Light", 0, 0x83b}},
    {{k80, k82}, "STHeiti-UltraLight", 4, {".HeitiUI J", "Ultra Light", 0, 0x83b}},
    {{k7, k7}, "Keycaps", 0, {".Keycaps", "Keys", 2, 0x859}},
    {{k80, k80}, "Keycaps", 0, {".Keycaps", "Keys", 0, 0x859}},
    {{k81, k82}, "Keycaps", 0, {".Keycaps", "Keys", 2, 0x859}},
    {{k6, k81}, "_H_Helvetica", 6, {".Helvetica Light", "Regular", 0, 0x859}},
    {{k82, k82}, "Helvetica", 6, {".Helvetica Light", "Regular", 0, 0x859}},
    {{k82, k82}, "HelveticaNeue", 4, {".Helvetica NeueUI", "Regular", 0, 0x859}},
    {{k82, k82}, "AvenirNext", 8, {"Avenir Next", "Heavy", 0, 0x859}},
    {{k82, k82}, "SanFranciscoText-Bold", 0, {".San Francisco Text", "Bold", 0, 0x219}},
    {{k6, k6}, "_H_Cochin", 3, {"Cochin", "BoldItalic", 3, 0x85b}},
    {{k7, k81}, "_H_Cochin", 3, {"Cochin", "Bold Italic", 3, 0x85b}},
    {{k80, k80}, "Kohinoor", 0, {"Kohinoor Devanagari", "Book", 0, 0x259}},
    {{k81, k82}, "Kohinoor", 0, {"Kohinoor Devanagari", "Book", 0, 0x219}},
    {{k81, k81}, "AlNile", 2, {".Al Nile PUA", "Regular", 0, 0x819}},
};

Band FindBand(std::string_view systemVersion) {
    int band = k82;
    while (band > k5 && !App::IsVersionAtLeast(systemVersion, kBandVersions[band])) --band;
    return Band(band);
}
} // namespace

void SystemFontTable::FillSystemFontTable(std::string_view systemVersion) {
    if (!m_Files.empty()) return;
    const Band band = FindBand(systemVersion);
    for (const auto& [bands, baseNames] : kFiles) {
        if (!bands.Contains(band)) continue;
        for (size_t start = 0, end; (end = baseNames.find(' ', start)) != baseNames.npos; start = end + 1)
            m_Files.try_emplace(baseNames.substr(start, end - start));
    }
    for (const auto& [bands, baseName, faceCount] : kFaceCounts)
        if (bands.Contains(band)) m_Files[baseName].statedFaceCount = faceCount;
    for (const auto& [bands, baseName, faceIndex, face] : kFaces)
        if (bands.Contains(band)) m_Files[baseName].faces[faceIndex] = face;
}

const SystemFontFile* SystemFontTable::FindFile(std::string_view baseName) const {
    const auto found = m_Files.find(baseName);
    return found == m_Files.end() ? nullptr : &found->second;
}

bool SystemFontFile::LookupFace(int faceIndex, FontFaceInfo& info) const {
    const auto found = faces.find(faceIndex);
    if (found == faces.end()) return false;
    const SystemFontFace& face = found->second;
    info = {face.familyName, face.styleName, face.styleFlags, face.faceFlags};
    return true;
}

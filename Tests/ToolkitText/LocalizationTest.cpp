// The readers of language files, and the table that they fill.
#include "Toolkit/Localization/Localization.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Localization/ByteReader.h"
#include "Toolkit/Localization/UILocalize.h"
#include "Toolkit/Text/UIInput.h"

static Bytes ToBytes(std::string_view text) { return Bytes(text.begin(), text.end()); }

TEST(ByteReader, ReadsLines) {
    ByteReader skipping(ToBytes("\ta\r\n\r\n\xC3\xA4"));
    EXPECT_EQ(skipping.ReadLine(), "a");
    EXPECT_EQ(skipping.ReadLine(), "ä");
    EXPECT_EQ(skipping.ReadLine(), nullptr);

    ByteReader keeping(ToBytes("a\r\nb"));
    for (const char* line : {"a", "", "b"}) EXPECT_EQ(keeping.ReadLine(false), line);
    EXPECT_FALSE(keeping.canRead());
    EXPECT_FALSE(ByteReader::Open("no such file"));
    EXPECT_TRUE(ByteReader::Open("README.md")->canRead());
}

TEST(ByteReader, ReadsRecords) {
    const std::pair<const char*, const char*> cases[] = {
        {"a,\"b,c\",d", "a|b,c|d;"},
        {"a,,b\n\n c ,d,", "a||b; c |d;"},
        {"\"say \"\"hi\"\"\",\"\"\n\"\"\"\"", "say \"hi\"|;\";"},
        {"a,\"b\r\n\r\nc\"\r\nd", "a|b\n\nc;d;"},
        {"a,\"\nb\"\nc\\nd", "a|\nb;c\nd;"},
        {"x\"a\"y,b", "a|b;"},
        {"a\n\"never closed\nb", "a;"},
    };
    for (auto [text, expected] : cases) {
        ByteReader reader(ToBytes(text));
        String records = "";
        while (const List<String>* fields = reader.ReadCSV())
            records += String::Join("|", Array<String>(fields->begin(), fields->end())) + ";";
        EXPECT_EQ(records, expected) << text;
    }
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("before the row '\"never closed'")));
}

TEST(ByteReader, ReadsADictionary) {
    String pairs = "";
    for (auto [key, value] :
         ByteReader(ToBytes("\xEF\xBB\xBF// a = no\n a = 1 \nb=x=y\\nz\n=c\nd=\ne\na=2")).ReadDictionary())
        pairs += key + ":" + value + ";";
    EXPECT_EQ(pairs, "a:2;b:x=y\nz;");
}

namespace {
struct Languages : TextWorld {
    void SetUp() override {
        Localization::loadFunction = [this](const String& name) { return ToBytes(files[name.Utf8()]); };
        UICamera::SetCurrentScheme(UICamera::ControlScheme::Mouse);
    }
    std::map<std::string, std::string> files = {{"Localization", "KEY,English,French\n"
                                                                 "Yes,Yes,Oui\n"
                                                                 "Boat,Boat,\n"
                                                                 "Fish,{0} fish,{0} poissons\n"
                                                                 "Hint,Click,Cliquez\n"
                                                                 "Hint Mobile,Tap,Touchez\n"}};
};
} // namespace

TEST_F(Languages, TextsComeFromTheStoredLanguageAndFallBack) {
    PlayerPrefs::SetString("Language", "French");
    EXPECT_EQ(Localization::Get("Yes"), "Oui");
    EXPECT_EQ(Localization::Get("Boat"), "Boat");
    EXPECT_EQ(Localization::Get("Unknown"), "Unknown");
    EXPECT_EQ(Localization::Format("Fish", 3), "3 poissons");
    EXPECT_TRUE(Localization::Exists("Yes"));
    EXPECT_FALSE(Localization::Exists("Unknown"));

    EXPECT_EQ(Localization::Get("Hint"), "Cliquez");
    UICamera::SetCurrentScheme(UICamera::ControlScheme::Touch);
    EXPECT_EQ(Localization::Get("Hint"), "Touchez");
    Localization::ReplaceKey("Yes", "Aye");
    EXPECT_EQ(Localization::Get("Yes"), "Aye");
    Localization::ReplaceKey("Yes", "");
    EXPECT_EQ(Localization::Get("Yes"), "Oui");
}

TEST_F(Languages, AChangeReachesEveryWidgetAlsoThoseThatSlept) {
    const Ref<UILabel> shown = AddLabel("Yes"), hidden = AddLabel("Yes"), hint = AddLabel("Hint");
    const Ref<UIInput> input = hint->gameObject()->AddComponent<UIInput>();
    input->label = hint;
    for (const Ref<UILabel>& label : {shown, hidden, hint}) label->gameObject()->AddComponent<UILocalize>();
    RunFrames(2);
    int changes = 0;
    Localization::onLocalize = [&] { ++changes; };
    hidden->gameObject()->SetActive(false);
    input->SetValue("typed");
    Localization::SetLanguage("French");
    Localization::SetLanguage("French");
    hidden->gameObject()->SetActive(true);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(shown->text() + hidden->text() + hint->text() + input->defaultText(), "OuiOuitypedCliquez");
    EXPECT_EQ(PlayerPrefs::GetString("Language"), "French");
}

TEST_F(Languages, AnUnknownLanguageLeavesTheTableAlone) {
    Localization::SetLanguage("French");
    EXPECT_FALSE(Localization::LoadAndSelect("Latin"));
    Localization::SetLanguage("Latin");
    EXPECT_EQ(Localization::Get("Yes"), "Yes");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Latin'")));
    Localization::SetLanguage("French");
    EXPECT_EQ(Localization::Get("Yes"), "Oui");
}

TEST_F(Languages, MergingAddsLanguagesAndKeys) {
    int notifications = 0;
    Localization::onLocalize = [&] { // a table that a listener loads is merged
        if (++notifications == 1) Localization::LoadCSV(ToBytes("KEY,German,French\nYes,Ja\nNo,Nein,Non"));
    };
    EXPECT_THAT(Localization::knownLanguages(), ElementsAre("English", "French", "German"));
    EXPECT_EQ(notifications, 1);
    Localization::SetLanguage("German");
    EXPECT_EQ(Localization::Get("Yes") + Localization::Get("No") + Localization::Get("Boat"), "JaNeinBoat");
    EXPECT_THAT(Localization::dictionary()["Yes"], ElementsAre("Yes", "Oui", "Ja"));

    EXPECT_FALSE(Localization::LoadCSV(ToBytes("KEY\nYes,x")));
    EXPECT_TRUE(Localization::LoadCSV(ToBytes("KEY,German\nYes,Jo\n,x\nYes,Jawohl")));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Yes' more than once")));
    EXPECT_EQ(Localization::Get("Yes") + Localization::Get("No"), "JawohlNo");
}

TEST_F(Languages, WithoutATableEachLanguageIsAFile) {
    files = {{"English", "Yes = Aye"}, {"French", "Yes = Oui"}};
    EXPECT_EQ(Localization::Get("Yes"), "Aye");
    Localization::SetLanguage("French");
    EXPECT_EQ(Localization::Get("Yes"), "Oui");
}

TEST_F(Languages, WithoutAnyFileThereIsAnError) {
    Localization::loadFunction = nullptr;
    EXPECT_EQ(Localization::Get("Yes"), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no texts")));
}

// Labels and text lists.
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/ToolkitText/TextWorld.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Text/UITextList.h"

using Label = TextWorld;
using Overflow = UILabel::Overflow;
using Pivot = UIWidget::Pivot;

TEST_F(Label, FitsItsTextAsItsOverflowSays) {
    const struct {
        Overflow overflow;
        const char* processed;
        int width, height, finalSize;
        bool ellipsis = false;
    } cases[] = {
        {Overflow::ShrinkContent, "abc defg", 51, 21, 12},    {Overflow::ClampContent, "abc d", 51, 21, 20},
        {Overflow::ClampContent, "abc...", 51, 21, 20, true}, {Overflow::ResizeFreely, "abc defg", 80, 20, 20},
        {Overflow::ResizeHeight, "abc\ndefg", 51, 40, 20},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.processed);
        const Ref<UILabel> label = AddLabel("abc defg", 51, 21);
        label->SetOverflowMethod(c.overflow);
        label->SetOverflowEllipsis(c.ellipsis);
        EXPECT_EQ(label->processedText(), c.processed);
        EXPECT_EQ(std::tuple(label->width(), label->height(), label->finalFontSize()),
                  std::tuple(c.width, c.height, c.finalSize));
    }
}

namespace {
/// Says more after all updates, as coroutines do.
class Speaker : public ScriptBehaviour {
public:
    static void Describe(Description<Speaker>& type) {
        type.Class<ScriptBehaviour>("Test.Speaker");
        type.Method("LateUpdate", &Speaker::LateUpdate);
    }

private:
    void LateUpdate() { GetComponent<UILabel>()->SetText("abc defg"); }
};
} // namespace

TEST_F(Label, ABubbleAndWhatHangsOnItFitANewTextAtOnce) {
    const Ref<UIWidget> shadow = AddWidget(), bubble = AddWidget();
    const Ref<UILabel> label = AddLabel("abc", 51, 20);
    label->SetOverflowMethod(Overflow::ResizeHeight);
    shadow->SetAnchor(bubble->gameObject());
    bubble->SetAnchor(label->gameObject(), -5, -5, 5, 5);
    RunFrames(2);
    EXPECT_EQ(shadow->height(), 30);
    label->gameObject()->AddComponent<Speaker>();
    RunFrames();
    EXPECT_EQ(bubble->height(), 50);
    EXPECT_EQ(shadow->height(), 50);
}

TEST_F(Label, GivesUpShrinkingAtSizeTwoAndGrowsBack) {
    const Ref<UILabel> label = AddLabel(String(u'a', 200), 10, 10);
    label->processedText();
    EXPECT_EQ(label->finalFontSize(), 2);
    label->SetText("a");
    EXPECT_EQ(label->finalFontSize(), 10);
    label->SetMaxLineCount(-3);
    EXPECT_EQ(std::tuple(label->maxLineCount(), label->width(), label->height()), std::tuple(0, 10, 20));
    label->SetFontSize(300);
    label->AssumeNaturalSize();
    EXPECT_EQ(std::tuple(label->fontSize(), label->width(), label->height()), std::tuple(256, 128, 256));
}

TEST_F(Label, PutsItsTextAtItsPivot) {
    const std::pair<Pivot, Vector2> topLeftOfGlyph[] = {
        {Pivot::TopLeft, {1, -2}}, {Pivot::Center, {-9, 8}}, {Pivot::BottomRight, {-19, 18}}};
    for (auto [pivot, expected] : topLeftOfGlyph) {
        const Ref<UILabel> label = AddLabel("ab", 200, 100);
        label->SetRawPivot(pivot);
        RunFrames(2);
        EXPECT_EQ(Vector2(label->geometry.verts[1]), expected);
    }
}

TEST_F(Label, DrawsEffectsBelowItsGlyphs) {
    const Ref<UILabel> label = AddLabel("a[80]b");
    label->SetEffectColor(Color::red());
    label->SetEffectDistance({2, 3});
    int lastPass = -1;
    label->onPostFill = [&](const auto&, int offset, auto&, auto&, auto&) { lastPass = offset; };
    using Effect = UILabel::Effect;
    for (auto [effect, copies] : {std::pair(Effect::Shadow, 2), {Effect::Outline, 5}, {Effect::Outline8, 9}}) {
        label->SetEffectStyle(effect);
        RunFrames(2);
        const UIGeometry& quads = label->geometry;
        ASSERT_EQ(quads.verts.size, 8 * copies);
        const int glyphs = quads.verts.size - 8;
        EXPECT_EQ(quads.verts[0] - quads.verts[glyphs], (Vector3{2, -3, 0}));
        EXPECT_EQ(quads.cols[0].ToString() + quads.cols[4].ToString() + quads.cols[glyphs].ToString(),
                  "#FF0000FF#FF000080#FFFFFFFF");
        EXPECT_EQ(lastPass, glyphs - 8);
    }
}

TEST_F(Label, AChangeRefillsNoOtherLabel) {
    const Ref<UILabel> changed = AddLabel("a"), other = AddLabel("b");
    RunFrames(3);
    int fills = 0, otherFills = 0;
    changed->onPostFill = [&](auto&&...) { ++fills; };
    other->onPostFill = [&](auto&&...) { ++otherFills; };
    changed->SetText("a");
    RunFrames(2);
    EXPECT_EQ(fills, 0);
    changed->SetText("abc");
    RunFrames(3);
    EXPECT_EQ(std::pair(fills, otherFills), std::pair(1, 0));
    EXPECT_EQ(changed->drawCall, other->drawCall);
}

TEST_F(Label, ASteadyFrameAllocatesNothing) {
    AddLabel("[b]a[/b] :)")->SetEffectStyle(UILabel::Effect::Outline);
    AddLabel("b")->SetTrueTypeFont(Resources::GetBuiltinResource<UlmarEngine::Font>("Arial.ttf"));
    AddLabel("c")->gameObject()->AddComponent<UITextList>();
    RunFrames(5);
    const long before = CountAllocations();
    RunFrames(5);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(Label, APackedFontGetsNeitherGradientNorEffect) {
    const Ref<UILabel> label = AddLabel("a");
    font->SetAtlas(nullptr);
    font->SetMaterial(New<Material>(Shader::Find(FixedTexts::kPackedFontShader)));
    label->SetEffectStyle(UILabel::Effect::Outline);
    label->SetApplyGradient(true);
    RunFrames(2);
    ASSERT_EQ(label->geometry.verts.size, 4);
    EXPECT_EQ(label->geometry.cols[0].ToString(), "#FFFFFFFF");
}

TEST_F(Label, IsUpgradedFromTheLayoutThatKeptItsSizeInItsScale) {
    const Ref<UILabel> label = AddLabel("abc", 100, 100);
    label->transform()->SetLocalScale({20, 20, 1});
    TypeOf<UILabel>().FindField("mMultiline")->Set(&*label, false);
    RunFrames(2);
    EXPECT_EQ(label->transform()->localScale(), Vector3::one());
    EXPECT_EQ(std::tuple(label->overflowMethod(), label->width(), label->maxLineCount()),
              std::tuple(Overflow::ResizeFreely, 30, 1));
}

TEST_F(Label, AnswersWhatLiesUnderAPoint) {
    const Ref<UILabel> label = AddLabel("Go [url=sea][u]out[/u][/url], now\nnext line", 200, 40);
    label->SetRawPivot(Pivot::TopLeft);
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{45, -10}), "sea");
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{5, -10}), nullptr);
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{85, -10}), nullptr);
    EXPECT_EQ(label->GetUrlAtCharacterIndex(3), "sea");
    EXPECT_EQ(label->GetWordAtPosition(label->transform()->TransformPoint(45, -10, 0)), "out");
    EXPECT_EQ(label->GetWordAtPosition(Vector2{65, -30}), "line");
    for (int index : {-1, 2, 1000}) EXPECT_EQ(label->GetWordAtCharacterIndex(index), nullptr) << index;
    label->SetText("[url=sea]Out[/url], or [url=port]in[/url]");
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{5, -10}), "sea");
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{150, -10}), nullptr) << "nothing is written there";
    label->SetOverflowMethod(Overflow::ResizeFreely);
    label->SetSpacingX(4);
    EXPECT_EQ(label->GetUrlAtPosition(Vector2{130, -10}), "port") << "the last letter";

    label->SetText("abc\ndefg");
    const std::tuple<int, KeyCode, int> moves[] = {
        {1, KeyCode::DownArrow, 5}, {6, KeyCode::UpArrow, 2}, {1, KeyCode::UpArrow, 0}, {5, KeyCode::DownArrow, 8},
        {6, KeyCode::Home, 4},      {1, KeyCode::End, 3},     {1, KeyCode::A, 1}};
    for (auto [from, key, to] : moves) EXPECT_EQ(label->GetCharacterIndex(from, key), to) << from << ", " << int(key);
}

// ---- Dynamic fonts

TEST_F(Label, StaysCrispOnlyWhenAlwaysAskedTo) {
    const Ref<Font> dynamic = Resources::GetBuiltinResource<Font>("Arial.ttf");
    for (auto crispness : {UILabel::Crispness::OnDesktop, UILabel::Crispness::Always}) {
        const Ref<UILabel> label = AddLabel("Q", 200, 15);
        label->keepCrispWhenShrunk = crispness;
        label->SetTrueTypeFont(dynamic);
        RunFrames(2);
        EXPECT_EQ(label->finalFontSize(), 14);
        CharacterInfo info;
        EXPECT_EQ(dynamic->GetCharacterInfo(u'Q', info, 14, FontStyle::Normal),
                  crispness == UILabel::Crispness::Always);
    }
    root->minimumHeight = root->maximumHeight /= 2; // a unit is two pixels now
    RunFrames(2);
    CharacterInfo info;
    EXPECT_TRUE(dynamic->GetCharacterInfo(u'Q', info, 28, FontStyle::Normal));
}

TEST_F(Label, IsWrappedAnewAfterItWasHiddenWhileTheScreenChanged) {
    const Ref<UILabel> label =
        AddLabel("The ferry leaves the harbour at noon, and all who want to see the island should be there.", 100, 200);
    label->SetTrueTypeFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    label->keepCrispWhenShrunk = UILabel::Crispness::Always;
    label->SetFontSize(9);
    RunFrames(2);
    label->gameObject()->SetActive(false);
    root->minimumHeight = root->maximumHeight *= 2; // a pixel is two units now
    RunFrames(2);
    label->gameObject()->SetActive(true);
    RunFrames(2);
    const auto getEnd = [&] { return label->geometry.verts[label->geometry.verts.size - 1]; };
    const Vector3 end = getEnd();
    label->MarkAsChanged();
    RunFrames();
    EXPECT_EQ(end, getEnd());
}

TEST_F(Label, KeepsItsColliderInSizeWhenItIsWrappedAnewOrWasHidden) {
    const Ref<UILabel> label = AddLabel("abc defg");
    label->SetOverflowMethod(UILabel::Overflow::ResizeHeight);
    BrixTools::AddWidgetCollider(label->gameObject());
    RunFrames();
    const Ref<BoxCollider> box = label->GetComponent<BoxCollider>();
    label->SetWidth(50); // as an anchored message when the device is turned
    RunFrames();
    EXPECT_EQ(box->size(), Vector3(50, 40, 0));
    label->gameObject()->SetActive(false);
    label->SetText("abc");
    label->gameObject()->SetActive(true);
    RunFrames();
    EXPECT_EQ(box->size(), Vector3(50, 20, 0));
}

TEST_F(Label, BetweenTwoAnchorsIsWrappedAnewOnlyWhenTheseMove) {
    const Ref<UISprite> frame = AddSprite("White", {}, {100, 100});
    Ref<UILabel> label;
    for (const auto overflow : {UILabel::Overflow::ResizeFreely, UILabel::Overflow::ResizeHeight}) {
        frame->SetWidth(100);
        label = AddLabel("abc defg");
        label->SetOverflowMethod(overflow);
        BrixTools::AddWidgetCollider(label->gameObject());
        label->leftAnchor.target = label->rightAnchor.target = frame->transform();
        RunFrames(5);
        int updates = 0;
        panel->onGeometryUpdated = [&] { ++updates; };
        RunFrames(5);
        EXPECT_EQ(updates, 0);
        frame->SetWidth(50);
        RunFrames(5);
        panel->onGeometryUpdated = nullptr;
    }
    EXPECT_EQ(label->GetComponent<BoxCollider>()->size(), Vector3(50, 40, 0));
}

TEST_F(Label, TheLastUserOfADynamicFontStopsListeningToIt) {
    const Ref<Font> dynamic = Resources::GetBuiltinResource<Font>("Arial.ttf");
    const Ref<UIFont> wrapper = New<GameObject>("Wrapper")->AddComponent<UIFont>();
    wrapper->SetDynamicFont(dynamic);
    const Ref<UILabel> direct = AddLabel("a"), wrapped = AddLabel("b");
    RunFrames(2);
    wrapped->SetBitmapFont(wrapper);
    EXPECT_NE(dynamic->textureRebuildCallback(), nullptr);
    direct->SetTrueTypeFont(dynamic);
    wrapped->SetEnabled(false);
    EXPECT_NE(dynamic->textureRebuildCallback(), nullptr);
    Object::DestroyImmediate(direct->gameObject());
    EXPECT_EQ(dynamic->textureRebuildCallback(), nullptr);
}

TEST_F(Label, SharesAFontsCallbackWithItsOtherListeners) {
    const Ref<Font> dynamic = Resources::GetBuiltinResource<Font>("Arial.ttf");
    const auto rebuilds = std::make_shared<int>();
    const Font::FontTextureRebuildCallback other = [rebuilds] { ++*rebuilds; };
    dynamic->SetTextureRebuildCallback(other);
    const Ref<UILabel> label = AddLabel("a");
    label->SetTrueTypeFont(dynamic);
    RunFrames(2);
    *rebuilds = 0;
    dynamic->RequestCharactersInTexture("ABCDEFGHIJKLMNOP", 200, FontStyle::Normal);
    EXPECT_GT(*rebuilds, 0);
    label->SetEnabled(false);
    EXPECT_EQ(dynamic->textureRebuildCallback(), other);
}

TEST_F(Label, WrapsOtherTextsBeforeItsOwnWasProcessed) {
    String wrapped;
    const Ref<UILabel> label = AddWidget<UILabel>({}, {40, 40});
    font->bmFont()->SetCharSize(label->fontSize());
    label->SetBitmapFont(font);
    EXPECT_TRUE(label->Wrap("abc def", wrapped));
    EXPECT_EQ(wrapped, "abc\ndef");
}

// ---- Text lists

struct TextList : TextWorld {
    Ref<UITextList> AddList(const char* name, UITextList::Style style, int height = 60) {
        const Ref<UILabel> label = AddLabel("", 50, height);
        label->SetName(name);
        label->SetSupportEncoding(false);
        const Ref<UITextList> list = label->gameObject()->AddComponent<UITextList>();
        list->style = style;
        return list;
    }
};

TEST_F(TextList, ShowsTheLinesThatItIsScrolledTo) {
    const Ref<UITextList> list = AddList("Chat", UITextList::Style::Chat);
    list->paragraphHistory = 4;
    RunFrames(2);
    for (const char* text : {"gone", "a", "one two three", "b", "c"}) list->Add(text);
    EXPECT_EQ(list->textLabel->text(), "three\nb\nc");
    EXPECT_EQ(list->scrollHeight(), 3);
    root->minimumHeight = root->maximumHeight *= 2; // a pixel is two units now
    list->gameObject()->SendMessage("OnDrag", Vector2{0, -20});
    EXPECT_EQ(list->textLabel->text(), "one\ntwo\nthree");
    list->gameObject()->SendMessage("OnScroll", 1.0f);
    list->textLabel->SetWidth(200);
    RunFrames(1);
    EXPECT_EQ(list->textLabel->text(), "a\none two three\nb");

    const Ref<UITextList> namesake = AddList("Chat", UITextList::Style::Text, 20);
    RunFrames(2);
    EXPECT_EQ(namesake->textLabel->text(), "a");
    list->Clear();
    EXPECT_EQ(list->textLabel->text(), "");
    EXPECT_EQ(list->scrollHeight(), 0);
}

TEST_F(TextList, StaysWhereSomeoneReadsWhileNewLinesArrive) {
    const Ref<UITextList> list = AddList("Busy", UITextList::Style::Chat);
    list->paragraphHistory = 7;
    RunFrames(2);
    for (const char* text : {"a", "b", "c", "d", "e", "f"}) list->Add(text);
    list->SetScrollValue(0.7f);
    for (const char* text : {"g", "h", "i"}) {
        list->Add(text);
        EXPECT_EQ(list->textLabel->text(), "c\nd\ne");
    }
    list->SetScrollValue(0.9f); // a finger has led it back to the last line, but not beyond
    list->paragraphHistory = 20;
    for (const char* text : {"j", "k", "l", "m"}) list->Add(text);
    EXPECT_EQ(list->textLabel->text(), "k\nl\nm");
    list->SetScrollValue(0.4f);
    list->Clear();
    for (const char* text : {"n", "o", "p", "q"}) list->Add(text);
    EXPECT_EQ(list->textLabel->text(), "o\np\nq");

    const Ref<UITextList> story = AddList("Story", UITextList::Style::Text);
    RunFrames(2);
    for (const char* text : {"a", "b", "c", "d"}) story->Add(text);
    EXPECT_EQ(story->textLabel->text(), "a\nb\nc");
}

TEST_F(TextList, WrapsAnewWhenItsGlyphsAreRasterisedAtAnotherSize) {
    const Ref<UITextList> list = AddList("Crisp", UITextList::Style::Text, 200);
    RunFrames(2);
    list->textLabel->SetTrueTypeFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
    list->textLabel->keepCrispWhenShrunk = UILabel::Crispness::Always;
    list->textLabel->SetFontSize(9);
    list->textLabel->SetWidth(100);
    list->Add("The ferry leaves the harbour at noon, and all who want to see the island should be there in time.");
    root->minimumHeight = root->maximumHeight *= 2; // a pixel is two units now
    RunFrames(2);
    const String shown = list->textLabel->text();
    list->Rebuild();
    EXPECT_EQ(list->textLabel->text(), shown);
}

TEST_F(TextList, DrivesAndFollowsAScrollBar) {
    const Ref<UITextList> list = AddList("Log", UITextList::Style::Text, 20);
    const Ref<UIScrollBar> bar = BrixTools::AddChild<UIScrollBar>(ui);
    bar->SetValue(0);
    list->scrollBar = bar;
    RunFrames(2);
    list->Add("a\nb\nc\nd");
    EXPECT_EQ(bar->barSize(), 0.25f);
    bar->SetValue(1);
    EXPECT_EQ(list->textLabel->text(), "d");
    list->SetScrollValue(0.3f);
    EXPECT_EQ(bar->value(), 0.3f);
    EXPECT_EQ(list->textLabel->text(), "b");
}

TEST_F(TextList, OpensWhereItsStyleSaysWhateverItsScrollBarStartsWith) {
    for (const auto& [style, shown] : {std::pair(UITextList::Style::Chat, "d"), {UITextList::Style::Text, "a"}}) {
        const Ref<UIScrollBar> bar = BrixTools::AddChild<UIScrollBar>(ui); // at its end, and started before the list
        RunFrames(2);
        const Ref<UITextList> list = AddList(shown, style, 20);
        list->scrollBar = bar;
        list->Add("a\nb\nc\nd");
        RunFrames(2);
        EXPECT_EQ(list->textLabel->text(), shown);
        EXPECT_EQ(bar->value(), list->scrollValue());
    }
}

TEST_F(TextList, ALineKeepsItsOwnColorAndTakesNoneFromTheLabelThatWasPrintedLast) {
    const Ref<UITextList> list = AddList("Log", UITextList::Style::Chat, 20);
    AddLabel("red")->SetColor(Color::red());
    RunFrames(2);
    list->textLabel->SetSupportEncoding(true);
    list->textLabel->SetSymbolStyle(BrixText::SymbolStyle::None);
    BrixText::tint = Color::red();
    list->Add("[00FF00]one two");
    EXPECT_EQ(list->textLabel->text(), "[FFFFFF][00FF00]two[-]");
}

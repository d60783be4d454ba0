// The script side of texts and canvases, with a fake engine that counts layouts.
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Graphics/TextGenerator.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using UlmarEngine::Canvas;
using UlmarEngine::CanvasRenderer;
using UlmarEngine::Color;
using UlmarEngine::Font;
using UlmarEngine::FontStyle;
using UlmarEngine::New;
using UlmarEngine::Ref;
using UlmarEngine::String;
using UlmarEngine::TextGenerationSettings;
using UlmarEngine::TextGenerator;
using UlmarEngine::UIVertex;
using VertexList = Script::List<UIVertex>;

namespace {
int s_Layouts, s_Refills, s_Generators, s_VertexCount, s_DrawnVertices;
TextGenerationSettings s_Settings;
bool s_IsDynamic;

// Runs whenever the fixture builds its world, so every test starts with counters at zero and a
// dynamic font.
void BindFakes(Script::NativeBinder& binder) {
    s_Layouts = s_Refills = s_Generators = s_VertexCount = s_DrawnVertices = 0;
    s_IsDynamic = true;
    binder.Bind(
        "UlmarEngine.TextGenerator::Init", +[]() -> void* { return ++s_Generators, &s_Generators; });
    binder.Bind(
        "UlmarEngine.TextGenerator::Dispose_cpp", +[](void*) { --s_Generators; });
    binder.Bind(
        "UlmarEngine.TextGenerator::INTERNAL_CALL_Populate_Internal_cpp",
        +[](void*, const String& text, const TextGenerationSettings& settings) {
            // Throws before counting, so a broken text leaves the number of layouts and the last
            // settings as they were.
            if (text == "broken") throw Script::InvalidOperationException();
            ++s_Layouts;
            // Keeps the settings as they reach the engine, after the script side has adjusted
            // them.
            s_Settings = settings;
            // A layout succeeds exactly when there is a font, which gives the tests an easy way to
            // make one fail.
            return bool(settings.font);
        });
    binder.Bind(
        "UlmarEngine.TextGenerator::GetVerticesInternal", +[](const void*, VertexList& results) {
            ++s_Refills;
            results.assign(size_t(s_VertexCount), UIVertex::simpleVert);
        });
    binder.Bind(
        "UlmarEngine.TextGenerator::get_vertexCount", +[](const void*) -> int32_t { return s_VertexCount; });
    binder.Bind(
        "UlmarEngine.TextGenerator::get_rectExtents", +[](const void*) {
            return UlmarEngine::Rect{0, 0, 30, 10};
        });
    binder.Bind(
        "UlmarEngine.Font::get_dynamic", +[](const Font*) { return s_IsDynamic; });
    binder.Bind(
        "UlmarEngine.CanvasGroup::get_blocksRaycasts", +[](const UlmarEngine::CanvasGroup*) { return true; });
    binder.Bind(
        "UlmarEngine.CanvasRenderer::SetVerticesInternal",
        +[](CanvasRenderer*, const VertexList& vertices) { s_DrawnVertices = vertices.Count(); });
    binder.Bind(
        "UlmarEngine.CanvasRenderer::SetVerticesInternalArray",
        +[](CanvasRenderer*, const Script::Array<UIVertex>&, int32_t size) { s_DrawnVertices = size; });
}

struct ScriptText : testing::Test {
    // Declared first and so destroyed last, after the font and the settings that refer to it.
    ScriptWorld world{{Script::RegisterTypes<Font, Canvas, UlmarEngine::CanvasGroup>, [] { BindNatives(BindFakes); }}};
    Font font;
    TextGenerationSettings settings;
    ScriptText() { settings.font = &font; }
    // The static copy still refers to this fixture's font and must let go before the font is
    // destroyed.
    ~ScriptText() override { s_Settings = {}; }
};
} // namespace

TEST_F(ScriptText, EqualSettingsReuseTheResult) {
    const auto generator = New<TextGenerator>();
    settings.color = {0.5f, 0, 0, 1};
    settings.generationExtents = {100, 50};
    EXPECT_TRUE(generator->Populate("Hello", settings));
    auto alike = settings;
    // These differences are real but within the tolerance: near 100 floats lie about 7.6e-6 apart,
    // so adding 0.00001 moves the extent by one step. generateOutOfBounds differs outright and yet
    // causes no new layout.
    alike.color.r += 0.0001f;
    alike.generationExtents.x += 0.00001f;
    alike.generateOutOfBounds = true;
    EXPECT_TRUE(generator->Populate("Hello", alike));
    EXPECT_EQ(s_Layouts, 1);

    // Each function changes a single setting by enough to count. For the color that is 0.01, while
    // 0.0001 above was still taken as equal.
    void (*changes[])(TextGenerationSettings&) = {
        [](auto& s) { s.color.r += 0.01f; }, [](auto& s) { s.pivot.y = 1; },     [](auto& s) { s.fontSize = 20; },
        [](auto& s) { s.lineSpacing = 2; },  [](auto& s) { s.richText = true; }, [](auto& s) { s.font = nullptr; },
    };
    for (auto change : changes) {
        auto changed = settings;
        change(changed);
        EXPECT_FALSE(changed.Equals(settings));
    }
    EXPECT_TRUE(generator->Populate("Bye", settings));
    generator->Invalidate();
    EXPECT_TRUE(generator->Populate("Bye", settings));
    // One layout for "Hello", one for "Bye", and a third because Invalidate discards the result
    // even though text and settings are the same.
    EXPECT_EQ(s_Layouts, 3);
    // Default settings have no font, so the layout fails. It still counts as the fourth, and the
    // repetition adds none.
    EXPECT_FALSE(generator->Populate("Bye", {}));
    EXPECT_FALSE(generator->Populate("Bye", {})); // the failure is remembered
    EXPECT_EQ(s_Layouts, 4);

    // An exception is not remembered as a result.
    EXPECT_THROW(generator->Populate("broken", settings), Script::InvalidOperationException);
    // Had the first attempt been remembered, this call would return a result instead of throwing.
    EXPECT_THROW(generator->Populate("broken", settings), Script::InvalidOperationException);
}

TEST_F(ScriptText, ListsAreFilledOnFirstUse) {
    const auto generator = New<TextGenerator>(3);
    s_VertexCount = 16;
    generator->Populate("abc", settings);
    // Laying out a text doesn't fetch its vertices yet.
    EXPECT_EQ(s_Refills, 0);
    // The reference is kept to show that later refills go into the same list.
    const VertexList& vertices = generator->verts();
    EXPECT_EQ(generator->verts().Count(), 16);
    EXPECT_EQ(s_Refills, 1);
    s_VertexCount = 8;
    generator->Populate("ab", settings);
    // A new layout leaves the list as it was, with 16 vertices, until verts() is called again.
    EXPECT_EQ(vertices.Count(), 16);
    generator->verts();
    EXPECT_EQ(vertices.Count(), 8);
}

TEST_F(ScriptText, VisibleCharacters) {
    const auto generator = New<TextGenerator>();
    s_VertexCount = 16;
    EXPECT_EQ(generator->characterCountVisible(), 0); // without a text
    generator->Populate("abc", settings);
    // Each character takes four vertices, and four more at the end don't count: 16 / 4 - 1 = 3 and
    // 8 / 4 - 1 = 1. The result is limited to the length of the text, so 400 vertices give 3
    // instead of 99, and it never falls below 0.
    for (auto [vertices, visible] : {std::pair(16, 3), {400, 3}, {8, 1}, {0, 0}}) {
        s_VertexCount = vertices;
        EXPECT_EQ(generator->characterCountVisible(), visible);
    }
}

TEST_F(ScriptText, PreferredSizesAreWithoutLimits) {
    const auto generator = New<TextGenerator>();
    // The width is that of the fake's 30x10 rectangle. To measure it, the text is laid out with
    // overflow in both directions, whatever the settings say.
    EXPECT_EQ(generator->GetPreferredWidth("Hello", settings), 30);
    EXPECT_EQ(s_Settings.horizontalOverflow, UlmarEngine::HorizontalWrapMode::Overflow);
    EXPECT_EQ(s_Settings.verticalOverflow, UlmarEngine::VerticalWrapMode::Overflow);
    EXPECT_TRUE(s_Settings.updateBounds);
    generator->GetPreferredWidth("Hello", settings);
    // Measuring the same text again uses the remembered layout.
    EXPECT_EQ(s_Layouts, 1);
    // For the height, lines still wrap at the given width, so this needs different settings from
    // the measurement above.
    EXPECT_EQ(generator->GetPreferredHeight("Hello", settings), 10);
    EXPECT_EQ(s_Settings.horizontalOverflow, UlmarEngine::HorizontalWrapMode::Wrap);
}

TEST_F(ScriptText, OnlyDynamicFontsChangeTheirSize) {
    // Overrides what BindFakes has set for the fixture.
    s_IsDynamic = false;
    settings.fontSize = 14;
    settings.fontStyle = FontStyle::Bold;
    settings.resizeTextForBestFit = true;
    const auto generator = New<TextGenerator>();
    EXPECT_TRUE(generator->Populate("Hello", settings));
    // Size, style and best fit are all dropped for such a font, with two reports between them. The
    // engine receives the neutral values checked below.
    EXPECT_EQ(TakeReports().size(), 2u);
    EXPECT_EQ(s_Settings.fontSize, 0);
    EXPECT_EQ(s_Settings.fontStyle, FontStyle::Normal);
    EXPECT_FALSE(s_Settings.resizeTextForBestFit);
    EXPECT_TRUE(generator->Populate("Hello", settings)); // doesn't warn again
}

TEST_F(ScriptText, DisposedGeneratorsThrow) {
    auto generator = New<TextGenerator>();
    EXPECT_EQ(s_Generators, 1);
    generator->Dispose();
    EXPECT_EQ(s_Generators, 0);
    EXPECT_THROW(generator->Populate("Hello", settings), Script::NullReferenceException);
    EXPECT_THROW(generator->vertexCount(), Script::NullReferenceException);
    generator = New<TextGenerator>();
    // Dropping the last reference frees the engine's half, just as Dispose does. If the disposed
    // generator were freed a second time when it was replaced, the count would end at -1.
    generator = nullptr;
    EXPECT_EQ(s_Generators, 0);
}

TEST_F(ScriptText, CanvasRenderersHaveALimit) {
    CanvasRenderer renderer;
    // The largest number that is still drawn; one more makes the renderer draw nothing at all, not
    // just the part that fits.
    VertexList vertices(65535);
    renderer.SetVertices(vertices);
    EXPECT_EQ(s_DrawnVertices, 65535);
    vertices.emplace_back();
    renderer.SetVertices(vertices);
    EXPECT_EQ(s_DrawnVertices, 0);
    // The caller's own list is emptied too.
    EXPECT_TRUE(vertices.empty());
    renderer.SetVertices(Script::Array<UIVertex>(4), 4);
    EXPECT_EQ(s_DrawnVertices, 4);
    // The given count decides, not the length of the array, which is only 4.
    renderer.SetVertices(Script::Array<UIVertex>(4), 65536);
    EXPECT_EQ(s_DrawnVertices, 0);
    EXPECT_EQ(TakeReports(),
              std::vector<std::string>(2, "This renderer draws nothing: it can't take more than 65535 vertices."));
}

TEST_F(ScriptText, CanvasGroupsFilterRaycasts) {
    UlmarEngine::CanvasGroup group;
    // Starts from a reference to the base class, so the interface has to be found by the object's
    // actual type.
    const auto filter = Ref<UlmarEngine::Component>(&group).As<UlmarEngine::ICanvasRaycastFilter>();
    ASSERT_TRUE(filter);
    // The answer comes from the fake of get_blocksRaycasts, which says true, even for a point at
    // (-1, -1) and no camera.
    EXPECT_TRUE(filter->IsRaycastLocationValid({-1, -1}, nullptr));
    EXPECT_TRUE(Script::TypeOf<UlmarEngine::ICanvasRaycastFilter>().IsAssignableFrom(group.GetType()));
}

TEST_F(ScriptText, TheEngineCallsBack) {
    // Static, because the listeners capture nothing and can only reach variables that last as long
    // as the program.
    static std::string s_Heard;
    s_Heard.clear();
    auto send = [] { ScriptingInvocation("UlmarEngine.Canvas", "SendWillRenderCanvases").InvokeDiscardingException(); };
    // Nobody listens yet, so this adds nothing to the text.
    send();
    Canvas::willRenderCanvases += [] { s_Heard += "canvas "; };
    send();
    Canvas::ForceUpdateCanvases();

    auto rebuilt = [&] {
        ScriptingInvocation("UlmarEngine.Font", "InvokeTextureRebuilt_Internal").InvokeDiscardingException(&font);
    };
    rebuilt();
    font.SetTextureRebuildCallback([] { s_Heard += "old "; });
    // Takes the place of the earlier callback, so "old" is never heard. The canvas event, in
    // contrast, collects its listeners with +=.
    font.SetTextureRebuildCallback([] { s_Heard += "new "; });
    rebuilt();
    // One "canvas" comes from the engine's message and one from ForceUpdateCanvases, which calls
    // the same listeners.
    EXPECT_EQ(s_Heard, "canvas canvas new ");
}

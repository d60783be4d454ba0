#include "Tests/IMGUI/GUIWorld.h"
#include "Tests/Support/CountAllocations.h"

class AutomaticLayout : public GUIWorld {
protected:
    /// Runs the calls inside an area of 200 by 100, and returns the rectangles that Cell got.
    std::vector<Rect> Lay(std::function<void()> calls) {
        const Ref<Overlay> overlay = Add([&] {
            cells.clear();
            GUILayout::BeginArea({5, 5, 200, 100});
            calls();
            GUILayout::EndArea();
        });
        game.RunFrames();
        overlay->SetEnabled(false);
        return cells;
    }
    void Cell(float width, int left = 0, int right = 0, bool stretches = false) {
        const Ref<GUIStyle> style = New<GUIStyle>();
        style->SetMargin(New<UlmarEngine::RectOffset>(left, right, 0, 0));
        cells.push_back(GUILayoutUtility::GetRect(width, 10, style, {GUILayout::ExpandWidth(stretches)}));
    }
    std::vector<Rect> cells;
};

TEST_F(AutomaticLayout, MarginsCollapseAlsoAcrossSpaces) {
    const std::vector<Rect> row = Lay([&] {
        GUILayout::BeginHorizontal();
        Cell(20, 0, 4);
        Cell(20, 10, 4);
        GUILayout::Space(7);
        Cell(20, 2, 0);
        GUILayout::FlexibleSpace();
        Cell(20);
        GUILayout::EndHorizontal();
        Cell(30, 3, 5, true);
    });
    EXPECT_THAT(row, ElementsAre(Rect{0, 0, 20, 10}, Rect{30, 0, 20, 10}, Rect{61, 0, 20, 10}, Rect{180, 0, 20, 10},
                                 Rect{3, 10, 192, 10}));
}

TEST_F(AutomaticLayout, RoundingErrorsDoNotAddUp) {
    const std::vector<Rect> row = Lay([&] {
        GUILayout::BeginHorizontal();
        for (int i = 0; i < 16; ++i) Cell(0, 0, 0, true);
        GUILayout::EndHorizontal();
    });
    EXPECT_EQ(row[1], (Rect{13, 0, 13, 10}));
    EXPECT_EQ(row[15].x, 188);
}

TEST_F(AutomaticLayout, ContentsThatAreTooTallMakeRoomForTheBar) {
    auto wrap = [&](int words) {
        String text = "";
        for (int i = 0; i < words; ++i) text += "word ";
        return Lay([&] {
            GUILayout::BeginScrollView({});
            cells.push_back(GUILayoutUtility::GetRect(GUIContent::Temp(text), GUI::skin()->label()));
            GUILayout::EndScrollView();
        })[0];
    };
    const Rect fitting = wrap(12), tooTall = wrap(60);
    EXPECT_GT(fitting.height, 30);
    EXPECT_EQ(tooTall.width, fitting.width - 17);
}

TEST_F(AutomaticLayout, WrappedTextHasRoomForTheLookThatItIsDrawnWith) {
    Vector2 needed;
    const std::vector<Rect> row = Lay([&] {
        const Ref<GUIStyle> label = GUI::skin()->label();
        GUILayout::BeginHorizontal();
        label->SetFontSize(30);
        const Ref<GUIContent>& text = GUIContent::Temp("Score");
        needed = label->CalcSize(text);
        cells.push_back(GUILayoutUtility::GetRect(text, label, {GUILayout::ExpandWidth(false)}));
        label->SetFontSize(0);
        GUILayout::EndHorizontal();
    });
    EXPECT_EQ(row[0].size(), needed);
}

TEST_F(AutomaticLayout, CallsThatDifferFromTheLayoutPassAreErrors) {
    Lay([&] { Is(EventType::Layout) ? Cell(1) : GUILayout::BeginVertical(); });
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Layout recorded something else")));
    Lay([&] { Is(EventType::Layout) ? void() : Cell(1); });
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Layout recorded only 0")));
}

TEST_F(AutomaticLayout, ASteadyFrameAllocatesNothing) {
    const String text = "Score";
    Add([&] {
        GUILayout::BeginHorizontal();
        GUILayout::Label(text);
        GUILayout::Button(text, {GUILayout::Width(80)});
        GUILayout::EndHorizontal();
    });
    game.RunFrames(10);
    const long before = CountAllocations();
    game.RunFrames(3);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(AutomaticLayout, GoesWithItsScript) {
    struct WatchedStyle : GUIStyle {
        std::shared_ptr<int> watch;
    };
    const auto watch = std::make_shared<int>();
    auto style = New<WatchedStyle>();
    style->watch = watch;
    Ref<Overlay> overlay = Add([style] {
        GUILayout::DoLabel(GUIContent::none(), style);
        GUILayout::TextField("", style);
    });
    style = nullptr;
    game.RunFrames();
    UlmarEngine::Object::Destroy(overlay->gameObject());
    overlay = nullptr;
    game.RunFrames();
    EXPECT_EQ(watch.use_count(), 1);
}

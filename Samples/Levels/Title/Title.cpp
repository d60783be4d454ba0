/*
 * Sets up project-wide settings, the harbour as a backdrop, and a menu card over it. The card's
 * height is worked out from the number of levels before anything is placed on it, and its contents
 * are then positioned downwards from its top edge. The list must not be empty: its first name goes
 * to the large button, the rest to a table of small ones.
 */
#include "Samples/Levels/Title/Title.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Sounds.h"
#include "Samples/Scripts/Title/LevelButton.h"
#include "Samples/Workshop/Screens/ThemedScreen.h"
#include "Toolkit/Arranging/UITable.h"

void MakeTitle(const Ref<Transform>& scene, const std::vector<std::string>& levels) {
    // The settings of the whole game come with its first level.
    SetFields(GetManager("PlayerSettings"), {{"productName", "Harbour"}});
    constexpr int kBeautiful = 4; // a quality level's index
    SetFields(GetManager("QualitySettings"), {{"m_CurrentQuality", kBeautiful}});

    const Ref<Transform> camera = MakeHarbour(scene, kAfternoon).camera;
    MakeHarbourSounds(scene, camera);

    constexpr int kColumns = 2, kColumnWidth = 164, kRowHeight = 48, kGap = 8, kHeadHeight = 176, kPadding = 20;
    constexpr int kWidth = kColumns * kColumnWidth - kGap;
    // Rounds up, so an odd button gets a row of its own. Eleven levels leave 10 sights in 5 rows,
    // and the card is 176 + 240 + 20 = 436 high.
    const int sights = int(levels.size()) - 1, rows = (sights + kColumns - 1) / kColumns;
    const int height = kHeadHeight + rows * kRowHeight + kPadding;
    const float top = float(height) / 2;

    ThemedScreen screen(scene, camera, ThemedScreen::kNarrowWidth);
    const Ref<Transform> card = screen.AddCard(screen.root, "Menu", {0, 0, kWidth + 2 * kPadding, height});
    screen.AddHeading(card, "Harbour", {0, top - 42, kWidth, 36});
    const auto leadTo = [](const Ref<UIButton>& button, const std::string& level) {
        AddScript<LevelButton>(button->transform())->level = level;
    };
    leadTo(screen.AddButton(card, "Play", {0, top - 104, kWidth, 56}), levels[0]);
    screen.AddText(card, "Sights", {0, top - 158, kWidth, 16}, ThemedScreen::Alignment::Center, Theme::kFadedInk);

    const Ref<UITable> table = AddScript<UITable>(screen.AddGroup(card, "Places", {-kGap / 2, top - kHeadHeight}));
    table->columns = kColumns;
    // Half a gap on either side of a button of 156 by 40 fills the cell of 164 by 48 that the
    // card's height was reckoned with.
    table->padding = Vector2::one() * (kGap / 2);
    table->pivot = UIWidget::Pivot::Top;
    const ThemedScreen::Box cell = {0, 0, kColumnWidth - kGap, kRowHeight - kGap};
    for (const std::string& level : std::span(levels).subspan(1))
        leadTo(screen.AddButton(table->transform(), level.c_str(), cell, Theme::kCalm), level);
}

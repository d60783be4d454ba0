#include "Samples/Levels/Title/Title.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Harbour/Sounds.h"
#include "Samples/Scripts/Title/LevelButton.h"
#include "Samples/Workshop/Screens/ThemedScreen.h"

void MakeTitle(const Ref<Transform>& scene, const std::vector<std::string>& levels) {
    // The settings of the whole game come with its first level.
    SetFields(GetManager("PlayerSettings"), {{"productName", "Harbour"}});
    SetFields(GetManager("QualitySettings"), {{"m_CurrentQuality", 4}}); // "Beautiful"

    const Ref<Transform> camera = MakeHarbour(scene, kAfternoon).camera;
    MakeHarbourSounds(scene, camera);

    constexpr int kColumns = 2, kColumnWidth = 164, kRowHeight = 48, kGap = 8, kHeadHeight = 176, kPadding = 20;
    constexpr int kWidth = kColumns * kColumnWidth - kGap;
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
    for (int i = 0; i < sights; ++i) {
        const std::string& level = levels[size_t(i) + 1];
        const float x = (float(i % kColumns) - 0.5f) * kColumnWidth;
        const float y = top - kHeadHeight - (float(i / kColumns) + 0.5f) * kRowHeight;
        leadTo(screen.AddButton(card, level.c_str(), {x, y, kColumnWidth - kGap, kRowHeight - kGap}, Theme::kCalm),
               level);
    }
}

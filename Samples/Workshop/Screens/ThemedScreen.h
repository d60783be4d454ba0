#pragma once
#include "Packer/StoredCalls.h"
#include "Samples/Workshop/Screens/Theme.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIAnchor.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"

/// Builds a screen of the widget toolkit in the sample's look, over what a camera shows:
///     ThemedScreen screen(scene, camera);
///     Ref<Transform> card = screen.AddCard(screen.root, "Menu", {0, 0, 300, 200});
///     screen.AddHeading(card, "Market", {0, 60, 260, 30});
///     AddStoredCall(screen.AddButton(card, "Buy", {0, -50, 160, 44})->onClick, market, "Buy");
/// All of 900 by 600 units fit any window, with (0, 0) in the middle. What is added later is drawn on top, and texts on
/// top of all. A `key` is one of Languages.cpp, and also names the game object.
class ThemedScreen {
public:
    struct Box {
        float x, y; // the middle, in the parent
        int width, height;
    };
    static constexpr int kWidth = 900, kHeight = 600;
    static constexpr int kNarrowWidth = 400; // fills an upright phone

    ThemedScreen(const Ref<Transform>& scene, const Ref<Transform>& worldCamera, int width = kWidth);
    const Theme theme = GetTheme();
    Ref<Transform> root;

    // Parts
    Ref<Transform> AddGroup(const Ref<Transform>& parent, const char* name, const Vector2& position = {}) const;
    Ref<Transform> AddEdge(UIAnchor::Side side) const; // a group that stays at that edge of the window
    Ref<UIPanel> AddPanel(const Ref<Transform>& parent, const char* name, const Vector2& position = {});
    template <class T> Ref<T> AddWidget(const Ref<Transform>& parent, const char* name, const Box& box) {
        const Ref<T> widget = AddScript<T>(AddGroup(parent, name, {box.x, box.y}));
        widget->SetDimensions(box.width, box.height);
        widget->SetDepth(m_NextDepth++);
        return widget;
    }
    Ref<UISprite> AddSprite(const Ref<Transform>& parent, const char* sprite, const Box& box,
                            const Color& color = Color::white());
    /// Casts a shadow, and keeps touches from what lies below it.
    Ref<Transform> AddCard(const Ref<Transform>& parent, const char* name, const Box& box,
                           const Color& color = Theme::kPaper);

    // One line, as high as its box. If the key is empty, a script sets the text.
    using Alignment = BrixText::Alignment;
    Ref<UILabel> AddHeading(const Ref<Transform>& parent, const char* key, const Box& box,
                            Alignment alignment = Alignment::Center, const Color& color = Theme::kInk);
    Ref<UILabel> AddText(const Ref<Transform>& parent, const char* key, const Box& box,
                         Alignment alignment = Alignment::Left, const Color& color = Theme::kInk);

    // Controls
    Ref<UIButton> AddButton(const Ref<Transform>& parent, const char* key, const Box& box,
                            const Color& color = Theme::kAccent);
    Ref<UIToggle> AddCheckBox(const Ref<Transform>& parent, const char* key, const Box& box);
    Ref<UIToggle> AddRadioButton(const Ref<Transform>& parent, const char* key, const Box& box, int group);
    Ref<UIToggle> AddTab(const Ref<Transform>& parent, const char* key, const Box& box, int group,
                         const Ref<Transform>& page);
    Ref<UIProgressBar> AddProgressBar(const Ref<Transform>& parent, const char* name, const Box& box);
    Ref<UISlider> AddSlider(const Ref<Transform>& parent, const char* name, const Box& box);
    Ref<UIScrollBar> AddScrollBar(const Ref<Transform>& parent, const char* name, const Box& box); // upright
    Ref<UIPopupList> AddPopupList(const Ref<Transform>& parent, const char* name, const Box& box);
    Ref<UIInput> AddInput(const Ref<Transform>& parent, const char* key,
                          const Box& box); // shows the key's text while empty
    /// Shown when the mouse rests on a control, or a finger holds it.
    void AddTip(const Ref<Component>& control, const char* key);

private:
    Ref<UILabel> AddLabel(const Ref<Transform>& parent, const char* key, const Box& box, Alignment alignment,
                          const Color& color);
    Ref<UIToggle> AddToggle(const Ref<Transform>& parent, const char* key, const Box& box, int group);
    template <class Bar> Ref<Bar> AddBar(const Ref<Transform>& parent, const char* name, const Box& box, Color color);
    void MakeClickable(const Ref<UIWidget>& widget) const;
    void AddTooltip();

    int m_NextDepth = 0, m_NextPanelDepth = 0;
    bool m_HasTooltip = false;
};

void MakeTouchable(const Ref<UIWidget>& widget); // gives it a collider of its size

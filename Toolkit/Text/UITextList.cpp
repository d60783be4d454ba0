#include "Toolkit/Text/UITextList.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Text/UILabel.h"

namespace UlmarEngine::Brix {

static constexpr float kLineHeightWithoutLabel = 20;

void UITextList::Describe(Description<UITextList>& type) {
    type.Class<ScriptBehaviour>("UITextList", AddComponentMenu{"Brix/UI/Text List"});
    type.Field("textLabel", &UITextList::textLabel);
    type.Field("scrollBar", &UITextList::scrollBar);
    type.Field("style", &UITextList::style);
    type.Field("paragraphHistory", &UITextList::paragraphHistory);
    type.Property("scrollValue", &UITextList::scrollValue, &UITextList::SetScrollValue);
    type.Method<void(const String&)>("Add", &UITextList::Add);
    type.Method("Clear", &UITextList::Clear);
    type.Method("Start", &UITextList::Start);
    type.Method("Update", &UITextList::Update);
    type.Method("OnScroll", &UITextList::OnScroll);
    type.Method("OnDrag", &UITextList::OnDrag);
    type.Method("OnScrollBar", &UITextList::OnScrollBar);
    type.ResetStatics([] { mHistory.Clear(); });
}

void UITextList::Start() {
    if (!textLabel) textLabel = GetComponentInChildren<UILabel>();
    if (scrollBar) EventDelegate::Add(scrollBar->onChange, {this, &UITextList::OnScrollBar});
    if (!textLabel) return;
    textLabel->SetOverflowMethod(UILabel::Overflow::ClampContent);
    textLabel->SetPivot(style == Style::Chat ? UIWidget::Pivot::BottomLeft : UIWidget::Pivot::TopLeft);
    SetScrollValue(style == Style::Chat ? 1 : 0);
}

void UITextList::Update() {
    if (!isValid()) return;
    const bool isResized = textLabel->width() != mLastWidth || textLabel->height() != mLastHeight;
    if (isResized || UIRoot::GetPixelSizeAdjustment(gameObject()) != mLastPixelSize) Rebuild();
}

bool UITextList::isValid() const { return textLabel && textLabel->isValid(); }

// ---- Paragraphs

List<UITextList::Paragraph>& UITextList::paragraphs() {
    if (!mParagraphs) {
        const String key = name();
        if (!mHistory.ContainsKey(key)) mHistory.Add(key, New<SharedList<Paragraph>>());
        mParagraphs = mHistory[key];
    }
    return mParagraphs->items;
}

/// The list stays at its end, or where someone reads older lines.
void UITextList::Add(const String& text) {
    const int hiddenBefore = scrollHeight();
    int first = FindFirstVisibleLine();
    const bool isAtEnd = first == hiddenBefore;
    List<Paragraph>& all = paragraphs();
    if (all.Count() >= std::max(paragraphHistory, 1)) {
        first -= all[0].lines.Count();
        all.RemoveAt(0);
    }
    all.Add({text, {}});
    Rebuild();
    const int hidden = scrollHeight();
    if (hiddenBefore > 0 && hidden > 0) SetScrollValue(isAtEnd ? 1 : float(first) / float(hidden));
}

void UITextList::Clear() {
    paragraphs().Clear();
    Rebuild();
    if (style == Style::Chat) SetScrollValue(1); // a list that stayed scrolled back would hide its new lines
}

void UITextList::Rebuild() {
    if (!isValid()) return;
    mLastWidth = textLabel->width();
    mLastHeight = textLabel->height();
    mLastPixelSize = UIRoot::GetPixelSizeAdjustment(gameObject());

    textLabel->printedSize(); // the label knows its font size once it has been processed
    textLabel->UpdateBrixText();
    BrixText::rectHeight = BrixText::regionHeight = BrixText::kUnlimited;
    BrixText::tint = Color::white(); // it becomes the outermost colour code of every line
    mTotalLines = 0;
    for (Paragraph& paragraph : paragraphs()) {
        String wrapped;
        BrixText::WrapText(paragraph.text, wrapped, false, true, false);
        paragraph.lines = wrapped.Split(u"\n");
        mTotalLines += paragraph.lines.Count();
    }
    BrixText::ClearFonts();

    if (const Ref<UIScrollBar> bar = scrollBar.As<UIScrollBar>())
        bar->SetBarSize(mTotalLines == 0 ? 1 : 1 - float(scrollHeight()) / float(mTotalLines));
    UpdateVisibleText();
}

void UITextList::UpdateVisibleText() {
    if (!isValid()) return;
    const int first = FindFirstVisibleLine(), count = CountVisibleLines();
    Array<String> visible;
    int index = 0;
    for (const Paragraph& paragraph : paragraphs())
        for (const String& line : paragraph.lines)
            if (index++ >= first && visible.Count() < count) visible.Add(line);
    textLabel->SetText(String::Join("\n", visible));
}

// ---- Scrolling

float UITextList::lineHeight() const {
    return textLabel ? float(textLabel->fontSize()) + textLabel->effectiveSpacingY() : kLineHeightWithoutLabel;
}

int UITextList::CountVisibleLines() const {
    return std::max(Mathf::FloorToInt(float(textLabel->height()) / lineHeight()), 0);
}

int UITextList::scrollHeight() const { return isValid() ? std::max(mTotalLines - CountVisibleLines(), 0) : 0; }

int UITextList::FindFirstVisibleLine() const { return Mathf::RoundToInt(mScroll * float(scrollHeight())); }

void UITextList::SetScrollValue(float value) {
    if (!isValid()) return;
    value = Mathf::Clamp01(value);
    if (scrollBar) {
        scrollBar->SetValue(value);
        value = scrollBar->value();
    }
    if (mScroll == value) return; // the bar has told OnScrollBar
    mScroll = value;
    UpdateVisibleText();
}

void UITextList::OnScroll(float delta) {
    if (const int hidden = scrollHeight()) SetScrollValue(mScroll - delta * lineHeight() / float(hidden));
}

void UITextList::OnDrag(Vector2 delta) {
    const float movement = delta.y * UIRoot::GetPixelSizeAdjustment(gameObject()); // in units, as the lines are
    if (const int hidden = scrollHeight()) SetScrollValue(mScroll + movement / lineHeight() / float(hidden));
}

void UITextList::OnScrollBar() {
    if (!UIProgressBar::current) return;
    mScroll = UIProgressBar::current->value();
    UpdateVisibleText();
}

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/SharedList.h"

namespace UlmarEngine::Brix {

class UILabel;
class UIProgressBar;

/// A chat window or a log: paragraphs wrapped at the width of one label, which shows the lines that fit its height.
/// Paragraphs are kept by the name of the game object: they outlast the component, and lists of one name share them.
class UITextList : public ScriptBehaviour {
public:
    enum class Style {
        Text, ///< begins at the top
        Chat  ///< stays at the end
    };
    struct Paragraph {
        String text;
        Array<String> lines;
    };

    static void Describe(Description<UITextList>& type);

    void Add(const String& text);
    void Add(const String& text, bool /*updateVisible*/) { Add(text); }
    void Clear();
    List<Paragraph>& paragraphs(); ///< the oldest first
    void Rebuild();
    void UpdateVisibleText();

    bool isValid() const;
    float scrollValue() const { return mScroll; } ///< 0 shows the first lines, 1 the last
    void SetScrollValue(float value);
    float lineHeight() const;
    int scrollHeight() const; ///< the number of lines that do not fit

    Ref<UILabel> textLabel; ///< if null, Start finds the first label on the object or below it
    Ref<UIProgressBar> scrollBar;
    Style style = Style::Text;
    int paragraphHistory = 100; ///< the number of paragraphs that are kept, at least 1

private:
    void Start();
    void Update();
    void OnScroll(float delta);
    void OnDrag(Vector2 delta);
    void OnScrollBar();
    int CountVisibleLines() const;
    int FindFirstVisibleLine() const;

    float mScroll = 0;
    int mTotalLines = 0;
    // The label's size and a pixel's size in units when the lines were wrapped. Glyphs that are rasterised at another
    // size have slightly other widths.
    int mLastWidth = 0, mLastHeight = 0;
    float mLastPixelSize = 0;
    Ref<SharedList<Paragraph>> mParagraphs;
    static inline Dictionary<String, Ref<SharedList<Paragraph>>> mHistory;
};

} // namespace UlmarEngine::Brix

#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class EventDelegate;
class UILabel;
class UIScrollView;

/// Reveals the text of the label beside it character by character, in real time. Enabling the component starts the
/// effect, and disabling it shows the rest of the text.
class TypewriterEffect : public ScriptBehaviour {
public:
    static void Describe(Description<TypewriterEffect>& type);

    static inline Ref<TypewriterEffect> current; ///< the effect whose handlers are running

    int charsPerSecond = 20;
    float fadeInTime = 0;                        ///< seconds in which a character fades in
    float delayOnPeriod = 0, delayOnNewLine = 0; ///< additional seconds after a sentence, and after a line
    Ref<UIScrollView> scrollView;                ///< scrolls to its bars' values as the text grows
    bool keepFullDimensions = false;             ///< lays out the whole text at once, with its rest invisible
    List<Ref<EventDelegate>> onFinished;

    bool isActive() const { return mActive; }
    void ResetToBeginning();
    void Finish();

private:
    struct FadeEntry {
        int index;
        String text;
        float alpha;
    };

    void OnEnable();
    void OnDisable() { Finish(); }
    void Update();
    void SetLabelShown(bool isShown);
    void Restart();
    void Wrap();
    bool HasNewText() const;
    void Show(const String& text);
    void TypeDueCharacters();
    int GetLengthAt(int index) const;
    float GetDelayAfter(int index) const;
    void ShowTyped();
    void NotifyFinished();

    Ref<UILabel> mLabel;
    String mFullText = "";            ///< what is typed, with the line breaks of the whole text
    int mWidth = 0;                   ///< the label's when mFullText was wrapped
    String mSource = "", mShown = ""; ///< the label's text before the effect, and as the effect set it last
    int mCurrentOffset = 0;
    float mNextChar = 0; ///< when the next character is due, in real time; 0 means at once
    bool mReset = true;  ///< the next update reads the label's text
    bool mActive = false;
    List<FadeEntry> mFade; ///< the characters that are fading in
};

} // namespace UlmarEngine::Brix

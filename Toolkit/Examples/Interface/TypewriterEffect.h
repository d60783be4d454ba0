#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class EventDelegate;
class UILabel;
class UIScrollView;

/// Reveals the text of the label beside it character by character, on real time. It begins whenever it is enabled, and
/// disabling it shows the rest.
class TypewriterEffect : public ScriptBehaviour {
public:
    static void Describe(Description<TypewriterEffect>& type);

    static inline Ref<TypewriterEffect> current; ///< whose handlers are running

    int charsPerSecond = 20;
    float fadeInTime = 0;                        ///< of each character, in seconds
    float delayOnPeriod = 0, delayOnNewLine = 0; ///< more seconds after a sentence, and after a line
    Ref<UIScrollView> scrollView;                ///< is kept in place as the text grows
    bool keepFullDimensions = false;             ///< the rest of the text is there, but invisible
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
    void Restart();
    void TypeDueCharacters();
    float GetDelayAfter(int index) const;
    void ShowTyped();
    void NotifyFinished();

    Ref<UILabel> mLabel;
    String mFullText = "";
    int mCurrentOffset = 0;
    float mNextChar = 0; ///< the real time of the next character; 0 for now
    bool mReset = true;  ///< the next update reads the label's text
    bool mActive = false;
    List<FadeEntry> mFade; ///< the last characters, in order
};

} // namespace UlmarEngine::Brix

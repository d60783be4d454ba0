// Greedy word wrapping. Characters are measured one by one, and copied to the output a word at a time.
#include "ScriptCore/Unicode.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/BrixText.h"

namespace UlmarEngine::Brix {

/// Scripts from this character on are written without spaces, so a line may break anywhere.
static constexpr char16_t kFirstEasternCharacter = 0x3000;
/// A fraction of a line that the region's height may lack because of rounding.
static constexpr float kLineTolerance = 0.01f;

static bool IsHalfOfPair(char16_t ch) { return Char::IsHighSurrogate(ch) || Char::IsLowSurrogate(ch); }

static bool ReplaceSpaceWithNewline(std::u16string& s) {
    if (s.size() < 2 || !BrixText::IsSpace(s.back())) return false;
    s.back() = '\n';
    return true;
}

static void EndLine(std::u16string& s) {
    if (!ReplaceSpaceWithNewline(s)) s += '\n';
}

class BrixText::Wrapper {
public:
    struct Options {
        int maxLineCount;
        bool keepCharCount, colorLines, useEllipsis;
    };

    Wrapper(const String& text, const Options& options) : mText(text), mCharacters(text.View()), mOptions(options) {
        mOutput.reserve(mCharacters.size());
    }

    bool Run(String& finalText) {
        mColors.Clear();
        if (mOptions.colorLines) {
            mColors.Add(tint);
            OpenColor(tint);
        }
        Outcome outcome = Outcome::GoOn;
        while (outcome == Outcome::GoOn && mOffset < Length()) outcome = Step();

        if (outcome != Outcome::CutOff) CopyUpTo(mOffset);
        CloseColor();
        mColors.Clear();
        const bool fits = mFits && IsComplete(outcome);
        finalText = mOutput == mCharacters ? mText : String(mOutput);
        return fits;
    }

private:
    enum class Outcome { GoOn, LineFeedOnLastLine, CutOff };

    int Length() const { return int(mCharacters.size()); }
    char16_t At(int index) const { return mCharacters[size_t(index)]; }
    bool IsOnLastLine() const { return mLineCount == mOptions.maxLineCount; }

    /// Text after a line feed on the last line isn't missing if maxLines asked to leave it out.
    bool IsComplete(Outcome outcome) const {
        if (outcome != Outcome::LineFeedOnLastLine) return outcome == Outcome::GoOn;
        return maxLines > 0 && (mOptions.maxLineCount == maxLines || mOffset == Length() - 1);
    }

    Outcome Step() {
        const char16_t ch = At(mOffset);
        mIsEastern |= ch >= kFirstEasternCharacter && !IsHalfOfPair(ch); // an emoji may stand in any script
        if (ch == '\n') return TakeLineFeed();
        if (encoding && ch == '[' && SkipCode()) return Outcome::GoOn;

        const Cell cell = Measure(mText, mOffset, mPrev);
        if (cell.IsMissing() && !IsSpace(ch)) {
            ++mOffset;
            return Outcome::GoOn;
        }
        const float width = cell.width + finalSpacingX;
        mRemaining -= width;
        if (IsSpace(ch) && !mIsEastern && mStart < mOffset) TakeWord();

        if (Mathf::RoundToInt(mRemaining) >= 0) {
            mPrev = cell.kerningCharacter;
        } else if (!mLineIsEmpty && !IsOnLastLine()) {
            MoveWordToNextLine();
            return Outcome::GoOn;
        } else if (!BreakWord(ch, width)) {
            return Outcome::CutOff;
        }
        mOffset += cell.length;
        return Outcome::GoOn;
    }

    Outcome TakeLineFeed() {
        if (IsOnLastLine()) return Outcome::LineFeedOnLastLine;
        CopyUpTo(mOffset);
        mOutput += '\n';
        mStart = ++mOffset;
        BeginLine();
        return Outcome::GoOn;
    }

    bool SkipCode() {
        if (!mOptions.colorLines) return ParseSymbol(mText, mOffset);
        if (mSavedColorsStart != mStart) {
            mSavedColorsStart = mStart;
            mSavedColors = mColors;
        }
        Style ignored;
        return ParseSymbol(mText, mOffset, &mColors, premultiply, ignored);
    }

    /// The offset is at the space after the word.
    void TakeWord() {
        const bool dropsSpace = IsOnLastLine() && mRemaining <= 0;
        CopyUpTo(dropsSpace ? mOffset : mOffset + 1);
        mStart = mOffset + 1;
        mLineIsEmpty = false;
    }

    void MoveWordToNextLine() {
        if (mSavedColorsStart == mStart) mColors = mSavedColors; // the word's own codes are read again
        mOffset = mStart;
        BreakLine();
    }

    /// Returns false if there is no line left for the rest.
    bool BreakWord(char16_t ch, float width) {
        if (mOptions.useEllipsis && IsOnLastLine() && EndWithEllipsis(mRemaining + width)) return false;
        CopyUpTo(mOffset);
        if (!IsSpace(ch) && !mIsEastern) mFits = false;
        CloseColor();
        if (IsOnLastLine()) return false;

        if (mOptions.keepCharCount && IsSpace(ch) && mStart <= mOffset) mOutput += ch; // becomes the line feed
        BreakLine();
        mStart = IsSpace(ch) ? mOffset + 1 : mOffset;
        if (!IsSpace(ch)) mRemaining -= width;
        return true;
    }

    /// Returns where the code that ends there begins, or the end itself if there is none.
    int GetStartOfCode(int end) const {
        if (!encoding || At(end - 1) != ']') return end;
        const size_t bracket = mCharacters.rfind(u'[', size_t(end) - 1);
        int codeEnd = int(bracket);
        return bracket != mCharacters.npos && ParseSymbol(mText, codeEnd) && codeEnd == end ? int(bracket) : end;
    }

    /// Removes characters before the offset until three dots fit. Returns false if they never do.
    bool EndWithEllipsis(float room) {
        const float dots = 3 * (GetGlyphWidth('.', '.') + finalSpacingX);
        if (mOffset < 2 || dots >= float(regionWidth)) return false;
        int end = mOffset;
        size_t takenBack = 0; // characters that are in the output already
        while (end >= 2 && room < dots) {
            if (const int code = GetStartOfCode(end); code < end) { // it takes no room
                takenBack += size_t(std::max(std::min(end, mStart) - code, 0));
                end = code;
                continue;
            }
            --end;
            if (end < mStart && (room != 0 || !IsSpace(At(end)))) ++takenBack;
            room += GetGlyphWidth(At(end), At(end - 1)) + finalSpacingX;
        }
        if (room < dots) return false;

        mOutput.resize(mOutput.size() - std::min(takenBack, mOutput.size()));
        CopyUpTo(end);
        while (!mOutput.empty() && IsSpace(mOutput.back())) mOutput.pop_back();
        mOutput += FixedTexts::kEllipsis;
        return true;
    }

    void CopyUpTo(int end) {
        if (mStart < end) mOutput += mCharacters.substr(size_t(mStart), size_t(end - mStart));
    }

    void BreakLine() {
        if (mOptions.keepCharCount)
            ReplaceSpaceWithNewline(mOutput);
        else
            EndLine(mOutput);
        BeginLine();
    }

    /// Closes the colours in front of the last line feed, or where a broken word has none, and reopens them.
    void BeginLine() {
        ++mLineCount;
        mRemaining = float(regionWidth);
        mLineIsEmpty = true;
        mPrev = 0;
        if (!mOptions.colorLines) return;
        const size_t lineEnd = mOutput.size() - (mOutput.ends_with(u'\n') ? 1 : 0);
        for (int i = 0; i < mColors.size; ++i) mOutput.insert(lineEnd, FixedTexts::kColorEnd);
        for (int i = 0; i < mColors.size; ++i) OpenColor(mColors[i]);
    }

    void OpenColor(const Color& color) {
        mOutput += '[';
        mOutput += (color.a < 1 ? EncodeColor32(color) : EncodeColor(color)).View();
        mOutput += ']';
    }
    void CloseColor() {
        if (mOptions.colorLines) mOutput += FixedTexts::kColorEnd;
    }

    const String mText;
    const std::u16string_view mCharacters;
    const Options mOptions;
    std::u16string mOutput;
    int mOffset = 0; ///< the character to be measured next
    int mStart = 0;  ///< the first character that is not in the output yet
    int mPrev = 0, mLineCount = 1;
    float mRemaining = float(regionWidth);
    bool mLineIsEmpty = true, mFits = true, mIsEastern = false;
    BetterList<Color> mSavedColors; ///< the stack as it was at mSavedColorsStart
    int mSavedColorsStart = -1;
};

/// How many lines the region and maxLines allow.
static int CountAllowedLines() {
    using T = BrixText;
    if (T::regionWidth < 1 || T::regionHeight < 1 || !(T::finalLineHeight >= 1)) return 0;
    const float limit = float(T::maxLines > 0 ? T::maxLines : T::kUnlimited);
    return Mathf::FloorToInt(Mathf::Min(limit, float(T::regionHeight) / T::finalLineHeight) + kLineTolerance);
}

bool BrixText::WrapText(const String& text, String& finalText, bool keepCharCount, bool wrapLineColors,
                        bool useEllipsis) {
    const int maxLineCount = CountAllowedLines();
    if (maxLineCount == 0) {
        finalText = "";
        return false;
    }
    const Wrapper::Options options{maxLineCount, keepCharCount, wrapLineColors && encoding, useEllipsis};
    return Wrapper(PrepareOrPlaceholder(text), options).Run(finalText);
}

String BrixText::PrepareOrPlaceholder(const String& text) {
    const String used = String::IsNullOrEmpty(text) ? String(FixedTexts::kEmptyTextPlaceholder) : text;
    Prepare(used);
    return used;
}

} // namespace UlmarEngine::Brix

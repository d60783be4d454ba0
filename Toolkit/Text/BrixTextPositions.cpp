// Where characters stand: for hit tests, the caret and the selection. Lines break as they do in printing.
#include "Toolkit/Text/BrixText.h"

namespace UlmarEngine::Brix {

static constexpr float kCaretWidth = 2; ///< in pixels; also the width of an empty line's highlight

namespace {
/// A position in the text while it is laid out: x is behind the last character and its spacing, y at the line's top.
struct Pen {
    float x = 0, y = 0;
    int prev = 0;

    void NextLine() {
        x = 0;
        y -= BrixText::finalLineHeight;
    }
    // Line spacing is left out: with size 20, spacing 4 and scale 1, lines are 24 apart but the
    // bottom lies 20 below the top.
    float Bottom() const { return y - float(BrixText::fontSize) * BrixText::fontScale; }
};

/// Collects vertices and aligns them line by line. Without a list it does nothing.
class LineVertices {
public:
    // Starting at the list's present size keeps vertices that were there before from being aligned
    // again.
    LineVertices(BetterList<Vector3>* verts, int elements)
        : mVerts(verts),
          mElements(elements),
          mLineStart(verts ? verts->size : 0) {}

    void Add(float x, float y) {
        if (mVerts) mVerts->Add({x, y, 0});
    }
    void AddBar(const Pen& pen, float left) {
        Add(left, pen.Bottom());
        Add(left, pen.y);
        Add(left + kCaretWidth, pen.y);
        Add(left + kCaretWidth, pen.Bottom());
    }
    void EndLine(const Pen& pen) {
        if (!mVerts) return;
        // The pen stands behind the last character's spacing, which must not count when the line
        // is aligned. This has to run before the pen moves to the next line, since it needs the
        // finished line's x.
        BrixText::Align(*mVerts, mLineStart, pen.x - BrixText::finalSpacingX, mElements);
        mLineStart = mVerts->size;
    }

private:
    BetterList<Vector3>* mVerts;
    int mElements, mLineStart;
};
} // namespace

static bool SkipCode(const String& text, int& index) {
    // The index moves only if a code was read. Callers then start their loop afresh, because
    // another code may follow at once.
    return BrixText::encoding && BrixText::ParseSymbol(text, index);
}

void BrixText::PrintApproximateCharacterPositions(const String& source, BetterList<Vector3>& verts,
                                                  BetterList<int>& indices) {
    const String text = PrepareOrPlaceholder(source);
    LineVertices line(&verts, 1);
    Pen pen;
    const auto mark = [&](int index) {
        line.Add(pen.x, pen.y - float(fontSize) * fontScale * 0.5f);
        indices.Add(index);
    };
    const auto breakLine = [&] {
        line.EndLine(pen);
        pen.NextLine();
    };

    for (int i = 0; i < text.Length();) {
        // Each pass marks the place before its character, and the place after it once it is laid
        // out. For "ab" the indices are 0, 1, 1, 2.
        mark(i);
        if (text[i] < ' ') {
            if (text[i++] == '\n') breakLine();
            pen.prev = 0;
            continue;
        }
        if (SkipCode(text, i)) continue;
        const Cell cell = Measure(text, i, pen.prev);
        if (!cell.IsMissing()) {
            const float width = cell.width + finalSpacingX;
            if (!FitsOnLine(pen.x, cell.width)) {
                // A character that does not fit even at the start of a line would not fit on the
                // next one either, so the layout ends.
                if (pen.x == 0) return;
                breakLine();
            }
            pen.x += width;
            pen.prev = cell.kerningCharacter;
            mark(i + 1);
        }
        i += cell.length;
    }
    line.EndLine(pen);
}

void BrixText::PrintExactCharacterPositions(const String& source, BetterList<Vector3>& verts,
                                            BetterList<int>& indices) {
    const String text = PrepareOrPlaceholder(source);
    LineVertices line(&verts, 2);
    Pen pen;
    const auto breakLine = [&] {
        line.EndLine(pen);
        pen.NextLine();
        // The pen keeps prev when it changes lines, so it is cleared here. Otherwise the character
        // that is measured again would still be kerned against the previous line.
        pen.prev = 0;
    };

    for (int i = 0; i < text.Length();) {
        if (text[i] < ' ') {
            if (text[i++] == '\n') breakLine();
            pen.prev = 0;
            continue;
        }
        if (SkipCode(text, i)) continue;
        const Cell cell = Measure(text, i, pen.prev);
        if (!cell.IsMissing()) {
            // The box includes the spacing, so neighbours touch and leave no gap for a hit test:
            // with width 8 and spacing 1 the boxes run from 0 to 9 and from 9 to 18.
            const float right = pen.x + (cell.width + finalSpacingX);
            if (!FitsOnLine(pen.x, cell.width)) {
                // This also ends the repetition below: after a break x is 0, so a character that
                // still does not fit stops the layout instead of being tried forever.
                if (pen.x == 0) return;
                breakLine();
                continue; // the character is measured again, without kerning
            }
            // One index goes with exactly two vertices, a relation that GetExactCharacterIndex
            // relies on. A symbol gets a single entry, under its first character.
            indices.Add(i);
            line.Add(pen.x, pen.Bottom());
            line.Add(right, pen.y);
            pen.x = right;
            pen.prev = cell.kerningCharacter;
        }
        i += cell.length;
    }
    line.EndLine(pen);
}

int BrixText::GetExactCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices, Vector2 pos) {
    for (int k = 0; k < indices.size; ++k) {
        // Entry k owns vertices 2k and 2k + 1, so both lists must have been filled together from
        // empty. Edges belong to a box, and on a shared one the earlier character wins.
        const Vector3 &min = verts[2 * k], &max = verts[2 * k + 1];
        if (pos.x >= min.x && pos.x <= max.x && pos.y >= min.y && pos.y <= max.y) return indices[k];
    }
    return 0;
}

int BrixText::GetApproximateCharacterIndex(const BetterList<Vector3>& verts, const BetterList<int>& indices,
                                           Vector2 pos) {
    // Vertical distances are compared first, so the nearest line wins.
    const auto distance = [&](int i) {
        // Pairs compare their first members first: a point 2 away vertically and 50 horizontally
        // beats one that is 20 and 0 away.
        return std::pair(Mathf::Abs(pos.y - verts[i].y), Mathf::Abs(pos.x - verts[i].x));
    };
    // The first vertex is the initial choice, so the lists must not be empty. On a tie the earlier
    // vertex stays.
    int best = 0;
    for (int i = 1; i < verts.size; ++i)
        if (distance(i) < distance(best)) best = i;
    return indices[best];
}

namespace {
/// One quad for each line's run of selected characters: its left corners when the run opens, its right ones when it
/// closes.
class Highlight {
public:
    // A selection may be given backwards, so its ends are sorted here. The caret still uses the
    // unsorted end.
    Highlight(BetterList<Vector3>* verts, int start, int end)
        : mLine(verts, 4),
          mStart(std::min(start, end)),
          mEnd(std::max(start, end)) {}

    /// The pen is in front of the character.
    void TakeCharacter(const Pen& pen, int index, float width) {
        if (!Contains(index)) {
            // The first character behind the selection closes the run, at the right edge
            // remembered from the one before.
            Close(pen);
        } else if (!mIsOpen) {
            mLine.Add(pen.x, pen.Bottom());
            mLine.Add(pen.x, pen.y);
            mIsOpen = true;
        }
        // The width comes without spacing, so a run ends flush with its last character, while gaps
        // inside the run are covered by the single quad.
        mRight = pen.x + width;
    }
    void EndLine(const Pen& pen, int index) { Finish(pen, Contains(index)); }
    // No line feed stands for the end of the text, so the last line is tested by length. For "a\n"
    // with 0 to 2 selected, the empty second line gets a bar because the selection starts before 2
    // and ends at 2.
    void EndText(const Pen& pen, int length) { Finish(pen, mStart < length && mEnd == length); }

private:
    bool Contains(int index) const { return index >= mStart && index < mEnd; }
    void Close(const Pen& pen) {
        // Clearing the flag as it is read makes a second call harmless, so Finish can close
        // without knowing whether a run is open.
        if (!std::exchange(mIsOpen, false)) return;
        mLine.Add(mRight, pen.y);
        mLine.Add(mRight, pen.Bottom());
    }
    void Finish(const Pen& pen, bool isSelected) {
        // A line whose break is selected but which has no open run, such as an empty one, shows a
        // narrow bar instead. It must be added before EndLine, to be aligned with its line.
        if (!mIsOpen && isSelected) mLine.AddBar(pen, pen.x);
        Close(pen);
        mLine.EndLine(pen);
    }

    LineVertices mLine;
    const int mStart, mEnd;
    bool mIsOpen = false;
    float mRight = 0; ///< the right edge of the last character
};
} // namespace

void BrixText::PrintCaretAndSelection(const String& source, int start, int end, BetterList<Vector3>* caret,
                                      BetterList<Vector3>* highlight) {
    const String text = PrepareOrPlaceholder(source);
    LineVertices caretLine(caret, 4);
    Highlight selection(highlight, start, end);
    Pen pen;
    bool hasCaret = false;
    const auto placeCaret = [&] {
        // The first call wins, so later passes may call this freely. The bar is centred on the
        // pen, reaching 1 pixel to either side.
        if (!std::exchange(hasCaret, true)) caretLine.AddBar(pen, pen.x - kCaretWidth / 2);
    };
    const auto breakLine = [&](int index) {
        // Both lists are aligned with the same pen, before it moves on.
        caretLine.EndLine(pen);
        selection.EndLine(pen, index);
        pen.NextLine();
    };

    for (int i = 0; i < text.Length();) {
        // The index can jump over the end when that lies inside a code or a symbol, hence no test
        // for equality. Since this precedes the line break below, a caret before a wrapped
        // character stands at the end of the upper line.
        if (i >= end) placeCaret();
        if (text[i] < ' ') {
            // The index still points at the line feed, which lets the selection tell whether the
            // break itself is selected.
            if (text[i] == '\n') breakLine(i);
            pen.prev = 0;
            ++i;
            continue;
        }
        if (SkipCode(text, i)) continue;
        const Cell cell = Measure(text, i, pen.prev);
        if (!cell.IsMissing()) {
            if (!FitsOnLine(pen.x, cell.width)) {
                if (pen.x == 0) return;
                breakLine(i);
            }
            selection.TakeCharacter(pen, i, cell.width);
            pen.x += cell.width + finalSpacingX;
            pen.prev = cell.kerningCharacter;
        }
        i += cell.length;
    }
    // This places the caret behind the last character if the end was not reached in the loop.
    placeCaret();
    caretLine.EndLine(pen);
    selection.EndText(pen, text.Length());
}

} // namespace UlmarEngine::Brix

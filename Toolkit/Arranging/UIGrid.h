#pragma once
#include "Toolkit/Arranging/ChildArranger.h"

namespace UlmarEngine::Brix {

/// Puts its children into cells of one size.
class UIGrid : public ChildArranger {
public:
    static void Describe(Description<UIGrid>& type);
    UIGrid() : ChildArranger(false) {}

    enum class Arrangement {
        Horizontal, ///< row after row
        Vertical,   ///< column after column
        CellSnap    ///< each into the cell that is nearest to it
    };

    Arrangement arrangement = Arrangement::Horizontal;
    int maxPerLine = 0; ///< 0 for one line of any length
    float cellWidth = 200, cellHeight = 200;
    bool animateSmoothly = false; ///< by springs, except at the start

    void Reposition() override;
    Ref<Transform> GetChild(int index); ///< in the order of the layout; null when there is none
    int GetIndex(const Ref<Transform>& trans) { return GetChildList().IndexOf(trans); }
    // These lay out at once and tell nobody.
    void AddChild(const Ref<Transform>& trans, bool sort = true); ///< `sorting` decides, whatever is asked here
    bool RemoveChild(const Ref<Transform>& t);                    ///< closes its gap; it keeps its parent

protected:
    void Start() override;
    virtual void Update();
    bool SortsChildren() const override { return arrangement != Arrangement::CellSnap; }
    void Sort(List<Ref<Transform>>&) override {}
    virtual void ResetPosition(const List<Ref<Transform>>& list);

private:
    Vector3 GetCell(const Vector3& position, int indexInLine, int line) const;
    void MoveToCell(const Ref<Transform>& child, const Vector3& cell) const;

    bool sorted = false; ///< the older form of Sorting::Alphabetic
};

} // namespace UlmarEngine::Brix

#pragma once
#include "Toolkit/Arranging/ChildArranger.h"

namespace UlmarEngine::Brix {

/// Arranges its children in cells of equal size.
class UIGrid : public ChildArranger {
public:
    static void Describe(Description<UIGrid>& type);
    UIGrid() : ChildArranger(false) {}

    enum class Arrangement {
        Horizontal, ///< row after row
        Vertical,   ///< column after column
        CellSnap    ///< each child moves to the nearest cell
    };

    Arrangement arrangement = Arrangement::Horizontal;
    int maxPerLine = 0; ///< the most children in a row or column; 0 means any number
    float cellWidth = 200, cellHeight = 200;
    bool animateSmoothly = false; ///< moves the children by springs, except in the first layout

    void Reposition() override;
    Ref<Transform> GetChild(int index); ///< returns null if the index is out of range
    int GetIndex(const Ref<Transform>& trans) { return GetChildList().IndexOf(trans); }
    // These lay out at once, without calling onReposition. A new child keeps its size in the world.
    void AddChild(const Ref<Transform>& trans, bool sort = true); ///< ignores `sort`: the field `sorting` decides
    bool RemoveChild(const Ref<Transform>& t);                    ///< closes the gap; the child keeps its parent

protected:
    void Start() override;
    virtual void Update();
    bool SortsChildren() const override { return arrangement != Arrangement::CellSnap; }
    void Sort(List<Ref<Transform>>&) override {}
    virtual void ResetPosition(const List<Ref<Transform>>& list);

private:
    void LateUpdate();
    Vector3 GetCell(const Vector3& position, int indexInLine, int line) const;
    void MoveToCell(const Ref<Transform>& child, const Vector3& cell) const;

    bool sorted = false; ///< what older scenes store for Sorting::Alphabetic
};

} // namespace UlmarEngine::Brix

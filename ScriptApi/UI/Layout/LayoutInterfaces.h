#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::UI {

/// Tells a layout which size its rectangle needs. All widths are set before heights are calculated, so a height may
/// depend on the width.
class ILayoutElement {
public:
    static void Describe(Description<ILayoutElement>& type) { type.Struct("UlmarEngine.UI.ILayoutElement"); }
    static constexpr float kNoLayoutValue = -1; ///< negative sizes count as not specified

    // Called before the sizes of that axis are read, children first.
    virtual void CalculateLayoutInputHorizontal() = 0;
    virtual void CalculateLayoutInputVertical() = 0;
    virtual float minWidth() const = 0;
    virtual float preferredWidth() const = 0;
    virtual float flexibleWidth() const = 0; ///< share of the room that is left over
    virtual float minHeight() const = 0;
    virtual float preferredHeight() const = 0;
    virtual float flexibleHeight() const = 0;
    virtual int32_t layoutPriority() const = 0; ///< the highest on a game object wins

protected:
    ~ILayoutElement() = default;
};

/// Sets sizes and positions in a layout pass, parents before children.
class ILayoutController {
public:
    static void Describe(Description<ILayoutController>& type) { type.Struct("UlmarEngine.UI.ILayoutController"); }
    virtual void SetLayoutHorizontal() = 0;
    virtual void SetLayoutVertical() = 0;

protected:
    ~ILayoutController() = default;
};

/// A layout controller that places its children.
class ILayoutGroup : public ILayoutController {
public:
    static void Describe(Description<ILayoutGroup>& type) {
        type.Struct("UlmarEngine.UI.ILayoutGroup");
        type.Implements<ILayoutController>();
    }

protected:
    ~ILayoutGroup() = default;
};

/// A layout controller that resizes its own rectangle. It runs before layout groups on the same game object.
class ILayoutSelfController : public ILayoutController {
public:
    static void Describe(Description<ILayoutSelfController>& type) {
        type.Struct("UlmarEngine.UI.ILayoutSelfController");
        type.Implements<ILayoutController>();
    }

protected:
    ~ILayoutSelfController() = default;
};

/// Can exclude its rectangle from the parent's layout group.
class ILayoutIgnorer {
public:
    static void Describe(Description<ILayoutIgnorer>& type) { type.Struct("UlmarEngine.UI.ILayoutIgnorer"); }
    virtual bool ignoreLayout() const = 0;

protected:
    ~ILayoutIgnorer() = default;
};

} // namespace UlmarEngine::UI

#pragma once
#include "ScriptApi/Graphics/Texture2D.h"

namespace UlmarEngine {

class GUIStyle;

/// How a control looks in one state, such as hovered. It stands alone, or is a view into a style; a view that outlives
/// its style keeps the last values.
class GUIStyleState : public ScriptObject {
public:
    static void Describe(Description<GUIStyleState>& type);
    GUIStyleState();
    GUIStyleState(GUIStyle& sourceStyle, void* source);
    GUIStyleState(const GUIStyleState&) = delete;
    ~GUIStyleState() override;

    void SetBackground(const Ref<Texture2D>& background);
    void SetTextColor(const Color& color);
    void RefreshAssetReference(); ///< references the stored background, so that it counts as used

private:
    friend class GUIStyle;
    void LeaveSourceStyle();

    void* m_Ptr; ///< the engine object behind this one
    /// The style that owns m_Ptr, or null. It isn't a counted reference, since the style refers to this object.
    GUIStyle* m_SourceStyle = nullptr;
    Ref<Texture2D> m_BackgroundInternal;
};

} // namespace UlmarEngine

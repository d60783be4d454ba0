#pragma once
#include "ScriptApi/IMGUI/Layout/GUILayoutGroup.h"
#include <unordered_map>

namespace UlmarEngine {

/// Keeps one layout tree for each script and each window. During a Layout event its calls record the tree, and at that
/// event's end it is placed; in the event that follows, the same calls walk the tree and get their rectangles.
class GUILayoutUtility {
public:
    static void Describe(Description<GUILayoutUtility>& type);

    /// The layout tree of one script or window. A window's is kept until the engine ends.
    struct LayoutCache {
        std::unique_ptr<GUILayoutGroup> topLevel = std::make_unique<GUILayoutGroup>();
        std::vector<GUILayoutGroup*> layoutGroups = {topLevel.get()}; ///< open groups, the root first
        /// The children are areas, which are placed independently.
        std::unique_ptr<GUILayoutGroup> windows = std::make_unique<GUILayoutGroup>();
    };

    // For controls. During Layout and Used, the returned rectangle is meaningless.
    static Rect GetRect(const Ref<GUIContent>& content, const Ref<GUIStyle>& style, GUILayoutOptions options = {});
    static Rect GetRect(float width, float height, const Ref<GUIStyle>& style, GUILayoutOptions options = {}) {
        return DoGetRect(width, width, height, height, style, options);
    }
    static Rect DoGetRect(float minWidth, float maxWidth, float minHeight, float maxHeight, const Ref<GUIStyle>& style,
                          GUILayoutOptions options);

    // For containers
    template <std::derived_from<GUILayoutGroup> Group = GUILayoutGroup>
    static Group& BeginLayoutGroup(const Ref<GUIStyle>& style, GUILayoutOptions options) {
        return Open<Group>(topLevel(), style, options);
    }
    /// Opens an area, which is placed independently.
    static GUILayoutGroup& BeginLayoutArea(const Ref<GUIStyle>& style) {
        return Open<GUILayoutGroup>(*GetCurrent().windows, style, {});
    }
    static void EndLayoutGroup();
    static GUILayoutGroup& topLevel(); ///< the innermost group that is open
    static const Ref<GUIStyle>& spaceStyle();

    // Around an OnGUI or a window's function
    static LayoutCache& SelectIDList(int32_t instanceID, bool isWindow);
    static void Begin(int32_t instanceID);
    static void Forget(int32_t instanceID); ///< the script's memory goes
    static void BeginWindow(int32_t windowID, const Ref<GUIStyle>& style, GUILayoutOptions options);
    static void Layout();                 ///< sizes the root to its contents, at most to the screen
    static void LayoutFromEditorWindow(); ///< sizes the root to the screen

private:
    static LayoutCache& GetCurrent();
    static bool IsRecordingGroups();
    static void StartTree(LayoutCache& cache);
    static void Enter(GUILayoutGroup& group);
    [[noreturn]] static void ThrowMismatch();
    static void LayoutFreeGroup(GUILayoutGroup& areas);
    static void LayoutSingleGroup(GUILayoutGroup& group);

    template <class Group>
    static Group& Open(GUILayoutGroup& parent, const Ref<GUIStyle>& style, GUILayoutOptions options) {
        if (IsRecordingGroups()) {
            Group& group = parent.Add(std::make_unique<Group>());
            group.SetStyle(style);
            group.ApplyOptions(options);
            Enter(group);
            return group;
        }
        auto* group = dynamic_cast<Group*>(&parent.GetNext());
        if (!group) ThrowMismatch();
        Enter(*group);
        return *group;
    }

    static std::unordered_map<int32_t, LayoutCache> storedLayouts, storedWindows;
    static inline LayoutCache* current = nullptr;
    static inline GUILayoutGroup* s_TopLevel = nullptr; ///< innermost open group of the current layout
    static inline Ref<GUIStyle> s_SpaceStyle;
};

} // namespace UlmarEngine
